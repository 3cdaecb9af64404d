// The media control interface: playing wave files on the host's sound card.
//
// A device is one open file. Several may play at once, and any thread may send commands.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

enum : uint16_t { MCI_OPEN = 1, MCI_CLOSE = 2, MCI_PLAY = 4, MCI_STOP = 6, MCI_SET = 12 };

enum : uint32_t {
    MCI_NOTIFY = 0x1, // only for MCI_PLAY, which returns at once and notifies a window when it ends
    MCI_WAIT = 0x2,   // only for the other commands, which have finished when they return
    MCI_OPEN_ELEMENT = 0x100,
    MCI_OPEN_SHAREABLE = 0x2000, // always so
    MCI_READONLY = 0x8000,       // likewise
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
    MCIERR_INVALID_MEDIA_TYPE, // The file is not a sound file.
    MCIERR_HARDWARE,           // There is no sound card, or it is busy.
};

// Posted once for each MCI_PLAY with MCI_NOTIFY. The halves of the first word are MCI_NOTIFY_ and the
// user parameter; of the second, the device and the command.
inline constexpr uint32_t MM_MCINOTIFY = 0x0500;
enum : uint16_t {
    MCI_NOTIFY_SUCCESSFUL, // The next play starts at the beginning.
    MCI_NOTIFY_SUPERSEDED, // by another play, which continues from there
    MCI_NOTIFY_ABORTED,    // by a stop or a close
};

struct MCI_GENERIC_PARMS {
    uint32_t hwndCallback = 0;
};
struct MCI_OPEN_PARMS : MCI_GENERIC_PARMS {
    uint16_t usDeviceID = 0;              // the answer; 0 after a failure
    const char* pszElementName = nullptr; // a drive path
};
inline constexpr uint32_t MCI_SET_AUDIO_ALL = 0;
struct MCI_SET_PARMS : MCI_GENERIC_PARMS {
    uint32_t ulAudio = MCI_SET_AUDIO_ALL; // Channels cannot be set singly.
    uint32_t ulLevel = 100;               // percent; more counts as 100
};
struct MCI_PLAY_PARMS : MCI_GENERIC_PARMS {};

// `parameters` is the record of the command; the generic one for MCI_STOP and MCI_CLOSE.
VELX_API uint32_t mciSendCommand(uint16_t device, uint16_t command, uint32_t flags,
                                 MCI_GENERIC_PARMS* parameters, uint16_t userParameter);
