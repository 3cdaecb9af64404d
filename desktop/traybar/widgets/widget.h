// Widgets: all that the bar shows. Each has a rectangle of the bar's window, and the bar knows it only
// as a StatusObject. Points and rectangles are in that window's coordinates.
//
// A widget that leaves the bar stays in memory until the current message is handled (StatusBar::Retire),
// so its functions may call anything. Its destructor must not use the bar, which may be gone by then.
#pragma once

#include "desktop/traybar/bar/config.h"
#include "desktop/traybar/base/library.h"
#include "desktop/traybar/base/look.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"

#include <memory>
#include <vector>

namespace traybar {

class StatusBar;
class StatusObject;
using WidgetVector = std::vector<std::unique_ptr<StatusObject>>;

// Set while the user drags a button of the bar.
extern bool WidgetDragActive;

class StatusObject {
public:
    explicit StatusObject(const RECTL& area) : rect(area) {}
    virtual ~StatusObject() = default;
    StatusObject(const StatusObject&) = delete;
    StatusObject& operator=(const StatusObject&) = delete;

    virtual WidgetType Type() const { return WidgetType::Plain; }
    virtual void SetBar(StatusBar* bar); // it has been added
    virtual void Detach() {}             // it leaves the bar, which is still there; children are told first

    // --- Its looks ---
    virtual void Paint(HPS ps) { DrawFrame(ps); }   // without its children
    virtual void Tick() {}                          // at least once a second; children are not called
    virtual bool IsLively() const { return false; } // it wants three ticks a second
    virtual void SizeChanged() {}                   // its rectangle or the size of icons
    virtual bool IsVisible() const { return visible; }
    virtual HPOINTER QueryIcon() { return 0; }
    virtual TextRef HelpTextId() { return {}; } // for the bubble
    virtual TextRef HintTextId() { return {}; }

    // --- The pointer. While the widget has the bar's capture it gets all of these ---
    virtual void ButtonDown(POINTL) {}
    virtual void ButtonUp(POINTL) {}
    virtual void MouseMove(POINTL) {}
    virtual void ContextMenu(POINTL at); // the menu of the bar's own object

    // --- Menus of the system, after StatusBar::MenuOpened ---
    virtual bool HasMenu() { return false; }
    virtual void Command(uint16_t /*id*/) {}
    virtual void MenuEnded(HWND /*menu*/) {}

    // --- Dragging. The bar frees the record after a drop ---
    virtual MRESULT DragOver(DRAGINFO*, POINTL) { return Words(DOR_NODROP, DO_DEFAULT); }
    virtual void Drop(DRAGINFO* info, POINTL at);
    virtual void BeginDrag(POINTL) {}

    // --- The configuration file. False discards the widget ---
    virtual void SaveRecord(WidgetRecord*) {}
    virtual bool RestoreRecord(const WidgetRecord&) { return true; }

    // --- For buttons that stand for objects of the desktop ---
    bool IsObjectButton() const { return Type() == WidgetType::App; }
    virtual bool HasLostObject() { return false; }      // its handle leads to no object any more
    virtual void SwapObject(StatusObject& /*other*/) {} // with another such button

    // The widgets inside it; null for a class that has none.
    virtual WidgetVector* Objects() { return nullptr; }

    bool Contains(POINTL at) const; // with all four edges
    void Invalidate() const;
    void PaintNow(); // if it is visible

    uint16_t id = 0;
    RECTL rect;
    bool pressed = false;  // it is drawn pushed in
    bool tracking = false; // the button went down on it, and is not up yet
    bool clicked = false;  // ever
    bool visible = true;

protected:
    void DrawFrame(HPS ps) const; // raised, or sunken while it is pressed
};

class TextWidget : public StatusObject {
public:
    explicit TextWidget(const RECTL& area, std::string initial = "")
        : StatusObject(area), text(std::move(initial)) {}

    WidgetType Type() const override { return WidgetType::Text; }
    void Paint(HPS ps) override;
    virtual void SetText(const std::string& newText); // draws at once, if it differs

protected:
    virtual uint32_t TextFlags() const { return DT_LEFT; }
    void DrawWidgetText(HPS ps, const std::string& shown, int32_t color) const;

    std::string text;
    int32_t textColor = kTextColor;
};

// Follows the pointer while the button is held, and clicks when that is released inside.
class ButtonWidget : public TextWidget {
public:
    using TextWidget::TextWidget;

    WidgetType Type() const override { return WidgetType::Button; }
    void ButtonDown(POINTL at) override;
    void ButtonUp(POINTL at) override;
    void MouseMove(POINTL at) override;

    virtual bool IsClickable() const { return true; }
    virtual void Click() {} // runs under a guard

protected:
    uint32_t TextFlags() const override { return DT_CENTER; }
};

// --- Vectors of widgets, with all that is inside them ---

StatusObject* FindObject(const WidgetVector& widgets, int id);
StatusObject* HitTest(const WidgetVector& widgets, POINTL at); // the innermost visible one
void PaintObjects(const WidgetVector& widgets, HPS ps, const RECTL& update);
// Takes a widget out, and moves those behind it into its place. Null if it is not there.
std::unique_ptr<StatusObject> RemoveFromVector(WidgetVector& widgets, const StatusObject* widget);

} // namespace traybar
