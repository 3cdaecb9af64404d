// The stages of a document's life, which the ways of opening and closing share:
//
//     UIDocCreate           creates the record, without a window, and adds it to the application's list
//     the document server   gives the document a window, whose views register themselves with the document
//     UIDocFinishOpen       applies the initial view
//     UIDocPrepareClose     clears the selection, and notifies listeners that the document will be closed
//     UIDocDestroy          removes the document from its window and from the list, and frees the record
//
// Internal to viewer/doc.
#pragma once

#include "viewer/base/alerts.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc_record.h"

struct UIWindowHandler;

namespace viewer {

// The number of calls of UIDocFinishOpen that are running. A document can open another one while it is being
// opened.
inline int UIDocOpenNestingDepth = 0;
// The document that is being opened, while the viewer decides whether to start full-screen mode for it. Null
// at any other time.
inline UIDoc* UIDocOpening = nullptr;

extern const UIWindowHandler docWindowHandler;

void UIDocCheckNotPrinting();
// Returns a copy of `params`. Fields that params->size does not cover are zero in the copy.
UIDocOpenParams CoveredParams(const UIDocOpenParams* params);

// Applies the initial view to a new document. Raises no errors. The document may have been closed when this
// function returns.
void UIDocFinishOpen(UIDoc* doc, UIDocViewDef* view, bool applyParams);

bool UIDocPrepareClose(UIDoc* doc, bool userClose); // false if it stays open
void UIDocDestroy(UIDoc* doc, bool callServer);
// Frees a document after its document server has failed to give it a window. Listeners are not notified.
void DiscardDoc(UIDoc* doc);

// Whether another program has rewritten the file of `doc` since it was opened. Returns false for external
// documents.
bool IsOutdated(UIDoc* doc);
// Returns an open document that shows an old version of this file, or null if there is none.
UIDoc* FindOutdatedDoc(RTPath* path, const RTFileSys* fileSys);
// Called before the print dialog for `doc` appears. If another program has rewritten the file, asks the user
// whether to see the new version, unless the user has already declined that. Returns false if the user
// accepts, so that the old version is not printed. Also returns false if the document was closed meanwhile.
bool MayPrintVersion(UIDoc* doc);
// Returns the error that is shown to the user in place of `error`, or 0 if nothing is shown. Normally, this
// is `error` itself.
//
// The result is different if another program has rewritten the file since it was opened. If the new version
// is still to be offered or shown, the result is 0, and the user is asked as soon as possible whether to see
// it. If the document keeps showing the old version, and parts of that are lost, the result is
// kErrorFileRewritten. But if `error` is already kErrorFileRewritten, it is returned unchanged.
RTErrorCode ReasonOf(UIDoc* doc, RTErrorCode error);

void StartPrivateHistory(UIDoc* doc);
void StopPrivateHistory(UIDoc* doc);
void InstallFindProcs(UIDoc* doc);

} // namespace viewer
