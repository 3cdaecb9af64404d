// Going back and forward: lists of the views that the reader has seen.
//
// The application keeps one list for all its documents, and each document in another program's window
// has its own. An entry remembers the file too, so going back opens a closed document again.
#pragma once

#include "viewer/base/types.h"

struct UIViewHistory;

inline constexpr int32_t kAppHistoryLimit = 64;
inline constexpr int32_t kDocHistoryLimit = 32;

VELX_API UIViewHistory* UIViewHistoryNew(int32_t limit);    // null without memory
VELX_API void UIViewHistoryDestroy(UIViewHistory* history); // null is ignored

// Adds the document's view if it differs from the current entry and nothing suspends the history.
VELX_API void UIViewHistoryRecord(UIViewHistory* history, UIDoc* doc);
// Adds it in any case. Null adds a placeholder for "no document", which the next entry replaces.
VELX_API void UIViewHistoryAdd(UIViewHistory* history, UIDoc* doc);

VELX_API RTBool UIViewHistoryCanGoBack(UIViewHistory* history);
VELX_API RTBool UIViewHistoryCanGoForward(UIViewHistory* history);
VELX_API void UIViewHistoryGoBack(UIViewHistory* history);
VELX_API void UIViewHistoryGoForward(UIViewHistory* history);

// Counted. The document, which may be null, is notified to pass on its changes when the last one ends.
VELX_API void UIAppSuspendViewHistory();
VELX_API void UIAppResumeViewHistory(UIDoc* doc);

// What all lists share.
struct UIViewHistoryState {
    UIViewHistory* history = nullptr; // the application's, which makes and destroys it
    int16_t autoScrollDepth = 0;      // steps of scrolling in a row make one entry
    int16_t suspendDepth = 0;
    int16_t resizeDepth = 0;       // fitting a page to a new size is not recorded
    bool navigating = false;       // documents are opened without their placement and open action
    bool titleFromDocument = true; // false: a document that is opened keeps the title it is given
    bool recordedWhileScrolling = false;
};

namespace viewer {

UIViewHistoryState& ViewHistoryState();

// To be called when the page of the current entry gets another number.
void RenumberCurrentView(UIViewHistory* history, int32_t pageNum);

// Marks the scrolling in its scope as one of many small steps.
class ScrollStep {
public:
    ScrollStep() { ViewHistoryState().autoScrollDepth++; }
    ~ScrollStep() { ViewHistoryState().autoScrollDepth--; }
    ScrollStep(const ScrollStep&) = delete;
    ScrollStep& operator=(const ScrollStep&) = delete;
};

} // namespace viewer
