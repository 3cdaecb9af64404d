// SOUND, with which desktop extensions play sound files.
//
// The caller keeps the device id, which is 0 while no file is open. The results are the codes of
// platform/multimedia/mci.h, 0 for success.
#pragma once

#include "platform/control/api.h"
#include "platform/windows/types.h"

// Closes the file that the id had.
VELX_API uint32_t sndOpenSound(HWND notify, uint16_t* device, const char* file);
// Returns at once; the window gets MM_MCINOTIFY at the end. The volume is in percent.
VELX_API uint32_t sndPlaySound(HWND notify, uint16_t* device, uint32_t volume);
// Stops and closes. Returns its argument.
VELX_API uint16_t* sndStopSound(uint16_t* device);
