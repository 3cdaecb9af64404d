// The file system of the machine's own files, "DOS". Its path names are drive paths.
// Internal to support.
#pragma once

#include "support/files/file.h"

// Raises the number of files that may be open to 64 where it is lower. Returns 0 or the
// host's error.
int RTDefaultFileSysInitialize();

// Puts a finished file in the place of another in one step (platform/control/files/files.h).
RTErrorCode RTReplaceDefaultFile(RTPathName finished, RTPathName target);
