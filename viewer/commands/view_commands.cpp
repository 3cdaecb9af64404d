// The commands of the View menu: zoom, pages, layout and side pane.
#include "docmodel/docmodel_api.h"
#include "docmodel/navigation/articles.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/commands/built_in_commands.h"
#include "viewer/commands/command_target.h"
#include "viewer/commands/commands.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/page_view.h"

using namespace viewer;

// Implements the View menu and its toolbar buttons as plain procedures that take a word standing
// for a document. A command usually has an execute, an enabled and a marked procedure, built from
// small helpers that either change the page view or document (WithPageView, WithDoc) or ask it a
// question (AskPageView, AskDoc). Marked procedures also steer execution: the toggles read them to
// decide which way to switch. The table kViewCommands at the end joins the procedures to command
// names, and ViewCommands hands it out.
RTBool UIPageViewExistsEnabledProc(RTWord doc) { return UsablePageView(doc) != nullptr; }

static int32_t PageCount(UIPageView* pageView) { return PDDocGetNumPages(UIPageViewGetDoc(pageView)); }

// Serves as the enabled procedure of the column layouts and, through GoToPageEnabledProc, of the
// page dialog, since none of these is offered for a single page.
RTBool UIDocHasMultiplePagesProc(RTWord doc) {
    return AskPageView(doc, [](UIPageView* pageView) { return PageCount(pageView) > 1; });
}

// --- Layout ----------------------------------------------------------------------

static void SetLayout(RTWord doc, UILayoutMode mode) {
    WithPageView(doc, [=](UIPageView* pageView) { UIPageViewSetLayoutMode(pageView, mode); });
}

static bool HasLayout(RTWord doc, UILayoutMode mode) {
    return AskPageView(doc, [=](UIPageView* pageView) { return UIPageViewGetLayoutMode(pageView) == mode; });
}

void NormalExeProc(RTWord doc) { SetLayout(doc, kLayoutSinglePage); }
void ToiletExeProc(RTWord doc) { SetLayout(doc, kLayoutOneColumn); }
// Chooses the variant with kLayoutTwoColumnsRight, while the check mark below accepts both
// variants. Running the command on a document in kLayoutTwoColumnsLeft therefore changes its
// layout although the item is already marked.
void TwoupExeProc(RTWord doc) { SetLayout(doc, kLayoutTwoColumnsRight); }
RTBool NormalMarkedProc(RTWord doc) { return HasLayout(doc, kLayoutSinglePage); }
RTBool ToiletMarkedProc(RTWord doc) { return HasLayout(doc, kLayoutOneColumn); }
RTBool TwoupMarkedProc(RTWord doc) {
    return HasLayout(doc, kLayoutTwoColumnsLeft) || HasLayout(doc, kLayoutTwoColumnsRight);
}

// --- Zoom ------------------------------------------------------------------------

static void Zoom(RTWord doc, UIZoomType type, Fixed zoom = kFixedOne) {
    // The default factor kFixedOne is what makes ActualSizeExecuteProc mean 100 percent. The plain
    // Fit commands pass it along with their own zoom type.
    WithPageView(doc, [=](UIPageView* pageView) { UIPageViewZoomTo(pageView, type, zoom); });
}

static bool HasZoomType(RTWord doc, UIZoomType type) {
    return AskPageView(doc, [=](UIPageView* pageView) { return UIPageViewGetZoomType(pageView) == type; });
}

// Changes the zoom type. With kZoomFixed, the page keeps the size that it has.
static void SetZoomType(RTWord doc, UIZoomType type) {
    // Nothing is done if the type is already set, so repeating a choice does not zoom again.
    if (HasZoomType(doc, type)) return;
    WithPageView(
        doc, [=](UIPageView* pageView) { UIPageViewZoomTo(pageView, type, UIPageViewGetZoom(pageView)); });
}

void ActualSizeExecuteProc(RTWord doc) { Zoom(doc, kZoomFixed); }
RTBool ActualSizeEnabledProc(RTWord doc) { return UIPageViewExistsEnabledProc(doc); }
RTBool ActualSizeMarkedProc(RTWord) { return false; } // it is not a lasting mode, so it has no check mark

