// Scripts: what a user would do, one thing a line, played into the program.
//
//   move X Y            the pointer, from the screen's top left corner
//   aim N X Y           the same, to X and Y per cent of the Nth visible and enabled window;
//                       the count begins on top and goes round
//   down BUTTON         up BUTTON         click BUTTON X Y
//   wheel N             lines, upward positive
//   key NAME            Enter, Tab, F3, a, ... with Ctrl+, Alt+, Shift+ in front
//   hold NAME           release NAME      a key that is more than a character: Shift, Ctrl
//   text ...            the rest of the line, in UTF-8
//   drop FILE           of the host, at the pointer
//   screen CX CY        the host's window gets that size
//   scale N             the host shows a unit with N pixels each way: 1, 1.25, 2, ...
//   leave               the user turns to another program of the host
//   close               the user closes the host's window
//   wait MS
//   idle                until there is nothing left to draw or to handle, in any process, and all questions
//                       on the screen take input (question.h)
//   await TEXT          until a window of any process shows whose text begins so, and then until idle
//   handled             until every process waits again; timers may still have work
//   say ...             writes the rest of the line to the standard output
//   shot FILE.png       what the screen shows
//   quit                ends the message loop
//
// Playing begins when the program waits for its first message. Empty lines and lines that
// begin with # mean nothing. A line that can't be played ends the program with code 2.
// Internal to platform/windows.
#pragma once

#include <string>

namespace platform {

void PlayScript(const std::string& hostPath); // on a thread of its own

} // namespace platform
