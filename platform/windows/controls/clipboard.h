// The clipboard has one piece of data in several formats. The processes on the screen share all of them.
// Texts are also exchanged with other programs of the host, which can get bitmaps, too.
//
// A program opens the clipboard, empties it before it puts in something new, and closes it. Only a thread
// that has opened it can read or change it. The clipboard owns its data.
#pragma once

#include "platform/windows/message.h"

#include <string>
#include <string_view>

enum : uint32_t { CF_TEXT = 1, CF_BITMAP = 2, CF_METAFILE = 5 }; // other formats are system atoms

// The kinds of data. CFI_POINTER: memory from WinAllocClipbrdMem. CFI_HANDLE: the handle of a bitmap or a
// metafile.
enum : uint32_t { CFI_HANDLE = 0x200, CFI_POINTER = 0x400 };

VELX_API void* WinAllocClipbrdMem(size_t size); // filled with zeros

// Opens the clipboard as soon as no other thread of this process has it open. Returns false if this takes too
// long.
VELX_API bool WinOpenClipbrd();
VELX_API bool WinCloseClipbrd();
VELX_API bool WinEmptyClipbrd(); // false if this thread has not opened it
VELX_API bool WinSetClipbrdData(uintptr_t data, uint32_t format, uint32_t flags);
// Returns the data of the given format, which still belong to the clipboard. Returns 0 if there are none, or
// if this thread has not opened the clipboard.
VELX_API uintptr_t WinQueryClipbrdData(uint32_t format);
VELX_API bool WinQueryClipbrdFmtInfo(uint32_t format, uint32_t* flags);

// The clipboard viewer is a window that gets WM_DRAWCLIPBOARD when the contents have changed.
VELX_API bool WinSetClipbrdViewer(HWND window);
VELX_API HWND WinQueryClipbrdViewer();

// --- System atoms: numbers for names, the same for all processes on the screen -------------

using ATOM = uint32_t; // 0 if there is none
// Returns the atom for `name`, which is created if necessary, and increases its reference count.
VELX_API ATOM WinAddAtom(const char* name);
VELX_API ATOM WinFindAtom(const char* name);
// Decreases the reference count of an atom. Deletes the atom when this count reaches 0.
VELX_API bool WinDeleteAtom(ATOM atom);
VELX_API int WinQueryAtomName(ATOM atom, char* buffer, int size);

namespace platform {
VELX_TYPE bool PutClipboardText(const std::string& text);
VELX_TYPE std::string ClipboardText();
// Returns the text on the clipboard in UTF-8, with the characters that the code page lacks.
std::string ClipboardUtf8();
bool HasClipboardText();

// Sets the text that other programs of the host get instead of the CF_TEXT data. It can contain characters
// that the code page lacks. Call this after the CF_TEXT data was put on the clipboard, but before the
// clipboard is closed.
VELX_TYPE bool RefineClipboardText(const std::string& utf8);
} // namespace platform
