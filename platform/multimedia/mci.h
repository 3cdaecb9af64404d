// The media control interface: playing wave files on the host's sound card.
//
// Each open file is a device. Several can play at the same time, and any thread may send commands.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

enum : uint16_t { MCI_OPEN = 1, MCI_CLOSE = 2, MCI_PLAY = 4, MCI_STOP = 6, MCI_SET = 12 };

enum : uint32_t {
    MCI_NOTIFY = 0x1, // only for MCI_PLAY, which returns at once, and notifies a window when the sound ends
    MCI_WAIT = 0x2,   // only for the other commands, which return when they have finished
    MCI_OPEN_ELEMENT = 0x100,
    MCI_OPEN_SHAREABLE = 0x2000, // has no effect, because a file can always be opened more than once
    MCI_READONLY = 0x8000,       // has no effect, because files are never written
    MCI_SET_AUDIO = 0x1000,
    MCI_SET_VOLUME = 0x80000,
};

enum : uint32_t {
    MCIERR_SUCCESS = 0,
    MCIERR_INVALID_DEVICE_ID = 5001,
    MCIERR_UNRECOGNIZED_COMMAND,
    MCIERR_UNSUPPORTED_FLAG,
    MCIERR_MISSING_PARAMETER,
    MCIERR_FILE_NOT_FOUND,
    MCIERR_INVALID_MEDIA_TYPE, // The file is not a wave file that can be played.
    MCIERR_HARDWARE,           // No sound card can be used.
};

// The message that a window receives once for each MCI_PLAY with MCI_NOTIFY. Its first parameter contains an
// MCI_NOTIFY_ code and the user parameter. Its second parameter contains the device and the command.
inline constexpr uint32_t MM_MCINOTIFY = 0x0500;
enum : uint16_t {
    MCI_NOTIFY_SUCCESSFUL, // The sound has ended, and the next MCI_PLAY starts at the beginning.
    MCI_NOTIFY_SUPERSEDED, // Another MCI_PLAY has continued the sound from its current position.
    MCI_NOTIFY_ABORTED,    // MCI_STOP or MCI_CLOSE has ended the sound.
};

struct MCI_GENERIC_PARMS {
    uint32_t hwndCallback = 0;
};
struct MCI_OPEN_PARMS : MCI_GENERIC_PARMS {
    uint16_t usDeviceID = 0;              // set by MCI_OPEN; 0 after a failure
    const char* pszElementName = nullptr; // a drive path
};
inline constexpr uint32_t MCI_SET_AUDIO_ALL = 0;
struct MCI_SET_PARMS : MCI_GENERIC_PARMS {
    uint32_t ulAudio = MCI_SET_AUDIO_ALL; // the only value, because channels cannot be set separately
    uint32_t ulLevel = 100;               // percent; more counts as 100
};
struct MCI_PLAY_PARMS : MCI_GENERIC_PARMS {};

// Sends a command to a device. `parameters` points to the record of the command, such as MCI_PLAY_PARMS, or
// to an MCI_GENERIC_PARMS for MCI_STOP and MCI_CLOSE. Returns an MCIERR_ code.
VELX_API uint32_t mciSendCommand(uint16_t device, uint16_t command, uint32_t flags,
                                 MCI_GENERIC_PARMS* parameters, uint16_t userParameter);
