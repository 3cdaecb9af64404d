// Functions with which any program can use the desktop's objects, such as folders and shadows.
//
// An object has a permanent handle, and may have an identifier such as <WP_DESKTOP>. Only the desktop shell
// changes objects; the functions in this file send it requests. When such a function has succeeded, its
// changes are in the files, and those in the profiles are on the disk a second later. If no shell is running,
// a request starts one without windows, which ends when its last client leaves. If a function fails,
// WinGetLastError returns the reason.
#pragma once

#include "platform/control/api.h"
#include "platform/desktop/object_handle.h"

#include <cstdint>
#include <string>
#include <vector>

enum : uint32_t {
    WPERR_PROTECTED_CLASS = 0x1700,
    WPERR_INVALID_CLASS = 0x1701,
    WPERR_NOT_WORKPLACE = 0x1707,  // no desktop shell answers
    WPERR_INVALID_OBJECT = 0x1709, // the object refuses the request
    WPERR_INI_FILE_WRITE = 0x1711,
    WPERR_INVALID_FOLDER = 0x1712,
    WPERR_BUFFER_TOO_SMALL = 0x1713, // also if a request is too long
    WPERR_OBJECT_NOT_FOUND = 0x1714,
    WPERR_ALREADY_EXISTS = 0x1718,
    WPERR_INVALID_FLAGS = 0x1719,
    WPERR_INVALID_OBJECTID = 0x1720,
};

// What WinCreateObject does if there is already an object with the identifier of the new one. For files and
// folders, an object with the same name in the same folder counts, too.
enum : uint32_t { CO_FAILIFEXISTS, CO_REPLACEIFEXISTS, CO_UPDATEIFEXISTS };

enum : uint32_t {
    OPEN_DEFAULT = 0,
    OPEN_CONTENTS = 1,
    OPEN_SETTINGS = 2,
    OPEN_RUNNING = 4,
    OPEN_TREE = 101,
    OPEN_DETAILS = 102
};

// Returns the handle of the object with this identifier or path, or 0. A file that has no handle yet gets
// one, unless hardly any are left.
VELX_API HOBJECT WinQueryObject(const char* name);
// Writes the path of a file or folder to `buffer`. For any other object, this is the path of its folder
// followed by its title. Returns false if the handle is unknown or the buffer is too small.
VELX_API bool WinQueryObjectPath(HOBJECT object, char* buffer, uint32_t size);

// Creates an object in the folder that `location` names by its identifier or path. `setup` may be null;
// setup_string.h describes its format. If the setup string refers to something that cannot be found, the
// object is created anyway, but WinGetLastError returns WPERR_OBJECT_NOT_FOUND. A shadow is not created
// without its target.
VELX_API HOBJECT WinCreateObject(const char* className, const char* title, const char* setup,
                                 const char* location, uint32_t ifExists);
VELX_API bool WinSetObjectData(HOBJECT object, const char* setup);
VELX_API bool WinOpenObject(HOBJECT object, uint32_t view);
VELX_API bool WinSaveObject(HOBJECT object);
// Deletes an object and its shadows. If the object is a folder, also deletes everything inside it. Returns
// false if the object or anything inside it has the setting NODELETE=YES.
VELX_API bool WinDestroyObject(HOBJECT object);

VELX_API HOBJECT WinCreateShadow(HOBJECT object, HOBJECT folder);
// Copies an object into a folder. Files inside a copied folder that cannot be copied are skipped, and
// WinGetLastError returns ERROR_ACCESS_DENIED.
VELX_API HOBJECT WinCopyObject(HOBJECT object, HOBJECT folder);
VELX_API HOBJECT WinMoveObject(HOBJECT object, HOBJECT folder); // the object keeps its handle

struct OBJCLASS {
    std::string className, moduleName;
};
// Registers a class of objects. The module must export a function named after the class, such as
// CounterNewClass for the class Counter; see pmwp/classes/metaclass.h.
VELX_API bool WinRegisterObjectClass(const char* className, const char* moduleName);
VELX_API bool WinDeregisterObjectClass(const char* className);
VELX_API bool WinEnumObjectClasses(std::vector<OBJCLASS>* classes);

namespace platform {

// Whether the object with this identifier is a file or folder that is missing together with the folder around
// it, for example because its drive is not connected.
VELX_TYPE bool IsObjectAway(const char* identifier);

// Starts a shell if none is running, without waiting until it is ready. Returns false if no shell can be
// started.
VELX_TYPE bool WakeDesktop();
// Disconnects this process from the shell until its next request.
VELX_TYPE void LeaveDesktop();

} // namespace platform
