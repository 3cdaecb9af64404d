// Device-independent paths, the form in which documents name files.
//
// A complete path begins with the drive or the network share. So C:\DOCS\A.PDF becomes /C/DOCS/A.PDF. If a
// drive stands for the share \\SERVER\NAME, the file A.PDF on it becomes /SERVER/NAME/A.PDF.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

// Makes a path relative to the folder of the file `base`. Both are absolute, device-independent paths. For
// example, "/C/a/b/x.pdf" becomes "../b/x.pdf" if `base` is "/C/a/c/y.pdf". If `path` equals `base`, it
// remains absolute. The caller frees the text with RTfree. Returns null if there is not enough memory.
VELX_API char* MakeRelativePathString(const char* path, const char* base);

// Copies the first component of a path, up to a slash, to `component`, which must have room for the whole
// text. Removes each backslash that makes the next character a part of the name. Returns the position of the
// slash, or null if the text ends before one.
VELX_API const char* ExtractPathStringComponent(const char* text, char* component);

// DIPathOf converts a drive path to an absolute device-independent path, and DrivePathOf does the reverse.
std::string DIPathOf(std::string_view drivePath);
VELX_TYPE std::string DrivePathOf(std::string_view diPath);
