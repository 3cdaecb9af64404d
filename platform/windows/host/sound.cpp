// The alarm: a short tone from the host's sound card.
#include "platform/windows/host/host.h"
#include "platform/windows/host/late_sdl.h"

#include <algorithm>
#include <cmath>
#include <dlfcn.h>
#include <thread>

namespace platform {

namespace {

constexpr int kRate = 22050, kLength = kRate / 8;

// Keeps the host's sound library from printing an error message for each sound card that it does not find.
void SilenceSoundLibrary() {
    using Handler =
        void (*)(const char* file, int line, const char* function, int error, const char* format, ...);
    struct Quiet {
        static void Ignore(const char*, int, const char*, int, const char*, ...) {}
    };
    void* library = dlopen("libasound.so.2", RTLD_LAZY);
    if (void* set = library ? dlsym(library, "snd_lib_error_set_handler") : nullptr)
        reinterpret_cast<int (*)(Handler)>(set)(Quiet::Ignore);
}

std::vector<int16_t> Tone(int frequency) {
    std::vector<int16_t> wave(kLength);
    for (int i = 0; i < kLength; i++) {
        double fade = std::min({1.0, i / 200.0, (kLength - i) / 600.0});
        wave[size_t(i)] = int16_t(6000 * fade * std::sin(2 * M_PI * frequency * i / kRate));
    }
    return wave;
}

bool Play(const std::vector<int16_t>& wave) {
    SilenceSoundLibrary();
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
    // If SDL 2 is a layer over SDL 3, the call above disables the events that Keyboard::WatchModifiers needs.
    SDL_EventState(SDL_SYSWMEVENT, SDL_ENABLE);
    SDL_AudioSpec wish = {};
    wish.freq = kRate;
    wish.format = AUDIO_S16SYS;
    wish.channels = 1;
    wish.samples = 512;
    const SDL_AudioDeviceID device = SDL_OpenAudioDevice(nullptr, 0, &wish, nullptr, 0);
    if (device) {
        SDL_QueueAudio(device, wave.data(), uint32_t(wave.size() * 2));
        SDL_PauseAudioDevice(device, 0);
        SDL_Delay(200);
        SDL_CloseAudioDevice(device);
    }
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return device;
}

} // namespace

// Plays the tone on a thread of its own, because opening the sound card can take some time. If this fails
// once, no tone is played anymore.
void Sound(int frequency) {
    static std::atomic<bool> busy{false};
    if (!busy.exchange(true)) std::thread([frequency] { busy = !Play(Tone(frequency)); }).detach();
}

} // namespace platform
