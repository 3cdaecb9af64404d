// The handler of text notes: draws them, lets the user select, move and open them, and shows the pop-up over
// the selected one.
#include "viewer/annots/built_in_handlers.h"
#include "viewer/annots/note_window.h"
#include "viewer/base/app_server.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/host_text.h"
#include "viewer/base/preferences.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/selection.h"
#include "viewer/page/annotations.h"
#include "viewer/page/drag.h"
#include "viewer/view/view.h"
#include "viewer/view/window.h"

using namespace viewer;

// Supplies the callbacks through which the viewer draws text notes and passes on clicks and
// changes of the selection; they are registered at the end. Two states steer nearly everything:
// whether the note is open and whether it is selected. A closed note is drawn as an icon, an open
// one as a painted picture, and an open and selected one by the page view's single pop-up. The
// selection callbacks fill and show that pop-up or hide it, while drawing only moves it. A double
// click on a closed note opens it.
static bool IsOpen(PDAnnot note) {
    return Guarded([&] { return PDTextAnnotIsOpen(note); });
}

static void InvalidateIcon(UIPageView* pageView, PDAnnot note) {
    const UIRect icon = NoteRect(pageView, note, false);
    UIPageViewInvalidateRect(pageView, &icon);
}

// --- The pop-up ---------------------------------------------------------------------------

static UIView* PopupAt(UIPageView* pageView, const UIRect& rect) {
    UIRect32 place;
    UIPageViewRectToRect32(pageView, &rect, &place);
    UIView* popup = UIPageViewGetActiveTextNote(pageView);
    if (popup) {
        UIViewSetParentRect(popup, &place);
    } else {
        popup = UIViewCreate(kNotePopupClass, ToWord(pageView), &place, UIPageViewGetUIView(pageView));
        // If the creation gave null, null is stored and returned, and the next call tries again.
        // UITextAnnotOpenPopup checks for this.
        UIPageViewSetActiveTextNote(pageView, popup);
    }
    return popup;
}

// Sets the note and the font of the pop-up. The font is that of the preferences, unless it lacks the encoding
// of the text.
static void SetNoteAndFont(UIView* popup, PDAnnot note) {
    const char* font = NoteFont();
    int32_t encoding = UISysGetFontEncoding(font);
    const HostText contents = ReadHostText(PDTextAnnotGetContents, note);
    // An empty note keeps the preferred font, because there is no text that needs another
    // encoding.
    if (!contents.text.empty() && contents.encoding != encoding) {
        encoding = contents.encoding;
        // Only the name of the system font is used. Its size and style are dropped, and the point
        // size still comes from the preferences.
        int32_t size, style;
        UISysGetFont(atom::System, encoding, &font, &size, &style);
    }
    // The pop-up copies the note out of this pointer, so the address of a parameter is enough. It
    // passes font name and size on to its editor in one call.
    const UIViewValue values[] = {{kPopupAnnot, ToWord(&note)},
                                  {kPopupEncoding, encoding},
                                  {kPopupFontName, ToWord(font)},
                                  {kPopupPointSize, PrefNumber(kPrefNotePointSize)}};
    UIViewSetValues(popup, values, int32_t(std::size(values)));
}

void UITextAnnotRestylePopup(UIPageView* pageView) {
    const UIViewValue values[] = {{kPopupFontName, ToWord(NoteFont())},
                                  {kPopupPointSize, PrefNumber(kPrefNotePointSize)}};
    UIViewSetValues(UIPageViewGetActiveTextNote(pageView), values, int32_t(std::size(values)));
}

void UITextAnnotOpenPopup(UIPageView* pageView, PDAnnot annot) {
    // An error while the note is read skips all the remaining steps, and the user sees no message.
    RTIgnoreErrors([&] {
        UIView* popup = PopupAt(pageView, NoteRect(pageView, annot, true));
        if (!popup) return;
        // The pop-up is reused and may still hold the data of another note, so the note, font and
        // text are set before it is shown.
        SetNoteAndFont(popup, annot);
        UITextAnnotLoadContents(pageView, annot);
        if (!UIViewIsVisible(popup)) UIViewShow(popup, true);
        UIView* editor = FromWord<UIView*>(UIViewGetValue(popup, kPopupEditor));
        if (editor) UIViewSetFocus(editor);
        UIDocSetActiveTextEdit(UIPageViewGetUIDoc(pageView), editor);
    });
}

void UITextAnnotLoadContents(UIPageView* pageView, PDAnnot annot) {
    UIView* popup = UIPageViewGetActiveTextNote(pageView);
    if (!popup) return;
    std::string text;
    // The editor gets each carriage return followed by a line feed, so "a\rb" becomes "a\r\nb".
    // The loop keeps the temporary HostText alive until it ends.
    for (const char c : ReadHostText(PDTextAnnotGetContents, annot).text) {
        text += c;
        if (c == '\r') text += '\n';
    }
    UIViewSetValue(popup, kPopupText, ToWord(text.c_str()));
}

