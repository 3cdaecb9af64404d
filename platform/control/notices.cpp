#include "platform/control/notices.h"

#include <cstdio>

namespace platform {

static constinit Notices windowSystem = {};

void SetNotices(const Notices& notices) { windowSystem = notices; }

void SoundAlarm() {
    if (windowSystem.soundAlarm) windowSystem.soundAlarm();
}

void ShowError(const char* text) {
    if (!windowSystem.showError || !windowSystem.showError(text)) fprintf(stderr, "%s\n", text);
}

} // namespace platform
