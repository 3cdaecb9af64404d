// The calibration of the user's screen: its white point, its primary colors and their gamma. Initially, it
// describes a typical screen.
#pragma once

#include "platform/control/api.h"
#include "support/fixed.h"
#include "support/types.h"

struct PDColorCal {
    struct Chromaticity {
        Fixed x, y;
    };
    Chromaticity white, red, green, blue;
    Fixed gamma[3];
};
static_assert(sizeof(PDColorCal) == 44); // preferences store it as eleven numbers

// Sets the calibration of the screen. Returns false if no screen can have this calibration.
VELX_API RTBool PDColorCalSet(const PDColorCal* calibration);
VELX_API RTBool PDColorCalGet(PDColorCal* calibration); // always true

// Applies the calibration to all screens. Returns false if one of them cannot use it.
VELX_API RTBool PDColorCalApplyToDevices();

// These functions restore the calibration of a typical screen. Call PDColorCalApplyToDevices afterwards.
VELX_API void PrefSetDefColorCal();
VELX_API void PrefSetColorCal();
