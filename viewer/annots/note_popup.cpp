// The view class "UITextAnnot": the live window of the selected open note. Its creation data is the page
// view. Its text and its scroll bar are child views.
#include "viewer/annots/note_window.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/host_text.h"
#include "viewer/base/scopes.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/page/page_view_record.h"
#include "viewer/view/appearance.h"
#include "viewer/view/button.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"
#include "viewer/view/view_record.h"
#include "viewer/view/window.h"

namespace viewer {
namespace {

constexpr RTWord kVerticalBar = 1;

struct NotePopup {
    UIPageView* pageView = nullptr;
    PDAnnot note = {};
    UIView* editor = nullptr;
    UIView* scrollBar = nullptr;
    int32_t encoding = 0;
};

NotePopup& PopupOf(UIView* view) { return *ClassData<NotePopup>(view); }

// --- Life and values ----------------------------------------------------------------------

void ScrollText(UIView*, RTWord popup, int16_t code, int16_t position) {
    if (UIView* editor = FromWord<NotePopup*>(popup)->editor) UIViewDoVScroll(editor, code, position);
}

RTWord Create(UIView* view, RTWord pageView) {
    auto popup = std::make_unique<NotePopup>(FromWord<UIPageView*>(pageView));
    popup->scrollBar = UIViewCreate("UIScrollBar", kVerticalBar, nullptr, view);
    UIViewSetValue(popup->scrollBar, kScrollBarProc, ToWord(ScrollText));
    UIViewSetValue(popup->scrollBar, kScrollBarData, ToWord(popup.get()));

    UITextEditCreateData data = {UIPageViewGetUIDoc(popup->pageView), true, true};
    popup->editor = UIViewCreate("UITextEdit", ToWord(&data), nullptr, view);
    UIViewSetValue(popup->editor, kTextEditVScrollBar, ToWord(popup->scrollBar));
    return ToWord(popup.release());
}

void Destroy(UIView* view) {
    const std::unique_ptr<NotePopup> popup(&PopupOf(view));
    if (!popup->pageView) return;
    UIPageViewSetActiveTextNote(popup->pageView, nullptr);
    UIDoc* doc = UIPageViewGetUIDoc(popup->pageView);
    if (!doc) return;
    UIDocSetActiveTextEdit(doc, nullptr);
    if (UIWindow* window = UIDocGetUIWindow(doc)) UIWindowBecomeKey(window);
}

void SetValues(UIView* view, const UIViewValue* values, int32_t count) {
    NotePopup& popup = PopupOf(view);
    std::vector<UIViewValue> forEditor;
    for (int32_t i = 0; i < count; i++) {
        const RTWord value = values[i].value;
        switch (values[i].tag) {
        case kPopupPageView: popup.pageView = FromWord<UIPageView*>(value); break;
        case kPopupAnnot: popup.note = *FromWord<const PDAnnot*>(value); break;
        case kPopupEncoding: popup.encoding = int32_t(value); break;
        case kPopupText: forEditor.push_back({kTextEditText, value}); break;
        case kPopupFontName: forEditor.push_back({kTextEditFontName, value}); break;
        case kPopupPointSize: forEditor.push_back({kTextEditPointSize, value}); break;
        case kPopupFontStyle: forEditor.push_back({kTextEditFontStyle, value}); break;
        }
    }
    if (!forEditor.empty()) UIViewSetValues(popup.editor, forEditor.data(), int32_t(forEditor.size()));
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    const UIViewValue pair = {tag, value};
    SetValues(view, &pair, 1);
}

RTWord GetValue(UIView* view, int32_t tag) {
    NotePopup& popup = PopupOf(view);
    switch (tag) {
    case kPopupPageView: return ToWord(popup.pageView);
    case kPopupAnnot: return ToWord(&popup.note);
    case kPopupEditor: return ToWord(popup.editor);
    case kPopupEncoding: return popup.encoding;
    default: return 0;
    }
}

void DoSize(UIView* view, int32_t width, int32_t height) {
    const NotePopup* popup = ClassData<NotePopup>(view);
    if (!popup) return; // the platform reports a size while the view is being created
    UIViewInvalidateAll(view);
    const NoteParts parts({0, 0, width, height});
    if (popup->editor) UIViewSetParentRect(popup->editor, &parts.textArea);
    if (popup->scrollBar) UIViewSetParentRect(popup->scrollBar, &parts.scrollBar);
}

// --- Drawing ------------------------------------------------------------------------------

void DrawTitle(UICanvas* canvas, const NotePopup& popup, const UIRect32& bar) {
    const std::string title = ReadHostTitle(PDAnnotGetTitle, popup.note).text;
    UICanvasSetSystemFont(canvas, atom::NoteTitle, popup.encoding);
    int32_t width = 0, height = 0;
    UICanvasGetTextExtent(canvas, title.data(), int32_t(title.size()), &width, &height);
    UIRect32 place;
    GetTitleRectFromBarRect(&bar, width, height, &place);
    UICanvasDrawText(canvas, title.data(), int32_t(title.size()), place.left, place.top);
}

RTBool DoDraw(UIView* view, const UIRect32*, int32_t) {
    const ViewCanvas canvas(view);
    if (!canvas) return true;
    const NotePopup& popup = PopupOf(view);
    const UIRect32 whole = ClientRect(view), withoutShadow = Inset(whole, 0, 0, 1, 1);
    const UIRect32 bar = NoteParts(whole).titleBar;
    const PDColorSpec color = NoteColor(popup.note);

    UICanvasSetMode(canvas, kCanvasPaint);
    UIViewFillWhite(view, &whole);
    UIViewFill(view, &bar, &color);
    SetGray(canvas, UseWhiteForThisColor(&color) ? kFixedOne : 0);
    RTIgnoreErrors([&] { DrawTitle(canvas, popup, bar); });
    UIAppearServItemDraw(atom::CloseBox, canvas, 0);
    UIAppearServItemDraw(atom::AnnotResizeBox, canvas, 0);
    SetGray(canvas, 0);
    for (const UIRect32& outline : {bar, whole, withoutShadow}) UICanvasFrameRect(canvas, &outline);
    return true;
}

// --- Closing, moving and resizing ---------------------------------------------------------

// Follows a press of the mouse on the close box. Returns whether the mouse was released over the close box.
bool TrackCloseBox(UIView* view, UIRect32 box) {
    const ViewCanvas canvas(view);
    if (!canvas) return true;
    UIAppearServItemLoc(atom::CloseBox, canvas, &box);
    UICanvasSetMode(canvas, kCanvasInvert);
    SetGray(canvas, 0);
    UICanvasFillRect(canvas, &box);
    const bool inside = FollowPress(view, box, [&](bool) { UICanvasFillRect(canvas, &box); });
    if (inside) UICanvasFillRect(canvas, &box);
    UICanvasSetMode(canvas, kCanvasPaint);
    return inside;
}

void Close(const NotePopup& popup) {
    if (!PDTextAnnotIsOpen(popup.note)) return;
    UIDocClearSelection(UIPageViewGetUIDoc(popup.pageView), true);
    PDTextAnnotSetOpen(popup.note, false);
}

// Inverts the outline that follows the pointer while the user moves or resizes the note's window. The outline
// is also drawn over that window, which is a child view of the page view.
void InvertOutline(UIPageView* pageView, const UIRect*, RTWord band) {
    const ViewCanvas canvas(UIPageViewGetUIView(pageView), ViewCanvas::kOverChildren);
    if (!canvas) return;
    const PageSwitch onItsPage(pageView, UIPageViewGetSelectedAnnotPageNum(pageView));
    UIRect32 rect;
    UIPageViewRectToRect32(pageView, FromWord<const UIRect*>(band), &rect);
    UICanvasSetMode(canvas, kCanvasInvertDotted);
    SetGray(canvas, 0);
    UICanvasFrameRect(canvas, &rect);
    UICanvasSetMode(canvas, kCanvasPaint);
}

// Lets the user resize the window of the note by dragging `corner`. If `corner` is kHandleNone, the user
// moves the window instead. The drag begins at the point (x, y), measured from the top left corner of the
// window.
void Drag(UIView* view, int32_t x, int32_t y, UIRectHandle corner, const UIRect& limits) {
    const NotePopup& popup = PopupOf(view);
    const UIRect start = NoteRect(popup.pageView, popup.note, true);
    UIRect rect = start;
    UIPageViewGrowRect(popup.pageView, Narrow(start.left + x), Narrow(start.top + y), &start, &rect, corner,
                       &limits, InvertOutline, false, false);
    if (view->destroyed || rect == start) return; // the document can be closed during the drag
    SetNoteRect(popup.pageView, popup.note, &rect);
    rect = NoteRect(popup.pageView, popup.note, true);
    UIPageViewPlaceNotePopup(popup.pageView, &rect);
    UIViewInvalidateAllChildren(view);
}

// Returns the area inside which the window can be moved. This is the page, and any part of the window that is
// already beyond its left, right or bottom side. Otherwise a mere click would push the window back.
UIRect MoveLimits(const UIRect& window, UIRect page) {
    if (window.left < page.left)
        page.left = window.left;
    else
        page.right = std::max(page.right, window.right);
    page.bottom = std::max(page.bottom, window.bottom);
    return page;
}

UIRect SizeLimits(const UIRect& window, const UIRect& page) {
    const int32_t width = std::max(page.right, window.right) - window.left;
    const int32_t height = std::max(page.bottom, window.bottom) - window.top;
    return Narrow(UIRect32{kNoteMinSize, kNoteMinSize, std::min(width, kNoteMaxWidth),
                           std::min(height, kNoteMaxHeight)});
}

RTBool DoClick(UIView* view, int32_t x, int32_t y, int32_t clicks, int32_t modifiers) {
    const NotePopup& popup = PopupOf(view);
    UIPageView* pageView = popup.pageView;
    const PageSwitch onItsPage(pageView, UIPageViewGetSelectedAnnotPageNum(pageView));
    const ScopedValue inClick(pageView->operations.tempPageSwitch, true);

    const NoteParts parts(ClientRect(view));
    const UIRect window = NoteRect(pageView, popup.note, true);
    UIRect page;
    UIPageViewGetPageSize(pageView, &page, nullptr, nullptr);

    if (PointInUIRect32(x, y, &parts.closeBox)) {
        if (TrackCloseBox(view, parts.closeBox)) Close(popup);
    } else if (PointInUIRect32(x, y, &parts.titleArea)) {
        if (modifiers & kModifierShift)
            UIDocClearSelection(UIPageViewGetUIDoc(pageView), true);
        else if (clicks == 2)
            UIDocDoSelectionProperties(UIPageViewGetUIDoc(pageView));
        else
            Drag(view, x, y, kHandleNone, MoveLimits(window, page));
    } else if (PointInUIRect32(x, y, &parts.resizeBox)) {
        Drag(view, x, y, kHandleBottomRight, SizeLimits(window, page));
    }
    return true;
}

const UIViewHandler notePopupClass = {
    .name = kNotePopupClass,
    .CreateHandlerData = Create,
    .DestroyHandlerData = Destroy,
    .SetValue = SetValue,
    .GetValue = GetValue,
    .DoDraw = DoDraw,
    .DoClick = DoClick,
    .DoSize = DoSize,
    .SetValues = SetValues,
};

} // namespace

void RegisterNotePopupClass() { UIViewRegisterHandler(&notePopupClass); }

} // namespace viewer
