// Finds the document on which a built-in command acts, from the client data of the command.
// Internal to viewer/commands.
#pragma once

#include "viewer/app/app.h"
#include "viewer/doc/doc.h"

namespace viewer {

inline UIDoc* NamedOrActiveDoc(RTWord clientData) {
    return clientData ? reinterpret_cast<UIDoc*>(clientData) : UIAppGetActiveDoc();
}

// Returns the document on which the command acts, or null if it is not open or not shown. The document of a
// pop-up menu may have been closed while the menu was open.
inline UIDoc* UsableDoc(RTWord clientData) {
    UIDoc* doc = NamedOrActiveDoc(clientData);
    return IsOpenDoc(doc) && UIDocGetPDDoc(doc) && !UIDocIsDead(doc) && UIDocGetPageView(doc) ? doc : nullptr;
}

inline UIPageView* UsablePageView(RTWord clientData) {
    UIDoc* doc = UsableDoc(clientData);
    return doc ? UIDocGetPageView(doc) : nullptr;
}

// These functions call `work` with the document on which a command acts, or with the page view of that
// document. `clientData` is that of the command. If the document is not open or not shown, these functions do
// nothing, or return false.
template <class Work> void WithDoc(RTWord clientData, Work work) {
    if (UIDoc* doc = UsableDoc(clientData)) work(doc);
}
template <class Work> void WithPageView(RTWord clientData, Work work) {
    if (UIPageView* pageView = UsablePageView(clientData)) work(pageView);
}
template <class Question> bool AskDoc(RTWord clientData, Question question) {
    UIDoc* doc = UsableDoc(clientData);
    return doc && question(doc);
}
template <class Question> bool AskPageView(RTWord clientData, Question question) {
    UIPageView* pageView = UsablePageView(clientData);
    return pageView && question(pageView);
}

// RefuseExternalDoc raises an error if the document is external (UIDocIsExternal). RefuseBusyDoc raises an
// error during an action that was triggered by opening the document, or by going to a page or leaving it.
void RefuseExternalDoc(RTWord clientData);
void RefuseBusyDoc(RTWord clientData);

} // namespace viewer
