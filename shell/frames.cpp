// The list of the viewer's frames, and the window procedure that gets their messages before the platform's
// own procedure.
#include "shell/frames.h"

#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/main_windows.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/menus.h"
#include "shell/servers/servers.h"
#include "viewer/app/app.h"
#include "viewer/base/scopes.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/full_screen.h"
#include "viewer/menus/menus.h"
#include "viewer/page/page_view.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

#include <algorithm>
#include <list>
#include <strings.h>

namespace shell {

namespace {

// A list keeps each record at its address while others come and go. `current` and the callers of
// UILFindFrame hold such addresses.
std::list<UILFrame> frames; // the newest frame first
UILFrame* current = nullptr;
UIDoc* lastActive = nullptr;

bool HelpInTitleIsOff() {
    const char* setting = getenv("VELLIXA_STATUSBAR");
    return setting && strcasecmp(setting, "OFF") == 0;
}

void MakeCurrent(UILFrame* record) {
    current = record;
    UIAppSetActiveDoc(record->document);
    lastActive = record->document;
}

// Removes the record of a frame whose window is being destroyed. If the viewer has not destroyed the window
// itself, also closes the frame's UIWindow and document.
void Forget(UILFrame* record) {
    // Copied because the record is gone after remove_if, but the window is still needed below.
    const HWND frame = record->frame;
    if (frame == FullScreenFrame() && UIAppDoingFullScreen()) RTIgnoreErrors(UIAppEndFullScreen);
    if (ViewerWindowOf(frame) && record->document)
        RTIgnoreErrors([&] { UIDocClose(record->document, true); });
    // If a listener is running, the document will be closed later. It must not use the frame's UIWindow then.
    if (viewer::IsOpenDoc(record->document)) UIDocRemoveWindow(record->document, record->window);
    // Must come before the removal, which makes `record` invalid.
    if (current == record) current = nullptr;
    frames.remove_if([&](const UILFrame& other) { return &other == record; });
    // Looked up again, because closing the document may already have destroyed the UIWindow.
    if (UIWindow* window = ViewerWindowOf(frame)) UIWindowDestroy(window);
    if (frames.size() == 1) frames.front().floats = false;

    // The last frame is gone, so the message loop must end. The window still exists during
    // WM_DESTROY, so it can still name its queue.
    if (frames.empty()) WinPostQueueMsg(HMQ(WinQueryWindowULong(frame, QWL_HMQ)), WM_QUIT, 0, 0);
    if (!current && !frames.empty()) MakeCurrent(&frames.front());
    // Comes last, because it depends on the list, on `floats` and on `current`, which have all
    // just changed.
    ChooseMainWindows();
}

// Handles a message before the frame's own window procedure. Returns true if that procedure must not get the
// message.
bool Intercept(UILFrame* record, uint32_t message, MPARAM mp1, MPARAM mp2, MRESULT* answer) {
    switch (message) {
    case WM_DESTROY: Forget(record); break;
    case WM_ACTIVATE:
    case WM_SETFOCUS:
        // The low word tells whether the frame gains or loses the activation or the focus. It is
        // in `mp1` for WM_ACTIVATE and in `mp2` for WM_SETFOCUS. A loss changes nothing here.
        if (!LowWord(message == WM_ACTIVATE ? mp1 : mp2)) break;
        MakeCurrent(record);
        // Another frame waits for a modal dialog, so the dialog must come to the front again. The
        // message is posted because the activation is still going on.
        if (SomeFrameWaits() && WinIsWindowEnabled(record->frame))
            WinPostMsg(record->frame, kMessageShowDialog, 0, 0);
        break;
    case kMessageShowDialog: BringDialogToFront(); return true;
    // While a frame waits for a dialog, the command is not run. The dialog comes to the front
    // instead, and the answer is 0.
    case WM_COMMAND: *answer = !BringDialogToFront() && ExecuteCommand(LowWord(mp1)); return true;
    case WM_SYSCOMMAND:
        if (LowWord(mp1) == SC_RESTORE && UIAppDoingFullScreen()) {
            UIAppEndFullScreen();
            return true;
        }
        // Maximizing one floating frame ends the floating of all frames. If this has made the
        // frame a main window, ChooseMainWindows has already arranged it. Otherwise, for example
        // inside a window of a host, the platform maximizes it as usual.
        if (LowWord(mp1) == SC_MAXIMIZE && record->floats) {
            LetFloat(false);
            if (platform::IsMainWindow(record->frame)) return true;
        }
        break;
    case WM_MENUSELECT: { // the high word is set when the item is chosen
        UIMenuItem* item = HighWord(mp1) ? nullptr : ItemOfCommand(LowWord(mp1));
        ShowHelpInTitle(record->window, UIMenuItemGetHelpText(item));
        break;
    }
    case WM_MENUEND: ShowHelpInTitle(record->window, nullptr); break;
    case kMessageCloseDocument:
        // The message was posted, so the document may have been closed before it arrives. The
        // address must be checked before it is used.
        if (viewer::IsOpenDoc(AddressOf<UIDoc>(mp1))) UIDocClose(AddressOf<UIDoc>(mp1), true);
        break;
    case kMessageTellAllFrames:
        // `mp1` is the number of the message to pass on, and `mp2` becomes its first parameter.
        for (const UILFrame& other : frames) WinPostMsg(other.frame, uint32_t(mp1), mp2, 0);
        break;
    case kMessageFullScreen:
        WinSendMsg(record->frame, WM_UPDATEFRAME, ~0, 0);
        WinEnableWindow(WinWindowFromID(record->frame, FID_SYSMENU), !mp1);
        break;
    }
    return false;
}

MRESULT UILFrameProc(HWND frame, uint32_t message, MPARAM mp1, MPARAM mp2) {
    UILFrame* record = UILFindFrame(frame);
    // A frame has no record before AddFrame and after Forget, but its window can still get
    // messages then.
    if (!record) return WinDefWindowProc(frame, message, mp1, mp2);
    // Copied before Intercept, because WM_DESTROY deletes the record and the previous procedure
    // must still get that message.
    const PFNWP previous = record->previousProcedure;
    return AnswerSafely([&] {
        MRESULT answer = 0;
        if (Intercept(record, message, mp1, mp2, &answer)) return answer;
        answer = previous(frame, message, mp1, mp2);
        // The size of the screen may have changed. The platform's procedure has handled this
        // first, so the frame can now be fitted to the screen again.
        if (message == WM_SYSVALUECHANGED && InFullScreen() && frame == platform::MainWindow())
            CoverScreen(frame);
        return answer;
    });
}

UILFrame* AddFrame(UIWindow* window, bool hidden) {
    const HWND frame = WindowOf(window), client = WinWindowFromID(frame, FID_CLIENT);
    // Below HWND_OBJECT the frame never appears on the screen, even if it is shown. This must
    // precede ChooseMainWindows, which passes over frames whose parent is not the desktop.
    if (hidden) WinSetParent(frame, HWND_OBJECT);
    // A new frame floats if the current one does. This must be read before `current` changes.
    const bool floats = current && current->floats;
    UILFrame* record =
        &frames.emplace_front(UILFrame{.window = window, .frame = frame, .hidden = hidden, .floats = floats});
    // The record is already in the list, because UILFrameProc finds it there by the window's
    // handle.
    record->previousProcedure = WinSubclassWindow(frame, UILFrameProc);
    current = record;
    // ChooseMainWindows can change the size of the frame, which must be final before its views are created.
    ChooseMainWindows();
    record->clientView = UIWindowCreateMainView(window, kClientAreaClass, frame);
    WinSetWindowPtr(client, 0, record->clientView);
    if (InFullScreen()) UIViewSetValue(record->clientView, kClientAreaFullScreen, true);
    return record;
}

UIWindow* NewEmptyFrame(bool hidden) {
    constexpr int32_t kLayer = 2;
    UIWindow* window =
        NewDocumentWindow(kLayer, kWindowSizable | kWindowClosable | kWindowZoomable | kWindowTitled);
    UILAttachFrame(window, nullptr, hidden);
    UIWindowSetTitle(window, Text(kTextApplicationTitle).c_str());
    return window;
}

} // namespace

// A modal dialog disables the frame that owns it, so a disabled frame is taken as one that waits.
static HWND FrameThatWaits() {
    const auto found =
        std::ranges::find_if(frames, [](const UILFrame& each) { return !WinIsWindowEnabled(each.frame); });
    return found == frames.end() ? 0 : found->frame;
}

bool SomeFrameWaits() { return FrameThatWaits() != 0; }

bool BringDialogToFront() {
    const HWND frame = FrameThatWaits();
    return frame && (WinSetActiveWindow(frame), true);
}

UILFrame* CurrentFrame() { return current; }
HWND CurrentFrameWindow() { return current ? current->frame : 0; }

// The pointers are copied, so the list may change while a caller goes through them. But the
// pointer to a frame that has been destroyed is then invalid.
std::vector<UILFrame*> Frames() {
    std::vector<UILFrame*> all;
    for (UILFrame& record : frames) all.push_back(&record);
    return all;
}

void ChooseMainWindows() {
    std::vector<HWND> filling;
    for (const UILFrame& record : frames)
        if (!record.floats && WinQueryWindow(record.frame, QW_PARENT) == HWND_DESKTOP)
            filling.push_back(record.frame);
    platform::SetMainWindows(filling, InFullScreen() ? CurrentFrameWindow() : 0);
}

void LetFloat(bool floats) {
    for (UILFrame& record : frames) record.floats = floats;
    ChooseMainWindows();
}

HWND WindowOf(UIWindow* window) { return window ? HWND(UIWindowGetServerData(window)) : 0; }
HWND WindowOf(UIView* view) { return HWND(UIViewGetServerData(view)); }

UIDoc* LastActiveDocument() { return lastActive; }
void SetLastActiveDocument(UIDoc* document) { lastActive = document; }

UIDoc* OpenInOwnFrame(const char* path, const char* title) {
    // The user's setting is put back when the function returns.
    const viewer::ScopedValue<bool> own(TheSettings().reuseWindow, false);
    return UIDocOpenFromFile(RTPathPtr(RTPathFromPlatformPath(path)).get(), nullptr, title);
}

void ShowHelpInTitle(UIWindow* window, const char* text) {
    char title[512], shown[512]; // enough for the program's name and the longest document title
    if (!text || !*text || HelpInTitleIsOff()) {
        UIWindowGetTitle(window, title, sizeof title);
        text = title;
    }
    WinQueryWindowText(WindowOf(window), shown, sizeof shown);
    // Sets the text only if it differs, so that the title bar is not painted again without need.
    if (std::string_view(shown) != text) WinSetWindowText(WindowOf(window), text);
}

} // namespace shell

