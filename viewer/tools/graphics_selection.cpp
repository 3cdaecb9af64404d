// The selection of a rectangle, its dashed outline, and the tool that drags it out.
#include "viewer/tools/graphics_selection.h"
#include "viewer/base/guards.h"

#include "docmodel/docmodel_api.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/calls.h"
#include "viewer/base/icons.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/page/primitives.h"
#include "viewer/tools/built_in_tools.h"
#include "viewer/tools/highlight.h"
#include "viewer/view/view.h"

using namespace viewer;

// A selected rectangle in page space. Select hands it to the document as the data word of a
// selection of type atom::Bitmap. From then on the document passes it to the procedures of
// kServer, and Lose frees it.
struct UIGrafSelect {
    UIPageView* pageView;
    LumObj page;     // the page's dictionary, because its number can change
    int32_t pageNum; // the number of the page when it was selected
    FixedRect rect;
};

// Null until a server is registered, and until then Copy returns false. Only the pointer is kept,
// so the server must outlive its use here.
static const UIGrafSelectBitMapServer* bitMapServer;

// An empty or null rectangle is not an error, but gives no selection. This is how a mere click
// with the tool ends, since DragOutPageRect then returns emptyFixedRect. The caller owns the
// result.
UIGrafSelect* UIGrafSelectCreate(UIPageView* pageView, const FixedRect* rect) {
    if (!pageView) Raise(kErrorBadParameter);
    if (!rect || FixedRectEmpty(rect)) return nullptr;
    return new UIGrafSelect{pageView, PDPageGetLumObj(UIPageViewGetPage(pageView)),
                            UIPageViewGetPageNum(pageView), *rect};
}

void UIGrafSelectDestroy(UIGrafSelect* selection) {
    if (!selection) Raise(kErrorBadParameter);
    delete selection;
}

// A null selection is allowed and gives emptyFixedRect, while a null `rect` raises an error.
void UIGrafSelectGetBoundingRect(UIGrafSelect* selection, FixedRect* rect) {
    if (!rect) Raise(kErrorBadParameter);
    *rect = selection ? selection->rect : emptyFixedRect;
}

void UIGrafSelectRegisterBitMapServer(const UIGrafSelectBitMapServer* server) {
    if (!server) Raise(kErrorBadParameter);
    bitMapServer = server;
}

