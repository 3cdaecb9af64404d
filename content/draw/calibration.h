// How the user's screen shows colours, for calibrated ones: its white, the colours of its red, green and
// blue, and how steeply they grow. There is one description, which begins as a usual screen's.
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
static_assert(sizeof(PDColorCal) == 44); // preferences hold it as eleven numbers

// False for a description that no screen can have; the old one then stays.
VELX_API RTBool PDColorCalSet(const PDColorCal* calibration);
VELX_API RTBool PDColorCalGet(PDColorCal* calibration); // always true

// Makes all screens of the graphics library follow it. False when one can't.
VELX_API RTBool PDColorCalApplyToDevices();

// Both put the usual screen back, without telling the devices.
VELX_API void PrefSetDefColorCal();
VELX_API void PrefSetColorCal();
