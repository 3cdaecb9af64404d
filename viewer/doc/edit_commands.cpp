// The edit commands and keys of a document. Most of them go to the active text edit if there is one, and
// otherwise to a selection server.
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc_record.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/selection.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/tool.h"
#include "viewer/view/view.h"

using namespace viewer;
using Server = UIDocSelectionServer;

namespace {

bool TextEditCan(UIDoc* doc, UITextEditCommand command) {
    return UIViewGetValue(doc->activeTextEdit, command) != 0;
}
void TextEditDo(UIDoc* doc, UITextEditCommand command) { UIViewSetValue(doc->activeTextEdit, command, 0); }

// Returns the server of the current selection. If nothing is selected, returns the one for graphics if the
// active tool selects graphics, and otherwise that for text.
const Server* EditServer(UIDoc* doc) {
    if (doc->selection.server) return doc->selection.server;
    UITool* tool = UIAppGetActiveTool();
    const bool graphics = tool && UIToolGetType(tool) == atom::SelectGraphics;
    return UIDocGetSelectionServerByType(graphics ? atom::Bitmap : atom::Text);
}

const Server* PasteServer(UIDoc* doc) {
    const Server* candidates[] = {EditServer(doc), UIAppGetClipboardServer()};
    for (const Server* server : candidates) {
        if (HasSlot(server, &Server::paste) && CallSlotOr(true, server, &Server::canPaste, doc))
            return server;
    }
    return nullptr;
}

void CopyByServer(UIDoc* doc) {
    if (!UIAppNoteClipboardCopy(kCopyWillBegin)) return;
    const Server* server = doc->selection.server;
    bool copied = false;
    const RTErrorCode error = RTTry([&] { copied = server->copy(doc, doc->selection.data); });
    if (copied) UIAppSetClipboardServer(const_cast<Server*>(server));
    UIAppNoteClipboardCopy(copied ? kCopySucceeded : kCopyFailed);
    if (error) Raise(error);
}

constexpr struct Task {
    UIEditOp code;
    RTBool (*can)(UIDoc* doc);
    void (*perform)(UIDoc* doc);
} kTasks[] = {
    {kEditClose, [](UIDoc*) -> RTBool { return true; }, [](UIDoc* doc) { UIDocClose(doc, false); }},
    {kEditUndo, UIDocCanUndo, UIDocUndo},
    {kEditCut, UIDocCanCutSelection, UIDocCutSelection},
    {kEditCopy, UIDocCanCopySelection, UIDocCopySelection},
    {kEditPaste, UIDocCanPaste, UIDocPaste},
    {kEditClear, UIDocCanDeleteSelection, [](UIDoc* doc) { UIDocDeleteSelection(doc); }},
    {kEditSelectAll, UIDocCanSelectAll, UIDocSelectAll},
};

const Task* FindTask(int16_t code) {
    for (const Task& task : kTasks) {
        if (task.code == code) return &task;
    }
    return nullptr;
}

// Updates the cursor after a key, which may have changed what a click would do. In full-screen mode, this
// must not make a hidden cursor visible again.
void RefreshCursor(UIDoc* doc) {
    const bool mayBeHidden =
        UIDocIsFullScreenDoc(doc) && !ViewerPrefs(doc).disableFullscreen && PrefFlag(kPrefFullScreenCursor);
    if (!mayBeHidden) UIPageViewAdjustThatCursor(doc->pageView);
}

} // namespace

void UIDocSetActiveTextEdit(UIDoc* doc, UIView* view) { doc->activeTextEdit = view; }

RTBool UIDocCanUndo(UIDoc* doc) { return TextEditCan(doc, kTextCommandUndo); }
void UIDocUndo(UIDoc* doc) { TextEditDo(doc, kTextCommandUndo); }

// The viewer does not change documents, so it neither cuts nor deletes selections.
RTBool UIDocCanCutSelection(UIDoc*) { return false; }
void UIDocCutSelection(UIDoc*) {}
RTBool UIDocCanDeleteSelection(UIDoc*) { return false; }
RTBool UIDocDeleteSelection(UIDoc*) { return false; }

RTBool UIDocCanCopySelection(UIDoc* doc) {
    if (doc->activeTextEdit) return TextEditCan(doc, kTextCommandCopy);
    const Server* server = doc->selection.server;
    return HasSlot(server, &Server::copy) &&
           CallSlotOr(true, server, &Server::canCopy, doc, doc->selection.data);
}

void UIDocCopySelection(UIDoc* doc) {
    if (!UIDocCanCopySelection(doc)) return;
    // The server's procedure canCopy may have ended the selection.
    if (!doc->activeTextEdit && !HasSlot(doc->selection.server, &Server::copy)) return;
    UIAppEmptyClipboard();
    if (doc->activeTextEdit)
        TextEditDo(doc, kTextCommandCopy);
    else
        CopyByServer(doc);
}

RTBool UIDocCanPaste(UIDoc* doc) {
    return doc->activeTextEdit ? TextEditCan(doc, kTextCommandPaste) : PasteServer(doc) != nullptr;
}

void UIDocPaste(UIDoc* doc) {
    if (doc->activeTextEdit)
        TextEditDo(doc, kTextCommandPaste);
    else
        CallSlot(PasteServer(doc), &Server::paste, doc);
}

RTBool UIDocCanSelectAll(UIDoc* doc) {
    if (doc->activeTextEdit) return TextEditCan(doc, kTextCommandSelectAll);
    const Server* server = EditServer(doc);
    return UIDocCanChangeSelection(doc) && HasSlot(server, &Server::selectAll) &&
           CallSlotOr(true, server, &Server::canSelectAll, doc, doc->selection.data);
}

void UIDocSelectAll(UIDoc* doc) {
    if (doc->activeTextEdit)
        TextEditDo(doc, kTextCommandSelectAll);
    else if (UIDocCanSelectAll(doc))
        EditServer(doc)->selectAll(doc, doc->selection.data);
}

RTBool UIDocCanPerformTaskOp(UIDoc* doc, int16_t command) {
    return CallSlot(FindTask(command), &Task::can, doc);
}

void UIDocPerformTaskOp(UIDoc* doc, int16_t command) { CallSlot(FindTask(command), &Task::perform, doc); }

// --- Keys ----------------------------------------------------------------------------------------

RTBool UIDocDoKeyDown(UIDoc* doc, uint16_t key, int16_t modifiers) {
    // Esc is handled first, so that nothing in the document can keep the user from leaving full-screen mode.
    if (key == kKeyEscape && UIAppDoingFullScreen() && PrefFlag(kPrefFullScreenEscape)) {
        UIAppEndFullScreen();
        return true;
    }
    if (doc->activeTextEdit) {
        UITextEditKey pressed = {key, modifiers};
        UIViewSetValue(doc->activeTextEdit, kTextCommandKey, ToWord(&pressed));
        return true;
    }

    const DocWatch watch(doc); // a key may turn the page, whose actions may close the document
    RefreshCursor(doc);
    bool handled =
        CallSlot(doc->selection.server, &Server::keyDown, doc, doc->selection.data, key, modifiers);
    if (!handled && watch && doc->pageView) handled = UIPageViewDoKeyDown(doc->pageView, key, modifiers);
    if (!watch) return handled;
    if (!handled && key == kKeyDelete) handled = UIDocDeleteSelection(doc);
    RefreshCursor(doc);
    return handled;
}

void UIDocAdjustThatCursor() { UIViewAdjustThatCursor(); }
