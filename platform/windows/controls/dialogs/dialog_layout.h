// The arrangement of a dialog's controls: made from its text, measured by what the controls
// show, and fitted into the room that the dialog has.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/look.h"
#include "platform/windows/controls/outline.h"

#include <vector>

namespace platform {

class DialogLayout {
public:
    // Makes the controls as children of a dialog.
    void Build(HWND dialog, const std::vector<OutlineNode>& nodes);
    POINTL Measure(); // the least size
    void Place(const RECTL& room);

private:
    enum class Kind { Control, Column, Row, Grid, Buttons, Space };
    struct Part {
        Kind kind = Kind::Column;
        HWND window = 0; // of a group: its title
        OutlineNode node;
        std::vector<Part> parts;
        int columns = 0;
        bool growX = false, growY = false;
        POINTL size = {}; // the least one
        int32_t indent = 0, titleHeight = 0;
    };

    Part Make(const OutlineNode& node);
    HWND MakeControl(const OutlineNode& node);
    void Measure(Part& part, const TextSize& size);
    static int32_t GapOf(const Part& part);
    POINTL SizeOf(const Part& part, const TextSize& size) const;
    // x from the left, y from the top of the dialog.
    void Place(Part& part, int32_t x, int32_t y, int32_t cx, int32_t cy);
    void PlaceGrid(Part& part, int32_t x, int32_t y, int32_t cx, int32_t cy);
    static std::vector<int32_t> Columns(const Part& part, std::vector<bool>* grow);

    HWND dialog_ = 0;
    int32_t top_ = 0;
    bool first_ = true;
    Part root_;
};

} // namespace platform
