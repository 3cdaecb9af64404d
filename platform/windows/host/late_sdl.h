// The functions of SDL that this folder uses, except SDL_GetWindowWMInfo.
// Internal to platform/windows.
#pragma once

#include "platform/control/modules/late_library.h"

#include <SDL.h>

namespace platform {

// Binds the SDL functions that this folder calls to the shared library named here, so that callers
// write ordinary SDL calls. `sdl` is an inline variable, so the whole program shares one object,
// and constinit makes it ready before any dynamic initializer runs. The library may be absent at
// run time: the test of the screen saver asks sdl.Load() first and skips itself if that fails.
inline constinit LateLibrary sdl("libSDL2-2.0.so.0");
LATE_FUNCTION(sdl, SDL_AddEventWatch);
LATE_FUNCTION(sdl, SDL_CaptureMouse);
LATE_FUNCTION(sdl, SDL_CloseAudioDevice);
LATE_FUNCTION(sdl, SDL_CreateColorCursor);
LATE_FUNCTION(sdl, SDL_CreateRGBSurfaceWithFormat);
LATE_FUNCTION(sdl, SDL_CreateRGBSurfaceWithFormatFrom);
LATE_FUNCTION(sdl, SDL_CreateSystemCursor);
LATE_FUNCTION(sdl, SDL_CreateWindow);
LATE_FUNCTION(sdl, SDL_CreateWindowFrom);
LATE_FUNCTION(sdl, SDL_Delay);
LATE_FUNCTION(sdl, SDL_DestroyWindow);
LATE_FUNCTION(sdl, SDL_EventState);
LATE_FUNCTION(sdl, SDL_FlashWindow);
LATE_FUNCTION(sdl, SDL_FreeCursor);
LATE_FUNCTION(sdl, SDL_FreeSurface);
// The caller owns the returned text and must release it with SDL_free.
LATE_FUNCTION(sdl, SDL_GetClipboardText);
LATE_FUNCTION(sdl, SDL_GetCurrentVideoDriver);
LATE_FUNCTION(sdl, SDL_GetDesktopDisplayMode);
LATE_FUNCTION(sdl, SDL_GetDisplayUsableBounds);
LATE_FUNCTION(sdl, SDL_GetGlobalMouseState);
LATE_FUNCTION(sdl, SDL_GetKeyFromScancode);
LATE_FUNCTION(sdl, SDL_GetModState);
LATE_FUNCTION(sdl, SDL_GetNumVideoDisplays);
LATE_FUNCTION(sdl, SDL_GetScancodeFromKey);
LATE_FUNCTION(sdl, SDL_GetScancodeName);
// The milliseconds wrap around after about 49 days. ScreenSaver::Hold subtracts them as unsigned
// numbers, so its interval stays right across the wrap.
LATE_FUNCTION(sdl, SDL_GetTicks);
LATE_FUNCTION(sdl, SDL_GetWindowBordersSize);
LATE_FUNCTION(sdl, SDL_GetWindowFlags);
LATE_FUNCTION(sdl, SDL_GetWindowPosition);
LATE_FUNCTION(sdl, SDL_GetWindowSize);
LATE_FUNCTION(sdl, SDL_GetWindowSurface);
LATE_FUNCTION(sdl, SDL_HasClipboardText);
LATE_FUNCTION(sdl, SDL_InitSubSystem);
LATE_FUNCTION(sdl, SDL_MaximizeWindow);
LATE_FUNCTION(sdl, SDL_MinimizeWindow);
// A new device starts paused, so Play queues the tone and then calls SDL_PauseAudioDevice with 0
// to make it heard.
LATE_FUNCTION(sdl, SDL_OpenAudioDevice);
LATE_FUNCTION(sdl, SDL_PauseAudioDevice);
LATE_FUNCTION(sdl, SDL_PollEvent);
LATE_FUNCTION(sdl, SDL_PumpEvents);
LATE_FUNCTION(sdl, SDL_PushEvent);
LATE_FUNCTION(sdl, SDL_QueueAudio);
LATE_FUNCTION(sdl, SDL_Quit);
LATE_FUNCTION(sdl, SDL_QuitSubSystem);
LATE_FUNCTION(sdl, SDL_RaiseWindow);
LATE_FUNCTION(sdl, SDL_RegisterEvents);
LATE_FUNCTION(sdl, SDL_RestoreWindow);
LATE_FUNCTION(sdl, SDL_SetClipboardText);
LATE_FUNCTION(sdl, SDL_SetCursor);
LATE_FUNCTION(sdl, SDL_SetHint);
LATE_FUNCTION(sdl, SDL_SetHintWithPriority);
LATE_FUNCTION(sdl, SDL_SetSurfaceBlendMode);
LATE_FUNCTION(sdl, SDL_SetWindowFullscreen);
LATE_FUNCTION(sdl, SDL_SetWindowIcon);
LATE_FUNCTION(sdl, SDL_SetWindowMinimumSize);
LATE_FUNCTION(sdl, SDL_SetWindowPosition);
LATE_FUNCTION(sdl, SDL_SetWindowResizable);
LATE_FUNCTION(sdl, SDL_SetWindowSize);
LATE_FUNCTION(sdl, SDL_SetWindowTitle);
LATE_FUNCTION(sdl, SDL_ShowCursor);
LATE_FUNCTION(sdl, SDL_ShowWindow);
LATE_FUNCTION(sdl, SDL_StartTextInput);
LATE_FUNCTION(sdl, SDL_UpdateWindowSurfaceRects);
// MakeCursor writes SDL_BlitScaled, which is a macro for this function, so the list needs this
// name.
LATE_FUNCTION(sdl, SDL_UpperBlitScaled);
LATE_FUNCTION(sdl, SDL_WaitEventTimeout);
LATE_FUNCTION(sdl, SDL_WarpMouseInWindow);
LATE_FUNCTION(sdl, SDL_free);
LATE_FUNCTION(sdl, SDL_isalnum);
LATE_FUNCTION(sdl, SDL_isalpha);
LATE_FUNCTION(sdl, SDL_strcmp);
LATE_FUNCTION(sdl, SDL_tolower);

} // namespace platform
