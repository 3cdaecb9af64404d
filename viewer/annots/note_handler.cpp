// The handler of text notes: it draws them into the page, lets the user select, move and open them, and
// shows the pop-up over the selected one.
#include "viewer/annots/built_in_handlers.h"
#include "viewer/annots/note_window.h"
#include "viewer/base/app_server.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/host_text.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

using namespace viewer;

static bool IsOpen(PDAnnot note) {
    return Guarded([&] { return PDTextAnnotIsOpen(note); });
}

static void InvalidateIcon(UIPageView* view, PDAnnot note) {
    const UIRect icon = NoteRect(view, note, false);
    UIPageViewInvalidateRect(view, &icon);
}

// --- The pop-up ---------------------------------------------------------------------------

static UIView* PopupAt(UIPageView* view, const UIRect& rect) {
    UIRect32 place;
    UIPageViewRectToRect32(view, &rect, &place);
    UIView* popup = UIPageViewGetActiveTextNote(view);
    if (popup) {
        UIViewSetParentRect(popup, &place);
    } else {
        popup = UIViewCreate(kNotePopupClass, ToWord(view), &place, UIPageViewGetUIView(view));
        UIPageViewSetActiveTextNote(view, popup);
    }
    return popup;
}

// The font is the user's, unless the text is in an encoding that it lacks.
static void SetNoteAndFont(UIView* popup, PDAnnot note) {
    const char* font = PrefText(kPrefNoteFontName);
    int32_t encoding = UISysGetFontEncoding(font);
    const HostText contents = ReadHostText(PDTextAnnotGetContents, note);
    if (!contents.text.empty() && contents.encoding != encoding) {
        encoding = contents.encoding;
        int32_t size, style;
        UISysGetFont(atom::System, encoding, &font, &size, &style);
    }
    const UIViewValue values[] = {{kPopupAnnot, ToWord(&note)},
                                  {kPopupEncoding, encoding},
                                  {kPopupFontName, ToWord(font)},
                                  {kPopupPointSize, PrefNumber(kPrefNotePointSize)}};
    UIViewSetValues(popup, values, int32_t(std::size(values)));
}

void UITextAnnotRestylePopup(UIPageView* view) {
    const UIViewValue values[] = {{kPopupFontName, UIAppGetPreference(kPrefNoteFontName)},
                                  {kPopupPointSize, PrefNumber(kPrefNotePointSize)}};
    UIViewSetValues(UIPageViewGetActiveTextNote(view), values, int32_t(std::size(values)));
}

void UITextAnnotOpenPopup(UIPageView* view, PDAnnot annot) {
    RTIgnoreErrors([&] {
        UIView* popup = PopupAt(view, NoteRect(view, annot, true));
        if (!popup) return;
        SetNoteAndFont(popup, annot);
        UITextAnnotLoadContents(view, annot);
        if (!UIViewIsVisible(popup)) UIViewShow(popup, true);
        UIView* editor = FromWord<UIView*>(UIViewGetValue(popup, kPopupEditor));
        if (editor) UIViewSetFocus(editor);
        UIDocSetActiveTextEdit(UIPageViewGetUIDoc(view), editor);
    });
}

void UITextAnnotLoadContents(UIPageView* view, PDAnnot annot) {
    UIView* popup = UIPageViewGetActiveTextNote(view);
    if (!popup) return;
    std::string text;
    for (const char c : ReadHostText(PDTextAnnotGetContents, annot).text) {
        text += c;
        if (c == '\r') text += '\n';
    }
    UIViewSetValue(popup, kPopupText, ToWord(text.c_str()));
}

void UIPageViewPlaceNotePopup(UIPageView* view, const UIRect* rect) {
    if (!UIPageViewGetActiveTextNote(view)) return;
    const PageSwitch onItsPage(view, UIPageViewGetSelectedAnnotPageNum(view));
    PopupAt(view, *rect);
}

void UITextAnnotHidePopup(UIPageView* view) {
    UIView* popup = UIPageViewGetActiveTextNote(view);
    if (!popup) return;
    UIViewShow(popup, false);
    UIViewSetValue(popup, kPopupText, ToWord(""));
    UIDoc* doc = UIPageViewGetUIDoc(view);
    if (UIWindow* window = UIDocGetUIWindow(doc)) UIWindowBecomeKey(window);
    UIDocSetActiveTextEdit(doc, nullptr);
}

// --- Drawing ------------------------------------------------------------------------------

static int16_t FontFor(const HostText& text, int16_t font) {
    return text.encoding == 0 ? font | kPageFontRoman : font;
}

static void DrawContents(UIPageView* view, PDAnnot note, const UIRect& area) {
    const HostText contents = ReadHostText(PDTextAnnotGetContents, note);
    UIPageViewDrawTextInRect(view, FontFor(contents, kPageFontNote), contents.text.data(),
                             int32_t(contents.text.size()), &area);
}

static void DrawTitle(UIPageView* view, PDAnnot note, const UIRect32& bar) {
    const HostText title = ReadHostTitle(PDAnnotGetTitle, note);
    if (title.text.empty()) return;
    const int16_t font = FontFor(title, kPageFontNoteTitle);
    const int32_t length = int32_t(title.text.size());
    int16_t width = 0, height = 0;
    UIPageViewGetTextExtent(view, font, title.text.data(), length, &width, &height);
    UIRect32 place;
    GetTitleRectFromBarRect(&bar, width, height, &place);
    const UIRect rect = Narrow(place);
    UIPageViewDrawTextInRect(view, font, title.text.data(), length, &rect);
}

