// Creates and places the bar's widgets. From the left: desktop menu, window list, lockup, find, shutdown,
// monitor and tray menu. From the right: clock, assistance and in-box. The trays get the space between them.
#include "desktop/traybar/bar/status_bar.h"

#include "desktop/traybar/base/guard.h"
#include "desktop/traybar/base/trace.h"
#include "desktop/traybar/widgets/command_widget.h"
#include "desktop/traybar/widgets/factory.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/desktop/objects.h"
#include "platform/windows/paint.h"
#include "platform/windows/screen.h"
#include "platform/windows/window.h"

#include <algorithm>

namespace traybar {

namespace {

// Finds or creates widgets by identifier, gives them their rectangles, and takes them out of the
// bar again. SizeObjects runs the layout: two functions place widgets inward from the ends of the
// window, and what remains becomes the common rectangle of the trays. The window must have its
// size first, because the right end is measured from it, so callers run Place before SizeObjects.
// The sort by left edge then makes neighbors in `objects_` neighbors on the bar, on which
// MoveObjectButton relies. Removal goes from RemoveObject through Retire to Forget, and deletion
// follows later.
constexpr RECTL kFirstRect = {0, 0, 16, 16};
constexpr char kWidestClockText[] = "88 88-88-88 PM";
constexpr int32_t kClockMargin = 16, kMenuButtonMargin = 4, kMonitorSquares = 8;

constexpr struct {
    WidgetId id;
    WidgetType type;
    uint32_t bitmap;
} kFixedWidgets[] = {
    {kIdDesktopMenu, WidgetType::Menu, kBitmapDesktopMenu},
    {kIdWindowList, WidgetType::Task, kBitmapWindowList},
    {kIdLockup, WidgetType::Command, kBitmapLockup},
    {kIdShutdown, WidgetType::Command, kBitmapShutdown},
    {kIdCloseBar, WidgetType::Command, kBitmapCloseBar},
    {kIdFind, WidgetType::Command, kBitmapFind},
    {kIdMonitor, WidgetType::Disk, 0},
    {kIdTrayMenu, WidgetType::TrayMenu, kBitmapTrays},
    {kIdAssistance, WidgetType::Assist, kBitmapAssistance},
    {kIdInbox, WidgetType::Command, kBitmapNoMail},
    {kIdClock, WidgetType::Clock, 0},
};

// The trays share one left edge, so the sort must be stable to keep their order.
void SortObjects(WidgetVector& widgets) {
    std::ranges::stable_sort(widgets, {}, [](const auto& widget) { return widget->rect.xLeft; });
}

bool IsObjectButton(const std::unique_ptr<StatusObject>& widget) { return widget->IsObjectButton(); }

} // namespace

StatusObject* StatusBar::PushObject(std::unique_ptr<StatusObject> widget) {
    if (!widget) return nullptr;
    StatusObject* added = objects_.emplace_back(std::move(widget)).get();
    added->SetBar(this);
    return added;
}

StatusObject* StatusBar::FindOrCreateObject(int id) {
    if (StatusObject* widget = FindObject(objects_, id)) return widget;
    // The unsigned subtraction checks both ends of the range at once: 1007 - 1008 wraps to a huge
    // number, and 1024 - 1008 = 16 is already too large for the 16 trays.
    if (const uint32_t tray = uint32_t(id - kIdFirstTray); tray < kTrayCount) {
        auto widget = CreateWidgetFromRecord({kFirstRect, tray, WidgetType::Dock, false, uint16_t(id)});
        if (widget) widget->visible = false;
        return PushObject(std::move(widget));
    }
    for (const auto& fixed : kFixedWidgets) {
        if (fixed.id != id) continue;
        auto widget = CreateWidget(fixed.type, kFirstRect, fixed.bitmap);
        if (widget) widget->id = fixed.id;
        return PushObject(std::move(widget));
    }
    TraceRaise({"sbar", "StatusBar::FindOrCreateObject(int)"});
    return nullptr;
}

void StatusBar::CreateMissingTrays() {
    for (int tray = 0; tray < kTrayCount; tray++) FindOrCreateObject(kIdFirstTray + tray);
}

// Creates the widget if needed. If that fails, its place stays empty and the layout goes on.
void StatusBar::PlaceWidget(int id, int32_t left, int32_t right) {
    StatusObject* widget = FindOrCreateObject(id);
    if (Assert(widget, {"sbar", "StatusBar::SizeObjects()"}, "o")) widget->rect = {left, 0, right, Height()};
}

// Places the widgets at the left end, and returns the x coordinate at which the trays may begin.
int32_t StatusBar::PlaceLeftWidgets() {
    const int32_t square = Height();
    const uint32_t emblem = kBitmapDesktopMenu + (options_.iconSize > kSmallIcons ? kLargeBitmap : 0);
    int32_t x = BarBitmap(emblem).Size().x + kMenuButtonMargin;
    PlaceWidget(kIdDesktopMenu, 0, x++);
    // Each rectangle begins where the previous one ends. With a height of 22 and x = 27, the four
    // squares are 27-50, 50-73, 73-96 and 96-119, the monitor is 119-296, the tray menu 297-319,
    // and the result is 320.
    for (WidgetId id : {kIdWindowList, kIdLockup, kIdFind, kIdShutdown}) {
        PlaceWidget(id, x, x + square + 1);
        x += square + 1;
    }
    PlaceWidget(kIdMonitor, x, x + kMonitorSquares * square + 1);
    x += kMonitorSquares * square + 2;
    PlaceWidget(kIdTrayMenu, x, x + square);
    return x + square + 1;
}

// Places the widgets at the right end, and returns the x coordinate at which the trays must end.
int32_t StatusBar::PlaceRightWidgets() {
    RECTL window;
    WinQueryWindowRect(hwnd_, &window);
    // `x - 1` is the right edge of the next widget, so the first one touches the window's edge. In
    // a window 1024 wide, a clock of width 100 gets 924-1024, and a square of 22 then gets
    // 901-923, which leaves a gap of one pixel.
    int32_t x = window.xRight + 1;
    const auto placeNext = [&](WidgetId id, int32_t width) {
        PlaceWidget(id, x - 1 - width, x - 1);
        x -= width + 1;
    };
    placeNext(kIdClock, TextWidth(kWidestClockText) + kClockMargin);
    placeNext(kIdAssistance, Height());
    // The in-box comes last, so the trays simply get its space if there is no such object. The
    // widget exists in both cases and is only hidden.
    const bool hasMail = WinQueryObject(kInboxObject);
    if (hasMail) placeNext(kIdInbox, Height());
    if (StatusObject* inbox = FindOrCreateObject(kIdInbox)) inbox->visible = hasMail;
    return x - 1;
}

void StatusBar::SizeObjects() {
    // In a narrow window the two ends can overlap. The maximum then gives the trays an empty
    // rectangle instead of a reversed one.
    const int32_t left = PlaceLeftWidgets(), right = std::max(left, PlaceRightWidgets());
    CreateMissingTrays();
    const int current = CurrentTray();
    for (int number = 0; number < kTrayCount; number++) {
        Tray* tray = FindTray(number);
        if (!tray) continue;
        tray->rect = {left, 0, right, Height()};
        tray->visible = number == current;
        tray->tray = number;
    }
    if (TrayCount() == 0) EnableTray(0, true);

    // Sizes are announced only after all rectangles are set and sorted, so a widget never sees a
    // half-finished layout.
    SortObjects(objects_);
    for (size_t i = 0; i < objects_.size(); i++) objects_[i]->SizeChanged();
    WinInvalidateRect(hwnd_, nullptr, false);
}

void StatusBar::RemoveObject(StatusObject* widget) {
    std::unique_ptr<StatusObject> removed = RemoveFromVector(objects_, widget);
    if (!removed) return;
    Retire(std::move(removed));
    WinInvalidateRect(hwnd_, nullptr, false);
    ScheduleSave();
}

void StatusBar::Retire(std::unique_ptr<StatusObject> widget) {
    if (!widget) return;
    Forget(widget.get());
    DeleteLater(std::move(widget));
}

// Clears the bar's pointers to `widget` and, first, to the widgets inside it, since a button in a
// tray can also be the pressed one or await a menu command. This must happen while the widget
// still exists, because CancelPress writes to it.
void StatusBar::Forget(StatusObject* widget) {
    if (const WidgetVector* children = widget->Objects())
        for (size_t i = 0; i < children->size(); i++) Forget((*children)[i].get());
    if (captureObject_ == widget) CancelPress();
    if (bubbleObject_ == widget) DestroyBubble();
    for (StatusObject** held : {&menuObject_, &dropTarget_, &dragObject_})
        if (*held == widget) *held = nullptr;
    widget->Detach();
}

// Moves the object of `button` to another button, near the point `to`. The buttons themselves stay where they
// are: neighboring ones exchange their objects until the object has arrived.
void StatusBar::MoveObjectButton(StatusObject* button, POINTL to) {
    // Only the first unbroken run of object buttons takes part. If `button` is not in it, or has
    // no neighbor there, the user hears a warning and nothing moves.
    const auto first = std::ranges::find_if(objects_, IsObjectButton);
    const auto end = std::find_if_not(first, objects_.end(), IsObjectButton);
    auto from = std::find_if(first, end, [&](const auto& widget) { return widget.get() == button; });
    if (end - first < 2 || from == end) return void(WinAlarm(WA_WARNING));

    auto target =
        std::ranges::find_if(objects_, [&](const auto& widget) { return WinPtInRect(&widget->rect, &to); });
    if (target == objects_.end())
        target = first;
    else if (const RECTL& rect = (*target)->rect;
             IsObjectButton(*target) && to.x >= (rect.xLeft + rect.xRight) / 2)
        ++target;
    // A point on another widget selects the nearer end of the run, and a point on no widget
    // selects the first button. The check for two buttons above keeps `end - 1` from lying before
    // `first`.
    target = std::clamp(target, first, end - 1);

    // Swapping step by step shifts the objects in between by one and keeps their order. For
    // buttons A B C D, dropping D on the left half of B swaps it with C, then with B, and gives A
    // D B C.
    for (const int step = from < target ? 1 : -1; from != target; from += step)
        from[0]->SwapObject(*from[step]);
    WinInvalidateRect(hwnd_, nullptr, false);
    ScheduleSave();
}

} // namespace traybar
