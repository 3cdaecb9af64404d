// Internal to platform/console.
// The real terminal: shows the grid on it, and restores its earlier state at the end.
//
// Only one thread at a time may call these functions. Before a signal ends or stops the process, the terminal
// is restored. If the process continues, the next call of Show takes control again.
#pragma once

#include "platform/console/grid.h"

namespace platform::terminal {

// Examines the terminal to which `output` leads, without changing it. Returns false if `output` is not a
// terminal, or the terminal cannot position its cursor.
bool Open(int output, int* rows, int* columns, bool* colors);

// Shows the grid on the terminal, which also reports clicks if `mouse` is true.
void Show(Grid& grid, bool mouse);
// Whether Show must be called, because the terminal's size has changed or the process has continued after a
// signal.
bool NeedsShow();
// Returns the first visible row of the grid, which can be greater than 0 if the terminal is too small.
int FirstRow();
void Ring();

// Sets the pipe that receives the standard output and standard error of the process while Show has control of
// the terminal. An output that does not lead to a terminal is not redirected.
void Divert(int pipe);

// After BeginKeys, the terminal delivers each key at once, and does not show it. EndKeys ends this mode. The
// calls can be nested.
void BeginKeys();
void EndKeys();

void GiveBack(); // restores the terminal; Show does nothing afterwards

} // namespace platform::terminal
