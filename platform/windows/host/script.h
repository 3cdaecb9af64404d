// Scripts: what a user would do, one command on each line, played into the program.
//
//   move X Y            moves the pointer; X and Y are units from the top left corner of the screen
//   aim N X Y           moves the pointer into a visible and enabled window, to X and Y per cent of its size
//                       from its top left corner. N is 0 for the uppermost one. The count wraps around.
//   down BUTTON         up BUTTON         click BUTTON X Y
//   wheel N             turns the wheel by N lines, upward if N is positive
//   key NAME            presses and releases a key: Enter, Tab, F3, a, ... with Ctrl+, Alt+, Shift+ in front
//   hold NAME           release NAME      a key that has a name, such as Shift or Ctrl
//   text ...            types the rest of the line, which is in UTF-8
//   drop FILE           drops a file of the host at the pointer
//   screen CX CY        resizes the host's window, so that the screen has CX by CY units
//   scale N             shows each unit with N pixels in each direction: 1, 1.25, 2, ...
//   leave               turns to another program of the host
//   close               closes the host's window
//   wait MS             waits MS milliseconds
//   idle                waits until there is nothing left to draw or to handle, in any process, and all
//                       questions on the screen take input (question.h)
//   await TEXT          waits until a window of any process is visible whose text begins with TEXT, and then
//                       like idle
//   handled             waits until every process waits for messages again; timers may still have work
//   say ...             writes the rest of the line to the standard output of the process that has the screen
//   shot FILE.png       saves what the screen shows
//   quit                ends the message loop
//
// The script begins when the program waits for its first message. Empty lines and lines that begin with # are
// ignored. If a line cannot be played, the program ends with the exit code 2.
// Internal to platform/windows.
#pragma once

#include <string>

namespace platform {

// Starts a thread that reads a script of user input from a file, and plays it into the program.
void PlayScript(const std::string& hostPath);

} // namespace platform
