// Tables of colors, fonts or color schemes. Choosing a cell gives its look to a folder.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"

class VELX_TYPE WPPalette : public WPAbstract {
public:
    struct Cell {
        std::string font; // of a font palette; then the colors mean nothing
        uint32_t background = 0;
        std::optional<uint32_t> text; // of a scheme
    };
    std::vector<Cell> Cells();
    static std::string SetupOf(const Cell& cell); // what gives a folder that look

    // AUTOSETUP=YES puts the standard values into the cells, as a new palette has them.
    bool wpSetup(const SetupString& setup) override;
    bool wpSetupOnce(const SetupString& setup) override;
    HWND wpOpen(uint32_t view) override;

private:
    void SetCells(const std::vector<Cell>& cells);
};
