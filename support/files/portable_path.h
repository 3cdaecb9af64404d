// Device-independent paths: the form in which documents name files.
//
// Components stand between slashes, the drive or the network share first: C:\DOCS\A.PDF is
// /C/DOCS/A.PDF, and a file on a drive that stands for \\SERVER\NAME is /SERVER/NAME/A.PDF.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

// A path relative to the folder of another file, both absolute and device-independent:
// "/C/a/b/x.pdf" for the base "/C/a/c/y.pdf" is "../b/x.pdf". Freed with RTfree; null when
// there is no memory.
VELX_API char* MakeRelativePathString(const char* path, const char* base);

// Between drive paths and absolute device-independent ones. A text that names no drive and
// no share comes back as a path without a drive.
std::string DIPathOf(std::string_view drivePath);
VELX_TYPE std::string DrivePathOf(std::string_view diPath);
