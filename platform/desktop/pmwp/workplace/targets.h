// Finds the objects, files, folders and drives to which setup strings refer by name or by handle.
//
// Something that is missing only for now, such as a file on a drive that is not connected, keeps its handle,
// and setup strings can refer to it.
//
// If something cannot be found at all, an object keeps its earlier reference, and the function that carries
// out the setup string reports failure. The other keywords are still carried out. A new object is still
// created, too, unless it is a shadow.
#pragma once

#include "platform/desktop/pmwp/classes/metaclass.h"

// These functions return the object to which a setup string refers. `name` is an identifier or a path. If
// there is no such object, they return null, and the function that is carrying out the setup string reports
// failure.
//
// If the object is a file that is missing only for now, for example because its drive is not connected, these
// functions still return an object. Only its handle and title can be queried.
VELX_TYPE WPObject* TargetNamed(const std::string& name);
VELX_TYPE WPObject* TargetWithHandle(HOBJECT handle);

// These functions return the object with this handle, or null if there is none. Unlike TargetWithHandle, they
// do not call NoteMissingTarget. If the handle belongs to a shadow, wpclsQueryKnownTarget returns the object
// to which the shadow leads.
VELX_TYPE WPObject* wpclsQueryKnownObject(HOBJECT handle);
VELX_TYPE WPObject* wpclsQueryKnownTarget(HOBJECT handle);

namespace platform::desktop {

// Like TargetNamed, but does not call NoteMissingTarget if there is no such object.
WPObject* FindTarget(const std::string& name);

// Returns the file or folder to which a setting of an object refers, such as its working folder. Returns null
// if it cannot be found. The object then keeps its earlier setting, and the function that is carrying out the
// setup string reports failure. While an object is being created, returns an object for any full path, even
// if the file is missing.
WPObject* TargetOfSetting(const std::string& path);
// These functions return whether a setting that is stored as text may get this value. The value must be
// empty, or the path of a file that exists or is missing only for now, for example because its drive is not
// connected. While an object is being created, any path is accepted. AcceptsProgram also accepts the name of
// a program without a path.
bool AcceptsPath(const std::string& path);
bool AcceptsProgram(const std::string& nameOrPath);

// Notes that a setup string refers to something that cannot be found, or contains an invalid color. The
// function that is carrying out the setup string then reports failure. TargetNamed, TargetWithHandle and
// TargetOfSetting call this function themselves.
void NoteMissingTarget(const std::string& name);

// Watches the setup strings that are carried out while this object exists. HasFoundAll returns false if one
// of them has referred to something that cannot be found, such as an unknown identifier.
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
