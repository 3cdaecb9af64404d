// The host's thread, for the other files of this folder. Only this thread may call SDL's video functions.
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

void DoOnHost(std::function<void()> task); // has no effect without a display
bool IsHostLost();                         // the display has gone, so no more tasks will run
void NeedSdl();                            // otherwise it is loaded only after the first picture

bool IsHostOnWayland();
bool IsHostOnX();                // since the window was opened
int HostPoints(int32_t units);   // from units of the screen to points of the host's window
SDL_Surface* SurfaceOn(Pixmap&); // with the same pixels

// Waits for what a task gives, or for nothing once the display is lost.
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
