// What setup strings refer to: objects, files, folders and drives, by name or by handle.
//
// One rule holds for all keywords. What is only away, such as a file on a drive that is not there, keeps its
// handle and can be referred to. What cannot be found at all never replaces a reference that is stored, and
// the call that carries out the setup string returns failure. It costs nothing else: the other keywords are
// carried out, and a new object is created.
#pragma once

#include "platform/desktop/pmwp/classes/metaclass.h"

// Null if it cannot be found, and then the setup string fails. Of what is away, only the handle and the title
// can be queried. A name is an identifier or a path.
VELX_TYPE WPObject* TargetNamed(const std::string& name);
VELX_TYPE WPObject* TargetWithHandle(HOBJECT handle);

// The same outside a setup string, where nothing fails. The second returns what a shadow leads to.
VELX_TYPE WPObject* wpclsQueryKnownObject(HOBJECT handle);
VELX_TYPE WPObject* wpclsQueryKnownTarget(HOBJECT handle);

namespace platform::desktop {

WPObject* FindTarget(const std::string& name); // the same without failure

// For the settings of an object, such as its working folder. While the object is being created there is no
// earlier setting that could be kept, so a missing file is accepted, too, though the setup string fails.
WPObject* TargetOfSetting(const std::string& path);
// The same for a setting that is stored as text. It can be empty, or a program's name without a path, which
// is searched for when the program is started.
bool AcceptsPath(const std::string& path);
bool AcceptsProgram(const std::string& nameOrPath);

// For a keyword that has failed to find its target by other means.
void NoteMissingTarget(const std::string& name);

// Whether the setup strings since its creation have found all their targets.
class TargetWatch {
public:
    TargetWatch();
    bool HasFoundAll() const;
    std::string LastMissing() const; // empty if there is none

private:
    const size_t before_;
};

// Exists while an object is created and gets its first settings.
class CreationMark {
public:
    CreationMark();
    ~CreationMark();
    CreationMark(const CreationMark&) = delete;

private:
    const bool before_;
};

} // namespace platform::desktop
