#include "plugins/forms/fillin/focus.h"

#include "platform/windows/message.h"
#include "platform/windows/window.h"
#include "plugins/forms/base/hooks.h"
#include "plugins/forms/base/text.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/web/support/plug_in.h"
#include "viewer/app/app.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/page_view.h"
#include "viewer/view/window.h"

#include <map>

namespace forms {
namespace {

// The page views that show a new page, with the number of this page. An entry is removed when it is decided
// whether the first field of the page gets the focus.
std::map<UIPageView*, int32_t> newPages;

// The widget that had the focus last. Tab continues from there if no field has the focus.
struct {
    UIPageView* pageView = nullptr;
    int32_t pageNum = 0, annotIndex = 0;
} lastFocus;

// Returns the next widget to which Tab goes after the annotation with the index `from`, or with Shift the
// previous one.
LumObj TabStopBeyond(PDPage* page, int32_t from, int16_t modifiers) {
    const int32_t step = modifiers & kModifierShift ? -1 : 1, count = PDPageGetNumAnnots(page);
    LumObj found;
    for (int32_t i = from + step; i >= 0 && i < count && LumObjIsNull(found); i += step) {
        RTTryRead([&] {
            if (const LumObj next = PDPageGetAnnot(page, i); IsTabStop(next)) found = next;
        });
    }
    return found;
}

// Returns the scroll position, in one direction, that centers the range between `from` and `to`. A range that
// is too long begins just inside the view.
int16_t ScrollTarget(int from, int to, int room) {
    constexpr int kMargin = 10;
    return int16_t(from - (to - from < room ? (room - (to - from)) / 2 : kMargin));
}

void MoveFocus(UIPageView* pageView, LumObj from, LumObj to, int16_t modifiers) {
    const ViewWatch doc(UIPageViewGetUIDoc(pageView));
    FormsEvent event = {.doc = UIDocGetPDDoc(doc.Get()),
                        .field = FormsFieldFromAnnot(from),
                        .nextField = FormsFieldFromAnnot(to),
                        .key = VK_TAB,
                        .modifiers = uint32_t(modifiers)};
    FormsHookListRun(kHookFocusWillMove, event);
    if (doc && !event.cancel) UIDocClearSelection(doc.Get(), true);
    if (doc && !event.cancel) {
        ScrollIntoView(pageView, to);
        GiveFocus(pageView, to);
    }
    if (doc) FormsHookListRun(kHookFocusDidMove, event);
}

// Whether a field has a value. Such a field does not get the focus automatically, because the next key would
// replace the value.
bool IsFilledIn(LumObj annot) {
    bool isFilledIn = true; // also if the value cannot be read
    RTTryRead([&] {
        const LumObj value = FormsFieldGetValue(FormsFieldFromAnnot(annot));
        isFilledIn = !LumObjIsNull(value) && !(IsString(value) && FormsValueToText(value).empty());
    });
    return isFilledIn;
}

// Gives the focus to the first field of a new page, unless the user has selected or found something, or works
// in another window.
void OnPageViewDidDraw(UIPageView* pageView, RTWord) {
    const auto found = newPages.find(pageView);
    if (found == newPages.end() || UIPageViewGetPageNum(pageView) != found->second) return;
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    UIWindow* window = UIDocGetUIWindow(doc);
    const bool isBusy = UIDocGetSelectionType(doc) != kNoAtom || !window || WinQueryCapture();
    if (!isBusy && !UIWindowIsKey(window)) return;
    const LumObj first = isBusy ? LumObj() : NextTabStop(pageView, {}, 0);
    if (!LumObjIsNull(first) && !IsInSight(pageView, first))
        return; // The field gets the focus when the user scrolls to it.
    newPages.erase(pageView);
    if (!LumObjIsNull(first) && !IsFilledIn(first)) GiveFocus(pageView, first);
}

// When a document comes to the front, draws its page again if this page is new. OnPageViewDidDraw is then
// called again, and can give the focus to the first field. It does not do so while the window is in the
// background.
void OnDocDidActivate(UIDoc* doc, RTWord) {
    UIPageView* pageView = UIDocGetPageView(doc);
    if (newPages.contains(pageView)) UIPageViewInvalidateRect(pageView, nullptr);
}

void OnDocWillClose(UIDoc* doc, RTWord) {
    newPages.erase(UIDocGetPageView(doc));
    if (lastFocus.pageView == UIDocGetPageView(doc)) lastFocus = {}; // the next view may have its address
}

} // namespace

bool AcceptsInput(LumObj annot) {
    const FormField* field = FormsFieldFromAnnot(annot);
    if (!field) return FormsGetWidgetKind(annot) == names::Button;
    if (field->annotFlags & kAnnotHidden) return false;
    // A read-only field with several lines accepts input, too, because the user may have to scroll its text.
    return !(field->fieldFlags & kFieldReadOnly) ||
           (field->type == names::Tx && (field->fieldFlags & kFieldMultiLine));
}

bool IsTabStop(LumObj annot) {
    const FormField* field = FormsFieldFromAnnot(annot);
    return field && (field->type == names::Tx || field->type == names::Ch) &&
           !(field->annotFlags & kAnnotHidden) && !(field->fieldFlags & kFieldReadOnly);
}

LumObj NextTabStop(UIPageView* pageView, LumObj annot, int16_t modifiers) {
    PDPage* page = UIPageViewGetPage(pageView);
    if (!page) return {};
    const int32_t outside = modifiers & kModifierShift ? PDPageGetNumAnnots(page) : -1;
    return TabStopBeyond(page, LumObjIsNull(annot) ? outside : PDPageGetAnnotIndex(page, annot), modifiers);
}

void BeepForNoTabStop() {
    constexpr int32_t kKind = 5;
    UISysBeep(kKind);
}

bool IsInSight(UIPageView* pageView, LumObj annot) {
    const OnPage onItsPage(pageView, VisiblePageOf(pageView, annot));
    UIRect aperture;
    UIPageViewGetAperture(pageView, &aperture);
    return FormsRectClip(aperture, WidgetRect(pageView, annot), nullptr);
}

void ScrollIntoView(UIPageView* pageView, LumObj annot) {
    OnPage onItsPage(pageView, VisiblePageOf(pageView, annot));
    const UIRect rect = WidgetRect(pageView, annot);
    UIRect aperture, seen;
    UIPageViewGetAperture(pageView, &aperture);
    const bool overlaps = FormsRectClip(aperture, rect, &seen);
    if (overlaps && seen == rect) return;
    onItsPage.Stay();
    UIPageViewScrollTo(pageView, ScrollTarget(rect.left, rect.right, aperture.right - aperture.left),
                       overlaps ? aperture.top
                                : ScrollTarget(rect.top, rect.bottom, aperture.bottom - aperture.top));
}

void NavigateFields(UIPageView* pageView, LumObj annot, uint16_t key, int16_t modifiers) {
    if (key != VK_TAB) {
        UIDocClearSelection(UIPageViewGetUIDoc(pageView), true);
        return;
    }
    LumObj next;
    {
        const OnPage onItsPage(pageView, VisiblePageOf(pageView, annot));
        next = NextTabStop(pageView, annot, modifiers);
    }
    if (LumObjIsNull(next)) return BeepForNoTabStop();
    MoveFocus(pageView, annot, next, modifiers);
}

void GiveFocus(UIPageView* pageView, LumObj annot) {
    const int32_t pageNum = VisiblePageOf(pageView, annot);
    {
        const OnPage onItsPage(pageView, pageNum);
        PDPage* page = UIPageViewGetPage(pageView);
        lastFocus = {pageView, pageNum, page ? PDPageGetAnnotIndex(page, annot) : -1};
    }
    FormsSelectWidgetByKind(UIPageViewGetUIDoc(pageView), annot);
}

bool ReturnFocus(UIPageView* pageView, int16_t modifiers) {
    LumObj next;
    if (lastFocus.pageView == pageView && UIPageViewPageNumIsVisible(pageView, lastFocus.pageNum)) {
        const OnPage onThatPage(pageView, lastFocus.pageNum);
        if (PDPage* page = UIPageViewGetPage(pageView))
            next = TabStopBeyond(page, lastFocus.annotIndex, modifiers);
    }
    if (LumObjIsNull(next)) next = NextTabStop(pageView, {}, modifiers);
    if (LumObjIsNull(next)) return false;
    ScrollIntoView(pageView, next);
    GiveFocus(pageView, next);
    return true;
}

void FocusFirstFieldWhenDrawn(UIPageView* pageView) { newPages[pageView] = UIPageViewGetPageNum(pageView); }

void RegisterFocusListeners() {
    PlugSupListen<kUIPageViewDidDraw>(OnPageViewDidDraw);
    PlugSupListen<kUIDocDidActivate>(OnDocDidActivate);
    PlugSupListen<kUIDocWillClose>(OnDocWillClose);
}

} // namespace forms
