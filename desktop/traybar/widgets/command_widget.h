// Buttons with a picture, whose number also says what a click does: open the in-box, find, lock up, shut
// down, or close the bar.
#pragma once

#include "desktop/traybar/widgets/widget.h"

namespace traybar {

// The identifier of the desktop object of a mail program. The in-box button is visible only if this object
// exists.
inline constexpr char kInboxObject[] = "<QMINBOX>";

// A bitmap from the resources of the tray bar, loaded when it is first needed.
class BarBitmap {
public:
    explicit BarBitmap(uint32_t id) : id_(id) {}
    ~BarBitmap() { Change(0); }
    BarBitmap(const BarBitmap&) = delete;
    BarBitmap& operator=(const BarBitmap&) = delete;

    uint32_t Id() const { return id_; }
    void Change(uint32_t id);
    POINTL Size(); // (0, 0) if there is no such picture
    void Draw(HPS ps, POINTL lowerLeft);

private:
    uint32_t id_;
    HBITMAP bitmap_ = 0;
    POINTL size_ = {};
};

class CommandWidget : public ButtonWidget {
public:
    CommandWidget(const RECTL& area, uint32_t bitmapId) : ButtonWidget(area), bitmap(bitmapId) {}

    WidgetType Type() const override { return WidgetType::Command; }
    void Paint(HPS ps) override;
    void Tick() override;
    void SizeChanged() override;
    TextRef HelpTextId() override;
    void SaveRecord(WidgetRecord* record) override;
    bool RestoreRecord(const WidgetRecord& record) override;
    void Click() override;

protected:
    BarBitmap bitmap;
};

} // namespace traybar
