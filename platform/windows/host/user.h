// For a test or a tool that simulates the user from inside the process: keys and pointer, the
// pixels of the screen, and the moments at which the program waits.
#pragma once

#include "platform/windows/drawing/surface.h"

#include <string>
#include <vector>

namespace platform {

// Plays one line of a script (script.h). Returns false if it can't be played.
VELX_TYPE bool PlayLine(const std::string& line);

// Has a procedure called, on that thread and with no lock of ours, whenever a thread is about to
// wait for a message or for the pointer. What arrives meanwhile ends the wait. Null: no more.
VELX_TYPE void SetWaitingObserver(void (*observer)());

// Milliseconds until the questions that show, of any process, take clicks and keys; see question.h.
VELX_TYPE uint32_t UntilQuestionsTakeInput();

// What the screen shows in a box, one pixel for each unit, row by row as 0xRRGGBB; black outside the screen.
VELX_TYPE std::vector<uint32_t> ScreenPixels(const Box& box);

// All device pixels of the screen, of which a unit has ScreenScale() each way.
struct DeviceScreen {
    int32_t width, height;
    std::vector<uint32_t> pixels; // 0xRRGGBB
};
VELX_TYPE DeviceScreen DevicePixelsOfScreen();

// Goes up whenever something is drawn on the screen.
VELX_TYPE uint64_t ScreenChanges();

} // namespace platform
