// The selected text of a document in its page view: copying it, scrolling to it and drawing it again.
#include "docmodel/text/text_select.h"
#include "support/atom.h"
#include "viewer/base/alerts.h"
#include "viewer/doc/selection.h"
#include "viewer/page/internals.h"
#include "viewer/page/page_view_server.h"
#include "viewer/tools/text_selection.h"

using namespace viewer;

PDTextSelect* UIPageViewGetTextSelection(UIPageView* pageView) {
    return pageView->doc ? FromWord<PDTextSelect*>(UIDocGetSelectionByType(pageView->doc, atom::Text))
                         : nullptr;
}

void UIPageViewSetTextSelection(UIPageView* pageView, PDTextSelect* selection) {
    UIDocSetSelection(pageView->doc, atom::Text, ToWord(selection), true);
}

void UIPageViewCopyTextSelection(UIPageView* pageView) {
    CallSlot(pageView->server, &UIPageViewServer::copyTextSelection, pageView);
}

// Returns where the left or top edge of the view must be, so that the view shows a range of the page. If the
// range fits into the view, it is centered. Otherwise, the view begins a few pixels before the range.
static int16_t StartAround(int32_t start, int32_t length, int32_t viewLength) {
    constexpr int32_t kLead = 10;
    return Narrow(start - (length < viewLength ? (viewLength - length) / 2 : kLead));
}

void UIPageViewShowTextSelection(UIPageView* pageView) {
    PDTextSelect* selection = UIPageViewGetTextSelection(pageView);
    if (!selection) return;
    const PageViewOperation operation(pageView);
    FixedRect box;
    PDTextSelectGetBoundingRect(selection, &box);
    UIPageViewGoTo(pageView, PDTextSelectGetPage(selection));
    if (!HasPage(pageView)) return;
    UIRect text, seen;
    UIPageRectToEncDevice(pageView, &box, &text);
    UIPageViewGetAperture(pageView, &seen);
    if (Common(Widen(seen), Widen(text)) == Widen(text) && !IsEmpty(text)) return;
    UIPageViewScrollTo(pageView, StartAround(text.left, Width(text), Width(seen)),
                       StartAround(text.top, Height(text), Height(seen)));
}

void UIPageViewInvalidateTextSelection(UIPageView* pageView) {
    PDTextSelect* selection = UIPageViewGetTextSelection(pageView);
    if (!selection) return;
    // The selection can extend over several pages.
    const RTErrorCode error =
        RTTry([&] { ForEachVisiblePage(pageView, [&] { UIPageViewInvalidateText(pageView, selection); }); });
    UIDocAlertError(pageView->doc, kAlertContextPlain, error);
}
