// Functions that the source files of the page view share.
// Internal to viewer.
#pragma once

#include "support/notifications.h"
#include "viewer/base/alerts.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/page/page_view_record.h"
#include "viewer/view/view.h"

namespace viewer {

// The number of pixels by which the view scrolls for one line. Scrolling by a whole screen normally keeps a
// strip of this size visible.
inline constexpr int32_t kLinePixels = 16;

inline constexpr PDColorSpec kBlack = {1, {0, 0, 0}};
inline constexpr PDColorSpec kWhite = {1, {kFixedOne, kFixedOne, kFixedOne}};
inline constexpr PDColorSpec kMidGray = {1, {kFixedHalf, kFixedHalf, kFixedHalf}};

inline UIPageView* PageViewOf(const UIView* view) { return ClassData<UIPageView>(view); }
inline UIPageView* PageViewOf(RTWord clientData) { return FromWord<UIPageView*>(clientData); }

inline bool HasPage(const UIPageView* pageView) { return pageView && pageView->doc && pageView->page; }
// Whether the view is on a page, even if the page could not be loaded. Commands that go to another page use
// this function instead of HasPage. Otherwise, the reader could not leave a damaged page.
inline bool IsOnSomePage(const UIPageView* pageView) {
    return pageView && pageView->doc && pageView->pageNum != -1;
}
inline bool HasLiveDoc(const UIPageView* pageView) { return pageView->doc && !UIDocIsDead(pageView->doc); }
inline bool IsReadingThread(const UIPageView* pageView) { return pageView->article.index != -1; }
int32_t PageCount(UIPageView* pageView); // 0 without a document
bool IsSlowFile(PDDoc* doc);             // whether the file's data may not have arrived yet
// Whether a page can be loaded without waiting for a server or a drive. If not, requests the missing data.
bool PageHasArrived(PDDoc* doc, int32_t pageNum);

// A guard that converts to true as long as a page view has the document that it had when the guard was
// created. Use this around calls that may close the document. The guard also keeps the data of the page view
// in memory.
class Attachment {
public:
    explicit Attachment(UIPageView* pageView)
        : hold_(pageView), pageView_(pageView), attachments_(pageView->attachments) {}
    explicit operator bool() const { return pageView_->attachments == attachments_; }

private:
    Hold<UIPageView> hold_;
    UIPageView* pageView_;
    uint32_t attachments_;
};

// --- Geometry ------------------------------------------------------------------------

struct Offset {
    int32_t x, y;
};
Offset PageOffset(UIPageView* pageView); // the position of the current page in view space
Offset ViewOrigin(UIPageView* pageView);
UIRect32 ToView(UIPageView* pageView, const UIRect& rect);
UIRect ToDevice(UIPageView* pageView, const UIRect32& rect);
UIRect OnDevice(UIPageView* pageView, const FixedRect& box);
FixedRect OnPage(const FixedMatrix& deviceToPage, const UIRect& rect);
FixedPoint PointInCorner(UIPageView* pageView); // the top left corner of the view, in page space
UIRect PageRect(UIPageView* pageView);          // the page's crop box, in device space

inline UIRect32 Common(const UIRect32& a, const UIRect32& b) {
    UIRect32 common;
    UIRect32Intersect(&a, &b, &common);
    return common;
}

// Returns the rectangle around the contents and the annotations of the page, cut off at the edges of its crop
// box. White paths do not count as contents. If the contents draw nothing else inside the crop box, returns
// the whole crop box.
//
// Annotations with the flag kAnnotHidden are included only if the preference kPrefFitAnnotations is set.
FixedRect VisibleContent(PDPage* page);
inline bool IsSideways(PDPage* page) { return PDPageGetRotate(page) % 180 == 90; }
// The total width that the blank margins beside the content of a page must have, so that zooming to the
// content leaves them out. If they are narrower, the whole width of the page is fitted instead.
inline constexpr Fixed kLeastBlankWidth = IntToFixed(36);

Fixed ZoomFor(UIPageView* pageView, PDPage* page, UIZoomType type, Fixed fixedZoom);
FixedMatrix PageMatrix(PDPage* page, Fixed zoom);
void UpdateMatrices(UIPageView* pageView); // call this after a change of the page or the zoom

// --- Navigation ----------------------------------------------------------------------

// Makes each visible page the current one in turn, and calls `work` if the page could be loaded.
template <class Work> void ForEachVisiblePage(UIPageView* pageView, Work work) {
    const int32_t first = UIPageViewGetFirstVisiblePageNum(pageView),
                  last = UIPageViewGetLastVisiblePageNum(pageView);
    const PageSwitch back(pageView, -1);
    for (int32_t pageNum = first; pageNum <= last; pageNum++) {
        if (!UIPageViewPageNumIsVisible(pageView, pageNum)) continue;
        UIPageViewSetPageNum(pageView, pageNum);
        if (pageView->page) work();
    }
}

// Goes to a page at the reader's request. If an article is being read, restores the default zoom first.
void TurnToPage(UIPageView* pageView, int32_t pageNum);
void CancelGoToAtIdle(UIPageView* pageView);

// Shows an error of the current page to the user. If the transfer of the file was aborted, raises the error
// instead.
void ReportPageError(UIPageView* pageView, RTErrorCode error);

// --- Listeners for changes of the document -----------------------------------------------

template <UINotification notification>
void Listen(UIPageView* pageView, bool listen, typename UIListenerOf<notification>::Type listener) {
    const auto change = listen ? UIExtensionMgrRegisterNotification : UIExtensionMgrUnregisterNotification;
    change(notification, nullptr, UIListener<notification>(listener), ToWord(pageView));
}

void ListenForPageChanges(UIPageView* pageView, bool listen);
void ListenForAnnotChanges(UIPageView* pageView, bool listen);

// --- The procedures of the view class ------------------------------------------------------

RTBool PageViewDoClick(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers);
RTBool PageViewDoRightClick(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers);
RTBool PageViewDoAdjustCursor(UIView* view, int32_t x, int32_t y);
void PageViewDoSize(UIView* view, int32_t width, int32_t height);
void PageViewDoLeave(UIView* view);

// --- Annotations ---------------------------------------------------------------------------

inline void ForgetAnnotEntries(UIPageView* pageView) { pageView->annots.page = -1; }
void PageViewDrawAnnots(UIPageView* pageView, const UIRect* update, RTWord);
void RegisterAnnotSelectionServer();
const PDAnnot* SelectedAnnot(UIDoc* doc); // null if none is selected
bool IsOnPage(UIPageView* pageView, PDAnnot annot, int32_t pageNum);
// If the pop-up of a note is shown, moves it to the current position of the note.
void PlaceOpenNote(UIPageView* pageView);

// Calls the CursorLeave procedure for the annotation that the pointer was last on.
void LeaveHoveredAnnot();
// Calls the CursorLeave procedure if the pointer was last on `annot`. Call this before `annot` is removed
// from its page.
void LeaveHoveredAnnot(PDAnnot annot);

} // namespace viewer
