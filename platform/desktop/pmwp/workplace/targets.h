// Finds the objects, files, folders and drives to which setup strings refer by name or by handle.
//
// One rule holds for all keywords of setup strings. Something that is missing only for now, such as a file on
// a drive that is not connected, keeps its handle, and setup strings can refer to it. If something cannot be
// found at all, the reference that an object already has is not replaced, and the function that carries out
// the setup string reports failure. But the other keywords are carried out, and a new object is still
// created.
#pragma once

#include "platform/desktop/pmwp/classes/metaclass.h"

// Returns the object with this identifier or path. Returns null if it cannot be found. Then the function that
// carries out the present setup string reports failure. If the object's file is missing only for now, only
// the handle and the title of the returned object can be queried.
VELX_TYPE WPObject* TargetNamed(const std::string& name);
VELX_TYPE WPObject* TargetWithHandle(HOBJECT handle);

// These functions find an object outside a setup string, so nothing fails if they return null. If `handle`
// belongs to a shadow, the second function returns the object to which the shadow leads.
VELX_TYPE WPObject* wpclsQueryKnownObject(HOBJECT handle);
VELX_TYPE WPObject* wpclsQueryKnownTarget(HOBJECT handle);

namespace platform::desktop {

// Finds an object like TargetNamed. But if it cannot be found, the setup string does not fail.
WPObject* FindTarget(const std::string& name);

// Finds a file or folder for a setting of an object, such as its working folder. While the object is being
// created, it has no earlier setting that could be kept. So a missing file is accepted then, although the
// setup string still fails.
WPObject* TargetOfSetting(const std::string& path);
// Whether a setting that is stored as text may get this value. The text can be empty. AcceptsProgram also
// accepts a program's name without a path, because it is searched for when the program is started.
bool AcceptsPath(const std::string& path);
bool AcceptsProgram(const std::string& nameOrPath);

// Called for a keyword of a setup string that has searched for its target in another way and not found it.
// The function that carries out the setup string then reports failure.
void NoteMissingTarget(const std::string& name);

// Tells whether all targets of setup strings have been found since the creation of this object.
class TargetWatch {
public:
    TargetWatch();
    bool HasFoundAll() const;
    std::string LastMissing() const; // empty if there is none

private:
    const size_t before_;
};

// Exists while a new object is created and gets its first settings.
class CreationMark {
public:
    CreationMark();
    ~CreationMark();
    CreationMark(const CreationMark&) = delete;

private:
    const bool before_;
};

} // namespace platform::desktop