void FitPageExecuteProc(RTWord doc) { Zoom(doc, kZoomFitPage); }
// The toolbar button switches the mode on and off, unlike FitPageExecuteProc, which only switches
// it on. If fitting the page gave 73 percent, a second press goes to kZoomFixed at 73 percent, so
// the page stays as large as it was but no longer follows the window.
void FitPageToggleExecuteType(RTWord doc) {
    SetZoomType(doc, FitPageMarkedProc(doc) ? kZoomFixed : kZoomFitPage);
}
RTBool FitPageEnabledProc(RTWord doc) { return UIPageViewExistsEnabledProc(doc); }
RTBool FitPageMarkedProc(RTWord doc) { return HasZoomType(doc, kZoomFitPage); }

void FitWidthExecuteProc(RTWord doc) { Zoom(doc, kZoomFitWidth); }
RTBool FitWidthEnabledProc(RTWord doc) { return UIPageViewExistsEnabledProc(doc); }
RTBool FitWidthMarkedProc(RTWord doc) { return HasZoomType(doc, kZoomFitWidth); }

void FitVisibleExecuteProc(RTWord doc) { Zoom(doc, kZoomFitVisible); }
// Needs the single page layout, whereas the other Fit commands need only a page view.
RTBool FitVisibleEnabledProc(RTWord doc) { return HasLayout(doc, kLayoutSinglePage); }
RTBool FitVisibleMarkedProc(RTWord doc) { return HasZoomType(doc, kZoomFitVisible); }

// One button serves two modes. With the option key down it chooses kZoomFitVisible and never
// switches it off. Without the key, a press while either mode is on goes to kZoomFixed at the
// present size, so from kZoomFitVisible it does not lead to kZoomFitWidth. Otherwise it chooses
// kZoomFitWidth.
void FitWidthOrVisibleExecuteProc(RTWord doc) {
    if (UISysOptionKeyIsDown()) return SetZoomType(doc, kZoomFitVisible);
    SetZoomType(doc, FitWidthOrVisibleMarkedProc(doc) ? kZoomFixed : kZoomFitWidth);
}
RTBool FitWidthOrVisibleEnabledProc(RTWord doc) { return UIPageViewExistsEnabledProc(doc); }
// Counts both modes, because the button has to look pressed in either of them and the toggle above
// relies on the same answer.
RTBool FitWidthOrVisibleMarkedProc(RTWord doc) {
    return FitWidthMarkedProc(doc) || FitVisibleMarkedProc(doc);
}

void ZoomToExecuteProc(RTWord clientData) {
    UIPageView* pageView = UsablePageView(clientData);
    if (!pageView) return;
    // The dialog starts from the present state: whether the layout is single page, the zoom type
    // and the zoom factor. It writes the user's choice back into the same record.
    UIZoomRec wanted = {NormalMarkedProc(clientData), UIPageViewGetZoomType(pageView),
                        UIPageViewGetZoom(pageView)};
    // The page view can disappear while the dialog is open, so it must be checked again before the
    // pointer is used. The check has to stay ahead of the comparison below, which already reads
    // the page view.
    if (UIDlgZoom(UIPageViewGetUIDoc(pageView), &wanted) != kDialogOK || !PageViewExists(pageView)) return;
    // Compares with the state after the dialog, not with the one it started from, and leaves the
    // view alone if nothing would change.
    if (wanted.zoomType != UIPageViewGetZoomType(pageView) || wanted.zoom != UIPageViewGetZoom(pageView))
        UIPageViewZoomTo(pageView, wanted.zoomType, wanted.zoom);
}
RTBool ZoomToEnabledProc(RTWord doc) { return UIPageViewExistsEnabledProc(doc); }

static bool HasPercent(RTWord doc, int32_t percent) {
    // Both the type and the factor must match. A page that happens to be at 100 percent through
    // kZoomFitWidth does not mark the 100 percent item. The type is asked first, so the page view
    // is read only once that question has been answered with yes. Multiplying before dividing
    // matters: percent / 100 alone would be 0 for 25 and 1 for 150.
    return HasZoomType(doc, kZoomFixed) &&
           UIPageViewGetZoom(UsablePageView(doc)) == kFixedOne * percent / 100;
}

static void SetPercent(RTWord doc, int32_t percent) {
    // Uses the same expression as HasPercent, so that the exact comparison there holds after
    // rounding. From a Fit mode with an equal factor this still zooms, because the type has to
    // become kZoomFixed.
    if (!HasPercent(doc, percent)) Zoom(doc, kZoomFixed, kFixedOne * percent / 100);
}

