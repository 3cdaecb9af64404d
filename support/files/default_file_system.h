// The default file system, "DOS", for the files of the machine. Its path names are drive paths.
// Internal to support.
#pragma once

#include "platform/control/files/file_versions.h"
#include "platform/control/files/file_watch.h"
#include "support/files/file.h"

#include <optional>

// Lets the process have at least 64 files open, if the host permits that. Returns 0, or the errno of the
// host.
int RTDefaultFileSysInitialize();

// Atomically replaces the file `target` with the complete file `finished` (see
// platform/control/files/files.h).
RTErrorCode RTReplaceDefaultFile(RTPathName finished, RTPathName target);

// Returns the version of an open file, or of the file to which a path leads now. The result is empty if there
// is no such file. If its drive does not answer, the result is empty or the last known version. If an open
// file is on the drive of another machine, and is open only for reading, its version is the one that it had
// when it was opened.
std::optional<platform::FileVersion> RTDefaultFileVersion(RTMDFile file);
std::optional<platform::FileVersion> RTDefaultFileVersion(RTPathName path);

// Replaces the host's handle of an open file by `present`, and closes the old handle. Takes ownership of
// `present`. The new file must have the same contents as the old one, at least in the parts that were already
// read.
void RTContinueDefaultFile(RTMDFile* file, platform::FileHandle present);

bool RTWatchDefaultFile(platform::FileWatch* watch, RTPathName path);
