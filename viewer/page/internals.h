// What the files of the page view share among themselves.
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

inline constexpr int32_t kLinePixels = 16; // one step of scrolling, and what stays in sight of a screen

inline constexpr PDColorSpec kBlack = {1, {0, 0, 0}};
inline constexpr PDColorSpec kWhite = {1, {kFixedOne, kFixedOne, kFixedOne}};
inline constexpr PDColorSpec kMidGray = {1, {kFixedHalf, kFixedHalf, kFixedHalf}};

// The page view of a view, or that which is the client data of a procedure.
inline UIPageView* PageViewOf(const UIView* view) { return ClassData<UIPageView>(view); }
inline UIPageView* PageViewOf(RTWord clientData) { return FromWord<UIPageView*>(clientData); }

inline bool HasPage(const UIPageView* pageView) { return pageView && pageView->doc && pageView->page; }
// Also true on a page that could not be loaded, because that must not block access to the other pages.
inline bool IsOnSomePage(const UIPageView* pageView) {
    return pageView && pageView->doc && pageView->pageNum != -1;
}
inline bool HasLiveDoc(const UIPageView* pageView) { return pageView->doc && !UIDocIsDead(pageView->doc); }
inline bool IsReadingThread(const UIPageView* pageView) { return pageView->article.index != -1; }
int32_t PageCount(UIPageView* pageView); // 0 without a document
bool IsSlowFile(PDDoc* doc);             // its data may not be there yet
// Whether a page can be shown without waiting for a server or a drive. If not, it is asked for.
bool PageHasArrived(PDDoc* doc, int32_t pageNum);

// Keeps the record of a page view for the length of a call that may close its document, and tells
// afterwards whether that document is still attached.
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
Offset PageOffset(UIPageView* pageView); // of the current page in view space
Offset ViewOrigin(UIPageView* pageView);
UIRect32 ToView(UIPageView* pageView, const UIRect& rect);
UIRect ToDevice(UIPageView* pageView, const UIRect32& rect);
UIRect OnDevice(UIPageView* pageView, const FixedRect& box);
FixedRect OnPage(const FixedMatrix& deviceToPage, const UIRect& rect);
FixedPoint PointInCorner(UIPageView* pageView); // the top left one of the view, in page space
UIRect PageRect(UIPageView* pageView);          // the crop box in device space

inline UIRect32 Common(const UIRect32& a, const UIRect32& b) {
    UIRect32 common;
    UIRect32Intersect(&a, &b, &common);
    return common;
}

// What is drawn on the page, with its annotations.
FixedRect VisibleContent(PDPage* page);
// Whether the page is turned by a quarter, so that its width is shown as its height.
inline bool IsSideways(PDPage* page) { return PDPageGetRotate(page) % 180 == 90; }
// Content that leaves less than this of a page's width free is fitted as the whole page is.
inline constexpr Fixed kLeastBlankWidth = IntToFixed(36);

Fixed ZoomFor(UIPageView* pageView, PDPage* page, UIZoomType type, Fixed fixedZoom);
FixedMatrix PageMatrix(PDPage* page, Fixed zoom);
void UpdateMatrices(UIPageView* pageView); // for its page and zoom

// --- Navigation ----------------------------------------------------------------------

// Calls the work with each visible page current in turn.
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

// As the reader's command: an article that is being read gives the default zoom back first.
void TurnToPage(UIPageView* pageView, int32_t pageNum);
void CancelGoToAtIdle(UIPageView* pageView);

// Shows an error of the current page, or raises it again when the file was aborted.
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
const PDAnnot* SelectedAnnot(UIDoc* doc); // null if none
bool IsOnPage(UIPageView* pageView, PDAnnot annot, int32_t pageNum);
void PlaceOpenNote(UIPageView* pageView); // moves the pop-up, if one is shown, to where its note is now

// Notify the annotation under the pointer that the pointer has left it: any annotation, or only this one.
void LeaveHoveredAnnot();
void LeaveHoveredAnnot(PDAnnot annot);

} // namespace viewer
