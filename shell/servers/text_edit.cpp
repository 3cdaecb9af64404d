// The view class "UITextEdit": a text field of the platform, with one or several lines.
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "shell/frames.h"
#include "shell/servers/canvas_server.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/servers/view_server.h"
#include "support/memory.h"
#include "viewer/annots/notes.h"
#include "viewer/app/app.h"
#include "viewer/doc/selection.h"

namespace shell {

namespace {

constexpr char kClass[] = "UITextEdit";
// The view's own window gets the first number. The control that holds the text is a child with the
// second number and covers that window.
constexpr uint32_t kWindowId = 1001, kControlId = 1002;

// Two more tags for SetValue, in addition to those in UITextEditValue and UITextEditCommand. They set a
// function that is called when the text changes, and a value that is passed to this function.
enum : int32_t { kChangeProc = 6, kChangeData = 7 };

constexpr struct {
    int32_t tag;
    uint32_t manyLines, oneLine;
} kCommands[] = {{kTextCommandUndo, MLM_UNDO, EM_CLEAR},
                 {kTextCommandCut, MLM_CUT, EM_CUT},
                 {kTextCommandCopy, MLM_COPY, EM_COPY},
                 {kTextCommandPaste, MLM_PASTE, EM_PASTE},
                 {kTextCommandClear, MLM_CLEAR, EM_CLEAR}};

// The state of one text field. Create allocates it, the viewer keeps it as the view's class data,
// and DestroyHandlerData in kHandler frees it.
struct TextEdit {
    HWND control;
    bool editable, multiLine;
    std::string fontName;
    int32_t fontSize = 10;
    void (*changed)(UIView* view, RTWord clientData) = nullptr;
    RTWord changeData = 0;
    HWND scrollBar = 0; // window of its scroll bar's view, which may be destroyed first

    MRESULT Send(uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0) const {
        return WinSendMsg(control, message, mp1, mp2);
    }

    // A selection exists if its start lies before its end. The entry field packs both into one
    // result, so characters 3 to 7 give 3 in the low word and 7 in the high word. A mere cursor
    // has two equal ends.
    bool HasSelection() const {
        if (multiLine) return Send(MLM_QUERYSEL, MLFQS_FIRST) < Send(MLM_QUERYSEL, MLFQS_LAST);
        const MRESULT range = Send(EM_QUERYSEL);
        return LowWord(range) < HighWord(range);
    }

    // The control takes its font as text made of size and face name, such as "10.Helv", and the
    // length passed includes the final null. If no font matches, the control keeps its present
    // one.
    void ApplyFont() const {
        const HPS space = WinGetPS(control);
        const std::optional<FATTRS> font = FindFont(space, fontName.c_str(), fontSize);
        WinReleasePS(space);
        if (!font) return;
        const std::string name = std::to_string(fontSize) + "." + font->szFacename;
        WinSetPresParam(control, PP_FONTNAMESIZE, name.c_str(), int(name.size() + 1));
    }

