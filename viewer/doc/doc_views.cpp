// The view classes "UIDocView", "UIExternalView" and "UIEmbeddedView", which show a document in a window.
#include "viewer/doc/doc_views.h"

#include "docmodel/docmodel_api.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/view_def.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/history.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/splitter.h"
#include "viewer/view/scroll_view.h"

#include <memory>

namespace viewer {
namespace {

// Data that both document views share. Set ignores tags other than these two, and Get returns 0
// for them. Neither function is virtual, so the type given to the SetValue and GetValue templates
// decides which version runs.
struct MainView {
    UIDoc* doc = nullptr;
    RTWord mode = kMainViewNormal;

    void Set(int32_t tag, RTWord value) {
        if (tag == kDocViewDoc) doc = FromWord<UIDoc*>(value);
        if (tag == kDocViewMode) mode = value;
    }
    RTWord Get(int32_t tag) const {
        return tag == kDocViewDoc ? ToWord(doc) : tag == kDocViewMode ? mode : 0;
    }
};

// SetValue, GetValue and DoSize can be called while the children of a view are still being created. They do
// nothing then, because the view has no data yet.
template <class Data> void SetValue(UIView* view, int32_t tag, RTWord value) {
    if (Data* data = ClassData<Data>(view)) data->Set(tag, value);
}

template <class Data> RTWord GetValue(UIView* view, int32_t tag) {
    const Data* data = ClassData<Data>(view);
    return data ? data->Get(tag) : 0;
}

template <class Data> void DoSize(UIView* view, int32_t, int32_t) {
    if (Data* data = ClassData<Data>(view)) data->LayOut(ClientRect(view));
}

// --- "UIDocView" -----------------------------------------------------------------------------------

struct DocView : MainView {
    UIView* splitter = nullptr;

    void LayOut(const UIRect32& area) const {
        if (splitter) UIViewSetParentRect(splitter, &area);
    }
};

// Fills both panes of the splitter. If the scroll view cannot be created, there is no page view
// either, but the side pane is still made.
void MakePanes(UIView* splitter, RTWord doc) {
    constexpr int32_t kNarrowestPane = 75;
    UIViewSetValue(splitter, kSplitterMinPane, kNarrowestPane);
    if (UIView* scrollView = UIViewCreate("UIScrollView", 0, nullptr, splitter)) {
        UIViewSetValue(splitter, kSplitterSecondPane, ToWord(scrollView));
        UIViewSetValue(scrollView, kScrollViewContent,
                       ToWord(UIViewCreate("UIPageView", doc, nullptr, scrollView)));
    }
    UIViewSetValue(splitter, kSplitterFirstPane,
                   ToWord(UIViewCreate(overViewClass.name, doc, nullptr, splitter)));
}

// The document comes from the creation data, because SetValue ignores values until this function
// has returned its result. The view history is suspended meanwhile, so that building the panes is
// not recorded as navigation.
RTWord CreateDocView(UIView* view, RTWord doc) {
    auto data = std::make_unique<DocView>();
    data->doc = FromWord<UIDoc*>(doc);
    UIAppSuspendViewHistory();
    data->splitter = UIViewCreate("UISplitterView", doc, nullptr, view);
    if (data->splitter) MakePanes(data->splitter, doc);
    UIAppResumeViewHistory(data->doc);
    return ToWord(data.release());
}

// --- "UIExternalView" --------------------------------------------------------------------------------

// Cuts a band for the toolbar off one side of `area`, and returns the band.
UIRect32 CutBand(UIRect32* area, RTWord side) {
    // A compound assignment yields the new value, so the band and the remaining area meet without
    // a gap. With a thickness of 30, say, and an area from 0 to 800 across, the right side leaves
    // 0 to 770 and returns 770 to 800. A side other than the three named here counts as the top.
    UIRect32 band = *area;
    switch (side) {
    case kToolBarRight: band.left = area->right -= kToolBarThickness; break;
    case kToolBarLeft: band.right = area->left += kToolBarThickness; break;
    case kToolBarBottom: band.top = area->bottom -= kToolBarThickness; break;
    default: band.bottom = area->top += kToolBarThickness;
    }
    return band;
}

struct ExternalView : MainView {
    UIView* view = nullptr;
    UIView* docView = nullptr;
    UIView* toolBarView = nullptr;
    // Null until a button procedure arrives while there is a toolbar view. This record owns the
    // button and destroys it in its destructor.
    UIToolButton* button = nullptr;
    UIExecuteProc buttonProc = nullptr;
    RTWord buttonData = 0;

    ~ExternalView() {
        if (button) UIToolButtonDestroy(button);
    }

