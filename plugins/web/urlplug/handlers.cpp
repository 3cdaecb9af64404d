/*
 * Connects web links to the viewer with two handlers. The one for URI actions performs, describes
 * and edits an action: Perform reads the target, adds the mouse position for an image map, and
 * passes the URL to the current driver. The other is a changed copy of the viewer's handler for
 * link annotations, which shows a pointer and the address in the status line. Its procedures
 * consult the handler in `replaced`, so RegisterLinkHandler must find that one before it registers
 * the copy.
 */
#include "plugins/web/urlplug/handlers.h"

#include "docmodel/navigation/annotations.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/dialogs.h"
#include "plugins/web/urlplug/drivers.h"
#include "plugins/web/urlplug/links.h"
#include "plugins/web/urlplug/status_line.h"
#include "plugins/web/urlplug/texts.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/annots/action_handler.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/app/app.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"
#include "viewer/tools/tool.h"

#include <cstring>
#include <utility>
#include <vector>

namespace urlplug {
namespace {

// Returns "?X,Y" for the server of an image map: the distances from the top left corner of the annotation, in
// points.
std::string MapQuery(UIPageView* pageView, PDAnnot annot, int16_t x, int16_t y) {
    FixedPoint point;
    FixedRect rect = {};
    UIPageDevicePointToPage(pageView, x, y, &point);
    PDAnnotGetRect(annot, &rect);
    // Subtracts in 64 bits, so that distant values can't overflow, and rounds to whole points. The
    // vertical distance runs from the point to the top, because page coordinates grow upwards.
    // With the corner at (100, 200), the point (112.6, 195.2) gives 12.6 and 4.8, thus "?13,5".
    const auto distance = [](Fixed from, Fixed to) {
        return int32_t((int64_t(to) - from + kFixedHalf) >> 16);
    };
    return PlugSupFormat("?%d,%d", {distance(rect.left, point.h), distance(point.v, rect.top)});
}

// --- The action ----------------------------------------------------------------------

std::string MapQueryAtMouse(UIDoc* doc) {
    // An action arrives without a position, so the mouse is asked. Without a document, a page view
    // or an annotation under the mouse, the query is "?0,0".
    UIPageView* pageView = doc ? UIDocGetPageView(doc) : nullptr;
    int16_t x = 0, y = 0;
    PDAnnot annot;
    if (pageView) UIPageViewGetMousePosition(pageView, &x, &y);
    return pageView && UIPageViewIsAnnotAtPoint(pageView, x, y, &annot) ? MapQuery(pageView, annot, x, y)
                                                                        : "?0,0";
}

void Perform(RTWord, PDAction action, UIDoc* doc) {
    // A link may be followed before the viewer was first idle, when no driver has been chosen yet.
    FinishStart();
    if (!CurrentDriver()) {
        PlugSupMessageBox(MB_OK, MB_ERROR, kTextNoBrowser);
        return;
    }
    Target target = NetJumpGetActionURI(action).value_or(Target());
    if (target.isMap) target.uri += MapQueryAtMouse(doc);
    HideStatusLine();
    NetJumpOpenURLWithDriver(*CurrentDriver(), doc, target.uri);
}

// Tells the viewer what a URI action would do. If the action opens something, the viewer performs it only
// after a click. A link to a missing destination counts as such an action, because its error message must not
// appear without a click.
UIActionEffect Effect(PDAction action, UIDoc* doc, char* target, int32_t size) {
    const std::string uri = NetJumpGetActionURI(action).value_or(Target()).uri;
    PlugSupStrCopy(target, uri, size);
    return IsNamedDest(doc, uri) ? kEffectInside : kEffectOpens;
}

void EditProperties(PDAction action, UIDoc* doc) {
    const Target before = NetJumpGetActionURI(action).value_or(Target());
    const std::optional<Target> after = NetJumpEditURLDialog(doc, before);
    // Nothing is written if the user confirms the same target, so the document stays unchanged.
    if (after && *after != before) RTIgnoreErrors([&] { NetJumpSetActionURI(action, *after); });
}

// Returns the full length, without the closing zero, even if there is no buffer. A caller can thus
// ask for the length first.
int32_t HandOut(const std::string& text, char* buffer, int32_t size) {
    if (buffer) PlugSupStrCopy(buffer, text, size);
    return int32_t(text.size());
}

// The procedures get no number that tells which text is wanted, so each text has an instance of
// its own.
template <TextId id> int32_t GetText(char* buffer, int32_t size) {
    return HandOut(PlugSupLoadString(id), buffer, size);
}

int32_t Describe(PDAction action, char* buffer, int32_t size) {
    const std::string uri = NetJumpGetActionURI(action).value_or(Target()).uri;
    return HandOut(PlugSupFormat(PlugSupLoadString(kTextActionDescription), {uri}), buffer, size);
}

void RegisterActionHandler() {
    static const UIActionHandlerProcs procs = {
        .perform = PlugSupCallback(Perform),
        .properties = PlugSupCallback(EditProperties),
        .fillNewAction = PlugSupCallback(+[](PDAction, UIDoc*) {}),
        .instructionsText = PlugSupCallback(GetText<kTextActionInstructions>),
        .buttonText = PlugSupCallback(GetText<kTextActionButton>),
        .helpText = PlugSupCallback(GetText<kTextActionHelp>),
        .description = PlugSupCallback(Describe),
        .effect = PlugSupCallback(Effect),
    };
    UIAppRegisterActionHandler(&procs, 0, "URI", PlugSupLoadString(kTextActionName).c_str());
}

// --- The annotation --------------------------------------------------------------------

constexpr int kLinkPointer = 110;

// The handler that the copy stands in for. It is passed to its own procedures as their first
// argument, not the copy, so that they work with their own record.
UIAnnotHandler* replaced = nullptr;
HPOINTER linkPointer = 0;

bool LinksAreBeingEdited() {
    UITool* tool = UIAppGetActiveTool();
    return tool && UIToolGetType(tool) == atom::Link;
}

// Returns the target of a web link, or nothing for any other link, or if the action can't be read at the
// moment.
std::optional<Target> WebLink(PDAnnot annot) {
    std::optional<Target> target;
    RTIgnoreErrors([&] {
        if (const auto action = NetJumpGetLinkAction(annot)) target = NetJumpGetActionURI(*action);
    });
    return target;
}

RTBool AdjustCursor(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView, int16_t x, int16_t y) {
    // For other links, and while links are being edited, the replaced handler decides about the
    // pointer.
    if (LinksAreBeingEdited() || !WebLink(annot))
        return RT_HAS(replaced, AdjustCursor) && replaced->AdjustCursor(replaced, annot, pageView, x, y);
    // Loaded when first needed, then kept until ReleaseLinkPointer. If loading fails, the result
    // is false and the next call tries again.
    if (!linkPointer) linkPointer = PlugSupLoadPointer(kLinkPointer);
    if (linkPointer) UISysSetCursor(linkPointer);
    return linkPointer != 0;
}

RTBool InViewBBox(UIAnnotHandler*, UIPageView* pageView, PDAnnot annot, int16_t x, int16_t y) {
    // A replaced handler without this procedure counts as a yes. The answer itself is passed on
    // unchanged; the status line is only a side effect.
    const bool inside =
        !RT_HAS(replaced, InViewBBox) || replaced->InViewBBox(replaced, pageView, annot, x, y);
    if (const auto link = WebLink(annot))
        ShowInStatusLine(annot, link->isMap ? link->uri + MapQuery(pageView, annot, x, y) : link->uri,
                         inside && !LinksAreBeingEdited());
    return inside;
}

void CursorEnter(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
    if (RT_HAS(replaced, CursorEnter)) replaced->CursorEnter(replaced, annot, pageView);
    // There is no position here, so an image map appears without its query. InViewBBox has the
    // position and adds it.
    if (const auto link = WebLink(annot)) ShowInStatusLine(annot, link->uri, !LinksAreBeingEdited());
}

void CursorLeave(UIAnnotHandler*, PDAnnot annot, UIPageView* pageView) {
    if (RT_HAS(replaced, CursorLeave)) replaced->CursorLeave(replaced, annot, pageView);
    ShowInStatusLine(annot, "", false);
}

bool RegisterLinkHandler() {
    replaced = UIAppGetAnnotHandlerByName(atom::Link);
    if (!replaced) return false;
    // The whole record is copied, because another plug-in's handler may have fields of its own behind those
    // of UIAnnotHandler.
    static std::vector<std::byte> copy;
    // The replaced record may be shorter than UIAnnotHandler. The copy then has zeros in the
    // remaining fields, and its size is corrected to match.
    copy.assign(std::max(size_t(replaced->size), sizeof(UIAnnotHandler)), {});
    std::memcpy(copy.data(), replaced, size_t(replaced->size));
    auto* handler = reinterpret_cast<UIAnnotHandler*>(copy.data());
    handler->size = int32_t(copy.size());
    handler->AdjustCursor = PlugSupCallback(AdjustCursor);
    handler->InViewBBox = PlugSupCallback(InViewBBox);
    handler->CursorEnter = PlugSupCallback(CursorEnter);
    handler->CursorLeave = PlugSupCallback(CursorLeave);
    // The copied procedure belongs to the replaced handler and must not run for the copy too.
    handler->NotifyDestroy = nullptr;
    UIAppRegisterAnnotHandler(handler);
    return true;
}

} // namespace

bool RegisterHandlers() {
    if (!RegisterLinkHandler()) return false;
    RegisterActionHandler();
    return true;
}

// Set to 0 as well, so that AdjustCursor would load the pointer again and not use a destroyed one.
void ReleaseLinkPointer() { PlugSupDestroyPointer(std::exchange(linkPointer, 0)); }

} // namespace urlplug
