// The clipboard: one set of data in several formats. All of it is shared with the other processes on the
// screen, and text also with the other programs of the host. These can get bitmaps, too.
//
// A program opens it, empties it before it puts in something new, and closes it. Only the
// thread that opened it can change or read it. What was put in belongs to the clipboard.
#pragma once

#include "platform/windows/message.h"

#include <string>
#include <string_view>

enum : uint32_t { CF_TEXT = 1, CF_BITMAP = 2, CF_METAFILE = 5 }; // others are system atoms

// A pointer is to memory from WinAllocClipbrdMem; a handle to a bitmap or a metafile.
enum : uint32_t { CFI_HANDLE = 0x200, CFI_POINTER = 0x400 };

VELX_API void* WinAllocClipbrdMem(size_t size); // cleared

VELX_API bool WinOpenClipbrd(); // waits for another thread to close it
VELX_API bool WinCloseClipbrd();
VELX_API bool WinEmptyClipbrd(); // false unless it is open
VELX_API bool WinSetClipbrdData(uintptr_t data, uint32_t format, uint32_t flags);
VELX_API uintptr_t WinQueryClipbrdData(uint32_t format); // stays the clipboard's; 0 if none
VELX_API bool WinQueryClipbrdFmtInfo(uint32_t format, uint32_t* flags);

// The window that shows the contents; it is notified of changes with WM_DRAWCLIPBOARD.
VELX_API bool WinSetClipbrdViewer(HWND window);
VELX_API HWND WinQueryClipbrdViewer();

// --- System atoms: numbers for names, the same in the whole system ------------------------

using ATOM = uint32_t;                      // 0 if none
VELX_API ATOM WinAddAtom(const char* name); // counts how often it was added
VELX_API ATOM WinFindAtom(const char* name);
VELX_API bool WinDeleteAtom(ATOM atom); // once for each time it was added
VELX_API int WinQueryAtomName(ATOM atom, char* buffer, int size);

namespace platform {
VELX_TYPE bool PutClipboardText(const std::string& text); // and nothing else
VELX_TYPE std::string ClipboardText();
bool HasClipboardText();

// Offers the host's programs the exact Unicode text for the CF_TEXT that was just put in, including
// characters that the code page lacks. The clipboard must be open.
VELX_TYPE bool RefineClipboardText(const std::string& utf8);
} // namespace platform
