// Profiles store settings in INI files. A setting is found by its application, which is a section of the
// file, and by its key.
//
//     HINI profile = PrfOpenProfile("C:\\OS2\\NOVAPAGE.INI");
//     int32_t zoom = 0;
//     uint32_t size = sizeof zoom;
//     if (!PrfQueryProfileData(profile, "TarvoViewer", "DefaultZoomScale", &zoom, &size)) ...
//     PrfCloseProfile(profile);
//
// Names are case-sensitive. Applications and keys keep the order in which they were first written. A write is
// on the disk when the call returns, except with PRF_SYNC_LATER (changes.h). Several processes may use one
// file at once.
//
// If a function fails, WinGetLastError returns one of the PRFERR_ codes.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>

using HINI = int32_t;

inline constexpr HINI HINI_PROFILE = 0;        // both profiles, the user profile first; for reading only
inline constexpr HINI HINI_USERPROFILE = -1;   // by default, OS2.INI on the boot drive
inline constexpr HINI HINI_SYSTEMPROFILE = -2; // by default, OS2SYS.INI on the boot drive

enum : uint32_t {
    PRFERR_NONE = 0,
    PRFERR_INVALID_HANDLE = 0x1301,
    PRFERR_NOT_FOUND,        // no such application, key or value
    PRFERR_BUFFER_TOO_SMALL, // nothing was copied
    PRFERR_CANNOT_READ,      // the file cannot be read, or is not a profile
    PRFERR_CANNOT_WRITE,     // for example, the disk is full or write-protected
    PRFERR_DAMAGED,          // the intact part can be read, but the file is not overwritten
    PRFERR_TOO_LONG,         // a name or value of 64 KB or more
};

// Opens a profile, and creates its file if necessary. Returns 0 if it cannot be opened.
VELX_API HINI PrfOpenProfile(const char* path);
VELX_API bool PrfCloseProfile(HINI profile);

// Gets the size of a value in bytes. Without `key`, the value is a list of the application's keys, and
// without `application`, a list of all applications. Each name in a list ends with a zero byte, and another
// zero byte ends the list.
VELX_API bool PrfQueryProfileSize(HINI profile, const char* application, const char* key, uint32_t* size);
// Copies a value to `buffer`. If `key` is null, copies the names of all keys of the application instead. If
// `application` is null, copies the names of all applications. Each name ends with a zero byte, and another
// zero byte ends the list. `size` must contain the size of the buffer, and receives the number of copied
// bytes.
VELX_API bool PrfQueryProfileData(HINI profile, const char* application, const char* key, void* buffer,
                                  uint32_t* size);
// Copies a text, or `missing` (may be null) if there is none, to `buffer`. The copy is cut to the buffer's
// size and ends with a zero byte. Returns the number of bytes written, including the zero byte.
VELX_API uint32_t PrfQueryProfileString(HINI profile, const char* application, const char* key,
                                        const char* missing, char* buffer, uint32_t size);
// Returns a number that is stored as decimal text, or `missing` if there is none.
VELX_API int32_t PrfQueryProfileInt(HINI profile, const char* application, const char* key, int32_t missing);

// Writes a value. If `data` is null, removes the key. If `key` is null, removes the application, which is a
// section of the profile, with all its keys.
VELX_API bool PrfWriteProfileData(HINI profile, const char* application, const char* key, const void* data,
                                  uint32_t size);
VELX_API bool PrfWriteProfileString(HINI profile, const char* application, const char* key, const char* text);

// A key and its new value for PrfWriteProfileEntries. Writing many keys at once takes hardly longer than
// writing one.
struct PrfEntry {
    std::string key;
    std::optional<std::string> value; // nullopt removes the key
};
VELX_API bool PrfWriteProfileEntries(HINI profile, const char* application,
                                     std::span<const PrfEntry> entries);
