// The file system of the machine's own files, "DOS". Its path names are drive paths.
// Internal to support.
#pragma once

#include "platform/control/files/file_versions.h"
#include "platform/control/files/file_watch.h"
#include "support/files/file.h"

#include <optional>

// Raises the number of files that may be open to 64 where it is lower. Returns 0 or the
// host's error.
int RTDefaultFileSysInitialize();

// Puts a finished file in the place of another in one step (platform/control/files/files.h).
RTErrorCode RTReplaceDefaultFile(RTPathName finished, RTPathName target);

// Of an open file, and of the one that a path names now; nothing if there is none, or if its drive does not
// tell. The file of another machine has the version with which it was opened.
std::optional<platform::FileVersion> RTDefaultFileVersion(RTMDFile file);
std::optional<platform::FileVersion> RTDefaultFileVersion(RTPathName path);

// Has an open file continue with another of the same contents, which is taken over.
void RTContinueDefaultFile(RTMDFile* file, platform::FileHandle present);

bool RTWatchDefaultFile(platform::FileWatch* watch, RTPathName path);