void Zoom25(RTWord doc) { SetPercent(doc, 25); }
void Zoom50(RTWord doc) { SetPercent(doc, 50); }
void Zoom75(RTWord doc) { SetPercent(doc, 75); }
void Zoom100(RTWord doc) { SetPercent(doc, 100); }
void Zoom125(RTWord doc) { SetPercent(doc, 125); }
void Zoom150(RTWord doc) { SetPercent(doc, 150); }
void Zoom200(RTWord doc) { SetPercent(doc, 200); }
void Zoom400(RTWord doc) { SetPercent(doc, 400); }
void Zoom800(RTWord doc) { SetPercent(doc, 800); }
RTBool Zoom25Marked(RTWord doc) { return HasPercent(doc, 25); }
RTBool Zoom50Marked(RTWord doc) { return HasPercent(doc, 50); }
RTBool Zoom75Marked(RTWord doc) { return HasPercent(doc, 75); }
RTBool Zoom100Marked(RTWord doc) { return HasPercent(doc, 100); }
RTBool Zoom125Marked(RTWord doc) { return HasPercent(doc, 125); }
RTBool Zoom150Marked(RTWord doc) { return HasPercent(doc, 150); }
RTBool Zoom200Marked(RTWord doc) { return HasPercent(doc, 200); }
RTBool Zoom400Marked(RTWord doc) { return HasPercent(doc, 400); }
RTBool Zoom800Marked(RTWord doc) { return HasPercent(doc, 800); }

// --- Pages -----------------------------------------------------------------------

void FirstPageExecuteProc(RTWord doc) { WithPageView(doc, UIPageViewGoToFirstAtIdle); }
void PrevPageExecuteProc(RTWord doc) { WithPageView(doc, UIPageViewGoToPrevAtIdle); }
void NextPageExecuteProc(RTWord doc) { WithPageView(doc, UIPageViewGoToNextAtIdle); }
void LastPageExecuteProc(RTWord doc) { WithPageView(doc, UIPageViewGoToLastAtIdle); }

RTBool PrevPageEnabledProc(RTWord doc) {
    // Page numbers start at 0, so only page 0 has no page before it.
    return AskPageView(doc, [](UIPageView* pageView) { return UIPageViewGetPageNum(pageView) > 0; });
}
RTBool NextPageEnabledProc(RTWord doc) {
    return AskPageView(
        doc, [](UIPageView* pageView) { return UIPageViewGetPageNum(pageView) < PageCount(pageView) - 1; });
}
// Going to the first page is useful exactly when there is a previous one, and likewise for the
// last and the next.
RTBool FirstPageEnabledProc(RTWord doc) { return PrevPageEnabledProc(doc); }
RTBool LastPageEnabledProc(RTWord doc) { return NextPageEnabledProc(doc); }

// Works like ZoomToExecuteProc: the record carries the present page, counted from 0, and the
// number of pages into the dialog, and the page view is checked again afterwards. Choosing the
// page that is already shown does nothing.
void GoToPageExecuteProc(RTWord clientData) {
    UIPageView* pageView = UsablePageView(clientData);
    if (!pageView) return;
    UIGoToRec wanted = {UIPageViewGetPageNum(pageView), PageCount(pageView)};
    if (UIDlgGoTo(UIPageViewGetUIDoc(pageView), &wanted) != kDialogOK || !PageViewExists(pageView)) return;
    if (wanted.page != UIPageViewGetPageNum(pageView)) UIPageViewGoTo(pageView, wanted.page);
}
RTBool GoToPageEnabledProc(RTWord doc) { return UIDocHasMultiplePagesProc(doc); }

// Returns the document if it is external, and so has a view history of its own. Otherwise returns null, and
// the commands use the application's history, which can even lead back to a closed document.
static UIDoc* DocWithOwnHistory(RTWord clientData) {
    UIDoc* doc = NamedOrActiveDoc(clientData);
    // IsOpenDoc must come first, because UIDocIsExternal reads the document's server and would
    // follow a pointer to a closed document.
    return IsOpenDoc(doc) && UIDocIsExternal(doc) ? doc : nullptr;
}

void GoBackExecuteProc(RTWord clientData) {
    UIDoc* doc = DocWithOwnHistory(clientData);
    doc ? UIDocGoBack(doc) : UIAppGoBack();
}

void GoForwardExecuteProc(RTWord clientData) {
    UIDoc* doc = DocWithOwnHistory(clientData);
    doc ? UIDocGoForward(doc) : UIAppGoForward();
}

// Makes the same choice of history as GoBackExecuteProc, so the button is enabled for the history
// that the command will really use. The forward pair keeps to the same rule.
RTBool GoBackEnabledProc(RTWord clientData) {
    UIDoc* doc = DocWithOwnHistory(clientData);
    return doc ? UIDocCanGoBack(doc) : UIAppCanGoBack();
}

