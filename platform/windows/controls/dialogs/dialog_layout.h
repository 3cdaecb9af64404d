// Creates the controls of a dialog from its layout text (dialog.h), and arranges them.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/look.h"
#include "platform/windows/controls/outline.h"

#include <vector>

namespace platform {

class DialogLayout {
public:
    void Build(HWND dialog, const std::vector<OutlineNode>& nodes);
    POINTL Measure(); // the least size of the dialog's contents
    void Place(const RECTL& room);

private:
    enum class Kind { Control, Column, Row, Grid, Buttons, Space };
    struct Part {
        Kind kind = Kind::Column;
        HWND window = 0; // the control, or the title of a group
        OutlineNode node;
        std::vector<Part> parts;
        int columns = 0;
        bool growX = false, growY = false;
        POINTL size = {}; // the least size
        int32_t indent = 0, titleHeight = 0;
    };

    Part Make(const OutlineNode& node);
    HWND MakeControl(const OutlineNode& node);
    void Measure(Part& part, const TextSize& size);
    static int32_t GapOf(const Part& part);
    POINTL SizeOf(const Part& part, const TextSize& size) const;
    // Moves and sizes a part of the dialog. `x` is counted from the left edge of the dialog. `y` is counted
    // from the upper edge of the dialog's contents, which are below the title bar.
    void Place(Part& part, int32_t x, int32_t y, int32_t cx, int32_t cy);
    void PlaceGrid(Part& part, int32_t x, int32_t y, int32_t cx, int32_t cy);
    static std::vector<int32_t> Columns(const Part& part, std::vector<bool>* grow);

    HWND dialog_ = 0;
    int32_t top_ = 0;
    bool first_ = true;
    Part root_;
};

} // namespace platform
