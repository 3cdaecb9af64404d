// Notifies the user, for libraries that don't use windows.
#pragma once

#include "platform/control/api.h"

namespace platform {

// The alarm for errors.
VELX_TYPE void SoundAlarm();

// Shows an error in a message box, or on standard error where no box can be shown.
VELX_TYPE void ShowError(const char* text);

// How the window system does both. `showError` returns false when it cannot show a box.
struct Notices {
    void (*soundAlarm)();
    bool (*showError)(const char* text);
};
void SetNotices(const Notices& notices);

} // namespace platform
