// The stages of a document's life, which the ways of opening and closing share:
//
//     UIDocCreate        the record, in the application's list, without a window
//     the server         binds it to a window, whose views tell the document about themselves
//     UIDocFinishOpen    applies the initial view
//     UIDocPrepareClose  tells everybody
//     UIDocDestroy       takes it apart
//
// Internal to viewer/doc.
#pragma once

#include "viewer/base/alerts.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc_record.h"

struct UIWindowHandler;

namespace viewer {

// How many runs of UIDocFinishOpen are under way: an open action may open another document.
inline int UIDocOpenNestingDepth = 0;
// The document that may be about to start full-screen mode.
inline UIDoc* UIDocOpening = nullptr;

// The handler of the windows that the built-in servers make.
extern const UIWindowHandler docWindowHandler;

void UIDocCheckNotPrinting();
// The fields that the record's size covers, and zeros for the others.
UIDocOpenParams CoveredParams(const UIDocOpenParams* params);

// Raises nothing. The document may be closed when it returns.
void UIDocFinishOpen(UIDoc* doc, UIDocViewDef* view, bool applyParams);

bool UIDocPrepareClose(UIDoc* doc, bool userClose); // false if it stays open
void UIDocDestroy(UIDoc* doc, bool callServer);
// Frees a document whose server has failed to set it up. Nobody is notified.
void DiscardDoc(UIDoc* doc);

// Whether another program has rewritten the file of a document in a frame of the viewer.
bool IsOutdated(UIDoc* doc);
UIDoc* FindOutdatedDoc(RTPath* path, const RTFileSys* fileSys); // the one that shows this file, or null
void OfferNewVersionSoon(UIDoc* doc); // because something in the old one can't be read
// Before printing: false if the user prefers the new version of the file, which is open then.
bool MayPrintVersion(UIDoc* doc);
// What to say of an error: what can't be read of an outdated document is not damaged.
RTErrorCode ReasonOf(UIDoc* doc, RTErrorCode error);

void StartPrivateHistory(UIDoc* doc);
void StopPrivateHistory(UIDoc* doc);
void InstallFindProcs(UIDoc* doc);

// An entry of the information dictionary in the host's encoding, cut to `most` bytes.
std::string InfoText(PDDoc* pdDoc, const char* key, int32_t most);

} // namespace viewer
