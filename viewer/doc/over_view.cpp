// The view class "UIOverView": the side pane, a scroll view around the bookmarks or the thumbnails. The
// scroll view is empty until the pane is opened for the first time.
#include "viewer/base/calls.h"
#include "viewer/doc/doc_views.h"
#include "viewer/doc/view_def.h"
#include "viewer/view/scroll_view.h"

#include <memory>
#include <utility>

namespace viewer {
namespace {

struct OverView {
    UIView* view = nullptr;
    UIView* scrollView = nullptr;
    UIView* pane = nullptr;
    UIDoc* doc = nullptr;

    ~OverView() { SetDoc(nullptr); }

    void SetDoc(UIDoc* newDoc) {
        if (doc) UIDocSetOverView(doc, nullptr);
        doc = newDoc;
        if (doc) UIDocSetOverView(doc, view);
    }

    void ReplacePane(const char* className) {
        if (pane) UIViewSetValue(scrollView, kScrollViewContent, 0);
        UIViewDestroy(std::exchange(pane, nullptr));
        pane = UIViewCreate(className, ToWord(doc), nullptr, scrollView);
        if (pane) UIViewSetValue(scrollView, kScrollViewContent, ToWord(pane));
    }
};

RTWord Create(UIView* view, RTWord doc) {
    auto data = std::make_unique<OverView>();
    data->view = view;
    data->SetDoc(FromWord<UIDoc*>(doc));
    data->scrollView = UIViewCreate("UIScrollView", 0, nullptr, view);
    return ToWord(data.release());
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    OverView* data = ClassData<OverView>(view);
    if (!data) return;
    if (tag == kDocViewDoc) data->SetDoc(FromWord<UIDoc*>(value));
    if (tag != kOverViewPaneClass || !value || !data->scrollView) return;
    const auto* className = FromWord<const char*>(value);
    if (data->pane && IsOfType(data->pane, className)) return;
    data->ReplacePane(className);
    UIViewResize(view);
}

RTWord GetValue(UIView* view, int32_t tag) {
    const OverView* data = ClassData<OverView>(view);
    if (!data) return 0;
    if (tag == kDocViewDoc) return ToWord(data->doc);
    return tag == kOverViewPaneClass && data->pane ? ToWord(UIViewGetType(data->pane)) : 0;
}

void DoSize(UIView* view, int32_t, int32_t) {
    OverView* data = ClassData<OverView>(view);
    if (!data || !data->scrollView) return;
    const UIRect32 area = ClientRect(view);
    if (!data->pane && area.right > 1 && area.bottom > 1) data->ReplacePane("UIBookmarkView");
    UIViewSetParentRect(data->scrollView, &area);
}

} // namespace

const UIViewHandler overViewClass = {
    .name = "UIOverView",
    .CreateHandlerData = Create,
    .DestroyHandlerData = DeleteClassData<OverView>,
    .SetValue = SetValue,
    .GetValue = GetValue,
    .DoSize = DoSize,
};

} // namespace viewer