RTBool GoForwardEnabledProc(RTWord clientData) {
    UIDoc* doc = DocWithOwnHistory(clientData);
    return doc ? UIDocCanGoForward(doc) : UIAppCanGoForward();
}

void ArticleThreadsExecuteProc(RTWord doc) { WithDoc(doc, UIDlgArticles); }

RTBool ArticleThreadsEnabledProc(RTWord clientData) {
    return AskDoc(clientData, [](UIDoc* doc) { return PDDocGetNumThreads(UIDocGetPDDoc(doc)) > 0; });
}

// --- The side pane ---------------------------------------------------------------

static bool HasViewMode(RTWord clientData, UIDocViewMode mode) {
    return AskDoc(clientData, [=](UIDoc* doc) { return UIDocGetViewMode(doc) == mode; });
}

static void SetViewMode(RTWord clientData, UIDocViewMode mode) {
    // Choosing the mode that is already set does not set it again.
    if (!HasViewMode(clientData, mode)) WithDoc(clientData, [=](UIDoc* doc) { UIDocSetViewMode(doc, mode); });
}

// A document whose preferences hide the window's controls disables all three side pane commands,
// so they cannot bring a pane back there.
static bool AllowsPanes(UIDoc* doc) { return !ViewerPrefs(doc).hideWindowUI; }

void PageOnlyExecuteProc(RTWord doc) { SetViewMode(doc, kViewPagesOnly); }
void ShowBookmarksExecuteProc(RTWord doc) { SetViewMode(doc, kViewBookmarks); }
void ShowThumbsExecuteProc(RTWord doc) { SetViewMode(doc, kViewThumbs); }
RTBool PageOnlyEnabledProc(RTWord doc) { return AskDoc(doc, AllowsPanes); }
RTBool ShowBookmarksEnabledProc(RTWord doc) { return AskDoc(doc, AllowsPanes); }
RTBool ShowThumbsEnabledProc(RTWord doc) { return AskDoc(doc, AllowsPanes); }
RTBool PageOnlyMarkedProc(RTWord doc) { return HasViewMode(doc, kViewPagesOnly); }
RTBool ShowBookmarksMarkedProc(RTWord doc) { return HasViewMode(doc, kViewBookmarks); }
RTBool ShowThumbsMarkedProc(RTWord doc) { return HasViewMode(doc, kViewThumbs); }

// --- The records of the commands -------------------------------------------------

// These functions return whether pressing the toolbar button of a command could change what the window shows.
template <UIDocViewMode mode> static RTBool LacksMode(RTWord doc) { return !HasViewMode(doc, mode); }
// The mode or type is a template parameter because the command table holds plain functions that
// take only the document word. Each use, such as LacksZoom<kZoomFitPage>, yields such a function.
template <UIZoomType type> static RTBool LacksZoom(RTWord doc) { return !HasZoomType(doc, type); }
// Compares only the factor and not the zoom type. At exactly 100 percent through kZoomFitWidth it
// returns false, because the page would look the same after the command.
static RTBool LacksActualSize(RTWord doc) {
    return AskPageView(doc, [](UIPageView* pageView) { return UIPageViewGetZoom(pageView) != kFixedOne; });
}

