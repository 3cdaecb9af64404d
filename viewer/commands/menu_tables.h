// The table from which the menu bar is built.
// Internal to viewer/commands.
#pragma once

#include "viewer/commands/menus.h"

namespace viewer {
extern const UIMenuTableRecord kMenubarTable[];
} // namespace viewer
