// Tests the viewer together with the clipboard viewer, which is a separate process on the same screen.
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/paint.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "shell/test_viewer.h"

#include <thread>

namespace {

class ClipboardViewerTest : public ViewerTest {
protected:
    template <class Condition> void Until(Condition reached) {
        for (Idle(); !reached(); Idle()) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
};

TEST_F(ClipboardViewerTest, ShowsTextAndPicturesAndIsStartedAndEndedByTheMenu) {
    platform::PutClipboardText("Some words");
    Menu("ShowHideClipboard");
    Until([] { return WinIsWindowShowing(WinQueryClipbrdViewer()); });
    const HWND client = WinQueryClipbrdViewer();
    Until([&] { return WinIsWindowShowing(platform::ChildWindows(client).at(0)); }); // the text field

    const BITMAPINFO2 info = {{4, 1, 1, 24}, {}};
    const uint8_t blue[12] = {255, 0, 0, 255, 0, 0, 255, 0, 0, 255, 0, 0};
    const HPS ps = WinGetPS(Frame());
    WinOpenClipbrd();
    WinEmptyClipbrd();
    WinSetClipbrdData(GpiCreateBitmap(ps, &info.header, blue, &info), CF_BITMAP, CFI_HANDLE);
    WinCloseClipbrd();
    WinReleasePS(ps);
    Until([&] { return Count(Bounds(client), 0x0000FF) == 4; });

    Menu("ShowHideClipboard");
    Until([] { return !WinQueryClipbrdViewer(); });
}

TEST_F(ClipboardViewerTest, KeysScrollItsText) {
    const auto showsLetters = [] { return Count(Bounds(WinQueryClipbrdViewer()), 0x1E1E1E) > 10; };
    Menu("ShowHideClipboard");
    Until([] { return WinIsWindowShowing(WinQueryClipbrdViewer()); });
    for (int times = 0; times < 2; times++) {
        platform::PutClipboardText("HHHH" + std::string(1000, '\n'));
        Until(showsLetters);
        Key("Ctrl+End");
        Until([&] { return !showsLetters(); });

        WinOpenClipbrd();
        WinEmptyClipbrd();
        WinCloseClipbrd();
        Until([] { return !WinIsWindowShowing(platform::ChildWindows(WinQueryClipbrdViewer()).at(0)); });
    }
    Menu("ShowHideClipboard");
    Until([] { return !WinQueryClipbrdViewer(); });
}

} // namespace