using namespace shell;

RTBool UILAttachFrame(UIWindow* window, UIDoc* document, RTBool hidden) {
    UILFrame* record = UILFindFrame(WindowOf(window));
    if (!record) record = AddFrame(window, hidden);
    // If the old document stays open, the frame keeps it and cannot take the new one. The new
    // document is then closed by a posted message, after the caller has finished with it.
    if (record->document && !UIDocClose(record->document, false)) {
        WinPostMsg(record->frame, kMessageCloseDocument, WordOf(document), 0);
        return false;
    }
    record->document = document;
    if (!document) return true;
    if (UIView* content = UIViewCreate("UIDocView", WordOf(document), nullptr, record->clientView)) {
        UIViewSetValue(record->clientView, kClientAreaContent, WordOf(content));
        UIViewSetValue(record->clientView, kClientAreaDocument, WordOf(document));
    }
    return true;
}

// Unlike UILAttachFrame, this closes no document and creates no view. It only records which
// document belongs to the window.
void UILSetFrameDoc(UIWindow* window, UIDoc* document) {
    if (UILFrame* record = UILFindFrame(WindowOf(window))) record->document = document;
    UIWindowSetOwnerData(window, WordOf(document));
}

RTWord UILOpenFromCommandLine(const char* path, RTBool printMode) {
    // Keeps the handle and not the record, because the frame can be destroyed while the file is
    // opened.
    const HWND frame = WindowOf(NewEmptyFrame(printMode));
    // Without a path there is no document to return. The value only tells the caller of the
    // success and must not be used as an address.
    if (!path) return true;
    UIWindowShow(ViewerWindowOf(frame)); // questions and messages about the file appear above this window
    UIDocOpenParams params = {.size = 0};
    UIDoc* document = nullptr;
    AnswerSafely([&] {
        document = UIDocOpenFromFileWithParams(RTPathPtr(RTPathFromPlatformPath(path)).get(), nullptr,
                                               nullptr, &params);
        return 0;
    });

    const UILFrame* record = UILFindFrame(frame);
    // The new frame has no document if opening failed or if the file was already open in another
    // frame. It is then destroyed, unless it is the only one and not for printing. Destroying the
    // only frame would post WM_QUIT, so it is hidden, and the caller can show it again.
    if (record && record->document) {
        UIWindowShow(record->window);
        UIWindowBringToFront(record->window);
    } else if (record && (printMode || UILCountFrames() > 1)) {
        WinDestroyWindow(frame);
    } else if (record) {
        UIWindowHide(record->window);
    }
    return WordOf(document);
}

UIWindow* UILCurrentFrame() { return current ? current->window : nullptr; }

UILFrame* UILFindFrame(HWND frame) {
    const auto found = std::ranges::find(frames, frame, &UILFrame::frame);
    return found == frames.end() ? nullptr : &*found;
}

int16_t UILCountFrames() { return int16_t(frames.size()); }

HWND UILDialogOwner(UIDoc* document) {
    if (document && UIDocIsExternal(document) && UIDocGetPageView(document))
        return WindowOf(UIPageViewGetUIView(UIDocGetPageView(document)));
    // An open modal window comes first, so that a dialog opened from another dialog belongs to
    // that one and not to the disabled frame behind it.
    return ModalWindow() ? ModalWindow() : current ? current->frame : HWND_DESKTOP;
}
