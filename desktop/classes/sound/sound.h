// The library SOUND, with which desktop extensions play sound files.
//
// `device` points to a variable of the caller, which must be 0 at first. While a file is open, it contains
// the identifier of the sound device. The functions for opening and playing return 0 if they succeed,
// otherwise an error code from platform/multimedia/mci.h.
#pragma once

#include "platform/control/api.h"
#include "platform/windows/types.h"

// Opens the sound file `file`. If `*device` is not 0, the file that is open there is closed first.
VELX_API uint32_t sndOpenSound(HWND notify, uint16_t* device, const char* file);
// Starts to play the open file, and returns at once. The window `notify` gets the message MM_MCINOTIFY when
// playing ends, or when another call continues the sound. `volume` is in percent.
VELX_API uint32_t sndPlaySound(HWND notify, uint16_t* device, uint32_t volume);
// Stops playing, closes the file and sets `*device` to 0. Returns `device`.
VELX_API uint16_t* sndStopSound(uint16_t* device);
