// DESKKIT is the library with which the console tools read the stored objects of the desktop. It changes them
// only if a tool tells it to.
//
//   stored_values.h      values of profiles and extended attributes
//   handles.h            the kinds of object handles, and the paths of files
//   saved_object_data.h  the record in which an object stores its settings
//   names.h              the names of objects, and the folders that contain them
//   settings.h           the conversion of a record to a setup string or a dump
//
// From damaged data, the functions return what can be recovered, or nothing. Other problems are shown with
// MessageBox. Only one thread may use the library at a time.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/desktop/object_handle.h"
#include "platform/profile/profile.h"

enum DeskKitEvent : uint32_t { kDeskKitLoad, kDeskKitUnload };

// Starts the library if `event` is kDeskKitLoad. Call this or SetInis before the functions that read stored
// objects. If the user profile has no list of base classes, shows a message and returns false, and the
// program should exit. `module` may be null.
VELX_API bool DeskKitInitTerm(platform::Module* module, DeskKitEvent event);

// Makes the library read the profiles `user` and `system` instead of the desktop's own ones. This also
// applies to functions that are called with HINI_PROFILE, which stands for both profiles. If `user` has no
// list of base classes, shows a message and returns false.
VELX_API bool SetInis(HINI user, HINI system);

// Returns the version of the C++ functions. The functions for REXX scripts have a version of their own.
VELX_API const char* GetDeskKitVersion();

// Shows a message, and waits until the user has read it. The message appears in a window, in a box on the
// console, or on a separate text screen. Returns true.
VELX_API __attribute__((format(printf, 2, 3))) bool MessageBox(const char* title, const char* format, ...);

// These functions check the release of the system, which reports release 2.1 as version 20.10, and 4.0 as
// 20.40. If the number before the point is not 20, the functions show a message and end the process.
VELX_API bool Is21();    // 2.1 or later
VELX_API bool IsKite();  // 3.0 or later
VELX_API bool IsKite4(); // 4.0 exactly

// Changes the settings of an object like WinSetObjectData. For a scheme palette, also adds the key AUTOSETUP,
// without which the palette would ignore the settings.
VELX_API bool MySetObjectData(HOBJECT object, const char* setup);

namespace deskkit {

VELX_TYPE HINI UserProfile();
VELX_TYPE HINI SystemProfile();

} // namespace deskkit