    // The button's procedure and its data arrive in separate calls, in either order. AddButton
    // uses what has been stored so far, and the last step passes later changes on to the existing
    // button.
    void Set(int32_t tag, RTWord value) {
        MainView::Set(tag, value);
        if (tag == kDocViewMode) {
            // HidesToolBar may answer differently after a change of mode, so the layout must be
            // done again.
            UIViewResize(view);
            UIViewInvalidateAll(view);
        } else if (tag == kExternalViewButtonProc) {
            buttonProc = FromWord<UIExecuteProc>(value);
            if (toolBarView && !button) AddButton();
        } else if (tag == kExternalViewButtonData) {
            buttonData = value;
        }
        if (button) UIToolButtonSetExecuteProc(button, buttonProc, buttonData);
    }

    void AddButton() {
        button = UIToolButtonNew(kNoAtom, UISysGetStandardIcon(kIconProduct), false, false);
        UIToolButtonSetLocation(button, kToolButtonExternal);
        UIToolButtonSetExecuteProc(button, buttonProc, buttonData);
        // The toolbar view receives the address of a local record, which is valid only during the
        // call below.
        UIToolBarViewButton placed = {button, kToolBarFarEnd};
        UIViewSetValue(toolBarView, kToolBarViewAddButton, ToWord(&placed));
    }

    bool HidesToolBar() const {
        return doc && (ViewerPrefs(doc).hideToolbar || PDDocGetFullScreen(UIDocGetPDDoc(doc)));
    }

    // `area` is a copy, from which CutBand takes the toolbar's share before the rest goes to the
    // document view. A hidden toolbar gets an empty rectangle but stays alive, so that a later
    // layout can bring it back.
    void LayOut(UIRect32 area) const {
        if (toolBarView) {
            const UIRect32 band =
                HidesToolBar() ? UIRect32{} : CutBand(&area, UIViewGetValue(toolBarView, kToolBarViewSide));
            UIViewSetParentRect(toolBarView, &band);
        }
        if (docView) UIViewSetParentRect(docView, &area);
    }
};

// `view` must be set before the data is handed over, since Set resizes and redraws through it.
// Either child is null if its creation fails, and LayOut then skips it.
RTWord CreateExternalView(UIView* view, RTWord doc) {
    auto data = std::make_unique<ExternalView>();
    data->view = view;
    data->doc = FromWord<UIDoc*>(doc);
    data->docView = UIViewCreate(docViewClass.name, doc, nullptr, view);
    UIToolBarViewParams params = {UIAppGetToolBar(), data->doc, true};
    data->toolBarView = UIViewCreate("UIToolBarView", ToWord(&params), nullptr, view);
    if (data->toolBarView) UIToolBarAddView(params.toolbar, data->toolBarView);
    return ToWord(data.release());
}

// --- "UIEmbeddedView" ----------------------------------------------------------------------------------

RTBool DrawEmbeddedPage(UIView* view, const UIRect32* update, int32_t pass) {
    // The class data is that of a page view. Without a page, nothing is drawn and the result is
    // true. The interrupt procedure lets the application break off a long drawing.
    UIPageView* pageView = ClassData<UIPageView>(view);
    PDPage* page = pageView ? UIPageViewGetPage(pageView) : nullptr;
    if (!page) return true;
    const UIRect32 area = ClientRect(view);
    RTWord interruptData = 0;
    const UICancelProc interrupt = UIAppGetDrawingInterruptProc(&interruptData);
    return UIViewDrawPage(view, page, &area, update, int16_t(pass), UIAppGetDrawingTicks(), nullptr, 0,
                          interrupt, interruptData);
}

} // namespace

const UIViewHandler docViewClass = {
    .name = "UIDocView",
    .CreateHandlerData = CreateDocView,
    .DestroyHandlerData = DeleteClassData<DocView>,
    .SetValue = SetValue<DocView>,
    .GetValue = GetValue<DocView>,
    .DoSize = DoSize<DocView>,
};

// The template arguments must name the type that CreateExternalView allocates. With MainView for
// SetValue, the button's tags would be lost. ExternalView inherits Get, so those tags read as 0.
const UIViewHandler externalViewClass = {
    .name = "UIExternalView",
    .CreateHandlerData = CreateExternalView,
    .DestroyHandlerData = DeleteClassData<ExternalView>,
    .SetValue = SetValue<ExternalView>,
    .GetValue = GetValue<ExternalView>,
    .DoSize = DoSize<ExternalView>,
};

// DrawEmbeddedPage places the page by the client rectangle, so a new size changes the whole
// picture and DoSize invalidates all of it.
const UIViewHandler embeddedViewClass = {
    .name = "UIEmbeddedView",
    .CreateHandlerData = CreateEmbeddedPageViewData,
    .DestroyHandlerData = DestroyPageViewData,
    .SetValue = SetPageViewValue,
    .DoDraw = DrawEmbeddedPage,
    // This view is in the window of another program, which sets the cursor itself.
    .DoAdjustCursor = [](UIView*, int32_t, int32_t) -> RTBool { return true; },
    .DoSize = [](UIView* view, int32_t, int32_t) { UIViewInvalidateAll(view); },
};

} // namespace viewer
