// The desktop's objects, for any program: folders, files, references to programs, shadows.
//
// An object has a permanent handle, and may have an identifier such as <WP_DESKTOP>. Only the desktop shell
// changes objects. When a call returns, its changes are in the files, and a second later on the disk. A call
// that finds no shell starts one without windows, which ends with its last client. Looking up a known object
// starts nothing. A call that fails says why through WinGetLastError: WPERR_...
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <string>
#include <vector>

using HOBJECT = uint32_t; // 0 means none. The upper half is the kind, the lower a number

enum : uint32_t {
    WPERR_PROTECTED_CLASS = 0x1700,
    WPERR_INVALID_CLASS = 0x1701,
    WPERR_NOT_WORKPLACE = 0x1707,  // no shell answers
    WPERR_INVALID_OBJECT = 0x1709, // it refuses what was asked
    WPERR_INI_FILE_WRITE = 0x1711,
    WPERR_INVALID_FOLDER = 0x1712,
    WPERR_BUFFER_TOO_SMALL = 0x1713, // also: the request is too long
    WPERR_OBJECT_NOT_FOUND = 0x1714,
    WPERR_ALREADY_EXISTS = 0x1718,
    WPERR_INVALID_FLAGS = 0x1719,
    WPERR_INVALID_OBJECTID = 0x1720,
};

// What to do if an object with the new one's identifier exists already; for a file or folder, with its name.
enum : uint32_t { CO_FAILIFEXISTS, CO_REPLACEIFEXISTS, CO_UPDATEIFEXISTS };

enum : uint32_t {
    OPEN_DEFAULT = 0,
    OPEN_CONTENTS = 1,
    OPEN_SETTINGS = 2,
    OPEN_RUNNING = 4,
    OPEN_TREE = 101,
    OPEN_DETAILS = 102
};

// By identifier or drive path. A file that has no handle yet gets one.
VELX_API HOBJECT WinQueryObject(const char* name);
// Of an object that is not a file: the path of its folder, and its title. False if it does not fit.
VELX_API bool WinQueryObjectPath(HOBJECT object, char* buffer, uint32_t size);

// `location` names a folder. setup_string.h describes `setup`, which may be null.
// If the setup string refers to something that cannot be found, the object is created without that, and
// WinGetLastError returns WPERR_OBJECT_NOT_FOUND.
VELX_API HOBJECT WinCreateObject(const char* className, const char* title, const char* setup,
                                 const char* location, uint32_t ifExists);
VELX_API bool WinSetObjectData(HOBJECT object, const char* setup);
VELX_API bool WinOpenObject(HOBJECT object, uint32_t view);
VELX_API bool WinSaveObject(HOBJECT object);
// With its shadows; a folder with all that is in it. False if that or anything inside has NODELETE=YES.
VELX_API bool WinDestroyObject(HOBJECT object);

VELX_API HOBJECT WinCreateShadow(HOBJECT object, HOBJECT folder);
// Files in a folder that cannot be read are skipped. Then WinGetLastError returns ERROR_ACCESS_DENIED.
VELX_API HOBJECT WinCopyObject(HOBJECT object, HOBJECT folder);
VELX_API HOBJECT WinMoveObject(HOBJECT object, HOBJECT folder); // the handle stays

struct OBJCLASS {
    std::string className, moduleName;
};
// The module exports the entry CLASSNewClass; see pmwp/classes/metaclass.h.
VELX_API bool WinRegisterObjectClass(const char* className, const char* moduleName);
VELX_API bool WinDeregisterObjectClass(const char* className);
VELX_API bool WinEnumObjectClasses(std::vector<OBJCLASS>* classes);

namespace platform {

// Whether an object with this identifier is stored whose file and the folder around it are missing, as on a
// drive that is not there. It is complete again when they are back.
VELX_TYPE bool IsObjectAway(const char* identifier);

// Starts a shell if none runs, and does not wait for it: for a program that has other things to do
// before its first request. False when none can be started.
VELX_TYPE bool WakeDesktop();
// Disconnects this process from the shell until its next request. The end of the process does the same.
VELX_TYPE void LeaveDesktop();

} // namespace platform
