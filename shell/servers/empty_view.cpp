// The view that a frame without a document shows. "EmptyDocView" looks like the views of a document, but is
// disabled and has a gray "NullPage" instead of the page.
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/screen.h"
#include "shell/language.h"
#include "shell/servers/canvas_server.h"
#include "shell/servers/client_area.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "viewer/base/icons.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/panes/splitter.h"
#include "viewer/view/button.h"
#include "viewer/view/scroll_view.h"

namespace shell {

namespace {

constexpr char kNullPageClass[] = "NullPage";

// Builds a chain in which each view is the parent of the next: this view, splitter, scroll view,
// page. The splitter is returned as the class data, where SizeEmptyView finds it.
RTWord CreateEmptyView(UIView* view, RTWord) {
    UIView* splitter = UIViewCreate("UISplitterView", 0, nullptr, view);
    UIView* scrollView = UIViewCreate("UIScrollView", 0, nullptr, splitter);
    UIViewSetValue(splitter, kSplitterSecondPane, WordOf(scrollView));
    // The page is created before the scroll view receives it as content. CreateNullPage has
    // therefore already added the status buttons by then.
    UIViewSetValue(scrollView, kScrollViewContent,
                   WordOf(UIViewCreate(kNullPageClass, 0, nullptr, scrollView)));
    UIViewEnable(view, false);
    return WordOf(splitter);
}

void SizeEmptyView(UIView* view, int32_t width, int32_t height) {
    const UIRect32 all = {0, 0, width, height};
    // The splitter is null until CreateEmptyView has returned, so a size that arrives earlier is
    // ignored.
    if (UIView* splitter = viewer::ClassData<UIView>(view)) UIViewSetParentRect(splitter, &all);
}

// Adds a button to the status row below the empty page. The scroll view owns the button.
void AddStatusButton(UIView* scrollView, int32_t width, int32_t icon, const std::string& text) {
    constexpr int32_t kInset = 7;
    const UIRect32 rect = {0, 0, width, UISysGetMetric(kMetricScrollBar)};
    UIView* button = UIViewCreate("UIButton", 0, &rect, scrollView);
    UIViewSetValue(scrollView, kScrollViewAddToBottom, WordOf(button));
    // An icon of 0 means that the button has none.
    if (icon) UIViewSetValue(button, kButtonIcon, UISysGetStandardIcon(icon));
    // An empty text leaves the text settings untouched. A single space is not empty, so the last
    // button of the row gets them although it shows no words.
    if (!text.empty()) {
        const UIViewValue values[] = {{kButtonAutoSize, true},
                                      {kButtonFontFollowsHeight, false},
                                      {kButtonFontSize, kStatusRowFontSize},
                                      {kButtonHInset, kInset},
                                      {kButtonText, WordOf(text.c_str())}};
        UIViewSetValues(button, values, std::size(values));
    }
}

// Adds the buttons to the parent, not to the page itself, so a "NullPage" must be created directly
// inside a scroll view. The page needs no data of its own and returns 0.
RTWord CreateNullPage(UIView* view, RTWord) {
    UIView* scrollView = UIViewGetParent(view);
    AddStatusButton(scrollView, UISysGetMetric(kMetricScrollBar),
                    UISysUseLargeIcons() ? viewer::kIconSplitter : viewer::kIconSplitterSmall, "");
    AddStatusButton(scrollView, 150, viewer::kIconPageNumber,
                    viewer::Format(viewer::Text(viewer::kTextPageOfPages), {0, 0}));
    AddStatusButton(scrollView, 75, viewer::kIconZoom, viewer::Format(viewer::Text(viewer::kTextZoom), {0}));
    AddStatusButton(scrollView, 100, 0, " ");
    return 0;
}

RTBool DrawNullPage(UIView* view, const UIRect32* update, int32_t) {
    const viewer::ViewCanvas canvas(view);
    const HPS space = SpaceOf(canvas);
    // The update rectangle counts y downwards, but WinFillRect needs it upwards. In a view of
    // height 100, rows from 10 to 30 become yBottom 70 and yTop 90.
    const RECTL area = Upwards(*update, viewer::ClientRect(view).bottom);
    WinFillRect(space, &area, WinQuerySysColor(CLR_PALEGRAY));
    return true;
}

// Both classes accept dropped files through the same function, so a file can be dropped on the
// page as well as beside it.
constexpr UIViewHandler kEmptyView = {.name = kEmptyViewClass,
                                      .CreateHandlerData = CreateEmptyView,
                                      .DoSize = SizeEmptyView,
                                      .DoDrop = OpenDroppedFiles};
constexpr UIViewHandler kNullPage = {.name = kNullPageClass,
                                     .CreateHandlerData = CreateNullPage,
                                     .DoDraw = DrawNullPage,
                                     .DoDrop = OpenDroppedFiles};

} // namespace

// Must run before the first frame is created, because Create and CreateEmptyView look up these
// classes by name.
void RegisterEmptyViews() {
    UIViewRegisterHandler(&kEmptyView);
    UIViewRegisterHandler(&kNullPage);
}

} // namespace shell
