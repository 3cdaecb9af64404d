// Widgets are the parts of the bar, such as its buttons, the clock and the trays. All points and rectangles
// are in the coordinates of the bar's window.
//
// A removed widget stays in memory until the current message has been handled (see StatusBar::Retire). So a
// widget may call functions that remove it. Its destructor must not use the bar, which may have been deleted
// before.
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

// Whether the user is dragging a button of the tray bar.
extern bool WidgetDragActive;

class StatusObject {
public:
    explicit StatusObject(const RECTL& area) : rect(area) {}
    virtual ~StatusObject() = default;
    StatusObject(const StatusObject&) = delete;
    StatusObject& operator=(const StatusObject&) = delete;

    virtual WidgetType Type() const { return WidgetType::Plain; }
    virtual void SetBar(StatusBar* bar); // called after the widget was added to the bar
    // Called when the widget is removed from the bar, which still exists then. Before that, Detach is called
    // for the widgets inside this widget.
    virtual void Detach() {}

    // --- Its looks ---
    virtual void Paint(HPS ps) { DrawFrame(ps); } // draws the widget, but not the widgets inside it
    // Called at least once a second while the bar is visible, but not for widgets inside other widgets.
    virtual void Tick() {}
    virtual bool IsLively() const { return false; } // whether Tick must be called three times a second
    virtual void SizeChanged() {}                   // called after the bar has placed its widgets
    virtual bool IsVisible() const { return visible; }
    virtual HPOINTER QueryIcon() { return 0; }
    virtual TextRef HelpTextId() { return {}; }
    virtual TextRef HintTextId() { return {}; }

    // --- The pointer ---
    // A widget that has captured the mouse (StatusBar::SetCapture) gets these events wherever the pointer is.
    // But ContextMenu ends the capture, and is called for the widget under the pointer.
    virtual void ButtonDown(POINTL) {}
    virtual void ButtonUp(POINTL) {}
    virtual void MouseMove(POINTL) {}
    virtual void ContextMenu(POINTL at); // shows the menu of the bar's desktop object

    // --- Menus of the system, after StatusBar::MenuOpened ---
    virtual bool HasMenu() { return false; }
    virtual void Command(uint16_t /*id*/) {}
    virtual void MenuEnded(HWND /*menu*/) {}

    // --- Dragging. The bar frees the DRAGINFO after a drop ---
    virtual MRESULT DragOver(DRAGINFO*, POINTL) { return Words(DOR_NODROP, DO_DEFAULT); }
    virtual void Drop(DRAGINFO* info, POINTL at);
    virtual void BeginDrag(POINTL) {}

    // --- The configuration file. If RestoreRecord returns false, the widget is discarded ---
    virtual void SaveRecord(WidgetRecord*) {}
    virtual bool RestoreRecord(const WidgetRecord&) { return true; }

    // --- For buttons that stand for objects of the desktop ---
    bool IsObjectButton() const { return Type() == WidgetType::App; }
    virtual bool HasLostObject() { return false; } // whether the button's object is gone
    virtual void SwapObject(StatusObject& /*other*/) {}

    // Returns the widgets inside this widget, or null if its class never has any.
    virtual WidgetVector* Objects() { return nullptr; }

    bool Contains(POINTL at) const; // all four edges belong to the widget
    void Invalidate() const;
    void PaintNow(); // does nothing if the widget is not visible

    uint16_t id = 0;
    RECTL rect;
    bool pressed = false;  // whether the widget is drawn pushed in
    bool tracking = false; // whether the mouse button was pressed on the widget and is still held
    bool clicked = false;  // whether the user has ever clicked the widget
    bool visible = true;

protected:
    void DrawFrame(HPS ps) const; // draws a raised frame, or a sunken one if `pressed` is true
};

class TextWidget : public StatusObject {
public:
    explicit TextWidget(const RECTL& area, std::string initial = "")
        : StatusObject(area), text(std::move(initial)) {}

    WidgetType Type() const override { return WidgetType::Text; }
    void Paint(HPS ps) override;
    virtual void SetText(const std::string& newText); // draws the widget at once if the text has changed

protected:
    virtual uint32_t TextFlags() const { return DT_LEFT; }
    void DrawWidgetText(HPS ps, const std::string& shown, int32_t color) const;

    std::string text;
    int32_t textColor = kTextColor;
};

// A button. It looks pressed while the user holds the mouse button and the pointer is over it. Click is
// called if the mouse button is released there.
class ButtonWidget : public TextWidget {
public:
    using TextWidget::TextWidget;

    WidgetType Type() const override { return WidgetType::Button; }
    void ButtonDown(POINTL at) override;
    void ButtonUp(POINTL at) override;
    void MouseMove(POINTL at) override;

    virtual bool IsClickable() const { return true; }
    virtual void Click() {} // a crash in this function does not end the desktop

protected:
    uint32_t TextFlags() const override { return DT_CENTER; }
};

// --- Functions for a vector of widgets and all widgets inside them ---

StatusObject* FindObject(const WidgetVector& widgets, int id);
StatusObject* HitTest(const WidgetVector& widgets, POINTL at); // the innermost visible widget
void PaintObjects(const WidgetVector& widgets, HPS ps, const RECTL& update);
// Removes `widget` from `widgets`, or from the widgets inside them, and returns it. Returns null if it is not
// found. The widgets after it move to close the gap. But if a tray comes after it, only the widgets between
// them move, and the tray grows to fill the rest of the gap.
std::unique_ptr<StatusObject> RemoveFromVector(WidgetVector& widgets, const StatusObject* widget);

} // namespace traybar
