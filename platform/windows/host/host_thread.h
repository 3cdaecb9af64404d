// Functions for the other files of this folder that need the host's thread. Only this thread may call the
// video functions of SDL.
// Internal to platform/windows.
#pragma once

#include <chrono>
#include <cstdint>
#include <functional>
#include <future>
#include <memory>

struct SDL_Surface;

namespace platform {

struct Pixmap;

// Runs `task` on the host's thread, the thread of this process that calls the video functions of SDL. Does
// not wait until the task is done. The task begins only after SDL is loaded. Has no effect if this process
// has no such thread, for example because it uses the screen of another process.
void DoOnHost(std::function<void()> task);

// Whether the connection to the display is lost. DoOnHost runs no more tasks then.
bool IsHostLost();

// Requests that SDL is loaded soon. On X, it is normally loaded only after the first picture of the screen
// was shown. Call this before DoOnHost if the task is urgent.
void NeedSdl();

bool IsHostOnWayland();
bool IsHostOnX(); // known before SDL is loaded

// Converts units (logical pixels) of the screen to points of the host's window.
int HostPoints(int32_t units);

// Creates a surface of SDL on the pixels of a pixmap, which must exist longer than the surface.
SDL_Surface* SurfaceOn(Pixmap&);

// Runs `question` on the host's thread and returns its result, or a default value if the display is lost.
template <class Value> Value AskHost(std::function<Value()> question) {
    NeedSdl();
    const auto answer = std::make_shared<std::promise<Value>>();
    DoOnHost([=] { answer->set_value(question()); });
    std::future<Value> value = answer->get_future();
    while (value.wait_for(std::chrono::milliseconds(100)) != std::future_status::ready)
        if (IsHostLost()) return Value();
    return value.get();
}

} // namespace platform
