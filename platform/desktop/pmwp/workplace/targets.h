// Finds the objects, files, folders and drives to which setup strings refer by name or by handle.
//
// One rule holds for all keywords of setup strings. Something that is missing only for now, such as a file on
// a drive that is not connected, keeps its handle, and setup strings can refer to it. If something cannot be
// found at all, the reference that an object already has is not replaced, and the function that carries out
// the setup string reports failure. But the other keywords are carried out, and a new object is still
// created, unless it is a shadow.
#pragma once

#include "platform/desktop/pmwp/classes/metaclass.h"

// These functions return the object to which a setup string refers. `name` is an identifier or a path. If
// there is no such object, they return null, and the function that carries out the setup string reports
// failure. If the file of the object is missing only for now, only the handle and the title of the returned
// object can be queried.
VELX_TYPE WPObject* TargetNamed(const std::string& name);
VELX_TYPE WPObject* TargetWithHandle(HOBJECT handle);

// These functions return the object with this handle, like TargetWithHandle. But they are for callers that do
// not carry out a setup string, so nothing is reported if they return null. If the handle belongs to a
// shadow, wpclsQueryKnownTarget returns the object to which the shadow leads.
VELX_TYPE WPObject* wpclsQueryKnownObject(HOBJECT handle);
VELX_TYPE WPObject* wpclsQueryKnownTarget(HOBJECT handle);

namespace platform::desktop {

// Returns the same object as TargetNamed. But if there is none, this does not count as a failure of the setup
// string.
WPObject* FindTarget(const std::string& name);

// Returns the file or folder to which a setting of an object refers, such as its working folder. If it cannot
// be found, the setup string fails, and this function returns null, so that the object keeps its earlier
// setting. But an object that is being created has no earlier setting. For such an object, the function
// returns a missing file, too, if `path` is a full path. The setup string fails all the same.
WPObject* TargetOfSetting(const std::string& path);
// These functions return whether a setting that is stored as text may get this value. It must be empty, or
// the path of a file that exists or is missing only for now. While an object is being created, any path is
// accepted. AcceptsProgram also accepts the name of a program without a path, because it is searched for when
// the program is started.
bool AcceptsPath(const std::string& path);
bool AcceptsProgram(const std::string& nameOrPath);

// Records that a setup string refers to something that cannot be found. The function that carries out the
// setup string then reports failure. TargetNamed, TargetWithHandle and TargetOfSetting call this function
// themselves.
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

// While an object of this class exists, a new desktop object is being created and gets its first settings.
// TargetOfSetting and AcceptsPath then accept missing files.
class CreationMark {
public:
    CreationMark();
    ~CreationMark();
    CreationMark(const CreationMark&) = delete;

private:
    const bool before_;
};

} // namespace platform::desktop