    void UpdateScrollBar() const {
        UIView* bar = ViewOf(scrollBar);
        if (!bar || !multiLine) return;
        FATTRS font = {};
        Send(MLM_QUERYFONT, WordOf(&font));
        // A control 200 units high with lines of 16 shows 12 whole lines, so 50 lines give a
        // maximum of 38. The inner limit prevents a division by zero if the font reports no
        // height, and the outer one counts at least one visible line.
        const RTWord visible = std::max(WindowHeight(control) / std::max(font.lMaxBaselineExt, 1), 1);
        const UIViewValue values[] = {
            {kScrollBarMinimum, 0},
            {kScrollBarMaximum, std::max<RTWord>(Send(MLM_QUERYLINECOUNT) - visible, 0)},
            {kScrollBarVisibleAmount, visible},
            {kScrollBarPosition, Send(MLM_LINEFROMCHAR, Send(MLM_QUERYFIRSTCHAR))}};
        UIViewSetValues(bar, values, std::size(values));
    }
};

TextEdit* EditOf(UIView* view) { return viewer::ClassData<TextEdit>(view); }

// Missing creation data counts as a value-initialized structure. The read-only style has a
// different flag for each control class, so it must be chosen together with the class.
RTWord Create(UIView* view, RTWord creationData) {
    const auto* given = AddressOf<const UITextEditCreateData>(creationData);
    const UITextEditCreateData wish = given ? *given : UITextEditCreateData{};
    const uint32_t readOnly = !wish.readOnly   ? 0
                              : wish.multiLine ? uint32_t(MLS_READONLY)
                                               : uint32_t(ES_READONLY);
    const uint32_t style = wish.multiLine ? MLS_WORDWRAP | MLS_BORDER : ES_AUTOSCROLL | ES_MARGIN;
    const HWND window = WindowOf(view);
    const RECTL rect = RectOf(window);
    const HWND control =
        WinCreateWindow(window, wish.multiLine ? WC_MLE : WC_ENTRYFIELD, "", WS_VISIBLE | style | readOnly, 0,
                        0, rect.xRight, rect.yTop, window, HWND_TOP, kControlId);
    return WordOf(new TextEdit{control, !wish.readOnly, wish.multiLine != 0});
}

// The scroll bar calls this with the text field's view as client data, as set under
// kTextEditVScrollBar. The loop inverts ScrollEventOf by trying the commands before SB_ENDSCROLL
// and sending those that yield this event. Then the bar is set to the line that the control really
// shows.
void Scroll(UIView*, RTWord view, int16_t event, int16_t position) {
    const TextEdit& edit = *EditOf(AddressOf<UIView>(view));
    for (uint16_t command = SB_LINEUP; command < SB_ENDSCROLL; command++)
        if (ScrollEventOf(command) == event) edit.Send(WM_VSCROLL, kWindowId, Words(position, command));
    edit.UpdateScrollBar();
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    TextEdit& edit = *EditOf(view);
    // Only the tags for text and font name use this as a string. For other tags, the value may be
    // a number and must not be read through this pointer.
    const char* text = value ? AddressOf<const char>(value) : "";
    switch (tag) {
    case kTextEditText: WinSetWindowText(edit.control, text); break;
    case kTextEditFontName: edit.fontName = text, edit.ApplyFont(); break;
    case kTextEditPointSize: edit.fontSize = int32_t(value), edit.ApplyFont(); break;
    case kChangeProc: edit.changed = reinterpret_cast<decltype(edit.changed)>(value); break;
    case kChangeData: edit.changeData = value; break;
    case kTextEditVScrollBar:
        edit.scrollBar = WindowOf(AddressOf<UIView>(value));
        UIViewSetValue(AddressOf<UIView>(value), kScrollBarProc, WordOf(Scroll));
        UIViewSetValue(AddressOf<UIView>(value), kScrollBarData, WordOf(view));
        break;
    // The multi-line control accepts -1 as the end of the text. The entry field gets the real
    // length instead, packed with the start into one parameter.
    case kTextCommandSelectAll:
        if (edit.multiLine)
            edit.Send(MLM_SETSEL, 0, -1);
        else
            edit.Send(EM_SETSEL, Words(0, WinQueryWindowTextLength(edit.control)));
        break;
    case kTextEditLimit:
        edit.Send(edit.multiLine ? uint32_t(MLM_SETTEXTLIMIT) : uint32_t(EM_SETTEXTLIMIT), value + 1);
        break;
    }
    // Tags that are no commands find no row here. A read-only field carries out only Copy, which
    // leaves the text as it is.
    for (const auto& command : kCommands)
        if (command.tag == tag && (edit.editable || tag == kTextCommandCopy))
            edit.Send(edit.multiLine ? command.manyLines : command.oneLine);
    // A change of the text can call the client's function through Notified before the control
    // returns. That function may destroy the view and its data, so the data is looked up again
    // before `edit` is used.
    if (EditOf(view)) edit.UpdateScrollBar();
}

bool ClipboardHasText() {
    if (!WinOpenClipbrd()) return false;
    const AtExit close(WinCloseClipbrd);
    return WinQueryClipbrdData(CF_TEXT) != 0;
}

// For the text, this returns a new buffer from RTmalloc, which the caller must free, or 0 if the
// field is empty or memory is short. For a command, it returns whether the command is possible
// now.
RTWord GetValue(UIView* view, int32_t tag) {
    const TextEdit& edit = *EditOf(view);
    const int length = WinQueryWindowTextLength(edit.control);
    switch (tag) {
    case kTextEditText: {
        char* text = length ? static_cast<char*>(RTmalloc(size_t(length) + 1)) : nullptr;
        if (text) WinQueryWindowText(edit.control, text, length + 1);
        return WordOf(text);
    }
    case kTextCommandSelectAll: return length > 0;
    case kTextCommandUndo: return edit.multiLine && edit.Send(MLM_QUERYUNDO);
    case kTextCommandCut:
    case kTextCommandClear: return edit.editable && edit.HasSelection();
    case kTextCommandCopy: return edit.HasSelection();
    case kTextCommandPaste: return edit.editable && ClipboardHasText();
    }
    return 0;
}

void Notified(UIView* view, HWND window, uint16_t what) {
    const TextEdit& edit = *EditOf(view);
    const bool changed = what == (edit.multiLine ? uint16_t(MLN_CHANGE) : uint16_t(EN_CHANGE));
    if (changed && edit.changed) edit.changed(view, edit.changeData);
    // The client's function may have destroyed the view, and `edit` with it. The window is
    // therefore looked up again, and `changed` is a local copy that stays valid.
    if ((changed || what == MLN_VSCROLL) && ViewOf(window)) edit.UpdateScrollBar();
}

constexpr UIViewHandler kHandler = {.name = kClass,
                                    .CreateHandlerData = Create,
                                    .DestroyHandlerData = viewer::DeleteClassData<TextEdit>,
                                    .SetValue = SetValue,
                                    .GetValue = GetValue};

UIViewServer Server() {
    UIViewServer server = PlainViewServer(kClass, [](UIView* view, const UIRect32* rect, RTWord) -> RTWord {
        return NewViewWindow(view, *rect, kTextEditWindowClass, kWindowId);
    });
    // The view's window only surrounds the control, so the keyboard must go to the control itself.
    server.SetFocus = [](UIView* view) { WinSetFocus(EditOf(view)->control); };
    return server;
}

} // namespace

// Create makes the control before its TextEdit exists. Messages that arrive in between find no
// data and get default handling.
MRESULT TextEditWindowProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    UIView* view = ViewOf(window);
    const TextEdit* edit = EditOf(view);
    if (!edit) return WinDefWindowProc(window, message, mp1, mp2);
    return AnswerSafely([&]() -> MRESULT {
        switch (message) {
        case WM_BUTTON2DOWN: UIAppDoRightButton(view); return 0;
        case WM_CONTROL: Notified(view, window, HighWord(mp1)); return 1;
        case WM_SIZE:
            // The control always fills the window. It must have its new height before the scroll
            // bar is updated, because the number of visible lines depends on it.
            WinSetWindowPos(edit->control, HWND_TOP, 0, 0, LowWord(mp2), HighWord(mp2),
                            SWP_MOVE | SWP_SIZE | SWP_SHOW);
            edit->UpdateScrollBar();
            return 0;
        }
        return WinDefWindowProc(window, message, mp1, mp2);
    });
}

void RegisterTextEdit() {
    static const UIViewServer server = Server();
    UIViewRegisterHandler(&kHandler);
    UIViewRegisterServer(&server);
}

} // namespace shell
