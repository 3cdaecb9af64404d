// Finds the target of a built-in command from its client data.
// Internal to viewer/commands.
#pragma once

#include "viewer/app/app.h"
#include "viewer/doc/doc.h"

namespace viewer {

inline UIDoc* NamedOrActiveDoc(RTWord clientData) {
    return clientData ? reinterpret_cast<UIDoc*>(clientData) : UIAppGetActiveDoc();
}

// Null unless the document is open and shown. That of a pop-up menu may have closed while the menu was up.
inline UIDoc* UsableDoc(RTWord clientData) {
    UIDoc* doc = NamedOrActiveDoc(clientData);
    return IsOpenDoc(doc) && UIDocGetPDDoc(doc) && !UIDocIsDead(doc) && UIDocGetPageView(doc) ? doc : nullptr;
}

inline UIPageView* UsablePageView(RTWord clientData) {
    UIDoc* doc = UsableDoc(clientData);
    return doc ? UIDocGetPageView(doc) : nullptr;
}

// These call `work` only if there is a target; otherwise queries return false.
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

// These raise for a document in another program's window, and for one that is in the middle of an open
// action, its own or a page's.
void RefuseExternalDoc(RTWord clientData);
void RefuseBusyDoc(RTWord clientData);

} // namespace viewer
