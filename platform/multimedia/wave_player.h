// Internal to platform/multimedia.
// One decoded wave file with its own stream to the sound card.
#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <span>

struct SDL_AudioSpec;

namespace platform::multimedia {

class WavePlayer {
public:
    // Called once, from any thread, when the sound ends or is stopped, or when Play is called again.
    // `outcome` is an MCI_NOTIFY_ code.
    using Listener = std::function<void(uint16_t outcome)>;

    ~WavePlayer();

    // Opens a wave file and a stream to the sound card. Returns an MCIERR_ code. Must be called first, and
    // only once.
    uint32_t Open(const char* path);

    void SetVolume(uint32_t percent);
    void Play(Listener listener); // `listener` may be empty
    void Stop();

private:
    uint32_t Decode(const char* path, SDL_AudioSpec* format);
    void Fill(std::span<uint8_t> buffer);
    void Tell(uint16_t outcome);

    std::span<uint8_t> samples_;
    uint16_t sampleFormat_ = 0;
    uint8_t silence_ = 0;
    bool hasAudio_ = false;
    uint32_t stream_ = 0;

    std::mutex mutex_; // protects the members below, which the sound thread uses, too
    bool playing_ = false;
    size_t position_ = 0;
    int silentBuffers_ = 0; // the number of buffers without samples since the end of the sound
    uint32_t volume_ = 100;
    Listener listener_;
};

} // namespace platform::multimedia
