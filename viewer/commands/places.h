// The tables from which the menu bar and the toolbar are built.
// Internal to viewer/commands.
#pragma once

#include "viewer/commands/menu_loader.h"
#include "viewer/menus/toolbar_records.h"

#include <span>

namespace viewer {

extern const UIMenuTableRecord kMenubarTable[];

struct ButtonPlace {
    const char* name;
    int16_t location;
    const char* command = nullptr; // null for a separator
};
extern const std::span<const ButtonPlace> kToolbarTable;

} // namespace viewer
