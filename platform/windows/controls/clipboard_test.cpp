// Tests of bitmaps and texts on the clipboard, and of the viewer window.
#include "platform/windows/controls/clipboard.h"

#include "platform/windows/controls/test_controls.h"
#include "platform/windows/drawing/bitmap.h"

#include <thread>

TEST_F(ControlTest, TheClipboardOwnsPicturesAndTellsItsViewer) {
    const BITMAPINFOHEADER2 header = {4, 3, 1, 24};
    const HPS ps = WinGetPS(owner);
    const HBITMAP first = GpiCreateBitmap(ps, &header), second = GpiCreateBitmap(ps, &header);
    WinReleasePS(ps);
    ASSERT_TRUE(first && second);
    EXPECT_TRUE(WinSetClipbrdViewer(owner));
    EXPECT_EQ(WinQueryClipbrdViewer(), owner);

    for (HBITMAP bitmap : {first, second}) {
        ASSERT_TRUE(WinOpenClipbrd());
        WinEmptyClipbrd();
        EXPECT_TRUE(WinSetClipbrdData(bitmap, CF_BITMAP, CFI_HANDLE));
        WinCloseClipbrd();
    }
    BITMAPINFOHEADER2 found = {};
    EXPECT_FALSE(GpiQueryBitmapInfoHeader(first, &found)) << "it went with what was there before";
    QMSG message;
    EXPECT_TRUE(WinPeekMsg(&message, owner, WM_DRAWCLIPBOARD, WM_DRAWCLIPBOARD, PM_REMOVE));

    ASSERT_TRUE(WinOpenClipbrd());
    uint32_t flags = 0;
    EXPECT_TRUE(WinQueryClipbrdFmtInfo(CF_BITMAP, &flags) && flags & CFI_HANDLE);
    EXPECT_TRUE(GpiQueryBitmapInfoHeader(HBITMAP(WinQueryClipbrdData(CF_BITMAP)), &found));
    EXPECT_EQ(found.cx, 4);
    WinEmptyClipbrd();
    WinCloseClipbrd();
    WinSetClipbrdViewer(0);
}

TEST_F(ControlTest, TheClipboardIsFreeForOthersAfterATextWasCopiedAndPasted) {
    ASSERT_TRUE(platform::PutClipboardText("text"));
    EXPECT_EQ(platform::ClipboardText(), "text");
    bool isFree = false;
    std::thread([&] { isFree = WinOpenClipbrd() && WinCloseClipbrd(); }).join();
    EXPECT_TRUE(isFree);
}
