// Functions for tests and tools that simulate the user from inside the process.
#pragma once

#include "platform/windows/drawing/surface.h"

#include <string>
#include <vector>

namespace platform {

// Plays one line of a script (script.h). Returns false if the line is invalid or has failed.
VELX_TYPE bool PlayLine(const std::string& line);

// Calls `observer` whenever a thread is about to wait, on that thread and without the desk's lock. A message
// or input that arrives during the call ends the wait. `observer` can be null.
VELX_TYPE void SetWaitingObserver(void (*observer)());

// Returns the number of milliseconds until all visible question windows (question.h) of all processes accept
// input.
VELX_TYPE uint32_t UntilQuestionsTakeInput();

// Returns a color for each unit (logical pixel) of the screen in `box`, as 0xRRGGBB, row by row from the top.
// If a unit has several device pixels, returns the color of the upper left one. Units outside the screen are
// black.
VELX_TYPE std::vector<uint32_t> ScreenPixels(const Box& box);

// The screen in device pixels. It has ScreenScale() times as many pixels as units (logical pixels) in each
// direction.
struct DeviceScreen {
    int32_t width, height;
    std::vector<uint32_t> pixels; // 0xRRGGBB
};
VELX_TYPE DeviceScreen DevicePixelsOfScreen();

// Returns a number that increases whenever something is drawn on the screen.
VELX_TYPE uint64_t ScreenChanges();

} // namespace platform
