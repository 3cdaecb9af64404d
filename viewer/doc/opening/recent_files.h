// The four files opened last, newest first. Their paths are preferences, and the File menu shows them as
// the items "RecentFile1" to "RecentFile4".
#pragma once

#include "viewer/base/types.h"

VELX_API void UIDocBuildRecentFileItems(); // once, when the menus have been made
// Leaves out files of other file systems, and documents that were given a title.
VELX_API void UIDocRecordRecentFile(UIDoc* doc);
VELX_API void UIDocOpenRecentFileProc(RTWord preference);

// Doubles each "&", which would mark a mnemonic. The destination has room for twice the source.
VELX_API void UIDocEscapeMenuTitle(char* destination, const char* source);