void UIPageViewPlaceNotePopup(UIPageView* pageView, const UIRect* rect) {
    // PopupAt would create a missing pop-up. This check makes sure that drawing a note can only
    // move one that exists.
    if (!UIPageViewGetActiveTextNote(pageView)) return;
    // The page view may be at another page, and `rect` is converted with the page that is current.
    // The switch lasts until the function returns.
    const PageSwitch onItsPage(pageView, UIPageViewGetSelectedAnnotPageNum(pageView));
    PopupAt(pageView, *rect);
}

void UITextAnnotHidePopup(UIPageView* pageView) {
    UIView* popup = UIPageViewGetActiveTextNote(pageView);
    if (!popup) return;
    // The view is only hidden and emptied, so that the next open note can use it again.
    UIViewShow(popup, false);
    UIViewSetValue(popup, kPopupText, ToWord(""));
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    if (UIWindow* window = UIDocGetUIWindow(doc)) UIWindowBecomeKey(window);
    // The document must not keep the hidden editor as its active text edit.
    UIDocSetActiveTextEdit(doc, nullptr);
}

// --- Drawing ------------------------------------------------------------------------------

static int16_t FontFor(const HostText& text, int16_t font) {
    // The drawing calls take no encoding, so this flag in the font number is the only sign of
    // encoding 0 that reaches them.
    return text.encoding == 0 ? font | kPageFontRoman : font;
}

static void DrawContents(UIPageView* pageView, PDAnnot note, const UIRect& area) {
    const HostText contents = ReadHostText(PDTextAnnotGetContents, note);
    UIPageViewDrawTextInRect(pageView, FontFor(contents, kPageFontNote), contents.text.data(),
                             int32_t(contents.text.size()), &area);
}

static void DrawTitle(UIPageView* pageView, PDAnnot note, const UIRect32& bar) {
    const HostText title = ReadHostTitle(PDAnnotGetTitle, note);
    // Without a title there is nothing to measure or place, and the bar stays plain.
    if (title.text.empty()) return;
    const int16_t font = FontFor(title, kPageFontNoteTitle);
    const int32_t length = int32_t(title.text.size());
    int16_t width = 0, height = 0;
    UIPageViewGetTextExtent(pageView, font, title.text.data(), length, &width, &height);
    UIRect32 place;
    GetTitleRectFromBarRect(&bar, width, height, &place);
    const UIRect rect = Narrow(place);
    UIPageViewDrawTextInRect(pageView, font, title.text.data(), length, &rect);
}

// Draws an open note that is not selected. The note looks like the pop-up, which is shown only for the
// selected note.
static void DrawPictureOfWindow(UIPageView* pageView, PDAnnot note, const UIRect& window) {
    const NoteParts parts(Widen(window));
    const PDColorSpec color = NoteColor(note);
    // The title bar ends one pixel before the window's right side. A negative inset widens the
    // outline by that pixel, so in a window 200 wide it ends at 200 instead of 199 and meets the
    // window's outline.
    const UIRect bar = Narrow(parts.titleBar), barOutline = Narrow(Inset(parts.titleBar, 0, 0, -1, 0));

    PageInk ink(pageView, kWhiteInk);
    UIPageViewDrawRect(pageView, &window);
    ink.Set(kBlackInk);
    // Contents and title each have their own guard, so a note with unreadable text still gets its
    // bar and outlines.
    RTIgnoreErrors([&] { DrawContents(pageView, note, Narrow(parts.textArea)); });
    ink.Set(color);
    UIPageViewDrawRect(pageView, &bar);
    ink.Set(UseWhiteForThisColor(&color) ? kWhiteInk : kBlackInk);
    RTIgnoreErrors([&] { DrawTitle(pageView, note, parts.titleBar); });
    ink.Set(kBlackInk);
    // The outlines come last, or else the fill of the title bar would cover them.
    UIPageViewDrawRectOutline(pageView, &barOutline, 1, nullptr, 0);
    UIPageViewDrawRectOutline(pageView, &window, 1, nullptr, 0);
}

static void Draw(UIAnnotHandler*, PDAnnot note, UIPageView* pageView) {
    const bool open = IsOpen(note), selected = IsSelected(pageView, note);
    const UIRect rect = NoteRect(pageView, note, open);
    if (!open) {
        const PageInk ink(pageView, NoteColor(note));
        UIPageViewDrawIcon(pageView, kPageIconNote, &rect, selected);
    } else if (selected) {
        // Nothing is painted here, since the pop-up is a view that draws itself. It only has to
        // follow the note when the page has scrolled or the zoom has changed.
        UIPageViewPlaceNotePopup(pageView, &rect);
    } else {
        DrawPictureOfWindow(pageView, note, rect);
    }
}

// --- The pointer --------------------------------------------------------------------------

