#include "plugins/forms/widgets/on_screen.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/forms/base/editing_host.h"
#include "plugins/forms/base/names.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/forms/widgets/look.h"
#include "plugins/web/support/memory.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"
#include "viewer/page/primitives.h"

namespace forms {
namespace {

constexpr int kHandleSize = 6;

} // namespace

void FormsRectOffset(UIRect& r, int dx, int dy) {
    r = MakeRect(r.left + dx, r.top + dy, r.right + dx, r.bottom + dy);
}
void FormsRectInset(UIRect& r, int dx, int dy) {
    r = MakeRect(r.left + dx, r.top + dy, r.right - dx, r.bottom - dy);
}

bool FormsRectContains(const UIRect& rect, int x, int y) {
    return x >= rect.left && x <= rect.right && y >= rect.top && y <= rect.bottom;
}

bool FormsRectClip(const UIRect& bounds, const UIRect& rect, UIRect* clipped) {
    UIRect result = rect;
    if (rect.top < bounds.top) result.top = std::min(bounds.top, rect.bottom);
    if (rect.left < bounds.left) result.left = std::min(bounds.left, rect.right);
    if (rect.bottom > bounds.bottom) result.bottom = std::max(bounds.bottom, rect.top);
    if (rect.right > bounds.right) result.right = std::max(bounds.right, rect.left);
    if (clipped) *clipped = result;
    return result.right > result.left && result.bottom > result.top;
}

FixedRect FormsRectToFixed(const UIRect& r) {
    return {IntToFixed(r.left), IntToFixed(r.top), IntToFixed(r.right), IntToFixed(r.bottom)};
}

UIRect FormsFixedToRect(const FixedRect& r) {
    return MakeRect(FixedRound(r.left), FixedRound(r.top), FixedRound(r.right), FixedRound(r.bottom));
}

std::array<UIRect, 4> FormsRectHandles(const UIRect& rect) {
    const auto at = [](int left, int top) {
        return MakeRect(left, top, left + kHandleSize, top + kHandleSize);
    };
    const int right = rect.right - kHandleSize, bottom = rect.bottom - kHandleSize;
    return {at(rect.left, rect.top), at(right, rect.top), at(right, bottom), at(rect.left, bottom)};
}

Handle FormsRectHitHandle(const UIRect& rect, int x, int y) {
    int number = kHandleTopLeft;
    for (const UIRect& handle : FormsRectHandles(rect)) {
        if (FormsRectContains(handle, x, y)) return Handle(number);
        number++;
    }
    return kNoHandle;
}

UIRect WidgetRect(UIPageView* pageView, LumObj annot) {
    UIRect rect;
    UIPageViewGetAnnotRect(pageView, annot, &rect);
    return rect;
}

UIRect InnerRect(UIPageView* pageView, LumObj annot) {
    UIRect rect = WidgetRect(pageView, annot);
    const int room = std::max(std::min(rect.right - rect.left, rect.bottom - rect.top) - 1, 0) / 2;
    const int inset = std::min(ToPixels(pageView, FormsGetBorder(annot).Inset()), room);
    FormsRectInset(rect, inset, inset);
    return rect;
}

int ToPixels(UIPageView* pageView, Fixed length) {
    return FixedRound(FixedMul(length, UIPageViewGetZoom(pageView)));
}

int32_t VisiblePageOf(UIPageView* pageView, LumObj annot) {
    const auto holds = [&](int32_t number) {
        const PDPagePtr page(PDDocAcquirePage(UIDocGetPDDoc(UIPageViewGetUIDoc(pageView)), number));
        return PDPageGetAnnotIndex(page.get(), annot) >= 0;
    };
    const int32_t current = UIPageViewGetPageNum(pageView);
    if (current < 0 || holds(current)) return current;
    const int32_t last = UIPageViewGetLastVisiblePageNum(pageView);
    for (int32_t number = UIPageViewGetFirstVisiblePageNum(pageView); number <= last; number++) {
        if (holds(number)) return number;
    }
    return -1;
}

OnPage::OnPage(UIPageView* pageView, int32_t pageNum)
    : pageView_(pageView), doc_(UIPageViewGetUIDoc(pageView)), before_(UIPageViewGetPageNum(pageView)) {
    if (pageNum < 0 || pageNum == before_)
        before_ = -1;
    else
        UIPageViewSetPageNum(pageView, pageNum);
}

OnPage::~OnPage() {
    if (doc_ && before_ >= 0) RTTryInCleanUp([&] { UIPageViewSetPageNum(pageView_, before_); });
}

PageColor::PageColor(UIPageView* pageView, uint32_t rgb) : pageView_(pageView) {
    UIPageViewGetColor(pageView, &before_);
    const FormsColor color = ColorFromRgb(rgb);
    const PDColorSpec spec = {kColorRGB, {color.value[0], color.value[1], color.value[2]}};
    UIPageViewSetColor(pageView, &spec);
}

PageColor::~PageColor() { UIPageViewSetColor(pageView_, &before_); }

void FillRect(UIPageView* pageView, const UIRect& rect, uint32_t rgb) {
    const PageColor color(pageView, rgb);
    UIPageViewDrawRect(pageView, &rect);
}

void FormsDrawHandles(UIPageView* pageView, const UIRect& rect) {
    for (const UIRect& handle : FormsRectHandles(rect)) UIPageViewDrawRect(pageView, &handle);
}

void FormsDrawWidgetOutline(UIPageView* pageView, LumObj annot, uint32_t rgb, int16_t width,
                            std::span<const Fixed> dashes, bool withHandles) {
    const UIRect rect = WidgetRect(pageView, annot);
    const PageColor color(pageView, rgb);
    UIPageViewDrawRectOutline(pageView, &rect, width, dashes.empty() ? nullptr : dashes.data(),
                              int32_t(dashes.size()));
    if (withHandles) FormsDrawHandles(pageView, rect);
}

void FormsInvalidateHandles(UIPageView* pageView, const UIRect& rect) {
    for (const UIRect& handle : FormsRectHandles(rect)) UIPageViewInvalidateRect(pageView, &handle);
}

void FormsInvalidateBorderStrips(UIPageView* pageView, const UIRect& r, int width) {
    for (const UIRect& strip : {MakeRect(r.left, r.top, r.left + width, r.bottom),
                                MakeRect(r.right - width, r.top, r.right, r.bottom),
                                MakeRect(r.left, r.top, r.right, r.top + width),
                                MakeRect(r.left, r.bottom - width, r.right, r.bottom)})
        UIPageViewInvalidateRect(pageView, &strip);
}

void FormsInvalidateWidget(UIPageView* pageView, LumObj annot, Fixed borderWidth, int parts) {
    const UIRect rect = WidgetRect(pageView, annot);
    if (parts & kInvalidateWhole) UIPageViewInvalidateRect(pageView, &rect);
    if (parts & kInvalidateBorder)
        FormsInvalidateBorderStrips(pageView, rect, std::max(ToPixels(pageView, borderWidth), 1));
    if (parts & kInvalidateHandles) FormsInvalidateHandles(pageView, rect);
}

void FormsSnapDeviceRect(UIPageView* pageView, UIRect& rect) {
    FixedRect box;
    UIPageDeviceRectToPage(pageView, &rect, &box);
    box = FormsRectToFixed(FormsFixedToRect(box));
    UIPageRectToDevice(pageView, &box, &rect);
}

void FormsSetWidgetRect(UIPageView* pageView, const UIRect& rect, LumObj annot) {
    FixedRect box;
    UIPageDeviceRectToPage(pageView, &rect, &box);
    RTIgnoreErrors([&] { SetAnnotRect(annot, box); });
}

LumObj SelectedAnnot(UIDoc* doc) {
    if (UIDocGetSelectionType(doc) != names::Annotation || !UIDocGetSelection(doc)) return {};
    return *reinterpret_cast<const PDAnnot*>(UIDocGetSelection(doc));
}

void FormsSelectWidget(UIDoc* doc, LumObj annot) {
    auto* copy = static_cast<PDAnnot*>(PlugSupMalloc(sizeof annot));
    *copy = annot;
    if (!UIDocSetSelection(doc, names::Annotation, reinterpret_cast<RTWord>(copy), true)) PlugSupFree(copy);
}

bool FormsWidgetIsSelected(UIDoc* doc, LumObj annot) {
    const LumObj selected = SelectedAnnot(doc);
    return !LumObjIsNull(selected) && LumObjEqual(selected, annot);
}

void FormsSelectWidgetByKind(UIDoc* doc, LumObj annot) {
    const FormsWidgetTypeHandler* handler = HandlerOf(annot);
    if (handler && handler->select) return handler->select(annot, UIDocGetPageView(doc));
    FormsSelectWidget(doc, annot);
}

bool FormsWidgetIsSelectedByKind(UIDoc* doc, LumObj annot) {
    const FormsWidgetTypeHandler* handler = HandlerOf(annot);
    if (handler && handler->isSelected) return handler->isSelected(annot, UIDocGetPageView(doc));
    return FormsWidgetIsSelected(doc, annot);
}

bool FormsFormSelectionActive(UIDoc* doc) {
    return UIDocGetSelectionType(doc) == names::UITextEditSelection ||
           FormsGetWidgetKind(SelectedAnnot(doc)) != kNoAtom;
}

void EndFormSelection(UIDoc* doc) {
    if (FormsFormSelectionActive(doc)) UIDocClearSelection(doc, true);
}

} // namespace forms
