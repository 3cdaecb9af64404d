// The windows of a page. The client window contains the status line and the area, which contains the
// plug-in's window or a text field.
#include "companions/browser/page.h"

#include "companions/browser/proportions.h"
#include "companions/browser/texts.h"
#include "platform/control/text/code_page.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/static.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"

#include <algorithm>

namespace browser {
namespace {

constexpr char kClientClass[] = "BrowserPage", kAreaClass[] = "BrowserArea";
constexpr int kFrameResources = 1;
// In pixels. kMargin serves twice: around the message in an empty area, and around an embedded
// document.
constexpr int32_t kStatusHeight = 22, kStatusIndent = 6, kMargin = 40;

// Null until MakeWindows has stored the pointer, so the window procedures must expect null for
// messages that come while the windows are being created.
Page* PageOf(HWND window) { return static_cast<Page*>(WinQueryWindowPtr(window, 0)); }

RECTL RectOf(HWND window) {
    RECTL rect = {};
    WinQueryWindowRect(window, &rect);
    return rect;
}

MRESULT Paint(HWND window, int32_t color, const std::string& message = "") {
    RECTL rect = RectOf(window);
    const HPS space = WinBeginPaint(window);
    WinFillRect(space, &rect, color);
    WinInflateRect(&rect, -kMargin, -kMargin);
    WinDrawText(space, -1, message.c_str(), &rect, SYSCLR_WINDOWTEXT, 0, DT_WORDBREAK);
    return WinEndPaint(space);
}

class OpenDialog : public platform::DialogWindow {
public:
    // `address` stays empty if the user cancels, so the caller treats cancelling like an empty
    // input.
    static constexpr int kLayout = 101;
    std::string address;

private:
    enum : uint32_t { kField = 101 };
    void OK() override {
        address = Item(kField).Text();
        Dismiss(DID_OK);
    }
};

} // namespace

void Page::MakeWindows() {
    WinRegisterClass(kClientClass, ClientProc, CS_SIZEREDRAW, 1);
    WinRegisterClass(kAreaClass, AreaProc, CS_SIZEREDRAW, 1);
    const uint32_t flags = FCF_TITLEBAR | FCF_SYSMENU | FCF_MENU | FCF_SIZEBORDER | FCF_MINBUTTON |
                           FCF_MAXBUTTON | FCF_SHELLPOSITION | FCF_TASKLIST | FCF_ACCELTABLE | FCF_ICON;
    frame_ = WinCreateStdWindow(HWND_DESKTOP, 0, &flags, kClientClass, Text(kTextTitle).c_str(),
                                WS_CLIPCHILDREN, platform::ProgramModule(), kFrameResources, &client_);
    const auto child = [](HWND parent, const char* type, uint32_t style) {
        return WinCreateWindow(parent, type, "", style, 0, 0, 0, 0, parent, HWND_TOP, 0);
    };
    statusLine_ = child(client_, WC_STATIC, WS_VISIBLE | SS_TEXT | SS_LITERAL | DT_VCENTER);
    area_ = child(client_, kAreaClass, WS_VISIBLE | WS_CLIPCHILDREN);
    // Created without WS_VISIBLE, because IsEmpty takes a visible text field as a sign that the
    // page shows a text.
    textField_ = child(area_, WC_MLE, MLS_READONLY | MLS_WORDWRAP | MLS_VSCROLL);
    // From here on, the window procedures find the page. They passed earlier size messages to the
    // default procedure, so LayOut must be called explicitly. The frame is shown last, when its
    // children have their places.
    for (HWND window : {client_, area_}) WinSetWindowPtr(window, 0, this);
    LayOut();
    WinSetWindowPos(frame_, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
}

// The history must not be empty. The rectangle is relative to the area. `proportion_` is still 0
// when an embedded document opens; Advance places the object again once the proportion is known.
RECTL Page::ObjectPlace() const {
    RECTL place = RectOf(area_);
    if (!history_.back().embedding) return place;
    // An area of 600 x 400 leaves 520 x 320. If one side is 80 or less, the margins would use it
    // up, so they are omitted.
    if (std::min(place.xRight, place.yTop) > 2 * kMargin) WinInflateRect(&place, -kMargin, -kMargin);
    return Fitted(place, proportion_);
}

// Coordinates start at the lower left corner, so the status line is at 0 and the area above it. A
// client window of 640 x 480 gives an area of 640 x 458 at height 22. The area must get its size
// before the object is placed, because ObjectPlace reads it.
void Page::LayOut() {
    const RECTL all = RectOf(client_);
    const int32_t height = std::max(all.yTop - kStatusHeight, 0);
    WinSetWindowPos(statusLine_, 0, kStatusIndent, 0, all.xRight - kStatusIndent, kStatusHeight,
                    SWP_MOVE | SWP_SIZE);
    WinSetWindowPos(area_, 0, 0, kStatusHeight, all.xRight, height, SWP_MOVE | SWP_SIZE);
    WinSetWindowPos(textField_, 0, 0, 0, all.xRight, height, SWP_SIZE);
    if (object_) object_->Place(ObjectPlace());
}

// Gives the focus to the document or text that the page shows.
void Page::PassFocusOn() {
    // The request was posted, so the focus may have gone elsewhere meanwhile. It must not be taken
    // away from there.
    if (WinQueryFocus() != client_) return;
    // The object's window is only a container; the plug-in's own window is its topmost child. If
    // there is none yet, the client window keeps the focus.
    const HWND inner = object_ ? WinQueryWindow(object_->Window(), QW_TOP) : textField_;
    if (inner && WinIsWindowVisible(inner)) WinSetFocus(inner);
}

bool Page::IsEmpty() const {
    return !(object_ && WinIsWindowVisible(object_->Window())) && !WinIsWindowVisible(textField_);
}

// A message takes precedence over the progress, which therefore appears only after Tell("") has
// cleared the message. Progress is in whole kilobytes: 5000 bytes are shown as 4.
void Page::ShowStatus() {
    std::string status = message_;
    if (status.empty() && next_) status = Text(kTextContacting);
    if (status.empty() && download_)
        status = IsBusy() ? Text(kTextLoading, std::to_string(download_->Received() >> 10)) : Text(kTextDone);
    // Must precede the comparison. Otherwise a message with line breaks would never equal the text
    // shown, and each call would repaint.
    std::ranges::replace(status, '\n', ' ');
    if (platform::DialogItem(statusLine_).Text() == status) return;
    WinSetWindowText(statusLine_, status.c_str());
    // The area may show the message too, so it is painted again.
    WinInvalidateRect(area_, nullptr, false);
}

void Page::SetUpMenu(HWND menu) const {
    // The other commands are always possible. Obey checks again, because the state can change
    // before the command is carried out.
    for (Command command : {kPrint, kBack, kReload, kStop})
        WinSendMsg(menu, MM_SETITEMATTR, Words(command, 0),
                   Words(MIA_DISABLED, IsPossible(command) ? 0 : MIA_DISABLED));
}

// Shows `message_` in a message box. The user may close the page while the box is open, so this function does
// not use the page afterwards.
void Page::ShowRefusal() {
    const std::string reason = message_;
    // A new address may have cleared the message since kMessageRefused was posted.
    if (reason.empty()) return;
    WinMessageBox(HWND_DESKTOP, frame_, reason.c_str(), Text(kTextTitle).c_str(), 0, MB_OK | MB_ERROR);
}

// Asks the user for an address, and goes to it. Function Advance must not call this, because no page could
// load anything while the dialog is open. The user may close the page meanwhile, so it is looked up
// afterwards.
void Page::AskForAddress(HWND client) {
    OpenDialog dialog;
    dialog.Run(WinQueryWindow(client, QW_PARENT), platform::ProgramModule(), OpenDialog::kLayout);
    Page* page = PageOf(client);
    if (!page || dialog.address.empty()) return;
    const std::string url = NamedByPerson(platform::ToUtf8(dialog.address));
    page->GoTo(url, Fetch({url}));
}

MRESULT Page::ClientProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    Page* page = PageOf(window);
    // Without a page, no case matches, and the default procedure gets the original message.
    switch (page ? message : WM_NULL) {
    case WM_SIZE: page->LayOut(); return 0;
    case WM_PAINT: return Paint(window, SYSCLR_DIALOGBACKGROUND);
    case WM_SETFOCUS:
        // Posted rather than called, so that the focus moves on only after the present change of
        // focus is complete.
        if (LowWord(mp2)) WinPostMsg(window, kMessagePassFocus, 0, 0);
        return 0;
    case kMessagePassFocus: page->PassFocusOn(); return 0;
    case kMessageNoHostBrowser: page->Refuse(Text(kTextNoBrowser)); return 0;
    case kMessageRefused: page->ShowRefusal(); return 0;
    case kMessageAskForAddress: AskForAddress(window); return 0;
    case WM_INITMENU: page->SetUpMenu(HWND(mp2)); return 0;
    case WM_COMMAND:
    case WM_CLOSE:
        // There is room for one command: a later one replaces one that still waits, but nothing
        // replaces kClose. WM_CLOSE must not reach the default procedure, which would post WM_QUIT
        // and so end the message loop for all pages.
        if (page->command_ != kClose) page->command_ = message == WM_CLOSE ? kClose : Command(LowWord(mp1));
        AdvanceSoon();
        return 0;
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

MRESULT Page::AreaProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const Page* page = PageOf(window);
    if (!page || message != WM_PAINT) return WinDefWindowProc(window, message, mp1, mp2);
    // Once a document or text is visible, the message appears only in the status line.
    return Paint(window, SYSCLR_WINDOW, page->IsEmpty() ? page->message_ : "");
}

} // namespace browser
