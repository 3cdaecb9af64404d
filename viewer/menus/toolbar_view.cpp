// The view class "UIToolBarView": the toolbar along one side of a window.
//
// Each view uses the buttons with its own document as the active one, even if the window is in the
// background.
#include "viewer/app/app.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/toolbar_records.h"
#include "viewer/view/button.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view_record.h"

#include <algorithm>
#include <utility>

using namespace viewer;

namespace {

// Shows a toolbar along one side of a window, runs the buttons that are clicked and lets the user
// drag the bar to another side. Each view has a Bar record, made in Create and freed in Destroy,
// which holds the places of its buttons. The toolbar sends its changes through SetValue, which
// updates the places and lays them out again. Draw and Refresh both ask the buttons for their
// states with the view's document active, and compare or record them in `drawn`, so that a refresh
// repaints only what changed. Tracking the mouse or running a command can destroy the view, so
// Click, Press and DragBar copy what they need beforehand.
constexpr int32_t kButtonSize = 23;
constexpr int32_t kMargin = 6; // also the length of a separator
// The button at the far end is kept apart from the places and does not count towards this limit.
constexpr size_t kMostButtons = 50;

struct ButtonState {
    bool isEnabled = false, isMarked = false;
    friend bool operator==(const ButtonState&, const ButtonState&) = default;
};

// A hidden button keeps its place, so that the indexes of the others do not shift. `drawn` is the
// state in the picture on the screen, which may lag behind the button's real state.
struct Place {
    UIToolButton* button = nullptr;
    bool isShown = true;
    UIRect32 rect = {};
    ButtonState drawn = {};

    bool HasFace() const { return button && isShown && !button->isSeparator; }
};

// Shared by all views: SetSide stores the choice here, and each new Bar starts with it.
UIToolBarSide lastChosenSide = kToolBarTop;

struct Bar {
    UIView* view;
    UIToolBar* toolbar;
    bool isExternal;
    UIDoc* doc = nullptr;
    UIToolBarSide side = lastChosenSide;
    bool isMovable = true;
    std::vector<Place> places = {};
    Place farEnd = {};

