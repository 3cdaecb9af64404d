// The sound files that are open, and the commands for them.
#include "platform/multimedia/mci.h"

#include "platform/multimedia/wave_player.h"
#include "platform/windows/queue.h"

#include <map>
#include <memory>

using platform::multimedia::WavePlayer;

namespace {

struct Devices {
    std::mutex mutex;
    std::map<uint16_t, std::unique_ptr<WavePlayer>> open;
    // The number of the device that was opened last. Numbers are reused as late as possible, because a
    // program could take a late notification from a closed device for one from a new device.
    uint16_t last = 0;
};

Devices& TheDevices() {
    static auto* devices = new Devices; // never destroyed: one may still play when the process ends
    return *devices;
}

uint32_t Open(Devices& devices, uint32_t flags, MCI_OPEN_PARMS& parameters) {
    parameters.usDeviceID = 0;
    if (!(flags & MCI_OPEN_ELEMENT) || !parameters.pszElementName) return MCIERR_MISSING_PARAMETER;
    auto player = std::make_unique<WavePlayer>();
    if (uint32_t code = player->Open(parameters.pszElementName)) return code;
    while (++devices.last == 0 || devices.open.contains(devices.last)) continue;
    devices.open[devices.last] = std::move(player);
    parameters.usDeviceID = devices.last;
    return MCIERR_SUCCESS;
}

uint32_t Set(WavePlayer& player, uint32_t flags, const MCI_SET_PARMS& parameters) {
    if (!(flags & MCI_SET_AUDIO) || !(flags & MCI_SET_VOLUME) || parameters.ulAudio != MCI_SET_AUDIO_ALL)
        return MCIERR_UNSUPPORTED_FLAG;
    player.SetVolume(parameters.ulLevel);
    return MCIERR_SUCCESS;
}

WavePlayer::Listener NoticeTo(HWND window, uint16_t device, uint16_t userParameter) {
    if (!window) return nullptr;
    return [=](uint16_t outcome) {
        WinPostMsg(window, MM_MCINOTIFY, Words(outcome, userParameter), Words(device, MCI_PLAY));
    };
}

} // namespace

uint32_t mciSendCommand(uint16_t device, uint16_t command, uint32_t flags, MCI_GENERIC_PARMS* parameters,
                        uint16_t userParameter) {
    if (!parameters) return MCIERR_MISSING_PARAMETER;
    if (flags & (command == MCI_PLAY ? MCI_WAIT : MCI_NOTIFY)) return MCIERR_UNSUPPORTED_FLAG;
    Devices& devices = TheDevices();
    std::lock_guard lock(devices.mutex);
    if (command == MCI_OPEN) return Open(devices, flags, *static_cast<MCI_OPEN_PARMS*>(parameters));

    const auto found = devices.open.find(device);
    if (found == devices.open.end()) return MCIERR_INVALID_DEVICE_ID;
    WavePlayer& player = *found->second;
    switch (command) {
    case MCI_SET: return Set(player, flags, *static_cast<MCI_SET_PARMS*>(parameters));
    case MCI_PLAY:
        player.Play(NoticeTo(flags & MCI_NOTIFY ? parameters->hwndCallback : 0, device, userParameter));
        break;
    case MCI_STOP: player.Stop(); break;
    case MCI_CLOSE: devices.open.erase(found); break;
    default: return MCIERR_UNRECOGNIZED_COMMAND;
    }
    return MCIERR_SUCCESS;
}
