// The row of controls beside the horizontal scroll bar: page number, zoom, status panel and progress view.
#include "support/util.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/commands/commands.h"
#include "viewer/commands/menu_loader.h"
#include "viewer/menus/menus.h"
#include "viewer/page/controls/controls.h"
#include "viewer/page/internals.h"
#include "viewer/view/button.h"
#include "viewer/view/scroll_view.h"

using namespace viewer;

namespace {

// AddButton takes one of the two, depending on UISysUseLargeIcons.
struct IconPair {
    int32_t large, small;
};
constexpr IconPair kPageIcon = {kIconPageNumber, kIconPageNumberSmall},
                   kZoomIcon = {kIconZoom, kIconZoomSmall};

constexpr int32_t kPageButtonWidth = 150, kZoomButtonWidth = 75, kStatusButtonWidth = 100,
                  kProgressWidth = 150;
constexpr int32_t kButtonInset = 7;

void AskForPage(UIView*, RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    if (!HasLiveDoc(pageView)) return;
    const Attachment attached(pageView);
    // Carries the current page into the dialog and the chosen page out of it.
    UIGoToRec place = {pageView->pageNum, PageCount(pageView)};
    // The document may be closed while the dialog is open, so `attached` is tested before the page
    // view is used again.
    if (UIDlgGoTo(pageView->doc, &place) == kDialogOK && attached && place.page != pageView->pageNum)
        TurnToPage(pageView, place.page);
}

// Opens the dialog for the zoom after a short click, or a menu of common zooms if the button is held.
void OfferZooms(UIView*, RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    if (!HasLiveDoc(pageView)) return;
    const Attachment attached(pageView);
    // Waits for up to half the double-click time to see whether the button is released. With a
    // rate of 30 ticks, that is 15 ticks. The unsigned subtraction stays correct when the tick
    // counter wraps around.
    const uint32_t start = RTTicks(), patience = uint32_t(UISysGetDoubleClickRate() / 2);
    bool isDown = true;
    while (isDown && RTTicks() - start < patience) isDown = UISysMouseIsStillDown();
    if (!attached) return; // the document has been closed meanwhile
    if (!isDown) return ZoomToExecuteProc(ToWord(pageView->doc));
    const UIMenuPtr menu(UIMenuNewFromTable(UIZoomPopUpTable, ToWord(pageView->doc)));
    const int32_t marked = UIMenuFindFirstMarkedItem(menu.get());
    // If the current zoom is not in the menu, the last item becomes the initial one, such as index
    // 7 of 8.
    PopUpAtMouse(pageView, menu.get(), false, marked >= 0 ? marked : UIMenuGetNumMenuItems(menu.get()) - 1);
}

void OfferLayouts(UIView*, RTWord clientData) {
    UIPageView* pageView = PageViewOf(clientData);
    if (!HasLiveDoc(pageView)) return;
    const UIMenuPtr menu(UIMenuNewFromTable(UILayoutPopUpTable, ToWord(pageView->doc)));
    PopUpAtMouse(pageView, menu.get(), false, UIMenuFindFirstMarkedItem(menu.get()));
}

void CallStatusProc(UIView*, RTWord clientData) {
    // The document is looked up at the time of the click, so the button needs no new data when the
    // page view changes its document. Without a document or a procedure, the click does nothing.
    UIDoc* doc = PageViewOf(clientData)->doc;
    if (const UIDocStatusClickProc click = doc ? UIDocGetStatusClickProc(doc) : nullptr)
        click(doc, UIDocGetStatusClientData(doc));
}

// Creates the view as a child of the scroll view and then adds it to the bottom row. Returns null
// if it could not be created.
UIView* AddToRow(UIView* scrollView, const char* className, RTWord creationData, const UIRect32& rect) {
    UIView* view = UIViewCreate(className, creationData, &rect, scrollView);
    if (view) UIViewSetValue(scrollView, kScrollViewAddToBottom, ToWord(view));
    return view;
}

// Adds a button to the status row. `procedure` is called when the mouse is released over the button or, if
// `when` is kButtonRepeatProc, repeatedly while the mouse is held down over it.
UIView* AddButton(UIPageView* pageView, int32_t width, UIButtonTag when, UIButtonProc procedure,
                  const IconPair* icons) {
    UIView* button = AddToRow(UIViewGetParent(pageView->view), "UIButton", 0, {0, 0, width, 0});
    const UIIcon icon = icons ? UISysGetStandardIcon(UISysUseLargeIcons() ? icons->large : icons->small) : 0;
    // Both data values are set, although only one procedure is given here.
    // UIPageViewSetStatusPanel can therefore switch between the click and the repeat procedure
    // without setting the data again.
    const UIViewValue values[] = {{kButtonAutoSize, true},
                                  {kButtonFontFollowsHeight, false},
                                  {kButtonFontSize, kStatusRowFontSize},
                                  {kButtonClickData, ToWord(pageView)},
                                  {kButtonRepeatData, ToWord(pageView)},
                                  {when, ToWord(procedure)},
                                  {kButtonIcon, icon},
                                  {kButtonHInset, kButtonInset}};
    UIViewSetValues(button, values, int32_t(std::size(values)));
    return button;
}

} // namespace

