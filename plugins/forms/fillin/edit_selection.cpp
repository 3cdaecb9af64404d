// The selection server "UITextEditSelection", through which the viewer's Edit menu and keys reach an editor.
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "plugins/forms/base/names.h"
#include "plugins/forms/fillin/text_edit.h"
#include "plugins/web/support/plug_in.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/view/window.h"

namespace forms {
namespace {

struct Selection {
    FormsTextEdit& editor;
    std::shared_ptr<TextEditClient> client;
};

FormsTextEdit& EditorOf(RTWord data) { return reinterpret_cast<Selection*>(data)->editor; }

void Gain(UIDoc*, RTWord data, RTBool) {
    FormsTextEditSetSelection(EditorOf(data));
    FormsTextEditSetFocus(EditorOf(data), true);
}

void Lose(UIDoc*, RTWord data, RTBool) {
    const std::unique_ptr<Selection> selection(reinterpret_cast<Selection*>(data));
    FormsTextEditSetFocus(selection->editor, false);
    selection->client->LosingSelection();
}

bool HasSelectedText(RTWord data) {
    const TextRange range = FormsTextEditGetSelection(EditorOf(data));
    return range.start != range.end;
}

RTBool CanSelectAll(UIDoc*, RTWord data) { return !FormsTextEditGetText(EditorOf(data)).empty(); }
void SelectAll(UIDoc*, RTWord data) { FormsTextEditSetSelection(EditorOf(data)); }
RTBool CanDelete(UIDoc*, RTWord data) { return EditorOf(data).editable && HasSelectedText(data); }
RTBool Delete(UIDoc*, RTWord data) { return FormsTextEditDelete(EditorOf(data)), true; }
RTBool CanCopy(UIDoc*, RTWord data) { return !EditorOf(data).password && HasSelectedText(data); }
RTBool Copy(UIDoc*, RTWord data) { return FormsTextEditCopy(EditorOf(data)); }
RTBool CanCut(UIDoc* doc, RTWord data) { return CanCopy(doc, data) && CanDelete(doc, data); }
RTBool Cut(UIDoc* doc, RTWord data) { return Copy(doc, data) && Delete(doc, data); }

RTBool CanPaste(UIDoc* doc) {
    const FormsTextEdit* editor = SelectedTextEdit(doc);
    return editor && editor->editable && !platform::ClipboardText().empty();
}

void Paste(UIDoc* doc) {
    if (FormsTextEdit* editor = SelectedTextEdit(doc)) FormsTextEditPaste(*editor);
}

// Handles a key that the document has received while the editor is its selection. Page Up and Page Down are
// left to the page view. If the editor's control has the keyboard focus, it has already received the key and
// not used it, so the key is discarded. The key is also discarded if the user has turned to another window.
// Otherwise, the control gets the focus and the key.
RTBool KeyDown(UIDoc* doc, RTWord data, uint16_t key, int16_t modifiers) {
    // A virtual key has this bit. Characters above 127 have it, too, because their sign is extended: 0xFF82
    // is é.
    constexpr uint16_t kVirtual = 0x8000, kFirstExtended = 0xFF80;
    const bool isVirtual = key & kVirtual && key < kFirstExtended;
    if (key == kKeyPageUp || key == kKeyPageDown) return false;
    FormsTextEdit& editor = EditorOf(data);
    if (WinQueryFocus() == editor.window || !UIWindowIsKey(UIDocGetUIWindow(doc))) return true;
    FormsTextEditSetFocus(editor, true);
    const uint16_t flags =
        (isVirtual ? KC_VIRTUALKEY : KC_CHAR) | (modifiers & kModifierShift ? KC_SHIFT : 0);
    WinSendMsg(editor.window, WM_CHAR, Words(flags, 1),
               isVirtual ? Words(0, key & ~kVirtual) : Words(uint8_t(key), 0));
    return true;
}

void OnDocDidActivate(UIDoc* doc, RTWord) {
    if (FormsTextEdit* editor = SelectedTextEdit(doc)) FormsTextEditSetActive(*editor, true);
}

} // namespace

void RegisterTextEditSelection() {
    static const UIDocSelectionServer server = {
        .getType = PlugSupCallback(+[] { return names::UITextEditSelection; }),
        .gainSelection = PlugSupCallback(Gain),
        .loseSelection = PlugSupCallback(Lose),
        .canSelectAll = PlugSupCallback(CanSelectAll),
        .selectAll = PlugSupCallback(SelectAll),
        .canDelete = PlugSupCallback(CanDelete),
        .deleteSelection = PlugSupCallback(Delete),
        .canCopy = PlugSupCallback(CanCopy),
        .copy = PlugSupCallback(Copy),
        .canCut = PlugSupCallback(CanCut),
        .cut = PlugSupCallback(Cut),
        .canPaste = PlugSupCallback(CanPaste),
        .paste = PlugSupCallback(Paste),
        .keyDown = PlugSupCallback(KeyDown),
    };
    UIDocRegisterSelectionServer(&server);
    PlugSupListen<kUIDocDidActivate>(OnDocDidActivate);
}

void SelectTextEdit(FormsTextEdit& editor, std::shared_ptr<TextEditClient> client) {
    auto* selection = new Selection{editor, std::move(client)};
    if (!UIDocSetSelection(editor.doc, names::UITextEditSelection, WordOf(selection), true)) delete selection;
}

FormsTextEdit* SelectedTextEdit(UIDoc* doc) {
    const bool isEditor = doc && UIDocGetSelectionType(doc) == names::UITextEditSelection;
    return isEditor ? &EditorOf(UIDocGetSelection(doc)) : nullptr;
}

} // namespace forms
