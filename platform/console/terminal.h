// Internal to platform/console.
// The real terminal: showing the grid on it, and leaving it as it was found.
//
// There is only one, and callers must serialize their calls. A signal that may end or stop the
// process gives it back first; if the process continues, the next Show takes it again.
#pragma once

#include "platform/console/grid.h"

namespace platform::terminal {

// False unless `output` is a terminal that can place its cursor. Nothing changes on it yet.
bool Open(int output, int* rows, int* columns, bool* colors);

// Takes the terminal if necessary, and brings it up to date.
void Show(Grid& grid, bool mouse);
bool NeedsShow(); // its size has changed, or the process continues after a signal
int FirstRow();   // of the grid that is shown
void Ring();

// While the terminal is taken, its standard output and error lead into this pipe.
void Divert(int pipe);

// Keys come one by one and without echo. Requests nest; Show makes one too.
void BeginKeys();
void EndKeys();

void GiveBack(); // for good

} // namespace platform::terminal
