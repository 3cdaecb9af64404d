// The handler of links: their borders, how they look while they are pressed, and their actions.
//
// A plug-in may bring a tool of the type "Link" for editing links. While this tool is active, every link in a
// frame of the viewer shows a border, and clicks do not follow links in documents that may be changed.
#include "docmodel/security/security.h"
#include "viewer/annots/built_in_handlers.h"
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/tool.h"

namespace viewer {
namespace {

constexpr int32_t kCursorLink = 1100;

bool LinkToolIsActive() {
    UITool* tool = UIAppGetActiveTool();
    return tool && UIToolGetType(tool) == atom::Link;
}

bool LinksAreBeingEdited(UIPageView* pageView) {
    return LinkToolIsActive() && UIDocCheckPermission(UIPageViewGetUIDoc(pageView), kMayChange);
}

struct LinkLook {
    UIRect rect = {};
    RTAtom highlight = atom::I;
    PDLinkBorder border = {};
    PDColorSpec color = kBlackInk;

    int16_t BorderWidth() const { return Narrow(border.width); }
};

// Returns what a link looks like. If its entries can't be read, it has no border.
LinkLook LookOf(UIPageView* pageView, PDAnnot link) {
    LinkLook look;
    const RTErrorCode error = RTTry([&] {
        UIPageViewGetAnnotRect(pageView, link, &look.rect);
        look.highlight = PDAnnotGetHighlightType(link);
        PDLinkAnnotGetBorder(link, &look.border);
        PDAnnotGetColor(link, &look.color);
    });
    return error ? LinkLook{look.rect, look.highlight} : look;
}

void Draw(UIAnnotHandler*, PDAnnot link, UIPageView* pageView) {
    const bool selected = IsSelected(pageView, link);
    const bool mustShow = selected || (LinkToolIsActive() && !UIDocIsExternal(UIPageViewGetUIDoc(pageView)));
    if (!mustShow && IsInvisible(link)) return;

    LinkLook look = LookOf(pageView, link);
    if (look.border.width <= 0) {
        if (!mustShow) return;
        look.border.width = 1;
        look.color = kBlackInk;
    }
    const PageInk ink(pageView, look.color);
    UIPageViewDrawRectOutline(pageView, &look.rect, look.BorderWidth(), look.border.dashes,
                              look.border.dashCount);
    if (selected) UIPageViewDrawThickRectOutline(pageView, &look.rect);
}

void ShowPressed(UIPageView* pageView, const LinkLook& look, bool pressed) {
    UIRect32 rect = Widen(look.rect);
    if (look.highlight == atom::I) {
        UIPageViewInvertRect(pageView, &look.rect, false);
    } else if (look.highlight == atom::O) {
        for (int left = std::max<int>(look.BorderWidth(), 1); left > 0 && !IsEmpty(rect); left--) {
            const UIRect outline = Narrow(rect);
            UIPageViewInvertRectOutline(pageView, &outline);
            rect = Inset(rect, 1);
        }
    } else if (look.highlight == atom::P) {
        const UIRect inside = Narrow(Inset(rect, std::max<int>(look.BorderWidth(), 0)));
        if (!IsEmpty(inside)) UIPageViewInsetRect(pageView, &inside, pressed);
    }
}

RTBool InViewBBox(UIAnnotHandler*, UIPageView* pageView, PDAnnot link, int16_t x, int16_t y) {
    UIRect rect;
    UIPageViewGetClippedAnnotRect(pageView, link, &rect);
    return PointInUIRect(x, y, &rect);
}

// Follows a press of the mouse on a link. Returns whether the button was released over the link. Returns
// false if the document has been closed meanwhile.
bool TrackPress(UIAnnotHandler* handler, UIPageView* pageView, PDAnnot link) {
    const LinkLook look = LookOf(pageView, link);
    bool inside = true, pressed = false;
    while (UISysMouseIsStillDown() && UIPageViewGetUIDoc(pageView)) {
        int16_t x, y;
        UIPageViewGetMousePositionUnpinned(pageView, &x, &y);
        inside = InViewBBox(handler, pageView, link, x, y);
        if (inside != pressed) ShowPressed(pageView, look, pressed = inside);
    }
    if (!UIPageViewGetUIDoc(pageView)) return false;
    if (pressed) ShowPressed(pageView, look, false);
    return inside;
}

RTBool DoClick(UIAnnotHandler* handler, PDAnnot link, UIPageView* pageView, int16_t, int16_t, int16_t,
               int16_t) {
    if (LinksAreBeingEdited(pageView)) return true;
    if (IsInvisible(link)) return false;
    // The handlers of actions show their own errors, so errors are ignored here.
    if (TrackPress(handler, pageView, link))
        RTIgnoreErrors([&] {
            UIDocPerformAction(UIPageViewGetUIDoc(pageView), PDLinkAnnotGetMouseAction(link, atom::U));
        });
    return true;
}

RTBool AdjustCursor(UIAnnotHandler*, PDAnnot link, UIPageView* pageView, int16_t, int16_t) {
    if (LinksAreBeingEdited(pageView)) return true;
    if (IsInvisible(link)) return false;
    // If the file is still arriving, request the data that the action needs.
    RTIgnoreErrors([&] {
        if (PDActionIsValid(PDLinkAnnotGetAction(link)))
            PDActionPreload(PDLinkAnnotGetMouseAction(link, atom::U));
    });
    UISysSetCursorID(kCursorLink, false);
    UIAppSetHelpTextID(kHelpLink);
    return true;
}

} // namespace
} // namespace viewer

void UIAppRegisterLinkAnnotHandler() {
    viewer::RegisterBuiltInHandler({
        .DoClick = viewer::DoClick,
        .AdjustCursor = viewer::AdjustCursor,
        .InViewBBox = viewer::InViewBBox,
        .GetViewBBox = DefaultAnnotHandlerGetViewBBox,
        .Draw = viewer::Draw,
        .GetType = [](UIAnnotHandler*) -> RTAtom { return atom::Link; },
        .NotifyDestroy = DefaultAnnotHandlerNotifyDestroy,
        .GetLayer = [](UIAnnotHandler*, PDAnnot) { return kLinkLayer; },
    });
}