// Entries are filled by position, and members left out at the end keep their defaults. FitPage and
// FitPageOrNot share their enabled and marked procedures but not the execute procedure: the first
// sets the mode, the second toggles it. FitWidthOrVisible is likewise the toggling partner of the
// two commands before it. The fixed percentages have no enabled procedure. GoBack and GoForward
// lack kInBrowser and use kEffectCommand, unlike the page commands next to them.
static constexpr BuiltInCommand kViewCommands[] = {
    {"SinglePage", 389, 1, NormalExeProc, UIPageViewExistsEnabledProc, NormalMarkedProc, 0, kEffectInside},
    {"OneColumn", 390, 2, ToiletExeProc, UIDocHasMultiplePagesProc, ToiletMarkedProc, 0, kEffectInside},
    {"TwoColumns", 391, 3, TwoupExeProc, UIDocHasMultiplePagesProc, TwoupMarkedProc, 0, kEffectInside},

    {"ActualSize", 225, 103, ActualSizeExecuteProc, ActualSizeEnabledProc, ActualSizeMarkedProc,
     kInFullScreen | kInBrowser, kEffectInside, kIconActualSize, LacksActualSize},
    {"FitPage", 226, 104, FitPageExecuteProc, FitPageEnabledProc, FitPageMarkedProc,
     kInFullScreen | kInBrowser, kEffectInside},
    {"FitPageOrNot", 0, 104, FitPageToggleExecuteType, FitPageEnabledProc, FitPageMarkedProc, 0,
     kEffectInside, kIconFitPage, LacksZoom<kZoomFitPage>},
    {"FitWidth", 227, 36, FitWidthExecuteProc, FitWidthEnabledProc, FitWidthMarkedProc,
     kInFullScreen | kInBrowser, kEffectInside},
    {"FitVisible", 228, 105, FitVisibleExecuteProc, FitVisibleEnabledProc, FitVisibleMarkedProc,
     kInFullScreen | kInBrowser, kEffectInside},
    {"FitWidthOrVisible", 0, 105, FitWidthOrVisibleExecuteProc, FitWidthOrVisibleEnabledProc,
     FitWidthOrVisibleMarkedProc, 0, kEffectInside, kIconFitWidth, LacksZoom<kZoomFitVisible>},
    {"ZoomTo", 230, 37, ZoomToExecuteProc, ZoomToEnabledProc, nullptr, kInFullScreen | kInBrowser},
    {"Zoom25", 155, 6, Zoom25, nullptr, Zoom25Marked},
    {"Zoom50", 156, 6, Zoom50, nullptr, Zoom50Marked},
    {"Zoom75", 157, 6, Zoom75, nullptr, Zoom75Marked},
    {"Zoom100", 158, 6, Zoom100, nullptr, Zoom100Marked},
    {"Zoom125", 159, 6, Zoom125, nullptr, Zoom125Marked},
    {"Zoom150", 160, 6, Zoom150, nullptr, Zoom150Marked},
    {"Zoom200", 161, 6, Zoom200, nullptr, Zoom200Marked},
    {"Zoom400", 162, 6, Zoom400, nullptr, Zoom400Marked},
    {"Zoom800", 163, 6, Zoom800, nullptr, Zoom800Marked},

    {"FirstPage", 231, 97, FirstPageExecuteProc, FirstPageEnabledProc, nullptr, kInFullScreen | kInBrowser,
     kEffectInside, kIconFirstPage, FirstPageEnabledProc},
    {"PrevPage", 232, 98, PrevPageExecuteProc, PrevPageEnabledProc, nullptr, kInFullScreen | kInBrowser,
     kEffectInside, kIconPreviousPage, PrevPageEnabledProc},
    {"NextPage", 233, 99, NextPageExecuteProc, NextPageEnabledProc, nullptr, kInFullScreen | kInBrowser,
     kEffectInside, kIconNextPage, NextPageEnabledProc},
    {"LastPage", 234, 100, LastPageExecuteProc, LastPageEnabledProc, nullptr, kInFullScreen | kInBrowser,
     kEffectInside, kIconLastPage, LastPageEnabledProc},
    {"GoToPage", 235, 38, GoToPageExecuteProc, GoToPageEnabledProc, nullptr, kInFullScreen | kInBrowser},
    {"GoBack", 237, 101, GoBackExecuteProc, GoBackEnabledProc, nullptr, kInFullScreen, kEffectCommand,
     kIconGoBack, GoBackEnabledProc},
    {"GoForward", 238, 102, GoForwardExecuteProc, GoForwardEnabledProc, nullptr, kInFullScreen,
     kEffectCommand, kIconGoForward, GoForwardEnabledProc},
    {"ArticleThreads", 236, 120, ArticleThreadsExecuteProc, ArticleThreadsEnabledProc},

    {"PageOnly", 239, 94, PageOnlyExecuteProc, PageOnlyEnabledProc, PageOnlyMarkedProc, 0, kEffectInside,
     kIconPageOnly, LacksMode<kViewPagesOnly>},
    {"ShowBookmarks", 240, 95, ShowBookmarksExecuteProc, ShowBookmarksEnabledProc, ShowBookmarksMarkedProc, 0,
     kEffectInside, kIconBookmarks, LacksMode<kViewBookmarks>},
    {"ShowThumbs", 241, 96, ShowThumbsExecuteProc, ShowThumbsEnabledProc, ShowThumbsMarkedProc, 0,
     kEffectInside, kIconThumbnails, LacksMode<kViewThumbs>},
};

// The span refers to a static array, so it stays valid as long as the program runs and the caller
// owns nothing.
std::span<const BuiltInCommand> viewer::ViewCommands() { return kViewCommands; }
