// The four files that were opened last, newest first. They are stored in the preferences, and shown in the
// File menu as "RecentFile1" to "RecentFile4".
#pragma once

#include "viewer/base/types.h"

VELX_API void UIDocBuildRecentFileItems(); // called once, after the menus were created
// Adds the file of `doc` to the recent files. Ignores files that are not in the default file system, and
// documents that were given a title.
VELX_API void UIDocRecordRecentFile(UIDoc* doc);
VELX_API void UIDocOpenRecentFileProc(RTWord preference);

// Copies a text and doubles each "&", because a single one would mark a mnemonic. `destination` must have
// room for twice the length of `source`, and a null byte.
VELX_API void UIDocEscapeMenuTitle(char* destination, const char* source);
