#include "plugins/forms/fillin/text_edit.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/text/look_alikes.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "plugins/forms/model/text_appearance.h"
#include "plugins/web/support/windows.h"
#include "viewer/base/system.h"
#include "viewer/page/page_view.h"

namespace forms {
namespace {

constexpr int32_t kBeepReadOnly = 1;

MRESULT Send(const FormsTextEdit& editor, uint32_t forOneLine, uint32_t forMany, MPARAM mp1 = 0,
             MPARAM mp2 = 0) {
    return WinSendMsg(editor.window, editor.multiLine ? forMany : forOneLine, mp1, mp2);
}

// Replaces each line end of `text` (CR, LF or both) by `lineEnd`.
std::string WithLineEnds(std::string_view text, const char* lineEnd) {
    std::string result;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] != '\r' && text[i] != '\n')
            result += text[i];
        else if (text[i] == '\r' || i == 0 || text[i - 1] != '\r')
            result += lineEnd;
    }
    return result;
}

std::string ForControl(const FormsTextEdit& editor, std::string_view text) {
    std::string result = WithLineEnds(text, editor.multiLine ? "\r\n" : " ");
    std::erase(result, '\0');
    return result;
}

uint32_t StyleOf(const FormsTextEditParams& params) {
    if (params.multiLine) return MLS_WORDWRAP | (params.editable ? 0 : uint32_t(MLS_READONLY));
    uint32_t style = ES_AUTOSCROLL;
    if (params.quadding == kQuadCenter) style |= ES_CENTER;
    if (params.quadding == kQuadRight) style |= ES_RIGHT;
    if (params.password) style |= ES_UNREADABLE;
    if (!params.editable) style |= ES_READONLY;
    return style;
}

// Returns the key to pass to TextEditClient::Key, or 0 if only the editor's control gets the key.
uint16_t ClientKey(const FormsTextEdit& editor, uint16_t key, uint16_t flags) {
    if (!(flags & KC_VIRTUALKEY)) return (flags & KC_CHAR) && key >= ' ' ? key : 0;
    if (flags & KC_ALT) return 0;
    switch (key) {
    case VK_BACKTAB: return VK_TAB;
    case VK_NEWLINE: return editor.multiLine ? kKeyLineEnd : key;
    case VK_SPACE: return ' ';
    case VK_TAB:
    case VK_ENTER:
    case VK_ESC: return key;
    case VK_UP:
    case VK_DOWN: return editor.combo ? key : 0;
    default: return 0;
    }
}

bool FilterKey(FormsTextEdit& editor, uint16_t key, uint16_t flags) {
    editor.client->BeforeKey();
    const uint16_t forClient = ClientKey(editor, key, flags);
    if (forClient) FormsTextEditKey(editor, forClient, ModifiersOfKey(key, flags));
    const bool deletes = flags & KC_VIRTUALKEY && (key == VK_BACKSPACE || key == VK_DELETE);
    std::string nothing;
    return !forClient && (!deletes || editor.client->WillChange(1, 1, nothing));
}

bool FilterPaste(FormsTextEdit& editor, const std::string& clipboard) {
    // Text that was copied in the suite can have aliases for letters that the code page lacks
    // (shown_names.h). The form must not contain these aliases.
    std::string text = WithLineEnds(platform::FromUtf8Loosely(platform::ShownUtf8(clipboard)), "\r");
    while (!editor.multiLine && text.ends_with('\r')) text.pop_back();
    if (!text.empty()) FormsTextEditReplace(editor, text);
    return false;
}

} // namespace

FormsTextEdit* FormsTextEditNew(const FormsTextEditParams& params, UIPageView* pageView) {
    TextEditPtr made(new FormsTextEdit{params, UIPageViewGetUIDoc(pageView)});
    FormsTextEdit& editor = *made;
    if (editor.password) editor.multiLine = false; // Only a control with one line can hide its text.
    editor.window = NewControl(pageView, editor.multiLine ? WC_MLE : WC_ENTRYFIELD, StyleOf(editor));
    Send(editor, EM_SETTEXTLIMIT, MLM_SETTEXTLIMIT, kLongestEditedText);
    FormsEditFilterNew(
        editor.window,
        {.key = [&editor](uint16_t key, uint16_t flags) { return FilterKey(editor, key, flags); },
         .focus =
             [&editor](bool gained) {
                 if (!gained && editor.focused) editor.client->LostFocus();
             },
         .paste = [&editor](const std::string& text) { return FilterPaste(editor, text); }});
    return made.release();
}

void FormsTextEditFree(FormsTextEdit* editor) {
    if (!editor) return;
    editor->focused = false;
    if (editor->window) DestroyControl(editor->window, editor->doc);
    delete editor;
}

void FormsTextEditSetFrame(FormsTextEdit& editor, const UIRect& frame) { PlaceControl(editor.window, frame); }
void FormsTextEditShow(FormsTextEdit& editor, bool visible) { WinShowWindow(editor.window, visible); }

void FormsTextEditSetFocus(FormsTextEdit& editor, bool focused) {
    editor.focused = focused;
    if (focused) WinSetFocus(editor.window);
}

void FormsTextEditSetActive(FormsTextEdit& editor, bool active) {
    if (active && editor.focused) WinSetFocus(editor.window);
}

TextRange FormsTextEditGetSelection(const FormsTextEdit& editor) {
    const MRESULT ends = Send(editor, EM_QUERYSEL, MLM_QUERYSEL, MLFQS_BOTH);
    return {LowWord(ends), HighWord(ends)};
}

void FormsTextEditSetSelection(FormsTextEdit& editor, TextRange range) {
    if (editor.multiLine)
        WinSendMsg(editor.window, MLM_SETSEL, range.start, range.end);
    else
        WinSendMsg(editor.window, EM_SETSEL, Words(range.start, range.end), 0);
}

std::string FormsTextEditGetText(const FormsTextEdit& editor, TextRange range) {
    const std::string whole = platform::DialogItem(editor.window).Text();
    const size_t start = std::min(size_t(range.start), whole.size());
    return WithLineEnds(std::string_view(whole).substr(start, size_t(range.end - range.start)), "\r");
}

void FormsTextEditSetText(FormsTextEdit& editor, const std::string& text) {
    WinSetWindowText(editor.window, ForControl(editor, text).c_str());
}

void FormsTextEditReplace(FormsTextEdit& editor, std::string text, bool typed) {
    if (!editor.editable) return UISysBeep(kBeepReadOnly);
    const size_t replaced = FormsTextEditGetText(editor, FormsTextEditGetSelection(editor)).size();
    if (editor.client->WillChange(FormsTextEditGetText(editor).size(), replaced, text))
        Send(editor, EM_INSERT, MLM_INSERT, WordOf(ForControl(editor, text).c_str()), typed);
}

void FormsTextEditDelete(FormsTextEdit& editor) { FormsTextEditReplace(editor, ""); }
bool FormsTextEditCopy(const FormsTextEdit& editor) { return Send(editor, EM_COPY, MLM_COPY); }
void FormsTextEditPaste(FormsTextEdit& editor) { Send(editor, EM_PASTE, MLM_PASTE); }

void FormsTextEditKey(FormsTextEdit& editor, uint16_t key, int16_t modifiers) {
    const HWND window = editor.window;
    if (editor.client->Key(key, modifiers) || !WinIsWindow(window)) return;
    if (key < ' ' && key != kKeyLineEnd) return;
    std::string character(1, char(key));
    if (key > UINT8_MAX) character += char(key >> 8);
    FormsTextEditReplace(editor, character, true);
}

} // namespace forms
