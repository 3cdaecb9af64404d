// The base class of list boxes and containers. Scrolls and selects rows, also by typing how a row begins.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/control.h"
#include "platform/windows/controls/scroller.h"

#include <vector>

namespace platform {

class RowView : public Control {
public:
    using Control::Control;
    MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) override;

protected:
    enum class Choice {
        One,
        Toggle,   // each click selects or deselects one row
        Extended, // Shift selects a range, and Ctrl adds or removes a row
    };
    virtual void DrawRow(Painter& on, int32_t row, const RECTL& place, int32_t ink) = 0;
    virtual std::string RowText(int32_t row) const = 0;
    virtual void SelectionChanged() = 0;
    virtual void Entered() = 0; // double click or Enter
    virtual void FocusChanged(bool) {}
    virtual int32_t HeaderHeight() const { return 0; }
    virtual void DrawHeader(Painter&, const RECTL&) {}
    virtual int32_t ContentWidth() const { return 0; } // 0: as wide as the control

    int32_t Count() const { return int32_t(selected_.size()); }
    void InsertRow(int32_t at);
    void RemoveRow(int32_t at);
    void RemoveAll();
    void LayOut();
    void RedrawRow(int32_t row);
    void ShowRow(int32_t row);
    // Selects only `row`, or no row if `row` is -1. The owner is not notified.
    void SelectOnly(int32_t row);
    bool SetSelected(int32_t row, bool selected); // returns whether this was a change
    int32_t NextSelected(int32_t after) const;    // -1 if none
    RECTL RowsArea() const;
    int32_t HeightOfRow() const { return rowHeight_ > 0 ? rowHeight_ : RowHeight(TextSize(window)); }
    int32_t RowAt(POINTL at) const; // -1 if none
    void Moved(int32_t dx, int32_t dy);

    Choice choice_ = Choice::One;
    bool border_ = true;
    int32_t rowHeight_ = 0; // 0: as the font needs
    bool follows_ = false;  // the selection follows the pointer, as in the list of a combination box
    int32_t cursor_ = -1;
    Scroller down_{window, true}, across_{window, false};

private:
    void MoveCursor(int32_t to, bool extend, bool keep);
    bool Key(MPARAM mp1, MPARAM mp2);
    bool Find(MPARAM characterAndKey);
    void Press(POINTL at, uint16_t keys, bool twice);
    void Drag(POINTL at, bool isTick);
    void Paint();

    std::vector<uint8_t> selected_;
    int32_t anchor_ = 0;
    bool dragging_ = false;
    std::string typed_;
    uint32_t typedAt_ = 0;
};

} // namespace platform
