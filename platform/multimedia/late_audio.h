// Internal to platform/multimedia.
// The functions of the SDL library that are used here. The library is loaded when the first sound is opened.
#pragma once

#include "platform/control/modules/late_library.h"

#include <SDL.h>

namespace platform::multimedia {

inline constinit LateLibrary sdl("libSDL2-2.0.so.0");
LATE_FUNCTION(sdl, SDL_CloseAudioDevice);
LATE_FUNCTION(sdl, SDL_FreeWAV);
LATE_FUNCTION(sdl, SDL_InitSubSystem);
LATE_FUNCTION(sdl, SDL_LoadWAV_RW);
LATE_FUNCTION(sdl, SDL_MixAudioFormat);
LATE_FUNCTION(sdl, SDL_OpenAudioDevice);
LATE_FUNCTION(sdl, SDL_PauseAudioDevice);
LATE_FUNCTION(sdl, SDL_QuitSubSystem);
LATE_FUNCTION(sdl, SDL_RWFromConstMem);
LATE_FUNCTION(sdl, SDL_SetHint);

} // namespace platform::multimedia
