// Plays wave files, which SDL decodes and, if necessary, converts for the sound card.
#include "platform/multimedia/wave_player.h"

#include "platform/control/files/whole_file.h"
#include "platform/multimedia/late_audio.h"
#include "platform/multimedia/mci.h"

#include <algorithm>
#include <cerrno>
#include <string>
#include <utility>

namespace platform::multimedia {
namespace {

constexpr size_t kLargestFile = 1 << 30;
constexpr int kLowestRate = 1000, kHighestRate = 384000, kMostChannels = 8;
constexpr int kBuffersPerSecond = 40;
constexpr int kBuffersUnderWay = 3; // on their way to the loudspeaker

} // namespace

WavePlayer::~WavePlayer() {
    Stop();
    if (stream_) SDL_CloseAudioDevice(stream_);
    if (hasAudio_) SDL_QuitSubSystem(SDL_INIT_AUDIO);
    if (samples_.data()) SDL_FreeWAV(samples_.data());
}

uint32_t WavePlayer::Open(const char* path) {
    SDL_AudioSpec format = {};
    if (uint32_t code = Decode(path, &format)) return code;
    sampleFormat_ = format.format;
    silence_ = format.silence;
    format.samples = uint16_t(format.freq / kBuffersPerSecond);
    format.userdata = this;
    format.callback = [](void* player, uint8_t* buffer, int size) noexcept {
        static_cast<WavePlayer*>(player)->Fill({buffer, size_t(size)});
    };
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    hasAudio_ = SDL_InitSubSystem(SDL_INIT_AUDIO) == 0;
    if (hasAudio_) stream_ = SDL_OpenAudioDevice(nullptr, false, &format, nullptr, 0);
    return stream_ ? MCIERR_SUCCESS : MCIERR_HARDWARE;
}

uint32_t WavePlayer::Decode(const char* path, SDL_AudioSpec* format) {
    std::string file;
    const int error = ReadWholeFile(path, kLargestFile, &file);
    if (error && error != EMSGSIZE) return MCIERR_FILE_NOT_FOUND;
    if (file.empty()) return MCIERR_INVALID_MEDIA_TYPE;
    if (!sdl.Load()) return MCIERR_HARDWARE;
    uint8_t* samples = nullptr;
    uint32_t size = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(file.data(), int(file.size())), true, format, &samples, &size))
        return MCIERR_INVALID_MEDIA_TYPE;
    samples_ = {samples, size};
    const bool playable =
        format->freq >= kLowestRate && format->freq <= kHighestRate && format->channels <= kMostChannels;
    return playable ? MCIERR_SUCCESS : MCIERR_INVALID_MEDIA_TYPE;
}

void WavePlayer::SetVolume(uint32_t percent) {
    std::lock_guard lock(mutex_);
    volume_ = std::min(percent, 100u);
}

void WavePlayer::Play(Listener listener) {
    {
        std::lock_guard lock(mutex_);
        Tell(MCI_NOTIFY_SUPERSEDED);
        listener_ = std::move(listener);
        if (position_ == samples_.size()) position_ = 0;
        silentBuffers_ = 0;
        playing_ = true;
    }
    SDL_PauseAudioDevice(stream_, false); // This can wait for Fill, which locks the mutex.
}

void WavePlayer::Stop() {
    std::lock_guard lock(mutex_);
    playing_ = false;
    Tell(MCI_NOTIFY_ABORTED);
}

void WavePlayer::Fill(std::span<uint8_t> buffer) {
    std::ranges::fill(buffer, silence_);
    std::lock_guard lock(mutex_);
    if (!playing_) return;
    const size_t size = std::min(buffer.size(), samples_.size() - position_);
    SDL_MixAudioFormat(buffer.data(), samples_.data() + position_, sampleFormat_, uint32_t(size),
                       int(volume_ * SDL_MIX_MAXVOLUME / 100));
    position_ += size;

    // The last samples are still on their way to the loudspeaker, and would be cut off if the listener closed
    // the device at once. So the listener is called only after a few silent buffers.
    if (size > 0 || ++silentBuffers_ < kBuffersUnderWay) return;
    playing_ = false;
    Tell(MCI_NOTIFY_SUCCESSFUL);
}

void WavePlayer::Tell(uint16_t outcome) {
    if (listener_) std::exchange(listener_, nullptr)(outcome);
}

} // namespace platform::multimedia