// Replaces the pop-up while the note is not selected.
static void DrawPictureOfWindow(UIPageView* view, PDAnnot note, const UIRect& window) {
    const NoteParts parts(Widen(window));
    const PDColorSpec color = NoteColor(note);
    const UIRect bar = Narrow(parts.titleBar), barOutline = Narrow(Inset(parts.titleBar, 0, 0, -1, 0));

    PageInk ink(view, kWhiteInk);
    UIPageViewDrawRect(view, &window);
    ink.Set(kBlackInk);
    RTIgnoreErrors([&] { DrawContents(view, note, Narrow(parts.textArea)); });
    ink.Set(color);
    UIPageViewDrawRect(view, &bar);
    ink.Set(UseWhiteForThisColor(&color) ? kWhiteInk : kBlackInk);
    RTIgnoreErrors([&] { DrawTitle(view, note, parts.titleBar); });
    ink.Set(kBlackInk);
    UIPageViewDrawRectOutline(view, &barOutline, 1, nullptr, 0);
    UIPageViewDrawRectOutline(view, &window, 1, nullptr, 0);
}

static void Draw(UIAnnotHandler*, PDAnnot note, UIPageView* view) {
    const bool open = IsOpen(note), selected = IsSelected(view, note);
    const UIRect rect = NoteRect(view, note, open);
    if (!open) {
        const PageInk ink(view, NoteColor(note));
        UIPageViewDrawIcon(view, kPageIconNote, &rect, selected);
    } else if (selected) {
        UIPageViewPlaceNotePopup(view, &rect);
    } else {
        DrawPictureOfWindow(view, note, rect);
    }
}

// --- The pointer --------------------------------------------------------------------------

static void GetViewBBox(UIAnnotHandler*, UIPageView* view, PDAnnot note, UIRect* box) {
    *box = NoteRect(view, note, IsOpen(note));
}

static RTBool InViewBBox(UIAnnotHandler*, UIPageView* view, PDAnnot note, int16_t x, int16_t y) {
    const UIRect rect = NoteRect(view, note, IsOpen(note));
    return PointInUIRect(x, y, &rect);
}

static RTBool AdjustCursor(UIAnnotHandler*, PDAnnot note, UIPageView*, int16_t, int16_t) {
    UISysSetCursorID(kCursorArrow, false);
    UIAppSetHelpTextID(IsOpen(note) ? kHelpOpenNote : kHelpClosedNote);
    return true;
}

// Moves the note by its own rectangle, so that the size of its window is kept.
static void MoveIcon(UIPageView* view, PDAnnot note, int16_t x, int16_t y) {
    const PageViewOperation operation(view);
    InvalidateIcon(view, note);
    UIPageViewSetAnnotLocation(view, note, x, y);
    InvalidateIcon(view, note);
}

static void DragIcon(UIPageView* view, PDAnnot note, int16_t x, int16_t y) {
    if (!UISysMouseIsStillDown()) return;
    UIPageViewDrawNow(view);
    const UIRect icon = NoteRect(view, note, false);
    // It stays on its page, but one that already sticks out is not pushed back by a mere click.
    UIRect dragged = icon, limits;
    UIPageViewGetPageSize(view, &limits, nullptr, nullptr);
    UIRectUnion(&limits, &icon, &limits);
    UIPageViewDragRect(view, x, y, &icon, &dragged, kHandleNone, &limits);
    if (dragged.left != icon.left || dragged.top != icon.top) MoveIcon(view, note, dragged.left, dragged.top);
}

static void Open(UIPageView* view, PDAnnot note) {
    const PageViewOperation operation(view);
    if (const RTErrorCode error = RTTry([&] { PDTextAnnotSetOpen(note, true); }))
        return UIDocAlertError(UIPageViewGetUIDoc(view), kAlertContextNote, error);
    InvalidateIcon(view, note);
    UITextAnnotOpenPopup(view, note);
}

static RTBool DoClick(UIAnnotHandler*, PDAnnot note, UIPageView* view, int16_t x, int16_t y, int16_t,
                      int16_t clicks) {
    UIDoc* doc = UIPageViewGetUIDoc(view);
    if (!UIDocCanChangeSelection(doc)) return true;
    const bool open = IsOpen(note);
    if (open || !IsSelected(view, note)) UIDocSelectAnnot(doc, note);
    if (open) return true;
    if (clicks == 1)
        DragIcon(view, note, x, y);
    else
        Open(view, note);
    return true;
}

// --- The selection ------------------------------------------------------------------------

static void AddedToSelection(UIAnnotHandler*, PDAnnot note, UIPageView* view) {
    IsOpen(note) ? UITextAnnotOpenPopup(view, note) : InvalidateIcon(view, note);
}

static void RemovedFromSelection(UIAnnotHandler*, PDAnnot note, UIPageView* view) {
    IsOpen(note) ? UITextAnnotHidePopup(view) : InvalidateIcon(view, note);
}

static void AnnotDoProperties(UIAnnotHandler*, PDAnnot, UIDoc*) {} // this viewer edits no notes

void UIAppRegisterTextAnnotHandler() {
    RegisterBuiltInHandler({
        .flags = kAnnotCoversText,
        .DoClick = DoClick,
        .AdjustCursor = AdjustCursor,
        .InViewBBox = InViewBBox,
        .GetViewBBox = GetViewBBox,
        .NotifyAnnotRemovedFromSelection = RemovedFromSelection,
        .NotifyAnnotAddedToSelection = AddedToSelection,
        .Draw = Draw,
        .GetType = [](UIAnnotHandler*) -> RTAtom { return atom::Text; },
        .NotifyDestroy = DefaultAnnotHandlerNotifyDestroy,
        .DoProperties = AnnotDoProperties,
        // Open notes lie just above closed ones.
        .GetLayer = [](UIAnnotHandler*, PDAnnot note) { return kNoteLayer + (IsOpen(note) ? 1 : 0); },
    });
}
