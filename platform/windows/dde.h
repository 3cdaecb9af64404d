// Dynamic data exchange: conversations between the windows of two programs.
//
// A client asks all top level windows with WinDdeInitiate. A server that knows application and topic
// calls WinDdeRespond, so the client has its WM_DDE_INITIATEACK before its own call returns. All
// later messages are posted, with a block of shared memory that the receiver frees.
#pragma once

#include "platform/windows/types.h"

#include <optional>
#include <string>
#include <string_view>

enum : uint32_t {
    // mp1: the other window; mp2: const DDEINIT*, which lasts for the message and is not freed.
    WM_DDE_INITIATE = 0xA0,
    WM_DDE_INITIATEACK = 0xA9,
    // mp1: the other window; mp2: the block or 0, for DosFreeMem. WinDefWindowProc frees it.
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
    const char* pszAppName; // empty: any
    const char* pszTopic;
};

// A program that does not answer within two seconds is skipped.
VELX_API bool WinDdeInitiate(HWND client, const char* application, const char* topic);
VELX_API MRESULT WinDdeRespond(HWND client, HWND server, const char* application, const char* topic);
// `block` is null or from DosAllocSharedMem. It is no longer the caller's, even after a failure.
VELX_API bool WinDdePostMsg(HWND to, HWND from, uint32_t message, void* block);

enum : uint16_t { DDE_FACK = 1, DDEFMT_TEXT = 1 };

namespace platform {

// A block has the length of the data (32 bits), status, format, and the offsets of the item's name
// and of the data (16 bits each), the lowest byte first. The name ends with a zero byte.
struct DdeContents {
    uint16_t status = 0, format = DDEFMT_TEXT;
    std::string item, data;
};
VELX_TYPE void* MakeDdeBlock(const DdeContents& contents); // null: no memory, or too long a name
// Returns nullopt if the memory is not such a block. Data that would extend beyond the block is truncated.
VELX_TYPE std::optional<DdeContents> ReadDdeBlock(const void* block);

} // namespace platform
