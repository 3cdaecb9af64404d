// Profiles: settings by application and key, in INI files of the original binary layout
// (ini_file.h).
//
//     HINI profile = PrfOpenProfile("C:\\OS2\\NOVAPAGE.INI");
//     int32_t zoom = 0;
//     uint32_t size = sizeof zoom;
//     if (!PrfQueryProfileData(profile, "TarvoViewer", "DefaultZoomScale", &zoom, &size)) ...
//     PrfCloseProfile(profile);
//
// Names are case-sensitive. Applications and keys keep the order in which they were first
// written. A write is on the disk when the call returns, and several processes may use one file
// at once; each sees what the others have written.
//
// A function that fails says why through WinGetLastError: PRFERR_...
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>

using HINI = int32_t;

inline constexpr HINI HINI_PROFILE = 0;        // the user profile, then the system profile: to read only
inline constexpr HINI HINI_USERPROFILE = -1;   // OS2.INI on the boot drive
inline constexpr HINI HINI_SYSTEMPROFILE = -2; // OS2SYS.INI there

enum : uint32_t {
    PRFERR_NONE = 0,
    PRFERR_INVALID_HANDLE = 0x1301,
    PRFERR_NOT_FOUND,        // no such application, key or value
    PRFERR_BUFFER_TOO_SMALL, // nothing was copied
    PRFERR_CANNOT_READ,      // the file is not there, or not a profile
    PRFERR_CANNOT_WRITE,     // the disk, or the rights to it
    PRFERR_DAMAGED,          // the intact part can be read, but the file is not overwritten
    PRFERR_TOO_LONG,         // a name or value of more than 64 KB
};

// A missing file is made. 0 when it can't be opened.
VELX_API HINI PrfOpenProfile(const char* path);
VELX_API bool PrfCloseProfile(HINI profile);

// The value of a key. Without a key, the names of the application's keys; without an
// application, the names of all applications: each ended by a zero byte, and one more at
// the end.
VELX_API bool PrfQueryProfileSize(HINI profile, const char* application, const char* key, uint32_t* size);
// `size` is the room in the buffer, then the bytes copied.
VELX_API bool PrfQueryProfileData(HINI profile, const char* application, const char* key, void* buffer,
                                  uint32_t* size);
// The text, cut to the buffer and terminated; where there is none, the text `missing`, which
// may be null. Returns the bytes written with the terminator.
VELX_API uint32_t PrfQueryProfileString(HINI profile, const char* application, const char* key,
                                        const char* missing, char* buffer, uint32_t size);
// A number written as decimal text.
VELX_API int32_t PrfQueryProfileInt(HINI profile, const char* application, const char* key, int32_t missing);

// Without data the key is removed, without a key the whole application.
VELX_API bool PrfWriteProfileData(HINI profile, const char* application, const char* key, const void* data,
                                  uint32_t size);
VELX_API bool PrfWriteProfileString(HINI profile, const char* application, const char* key, const char* text);

// Many keys of one application in one write, which takes hardly longer than one of them.
struct PrfEntry {
    std::string key;
    std::optional<std::string> value; // nothing: the key is removed
};
VELX_API bool PrfWriteProfileEntries(HINI profile, const char* application,
                                     std::span<const PrfEntry> entries);
