/*
 * Turns each call into MCI commands and returns their result to the caller. The variable behind
 * `device` links the calls: opening fills it, playing reads it, and stopping clears it. Except for
 * MCI_PLAY, which reports its end by a message, the commands finish before the call returns.
 */
#include "desktop/classes/sound/sound.h"

#include "platform/control/modules/modules.h"
#include "platform/multimedia/mci.h"

uint32_t sndOpenSound(HWND notify, uint16_t* device, const char* file) {
    if (*device) sndStopSound(device);
    MCI_OPEN_PARMS open = {{notify}, 0, file};
    const uint32_t result = mciSendCommand(
        0, MCI_OPEN, MCI_WAIT | MCI_OPEN_ELEMENT | MCI_OPEN_SHAREABLE | MCI_READONLY, &open, 0);
    *device = open.usDeviceID; // 0 if the file was not opened
    return result;
}

uint32_t sndPlaySound(HWND notify, uint16_t* device, uint32_t volume) {
    MCI_SET_PARMS set = {{}, MCI_SET_AUDIO_ALL, volume};
    // The result is ignored, so the sound is played even if the volume cannot be set.
    mciSendCommand(*device, MCI_SET, MCI_WAIT | MCI_SET_AUDIO | MCI_SET_VOLUME, &set, 0);
    MCI_PLAY_PARMS play = {{notify}};
    return mciSendCommand(*device, MCI_PLAY, MCI_NOTIFY, &play, 0);
}

uint16_t* sndStopSound(uint16_t* device) {
    MCI_GENERIC_PARMS generic;
    mciSendCommand(*device, MCI_STOP, MCI_WAIT, &generic, 0);
    mciSendCommand(*device, MCI_CLOSE, MCI_WAIT, &generic, 0);
    *device = 0;
    return device;
}

VELX_ORDINALS = {{1, (void*)sndOpenSound}, {2, (void*)sndPlaySound}, {3, (void*)sndStopSound}, {}};
