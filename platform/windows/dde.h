// Dynamic data exchange (DDE): conversations between the windows of two programs.
//
// A client calls WinDdeInitiate. A server that supports the application and the topic calls WinDdeRespond, so
// the client gets WM_DDE_INITIATEACK before WinDdeInitiate returns. All later messages are posted, and can
// carry a block of shared memory.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>
#include <string_view>

enum : uint32_t {
    // These two messages begin a DDE conversation. mp1: the window of the other program; mp2: const DDEINIT*,
    // valid only during the message.
    WM_DDE_INITIATE = 0xA0,
    WM_DDE_INITIATEACK = 0xA9,
    // The messages of a DDE conversation. mp1: the window of the other program; mp2: a block of shared
    // memory, or 0. The receiver must free the block with DosFreeMem, or pass the message to
    // WinDefWindowProc, which does this.
    WM_DDE_REQUEST = 0xA1,
    WM_DDE_ACK = 0xA2,
    WM_DDE_DATA = 0xA3,
    WM_DDE_ADVISE = 0xA4,
    WM_DDE_UNADVISE = 0xA5,
    WM_DDE_POKE = 0xA6,
    WM_DDE_EXECUTE = 0xA7,
    WM_DDE_TERMINATE = 0xA8,
};

struct DDEINIT {
    const char* pszAppName; // empty if any application may answer
    const char* pszTopic;
};

// Asks other windows for a conversation: all top level windows, and the windows directly under HWND_OBJECT.
// Windows under HWND_OBJECT that belong to other threads of this process are left out. Waits at most two
// seconds for each other process.
VELX_API bool WinDdeInitiate(HWND client, const char* application, const char* topic);
VELX_API MRESULT WinDdeRespond(HWND client, HWND server, const char* application, const char* topic);
// Posts a DDE message. `block` is null or from DosAllocSharedMem. The caller must not free `block`, even if
// this function fails.
VELX_API bool WinDdePostMsg(HWND to, HWND from, uint32_t message, void* block);

enum : uint16_t { DDE_FACK = 1, DDEFMT_TEXT = 1 };

namespace platform {

// The contents of a DDE block. The block begins with the length of the data (32 bits), the status, the
// format, and the offsets of the item's name and of the data (16 bits each). Numbers are little-endian. The
// name ends with a zero byte.
struct DdeContents {
    uint16_t status = 0, format = DDEFMT_TEXT;
    std::string item, data;
};
// Creates a DDE block in shared memory. Returns null if there is not enough memory, or if the item's name is
// too long.
VELX_TYPE void* MakeDdeBlock(const DdeContents& contents);
// Returns the contents of a DDE block, or nullopt if the memory is not a DDE block. Truncates data that would
// extend beyond the memory.
VELX_TYPE std::optional<DdeContents> ReadDdeBlock(const void* block);

} // namespace platform
