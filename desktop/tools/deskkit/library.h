// DESKKIT reads what the desktop has stored about its objects. It changes nothing by itself.
//
//   stored_values.h      values of profiles, extended attributes
//   handles.h            the kinds of handles, and the paths of files
//   saved_object_data.h  the record in which an object keeps its settings
//   names.h              what an object is called, and where it lies
//   settings.h           the record as a setup string, or as a dump
//
// Its input may be damaged in any way: the result is then whatever could be recovered, or nothing.
// Other problems are shown with MessageBox. The library serves one thread at a time. This header has
// its start, the profiles that it reads, and the version of the system.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/desktop/objects.h"
#include "platform/profile/profile.h"

enum DeskKitEvent : uint32_t { kDeskKitLoad, kDeskKitUnload };

// A program calls this with kDeskKitLoad before anything else, and exits if it returns false: the
// user profile has no list of base classes, and a message has been shown. `module` may be null.
VELX_API bool DeskKitInitTerm(platform::Module* module, DeskKitEvent event);

// Replaces the user's and the system's profiles with others, even where HINI_PROFILE stands for both. Returns
// the same as DeskKitInitTerm.
VELX_API bool SetInis(HINI user, HINI system);

VELX_API const char* GetDeskKitVersion(); // of these entries; the REXX functions have their own

// Waits until the message has been read: in a window, in a box on the console, or on a pop-up screen.
VELX_API __attribute__((format(printf, 2, 3))) bool MessageBox(const char* title, const char* format, ...);

// On a system whose major version is not 20, these end the process with a message.
VELX_API bool Is21();    // 2.1 or later
VELX_API bool IsKite();  // 3.0 or later
VELX_API bool IsKite4(); // 4.0 exactly

// WinSetObjectData, with the addition that makes a scheme palette take the settings.
VELX_API bool MySetObjectData(HOBJECT object, const char* setup);

namespace deskkit {

VELX_TYPE HINI UserProfile();
VELX_TYPE HINI SystemProfile();

} // namespace deskkit
