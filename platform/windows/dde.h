// Dynamic data exchange (DDE): conversations between the windows of two programs.
//
// A client calls WinDdeInitiate, which asks all top level windows. A server that supports the application and
// the topic calls WinDdeRespond. So the client gets WM_DDE_INITIATEACK before WinDdeInitiate returns. All
// later messages are posted. They can carry a block of shared memory, which the receiver frees.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>
#include <string_view>

enum : uint32_t {
    // mp1: the window of the other program; mp2: const DDEINIT*, which is valid only during the message. The
    // receiver does not free it.
    WM_DDE_INITIATE = 0xA0,
    WM_DDE_INITIATEACK = 0xA9,
    // mp1: the window of the other program; mp2: a block of shared memory, or 0. The receiver frees the block
    // with DosFreeMem. WinDefWindowProc does this, too.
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

// Asks all top level windows, and the windows directly under HWND_OBJECT, for a conversation. Leaves out the
// windows under HWND_OBJECT that belong to other threads of this process. Skips a program that does not
// answer within two seconds.
VELX_API bool WinDdeInitiate(HWND client, const char* application, const char* topic);
VELX_API MRESULT WinDdeRespond(HWND client, HWND server, const char* application, const char* topic);
// Posts a DDE message. `block` is null or from DosAllocSharedMem. The caller must not use or free the block
// afterwards, even if the function fails.
VELX_API bool WinDdePostMsg(HWND to, HWND from, uint32_t message, void* block);

enum : uint16_t { DDE_FACK = 1, DDEFMT_TEXT = 1 };

namespace platform {

// The contents of a DDE block. The block begins with the length of the data (32 bits). Then follow the
// status, the format, the offset of the item's name, and the offset of the data (16 bits each). Numbers begin
// with the lowest byte. The item's name ends with a zero byte.
struct DdeContents {
    uint16_t status = 0, format = DDEFMT_TEXT;
    std::string item, data;
};
// Returns null if there is not enough memory, or if the item's name is too long.
VELX_TYPE void* MakeDdeBlock(const DdeContents& contents);
// Returns nullopt if the memory is not a DDE block. Data that would extend beyond the end of the memory is
// truncated.
VELX_TYPE std::optional<DdeContents> ReadDdeBlock(const void* block);

} // namespace platform