    template <class Visit> void ForEachFace(Visit visit) {
        // The size is read again at each step, because a visit can run button procedures that
        // change the places.
        for (size_t i = 0; i < places.size(); i++) {
            if (places[i].HasFace()) visit(places[i]);
        }
        if (farEnd.HasFace()) visit(farEnd);
    }
};

// Includes bars whose toolbar is already gone, so that the two functions at the end can reach each
// view that might still hold a pointer.
std::vector<Bar*> allBars;

Bar& BarOf(UIView* view) { return *ClassData<Bar>(view); }

// Returns the toolbar's document, or null if that document has been closed. bar.doc can still point to a
// closed document for a short time.
UIDoc* LivingDoc(const Bar& bar) { return IsOpenDoc(bar.doc) ? bar.doc : nullptr; }

// --- Layout ----------------------------------------------------------------------

UIRect32 Strip(UIRect32 area, UIToolBarSide side, int32_t thickness) {
    switch (side) {
    case kToolBarTop: area.bottom = area.top + thickness; break;
    case kToolBarRight: area.left = area.right - thickness; break;
    case kToolBarLeft: area.right = area.left + thickness; break;
    case kToolBarBottom: area.top = area.bottom - thickness; break;
    }
    return area;
}

// Also runs as the view's size handler, so it must not rely on the client rectangle but on the
// size it is given.
void LayOut(UIView* view, int32_t width, int32_t height) {
    Bar& bar = BarOf(view);
    const bool isHorizontal = bar.side == kToolBarTop || bar.side == kToolBarBottom;
    auto rectAt = [=](int32_t along, int32_t length) {
        // (29 - 23) / 2 = 3 pixels on either side of a button.
        constexpr int32_t across = (kToolBarThickness - kButtonSize) / 2;
        return isHorizontal ? UIRect32{along, across, along + length, across + kButtonSize}
                            : UIRect32{across, along, across + kButtonSize, along + length};
    };
    int32_t along = kMargin;
    for (Place& place : bar.places) {
        // A hidden place gets length 0, so the next one closes the gap. Button, separator, button
        // on a horizontal bar gives 6 to 29, 29 to 35 and 35 to 58.
        const int32_t length = !place.isShown ? 0 : place.button->isSeparator ? kMargin : kButtonSize;
        place.rect = rectAt(along, length);
        along += length;
    }
    // At a width of 800 this is 771. If the bar is too short, std::max puts the button right
    // behind the last place instead of over it.
    const int32_t farEnd = (isHorizontal ? width : height) - kMargin - kButtonSize;
    const UIRect32 old = std::exchange(bar.farEnd.rect, rectAt(std::max(along, farEnd), kButtonSize));
    // The other places are measured from the near end and do not move with the size, so only a
    // moved far-end button calls for a repaint.
    if (bar.farEnd.button && old != bar.farEnd.rect) UIViewInvalidateAll(view);
}

void Rearrange(Bar& bar) {
    const UIRect32 client = ClientRect(bar.view);
    LayOut(bar.view, Width(client), Height(client));
    UIViewInvalidateAll(bar.view);
}

// Finds separators too, but not the far-end button. The pointer holds only until the places
// change.
const Place* PlaceAt(const Bar& bar, int32_t x, int32_t y) {
    const auto found = std::ranges::find_if(
        bar.places, [=](const Place& place) { return PointInUIRect32(x, y, &place.rect); });
    return found == bar.places.end() ? nullptr : &*found;
}

// --- Drawing ---------------------------------------------------------------------

template <class Use> void AskButtons(Bar& bar, Use use) {
    UIDoc* doc = LivingDoc(bar);
    const bool isDead = doc && UIDocIsDead(doc);
    // The procedures of the buttons look at the active document, so this view's document must be
    // active while they run.
    const ActiveDocScope active(doc);
    bar.ForEachFace([&](Place& place) {
        ButtonState state;
        // For a dead document the procedures are not asked, and all buttons show as disabled and
        // unmarked.
        if (!isDead)
            state = {UIToolButtonIsEnabled(place.button) != 0, UIToolButtonIsMarked(place.button) != 0};
        use(place, state);
    });
}

void Refresh(Bar& bar) {
    AskButtons(bar, [&](Place& place, ButtonState state) {
        // Stores the new state and compares it with the one it replaces. Draw paints the picture
        // later, from a fresh answer.
        if (std::exchange(place.drawn, state) != state) UIViewInvalidateRect(bar.view, &place.rect);
    });
}

RTBool Draw(UIView* view, const UIRect32* update, int32_t) {
    // Indexed by UIToolBarSide, so the order must match that enumeration. A bar on the right (1)
    // gets its line on the left.
    constexpr UIToolBarSide facingDocument[] = {kToolBarBottom, kToolBarLeft, kToolBarRight, kToolBarTop};
    Bar& bar = BarOf(view);
    const ViewCanvas canvas(view);
    if (!canvas) return true;
    FillRect(canvas, ClientRect(view), kColorFace);
    FillRect(canvas, Strip(ClientRect(view), facingDocument[bar.side], 1), kColorFrame);
    AskButtons(bar, [&](Place& place, ButtonState state) {
        // The new state of a button that is not redrawn must not be stored. Otherwise the next refresh would
        // not notice that its picture is out of date.
        if (!UIRect32Intersect(&place.rect, update, nullptr)) return;
        place.drawn = state;
        UIButtonDrawInView(view, &place.rect, state.isMarked, place.button->icon, nullptr, nullptr, 0, 0,
                           state.isEnabled);
    });
    return true;
}

// --- Moving the bar --------------------------------------------------------------

void SetSide(Bar& bar, UIToolBarSide side) {
    bar.side = lastChosenSide = side;
    // The parent is resized first, because Rearrange measures the client rectangle of the bar.
    if (UIView* parent = UIViewGetParent(bar.view)) UIViewResize(parent);
    Rearrange(bar);
}

// Returns the side of `area` that is nearest to the point (x, y). If the point is in a corner, returns
// `candidate`, so that the side stays the same.
UIToolBarSide NearestSide(const UIRect32& area, int32_t x, int32_t y, UIToolBarSide candidate) {
    const int32_t left = x - area.left, top = y - area.top, right = area.right - x, bottom = area.bottom - y;
    // In an area of 800 by 600, the point (2, 20) is within 29 of two sides and keeps the
    // candidate, while (40, 400) is nearest to the left.
    if (std::min(left, right) < kToolBarThickness && std::min(top, bottom) < kToolBarThickness)
        return candidate;
    const int32_t nearest = std::min({left, top, right, bottom});
    // The order settles ties: at (100, 100) the left and the top are equally near, and the top
    // wins.
    if (nearest == bottom) return kToolBarBottom;
    if (nearest == right) return kToolBarRight;
    return nearest == top ? kToolBarTop : kToolBarLeft;
}

// Inverting the same band twice restores the pixels, so each outline drawn must be erased by a
// second call with the same side.
void InvertOutline(UIView* parent, UIToolBarSide side) {
    const ViewCanvas canvas(parent, ViewCanvas::kOverChildren);
    if (!canvas) return;
    const UIRect32 band = Strip(ClientRect(parent), side, kToolBarThickness);
    UICanvasSetMode(canvas, kCanvasInvert);
    FrameRect(canvas, band, kColorBlack);
    FrameRect(canvas, Inset(band, 1), kColorBlack);
    UICanvasSetMode(canvas, kCanvasPaint);
}

void DragBar(Bar& bar) {
    UIView* parent = UIViewGetParent(bar.view);
    if (!parent) return;
    UIToolBarSide candidate = bar.side;
    InvertOutline(parent, candidate);
    // Taken out of `bar`, because Destroy deletes that record if the window closes during the
    // drag. The hold lets the loop still read view->destroyed.
    UIView* view = bar.view;
    const Hold hold(view);
    while (UISysMouseIsStillDown() && !view->destroyed) {
        int32_t x, y;
        UIViewGetMousePosition(parent, &x, &y);
        const UIToolBarSide nearest = NearestSide(ClientRect(parent), x, y, candidate);
        if (nearest == candidate) continue;
        // Erases the outline at the old candidate and stores the new side. The next line draws the
        // outline there.
        InvertOutline(parent, std::exchange(candidate, nearest));
        InvertOutline(parent, candidate);
    }
    if (view->destroyed) return; // the window has been closed meanwhile
    // The last outline must go before SetSide moves things, or the second inversion would fall on
    // different pixels.
    InvertOutline(parent, candidate);
    if (candidate != bar.side) SetSide(bar, candidate);
}

// --- Clicks ----------------------------------------------------------------------

// Follows a press of the mouse on a button, and runs its command. The command must come last, because it may
// close the window, which destroys the view and `bar`.
void Press(const Bar& bar, Place place) {
    const ActiveDocScope active(LivingDoc(bar));
    // Asks again rather than trusting `drawn`, since the state may have changed since the last
    // picture.
    if (!UIToolButtonIsEnabled(place.button)) return;
    UIView* view = bar.view;
    const Hold hold(view);
    // Tracking starts from the picture on the screen, so a marked button already looks pressed.
    RTBool pressed = place.drawn.isMarked;
    const bool isChosen =
        UIButtonTrackPress(view, &place.rect, &pressed, place.button->icon, nullptr, nullptr, 0, 0);
    if (view->destroyed) return; // the window has been closed meanwhile
    // Must come before the command, after which the view may no longer exist.
    UIViewInvalidateRect(view, &place.rect);
    if (isChosen) UIToolButtonExecute(place.button);
}

RTBool Click(UIView* view, int32_t x, int32_t y, int32_t, int32_t) {
    Bar& bar = BarOf(view);
    // Copied now, because `bar` may be gone by the time the states are updated at the end.
    UIToolBar* toolbar = bar.toolbar;
    const Place* place = PlaceAt(bar, x, y);
    if (bar.farEnd.button && PointInUIRect32(x, y, &bar.farEnd.rect)) {
        Press(bar, bar.farEnd);
    } else if (!place) {
        // Only empty space drags the bar. A separator is a place without a face, so pressing one
        // does nothing.
        if (bar.isMovable) DragBar(bar);
    } else if (place->HasFace() && !UISysCommandKeyIsDown()) {
        Press(bar, *place);
    }
    // Running a button does not refresh the toolbar by itself, so this updates the states in all
    // windows.
    UIToolBarUpdateButtonStates(toolbar);
    return true;
}

// --- Values ----------------------------------------------------------------------

void AddButton(Bar& bar, const UIToolBarViewButton& added) {
    if (!(added.button->location & (bar.isExternal ? kToolButtonExternal : kToolButtonInternal))) return;
    if (added.index == kToolBarFarEnd) {
        bar.farEnd = {added.button};
    } else if (bar.places.size() < kMostButtons) {
        // The toolbar's index can exceed the size when earlier buttons found no room. With 49
        // places left and an index of 59, the button goes to the end.
        const int32_t index = std::clamp(added.index, 0, int32_t(bar.places.size()));
        bar.places.insert(bar.places.begin() + index, {added.button});
    }
}

// Removes `button` from the bar. Returns false if the bar did not have it.
bool RemoveButton(Bar& bar, const UIToolButton* button) {
    const bool isFarEnd = bar.farEnd.button == button;
    if (isFarEnd) bar.farEnd = {};
    return std::erase_if(bar.places, [=](const Place& place) { return place.button == button; }) || isFarEnd;
}

void Attach(Bar& bar, UIDoc* doc) {
    UIDoc* old = LivingDoc(bar);
    // Clears the document's link only if it still leads to this view, as another view may have
    // taken it over.
    if (old && UIDocGetToolBarView(old) == bar.view) UIDocSetToolBarView(old, nullptr);
    bar.doc = doc;
    if (doc) UIDocSetToolBarView(doc, bar.view);
}

void SetValue(UIView* view, int32_t tag, RTWord value) {
    Bar& bar = BarOf(view);
    switch (tag) {
    case kToolBarViewAddButton: AddButton(bar, *FromWord<const UIToolBarViewButton*>(value)); break;
    case kToolBarViewRemoveButton: RemoveButton(bar, FromWord<UIToolButton*>(value)); break;
    case kToolBarViewHideButton:
    case kToolBarViewShowButton:
        // A negative index becomes a huge size_t, so one comparison rejects both kinds of wrong
        // index.
        if (size_t(value) < bar.places.size())
            bar.places[size_t(value)].isShown = tag == kToolBarViewShowButton;
        break;
    case kToolBarViewSide:
        // Values outside the enumeration are ignored, which also keeps the table lookup in Draw
        // within its bounds.
        if (value >= kToolBarTop && value <= kToolBarBottom) SetSide(bar, UIToolBarSide(value));
        return;
    case kToolBarViewMovable: bar.isMovable = value != 0; return;
    case kToolBarViewRefresh: return Refresh(bar);
    case kToolBarViewDoc: Attach(bar, FromWord<UIDoc*>(value)); return Refresh(bar);
    }
    // Reached only by the cases that end with break, which change the places. SetSide rearranges
    // by itself, and the rest leave the layout alone.
    Rearrange(bar);
}

RTWord GetValue(UIView* view, int32_t tag) {
    const Bar& bar = BarOf(view);
    if (tag == kToolBarViewSide) return bar.side;
    return tag == kToolBarViewExternal && bar.isExternal;
}

RTWord Create(UIView* view, RTWord creationData) {
    const auto* params = FromWord<const UIToolBarViewParams*>(creationData);
    Bar* bar = allBars.emplace_back(new Bar{view, params->toolbar, params->external != 0});
    // Must come before UIToolBarAddView, which at once asks this view for values and sends it the
    // buttons. Both need the record through BarOf, before this function has returned it.
    UIViewSetHandlerData(view, ToWord(bar));
    Attach(*bar, params->doc);
    UIToolBarAddView(bar->toolbar, view);
    return ToWord(bar);
}

void Destroy(UIView* view) {
    Bar& bar = BarOf(view);
    // Detaching clears the document's link to the view, and the next line takes the view off the
    // toolbar's list, so neither keeps a pointer to it. The record is freed last.
    Attach(bar, nullptr);
    UIToolBarRemoveView(bar.toolbar, view);
    std::erase(allBars, &bar);
    delete &bar;
}

} // namespace