void viewer::CreateControls(UIPageView* pageView, UIDoc* doc) {
    UIView* scrollView = UIViewGetParent(pageView->view);
    if (!IsOfType(scrollView, "UIScrollView")) return;
    const int32_t side = UISysGetMetric(kMetricScrollBar);
    pageView->splitterDrag = AddToRow(scrollView, "UISplitterDrag", ToWord(doc), {0, 0, side, side});
    pageView->pageButton = AddButton(pageView, kPageButtonWidth, kButtonClickProc, AskForPage, &kPageIcon);
    pageView->zoomButton = AddButton(pageView, kZoomButtonWidth, kButtonRepeatProc, OfferZooms, &kZoomIcon);
    pageView->statusButton =
        AddButton(pageView, kStatusButtonWidth, kButtonRepeatProc, OfferLayouts, nullptr);
    const UIRect32 progressRect = {0, 0, kProgressWidth, 0};
    // The progress view is not added to the row like the buttons. It becomes the scroll view's
    // status view, which UIPageViewShowProgressView and UIPageViewHideProgressView switch on and
    // off.
    pageView->progressView = UIViewCreate("UIProgressView", 0, &progressRect, scrollView);
    UIViewSetValue(scrollView, kScrollViewStatusView, ToWord(pageView->progressView));
    TakeScrollBars(pageView, scrollView);
}

void viewer::DestroyControls(UIPageView* pageView) {
    // The scroll bars belong to the scroll view and can outlive the page view. They must get their
    // old procedures back, or they would go on calling with this page view as their data.
    ReturnScrollBars(pageView);
    // Each field is cleared before its view is destroyed, so nothing called during the destruction
    // finds a pointer to it.
    for (UIView** control : {&pageView->pageTip, &pageView->zoomButton, &pageView->pageButton,
                             &pageView->progressView, &pageView->splitterDrag, &pageView->statusButton})
        UIViewDestroy(std::exchange(*control, nullptr));
}

void viewer::AttachControls(UIPageView* pageView) {
    LendVerticalBar(pageView);
    // The handle keeps its own pointer to the document and has to be told about the new one. The
    // buttons get theirs through the page view.
    UIViewSetValue(pageView->splitterDrag, kPageViewDocValue, ToWord(pageView->doc));
}

void viewer::ShowLayout(UIPageView* pageView) {
    // The bar is connected or disconnected first, because the update below sets its values
    // directly for a single page and leaves them to the view in a continuous layout.
    LendVerticalBar(pageView);
    UIPageViewUpdateVScrollBar(pageView);
    if (!pageView->statusButton) return;
    if (pageView->doc) return UIDocClearStatusPanel(pageView->doc, 0);
    // These values are used as they are if the function below does not set them. The size passed
    // includes the terminating null.
    char text[50] = "";
    UIIcon icon = 0;
    UIDocGetDefaultStatus(nullptr, text, sizeof text, &icon);
    UIPageViewSetStatusPanel(pageView, text, false, 0, icon);
}

void viewer::PopUpAtMouse(UIPageView* pageView, UIMenu* menu, bool rightButton, int32_t initialItem) {
    int32_t x, y;
    UIViewGetMouseScreenPosition(pageView->view, &x, &y);
    UIMenuDoPopUp(menu, Narrow(x), Narrow(y), rightButton, initialItem);
}

// With `custom`, releasing the mouse over the panel calls the document's own procedure. Otherwise,
// pressing it opens the layout menu. The unused procedure is set to 0 each time, so that one left
// from an earlier call cannot run as well.
void UIPageViewSetStatusPanel(UIPageView* pageView, const char* text, RTBool custom, RTWord, UIIcon icon) {
    const UIViewValue values[] = {{kButtonText, ToWord(text)},
                                  {kButtonIcon, icon},
                                  {kButtonClickProc, custom ? ToWord(CallStatusProc) : 0},
                                  {kButtonRepeatProc, custom ? 0 : ToWord(OfferLayouts)}};
    UIViewSetValues(pageView->statusButton, values, int32_t(std::size(values)));
}

void UIPageViewShowProgressView(UIPageView* pageView) {
    UIViewSetValue(UIViewGetParent(pageView->view), kScrollViewStatusMode, true);
    if (pageView->progressView) UIViewUpdate(pageView->progressView);
}

void UIPageViewHideProgressView(UIPageView* pageView) {
    UIViewSetValue(UIViewGetParent(pageView->view), kScrollViewStatusMode, false);
}

UIView* UIPageViewGetProgressView(UIPageView* pageView) { return pageView->progressView; }