namespace {

constexpr int32_t kCursorCrosshair = 1000;
// Shared by drawing and invalidating, so that the invalidated area matches the outline that was
// drawn.
constexpr int16_t kOutlineWidth = 1;

// Returns the current number of the selection's page, or -1 if the page is gone. Tries the original number
// first, because a page tree can list the same dictionary as several pages.
int32_t PageOf(const UIGrafSelect& selection) {
    int32_t number = -1;
    // Acquiring the page can fail if the document now has fewer pages. That must not prevent the
    // search by dictionary below.
    RTIgnoreErrors([&] {
        const PDPagePtr page(PDDocAcquirePage(UIPageViewGetDoc(selection.pageView), selection.pageNum));
        if (LumObjEqual(PDPageGetLumObj(page.get()), selection.page)) number = selection.pageNum;
    });
    // If a page was inserted before page 4, for example, number 4 now has another dictionary, and
    // this finds the selected page as number 5.
    if (number < 0) RTIgnoreErrors([&] { number = PDPageNumFromLumObj(selection.page); });
    return number;
}

// Both callers switch the view to the page of the selection before they call this.
UIRect DeviceRect(const UIGrafSelect& selection) {
    UIRect rect;
    UIPageRectToDevice(selection.pageView, &selection.rect, &rect);
    return rect;
}

// --- The outline -----------------------------------------------------------------

// Calls work(pageView, rect) if the page of the selection is visible. During the call, this page is the
// current one.
template <class Work> void IfVisible(UIDoc* doc, RTWord data, Work work) {
    const auto* selection = FromWord<const UIGrafSelect*>(data);
    // A selection made in another page view is ignored, because its rectangle would be converted
    // for the wrong view.
    if (!selection || selection->pageView != UIDocGetPageView(doc)) return;
    const int32_t page = PageOf(*selection);
    if (page < 0 || !UIPageViewPageNumIsVisible(selection->pageView, page)) return;
    // Must come before DeviceRect, and lasts until `work` has returned.
    const PageSwitch onItsPage(selection->pageView, page);
    work(selection->pageView, DeviceRect(*selection));
}

void UIGrafSelectDrawOutline(UIPageView* pageView, const UIRect& rect) {
    const ViewCanvas canvas(UIPageViewGetUIView(pageView)); // the clip lasts as long as the canvas
    if (!canvas) return;
    const RegionPtr before(UIRegionCreate(UIPageViewGetUIView(pageView)));
    // The outline is limited to the part of the highlight area that lies within the present clip.
    // The intersection goes into `clip`, so that `before` stays unchanged and can be restored.
    const RegionPtr clip = HighlightArea(pageView);
    UIPageViewGetCanvasClip(pageView, before.get());
    UIRegionIntersect(clip.get(), before.get(), clip.get());
    UIPageViewSetCanvasClip(pageView, clip.get());
    // Declared after the canvas and the regions, so it runs before they are destroyed.
    const AtExit restoreClip([&] { UIPageViewSetCanvasClip(pageView, before.get()); });

    constexpr Fixed dash = IntToFixed(2);
    UIPageViewDrawRectOutline(pageView, &rect, kOutlineWidth, &dash, 1);
}

void InvalidateOutline(UIPageView* pageView, const UIRect& rect) {
    UIPageViewInvalidateRectOutline(pageView, &rect, kOutlineWidth);
}

// --- The selection server ----------------------------------------------------------

void Gain(UIDoc* doc, RTWord data, RTBool highlight) {
    if (!highlight) return;
    IfVisible(doc, data, [](UIPageView* pageView, const UIRect& rect) {
        // While the view is suspended, the outline is not drawn at once, but its area is
        // invalidated. The selectionDrawn procedure of kServer can draw it later.
        UIPageViewIsSuspended(pageView) ? InvalidateOutline(pageView, rect)
                                        : UIGrafSelectDrawOutline(pageView, rect);
    });
}

void Lose(UIDoc* doc, RTWord data, RTBool highlight) {
    // Takes the selection back from the document and frees it on return, whether or not its page
    // is visible. It must live to the end of the function, because IfVisible still reads it
    // through `data`.
    const std::unique_ptr<UIGrafSelect> selection(FromWord<UIGrafSelect*>(data));
    if (highlight) IfVisible(doc, data, InvalidateOutline);
}

void Select(UIPageView* pageView, const FixedRect& rect) {
    UIGrafSelect* selection = UIGrafSelectCreate(pageView, &rect);
    if (!selection) return;
    // If the document refuses the selection, Lose will not be called for it, so it is freed here.
    if (!UIDocSetSelection(UIPageViewGetUIDoc(pageView), atom::Bitmap, ToWord(selection), true))
        UIGrafSelectDestroy(selection);
    UIToolBarUpdateButtonStates(UIAppGetToolBar());
}

void SelectAll(UIDoc* doc, RTWord) {
    UIPageView* pageView = UIDocGetPageView(doc);
    if (!pageView || !UIPageViewGetPage(pageView)) return;
    FixedRect marks, cropBox;
    PDPageGetBBox(UIPageViewGetPage(pageView), &marks);
    PDPageGetCropBox(UIPageViewGetPage(pageView), &cropBox);
    // Selects the part of the page's marks that lies within the crop box. Marks from 0 to 300 and
    // a crop box from 50 to 250 give 50 to 250. If nothing is left, the function returns before
    // BeginNewSelection, so the old selection stays.
    if (!FixedRectIntersect(&marks, &marks, &cropBox)) return;
    BeginNewSelection(pageView);
    Select(pageView, marks);
}

// Copy has already checked that the server and its makeBitmap exist. The procedures draw, copy and
// destroy are optional.
void CopyBitmap(const UIGrafSelect& selection, int32_t page) {
    const UIGrafSelectBitMapServer& server = *bitMapServer;
    const PageSwitch onItsPage(selection.pageView, page);
    const UIRect rect = DeviceRect(selection);
    const RTWord bitmap = server.makeBitmap(selection.pageView, &rect, false);
    // Set up once the bitmap exists, so it is destroyed even if drawing or copying fails.
    const AtExit destroy([&] {
        if (server.destroy) RTTryInCleanUp([&] { server.destroy(bitmap); });
    });
    if (server.draw) server.draw(bitmap, &rect, UIPageViewGetZoom(selection.pageView));
    if (server.copy) server.copy(bitmap);
}

// Unlike the outline, copying does not need the page to be visible. Without a usable selection,
// page or server, it returns false and shows no alert.
RTBool Copy(UIDoc* doc, RTWord data) {
    const auto* selection = FromWord<const UIGrafSelect*>(data);
    if (!selection || selection->pageView != UIDocGetPageView(doc)) return false;
    const int32_t page = PageOf(*selection);
    if (page < 0 || !bitMapServer || !bitMapServer->makeBitmap) return false;

    const RTErrorCode error = RTTry([&] {
        const CursorScope wait(kCursorWait);
        CopyBitmap(*selection, page);
    });
    UIDocAlertError(doc, kAlertContextCopying, error);
    return !error;
}

RTBool IsAllowed(UIDoc* doc, RTWord) { return MayCopy(doc); }

// The type returned here has to be the one that Select passes to UIDocSetSelection, as it connects
// a selection with these procedures.
constexpr UIDocSelectionServer kServer = {
    .getType = []() -> RTAtom { return atom::Bitmap; },
    .gainSelection = Gain,
    .loseSelection = Lose,
    .canSelectAll = IsAllowed,
    .selectAll = SelectAll,
    .canCopy = IsAllowed,
    .copy = Copy,
    .selectionDrawn = [](UIDoc* doc, RTWord data) { IfVisible(doc, data, UIGrafSelectDrawOutline); },
};

// --- The tool --------------------------------------------------------------------

RTBool UISelectGraphicsToolClick(UITool*, UIPageView* pageView, int16_t x, int16_t y, int16_t modifiers,
                                 int16_t clicks) {
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    // An annotation under the pointer gets the click first. The function returns true on every
    // path, even if nothing was selected.
    if (UIPageViewDeferClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
    if (!MayCopy(doc) || !UIDocCanChangeSelection(doc)) return true;
    // The old selection goes before the drag begins, so a mere click just clears it.
    BeginNewSelection(pageView);
    UISysSetCursorID(kCursorCrosshair, false);
    const RTErrorCode error = RTTry([&] { Select(pageView, DragOutPageRect(pageView, x, y)); });
    UIDocAlertError(UIPageViewGetUIDoc(pageView), kAlertContextNone, error);
    return true;
}

RTBool UISelectGraphicsToolAdjustCursor(UITool*, UIPageView* pageView, int16_t x, int16_t y) {
    if (UIPageViewDeferAdjustToAnnot(pageView, x, y)) return true;
    // The crosshair appears where copying is allowed. Elsewhere the arrow shows that a click would
    // select nothing.
    UISysSetCursorID(MayCopy(UIPageViewGetUIDoc(pageView)) ? kCursorCrosshair : kCursorArrow, true);
    return true;
}

UITool graphicsTool = {.doClick = UISelectGraphicsToolClick,
                       .adjustCursor = UISelectGraphicsToolAdjustCursor,
                       .getType = [](UITool*) -> RTAtom { return atom::SelectGraphics; },
                       .cursorID = kCursorCrosshair};

} // namespace

void UIAppRegisterSelectGraphicsTool() {
    UIAppRegisterTool(&graphicsTool);
    AddToolMenuItem({.name = "SelectGraphics",
                     .title = kTitleGraphicsTool,
                     .help = kHelpGraphicsTool,
                     .icon = kIconSelectGraphicsItem,
                     .key = '5'},
                    SelectionToolCommand(&graphicsTool));
    // Needed for the selections that the tool makes: Gain, Lose, Copy and the redrawing of the
    // outline are reached through this server.
    UIDocRegisterSelectionServer(&kServer);
}
