// The selection of a document, and the edit commands.
//
// A document has at most one selection: a word of data with a type, such as "Text" or "Annotation". The
// server that is registered for the type owns the data and implements all operations on it.
//
// While a text edit is active in the document, keys and most edit commands go there instead.
#pragma once

#include "viewer/base/types.h"

// The callback of UIDocEnumSelection. Returns false to stop the enumeration.
using UIDocSelectionEnumProc = RTBool (*)(UIDoc* doc, RTWord clientData, RTWord item);

// The procedures for selections of one type. All except getType may be null. If a query such as canCopy is
// missing, its result counts as true.
struct UIDocSelectionServer {
    int32_t size = sizeof(UIDocSelectionServer);
    RTAtom (*getType)() = nullptr;
    void (*gainSelection)(UIDoc* doc, RTWord data, RTBool highlight) = nullptr;
    // addToSelection and removeFromSelection return the new data of the selection.
    RTWord (*addToSelection)(UIDoc* doc, RTWord data, RTWord item, RTBool highlight) = nullptr;
    void (*loseSelection)(UIDoc* doc, RTWord data, RTBool highlight) = nullptr; // frees the data
    RTWord (*removeFromSelection)(UIDoc* doc, RTWord data, RTWord item, RTBool highlight) = nullptr;
    RTBool (*canSelectAll)(UIDoc* doc, RTWord data) = nullptr;
    void (*selectAll)(UIDoc* doc, RTWord data) = nullptr;
    RTBool (*canShowProperties)(UIDoc* doc, RTWord data) = nullptr;
    void (*showProperties)(UIDoc* doc, RTWord data) = nullptr;
    RTBool (*canDelete)(UIDoc* doc, RTWord data) = nullptr; // this viewer neither deletes nor cuts
    RTBool (*deleteSelection)(UIDoc* doc, RTWord data) = nullptr;
    RTBool (*canCopy)(UIDoc* doc, RTWord data) = nullptr;
    RTBool (*copy)(UIDoc* doc, RTWord data) = nullptr; // returns whether something was copied
    void (*enumerate)(UIDoc* doc, RTWord data, UIDocSelectionEnumProc procedure, RTWord clientData) = nullptr;
    void (*showSelection)(UIDoc* doc, RTWord data) = nullptr; // scrolls to the selection
    RTBool (*canCut)(UIDoc* doc, RTWord data) = nullptr;
    RTBool (*cut)(UIDoc* doc, RTWord data) = nullptr;
    RTBool (*canPaste)(UIDoc* doc) = nullptr;
    void (*paste)(UIDoc* doc) = nullptr;
    RTBool (*keyDown)(UIDoc* doc, RTWord data, uint16_t key, int16_t modifiers) = nullptr; // true if handled
    void (*selectionDrawn)(UIDoc* doc, RTWord data) = nullptr; // called after the page was drawn over it
};

// Registers a selection server, which replaces the earlier one for its type. The caller keeps ownership of
// the record. Raises kErrorBadParameter if the record is invalid.
VELX_API RTBool UIDocRegisterSelectionServer(const UIDocSelectionServer* server);
VELX_API const UIDocSelectionServer* UIDocGetSelectionServerByType(RTAtom type);

// --- Changing the selection --------------------------------------------------------------

VELX_API RTBool UIDocCanChangeSelection(UIDoc* doc);
// Makes `data` the selection of the document. Returns false, and leaves `data` to the caller, if no selection
// server is registered for `type`, or if the end of the previous selection has closed the document.
VELX_API RTBool UIDocSetSelection(UIDoc* doc, RTAtom type, RTWord data, RTBool highlight);
VELX_API RTBool UIDocClearSelection(UIDoc* doc, RTBool highlight);
VELX_API RTBool UIDocCanAddToSelection(UIDoc* doc);
// These functions change the current selection. They return false if the selection is not of `type`, or if
// its server does not support the change.
VELX_API RTBool UIDocAddToSelection(UIDoc* doc, RTAtom type, RTWord item, RTBool highlight);
VELX_API RTBool UIDocRemoveFromSelection(UIDoc* doc, RTAtom type, RTWord item, RTBool highlight);

// Selects an annotation, and returns whether that was possible. The data of the selection is the address of a
// copy of `annot`. When the selection ends, the selection server releases this copy with RTfree.
VELX_API RTBool UIDocSelectAnnot(UIDoc* doc, LumObj annot);
VELX_API RTBool UIDocIsAnnotSelected(UIDoc* doc, LumObj annot);

// --- Using the selection -------------------------------------------------------------------

VELX_API RTWord UIDocGetSelection(UIDoc* doc);
VELX_API RTAtom UIDocGetSelectionType(UIDoc* doc);                // kNoAtom if there is none
VELX_API RTWord UIDocGetSelectionByType(UIDoc* doc, RTAtom type); // 0 if it has another type
VELX_API void UIDocShowSelection(UIDoc* doc);
VELX_API void UIDocSelectionWasDrawn(UIDoc* doc); // called when a page was drawn completely
VELX_API void UIDocEnumSelection(UIDoc* doc, UIDocSelectionEnumProc procedure, RTWord clientData);
VELX_API RTBool UIDocCanDoSelectionProperties(UIDoc* doc);
VELX_API void UIDocDoSelectionProperties(UIDoc* doc);

// --- Edit commands ---------------------------------------------------------------------------

VELX_API RTBool UIDocCanUndo(UIDoc* doc);
VELX_API void UIDocUndo(UIDoc* doc);
VELX_API RTBool UIDocCanCutSelection(UIDoc* doc); // always false
VELX_API void UIDocCutSelection(UIDoc* doc);
VELX_API RTBool UIDocCanCopySelection(UIDoc* doc);
VELX_API void UIDocCopySelection(UIDoc* doc);
VELX_API RTBool UIDocCanPaste(UIDoc* doc);
VELX_API void UIDocPaste(UIDoc* doc);
VELX_API RTBool UIDocCanDeleteSelection(UIDoc* doc); // always false
VELX_API RTBool UIDocDeleteSelection(UIDoc* doc);
VELX_API RTBool UIDocCanSelectAll(UIDoc* doc);
VELX_API void UIDocSelectAll(UIDoc* doc);

// These functions check or perform an edit command, given by its UIEditOp. Closing the document is one of
// these commands.
VELX_API RTBool UIDocCanPerformTaskOp(UIDoc* doc, int16_t command);
VELX_API void UIDocPerformTaskOp(UIDoc* doc, int16_t command);

// The tags for commands of the active text edit. UIViewGetValue returns whether the command is possible, and
// UIViewSetValue performs it.
enum UITextEditCommand : int32_t {
    kTextCommandSelectAll = 11,
    kTextCommandUndo = 13,
    kTextCommandCut = 14,
    kTextCommandCopy = 15,
    kTextCommandPaste = 16,
    kTextCommandClear = 17,
    kTextCommandKey = 18, // can only be set, to the address of a UITextEditKey
};
struct UITextEditKey {
    uint16_t key;
    int16_t modifiers;
};

VELX_API void UIDocSetActiveTextEdit(UIDoc* doc, UIView* view); // null if there is none