static void GetViewBBox(UIAnnotHandler*, UIPageView* pageView, PDAnnot note, UIRect* box) {
    *box = NoteRect(pageView, note, IsOpen(note));
}

static RTBool InViewBBox(UIAnnotHandler*, UIPageView* pageView, PDAnnot note, int16_t x, int16_t y) {
    const UIRect rect = NoteRect(pageView, note, IsOpen(note));
    return PointInUIRect(x, y, &rect);
}

static RTBool AdjustCursor(UIAnnotHandler*, PDAnnot note, UIPageView*, int16_t, int16_t) {
    UISysSetCursorID(kCursorArrow, false);
    UIAppSetHelpTextID(IsOpen(note) ? kHelpOpenNote : kHelpClosedNote);
    return true;
}

// Moves the icon of a note, and the place where the window of the note opens.
static void MoveIcon(UIPageView* pageView, PDAnnot note, int16_t x, int16_t y) {
    const PageViewOperation operation(pageView);
    // The icon's rectangle is computed from the note, so the old place must be invalidated before
    // the move and the new one after it.
    InvalidateIcon(pageView, note);
    UIPageViewSetAnnotLocation(pageView, note, x, y);
    InvalidateIcon(pageView, note);
}

static void DragIcon(UIPageView* pageView, PDAnnot note, int16_t x, int16_t y) {
    // If the button is already up, the click is over and there is nothing to drag.
    if (!UISysMouseIsStillDown() || !UIPageViewGetUIDoc(pageView)) return;
    UIPageViewDrawNow(pageView);
    const UIRect icon = NoteRect(pageView, note, false);
    // The icon can't be dragged off its page. A part that is outside already is included in the limits, or
    // else a mere click would push the icon back.
    UIRect dragged = icon, limits;
    UIPageViewGetPageSize(pageView, &limits, nullptr, nullptr);
    // With an icon from -10 to 12 on a page that begins at 0, the limits begin at -10. The icon
    // can stay where it is but can't go further out.
    UIRectUnion(&limits, &icon, &limits);
    UIPageViewDragRect(pageView, x, y, &icon, &dragged, kHandleNone, &limits);
    const bool isOpen = UIPageViewGetUIDoc(pageView); // the document can be closed during the drag
    // A click without movement leaves the note unchanged.
    if (isOpen && (dragged.left != icon.left || dragged.top != icon.top))
        MoveIcon(pageView, note, dragged.left, dragged.top);
}

static void Open(UIPageView* pageView, PDAnnot note) {
    const PageViewOperation operation(pageView);
    // The note is marked open before the pop-up appears. If that fails, the user gets the error
    // and the note stays an icon.
    if (const RTErrorCode error = RTTry([&] { PDTextAnnotSetOpen(note, true); }))
        return UIDocAlertError(UIPageViewGetUIDoc(pageView), kAlertContextNote, error);
    InvalidateIcon(pageView, note);
    // DoClick selected the note while it was still closed, so AddedToSelection only redrew the
    // icon. The pop-up must therefore be opened here.
    UITextAnnotOpenPopup(pageView, note);
}

static RTBool DoClick(UIAnnotHandler*, PDAnnot note, UIPageView* pageView, int16_t x, int16_t y, int16_t,
                      int16_t clicks) {
    UIDoc* doc = UIPageViewGetUIDoc(pageView);
    if (!UIDocCanChangeSelection(doc)) return true;
    // This is read before the selection changes, because it decides both whether to select the
    // note again and whether the click ends there. For an open note, it is AddedToSelection that
    // brings up the pop-up.
    const bool open = IsOpen(note);
    if (open || !IsSelected(pageView, note)) UIDocSelectAnnot(doc, note);
    if (open) return true;
    // A double click arrives as two calls: the first, with a count of 1, selects the note and may
    // drag it, and the second opens it.
    if (clicks == 1)
        DragIcon(pageView, note, x, y);
    else
        Open(pageView, note);
    return true;
}

// --- The selection ------------------------------------------------------------------------

static void AddedToSelection(UIAnnotHandler*, PDAnnot note, UIPageView* pageView) {
    IsOpen(note) ? UITextAnnotOpenPopup(pageView, note) : InvalidateIcon(pageView, note);
}

static void RemovedFromSelection(UIAnnotHandler*, PDAnnot note, UIPageView* pageView) {
    // Closing from the pop-up clears the selection first and marks the note closed afterwards. In
    // the reverse order this would take the icon branch and leave the pop-up on the screen.
    IsOpen(note) ? UITextAnnotHidePopup(pageView) : InvalidateIcon(pageView, note);
}

static void AnnotDoProperties(UIAnnotHandler*, PDAnnot, UIDoc*) {} // this viewer edits no notes

void UIAppRegisterTextAnnotHandler() {
    // C++ requires these initializers in the order in which the structure declares its fields, so
    // a new callback must go in its proper place.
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
