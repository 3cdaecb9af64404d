// The history: lists of the views that the reader has seen, for going back and forward.
//
// The application has one list for all its documents. Each document in another program's window has a list of
// its own. Going back can open a closed document again.
#pragma once

#include "viewer/base/types.h"

struct UIViewHistory;

inline constexpr int32_t kAppHistoryLimit = 64;
inline constexpr int32_t kDocHistoryLimit = 32;

VELX_API UIViewHistory* UIViewHistoryNew(int32_t limit);    // null if there is not enough memory
VELX_API void UIViewHistoryDestroy(UIViewHistory* history); // null is ignored

// Adds the current view of the document to the history. Does nothing if the view equals the current entry, or
// while the history is suspended or a view is being resized. Consecutive small steps of scrolling make only
// one entry.
VELX_API void UIViewHistoryRecord(UIViewHistory* history, UIDoc* doc);
// Adds the current view of the document even if it equals the current entry. If `doc` is null, adds a
// placeholder, which the next new entry replaces.
VELX_API void UIViewHistoryAdd(UIViewHistory* history, UIDoc* doc);

VELX_API RTBool UIViewHistoryCanGoBack(UIViewHistory* history);
VELX_API RTBool UIViewHistoryCanGoForward(UIViewHistory* history);
VELX_API void UIViewHistoryGoBack(UIViewHistory* history);
VELX_API void UIViewHistoryGoForward(UIViewHistory* history);

// Between these calls, UIViewHistoryRecord does nothing. The calls may be nested. The last call of
// UIAppResumeViewHistory updates the controls of `doc`, which may be null.
VELX_API void UIAppSuspendViewHistory();
VELX_API void UIAppResumeViewHistory(UIDoc* doc);

// The state that all histories share.
struct UIViewHistoryState {
    UIViewHistory* history = nullptr; // the application's history, which it creates and destroys
    // While this is above 0, each scrolling movement counts as a small step. Consecutive small steps make
    // only one entry of the history.
    int16_t autoScrollDepth = 0;
    int16_t suspendDepth = 0;
    int16_t resizeDepth = 0; // while this is above 0, a view is being resized, which is not recorded
    // Whether the user is going back or forward in the history. If a document must be opened for this, it
    // does not start full-screen mode. It runs its open action only if the action just goes to a page.
    bool navigating = false;
    // Whether UIDocOpenFromPDDocWithParams stores a title for a document if the caller gives none. The stored
    // title is the name of the file or, for some documents, the title in the information dictionary. If no
    // title is stored, UIDocGetTitle returns the current name of the file.
    bool titleFromDocument = true;
    bool recordedWhileScrolling = false;
};

namespace viewer {

UIViewHistoryState& ViewHistoryState();

// Changes the page number in the current entry after pages were inserted or deleted.
void RenumberCurrentView(UIViewHistory* history, int32_t pageNum);

// Makes scrolling count as a small step while this object exists. Consecutive small steps make only one entry
// of the history.
class ScrollStep {
public:
    ScrollStep() { ViewHistoryState().autoScrollDepth++; }
    ~ScrollStep() { ViewHistoryState().autoScrollDepth--; }
    ScrollStep(const ScrollStep&) = delete;
    ScrollStep& operator=(const ScrollStep&) = delete;
};

} // namespace viewer
