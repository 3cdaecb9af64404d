// Notifies the user of errors, from libraries that do not use windows.
#pragma once

#include "platform/control/api.h"

namespace platform {

// Sounds the alarm. Does nothing if the program does not use windows.
VELX_TYPE void SoundAlarm();

// Shows an error in a message box or, if that is not possible, prints it to the standard error.
VELX_TYPE void ShowError(const char* text);

// The functions of the window system for the alarm and message boxes. `showError` returns false if it cannot
// show a message box.
struct Notices {
    void (*soundAlarm)();
    bool (*showError)(const char* text);
};
void SetNotices(const Notices& notices);

} // namespace platform
