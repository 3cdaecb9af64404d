// Tables of colors, fonts or color schemes. The user can give the look of a cell to the desktop or to a
// folder.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

class VELX_TYPE WPPalette : public WPAbstract {
public:
    struct Cell {
        std::string font; // only in font palettes, which have no colors
        uint32_t background = 0;
        std::optional<uint32_t> text; // only in schemes
    };
    std::vector<Cell> Cells();
    static std::string SetupOf(const Cell& cell); // gives the cell's look to a folder

    // AUTOSETUP=YES gives the palette the same cells as a new palette, unless the setup string contains
    // cells.
    bool wpSetup(const SetupString& setup) override;
    bool wpSetupOnce(const SetupString& setup) override;
    HWND wpOpen(uint32_t view) override;

private:
    void SetCells(const std::vector<Cell>& cells);
};
