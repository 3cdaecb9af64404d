// For plug-ins; the program itself finds installed fonts with platform/control/font_files.h.
//
// The extension of the file system for font folders: paths in its own form, and files mapped
// into memory. Each function returns nothing where the extension is null.
#pragma once

#include "support/files/file.h"

struct RTFileSysX {
    RTPathName (*pathFromPlatformPath)(const char* platformPath);
    void* (*splitPath)(RTPathName path, void* parts);
    RTPathName (*composePath)(RTPathName folder, const char* name);
    RTBool (*fileExists)(RTPathName path);
    void* (*mapFile)(RTMDFile file, int32_t offset, int32_t length);
    RTBool (*isMappable)(RTMDFile file);
};

VELX_API RTPathName RTFileSysXPathFromPlatformPath(const RTFileSysX* extension, const char* platformPath);
VELX_API void* RTFileSysXDeComposePath(const RTFileSysX* extension, RTPathName path, void* parts);
VELX_API RTPathName RTFileSysXComposePath(const RTFileSysX* extension, RTPathName folder, const char* name);
VELX_API RTBool RTFileSysXFileExists(const RTFileSysX* extension, RTPathName path);
VELX_API void* RTFileSysXFileMMap(const RTFileSysX* extension, RTFile* file, int32_t offset, int32_t length);
VELX_API RTBool RTFileSysXFileIsMappable(const RTFileSysX* extension, RTFile* file);

// For clients that bring a JPEG library of their own; the codecs here need none.
VELX_API RTWord PDSetJpeg32Handle(RTWord handle);
