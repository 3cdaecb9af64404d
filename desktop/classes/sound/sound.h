// The library SOUND, with which desktop extensions play sound files.
//
// The caller's variable `*device` must be 0 at first. While a file is open, it contains the identifier of the
// sound device. sndOpenSound and sndPlaySound return 0 or an error code from platform/multimedia/mci.h.
#pragma once

#include "platform/control/api.h"
#include "platform/windows/types.h"

// Opens the sound file `file`. If another file is open in `*device`, closes that first.
VELX_API uint32_t sndOpenSound(HWND notify, uint16_t* device, const char* file);
// Starts to play the open file. If it is already being played, it continues from its current position. The
// window `notify` gets the message MM_MCINOTIFY when the sound ends or is stopped, or when sndPlaySound is
// called again. `volume` is in percent.
VELX_API uint32_t sndPlaySound(HWND notify, uint16_t* device, uint32_t volume);
// Stops playing, closes the file and sets `*device` to 0. Returns `device`.
VELX_API uint16_t* sndStopSound(uint16_t* device);