void viewer::RegisterToolBarViewClass() {
    // Static, so that the pointer handed over stays valid after this function returns.
    static const UIViewHandler viewClass = {.name = "UIToolBarView",
                                            .CreateHandlerData = Create,
                                            .DestroyHandlerData = Destroy,
                                            .SetValue = SetValue,
                                            .GetValue = GetValue,
                                            .DoDraw = Draw,
                                            .DoClick = Click,
                                            .DoSize = LayOut};
    UIViewRegisterHandler(&viewClass);
}

UIToolButton* UIToolBarViewGetButtonAtPoint(UIView* view, int32_t x, int32_t y) {
    // A view without handler data has no Bar yet, so it reports no button.
    const Place* place = UIViewGetHandlerData(view) ? PlaceAt(BarOf(view), x, y) : nullptr;
    return place ? place->button : nullptr;
}

void viewer::ForgetButtonInViews(UIToolButton* button) {
    for (Bar* bar : allBars) {
        // Bars attached to the button's toolbar have usually dropped it by now, so only those that
        // still had it are laid out again.
        if (RemoveButton(*bar, button)) Rearrange(*bar);
    }
}

void viewer::ForgetToolBarInViews(UIToolBar* toolbar) {
    for (Bar* bar : allBars) {
        // The places stay. Built-in buttons leave them when UIToolBarDestroy destroys them next,
        // the others when their owners do. Destroy later passes the null toolbar to
        // UIToolBarRemoveView, which ignores it.
        if (bar->toolbar == toolbar) bar->toolbar = nullptr;
    }
}
