// Functions for programs that link to the core library and look for fonts. The suite itself uses
// platform/control/font_files.h.
//
// These functions call an extension of a file system. They return null or false if there is none.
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

// Stores the handle of a client's own JPEG library, and returns it. The codecs of this system don't use it.
VELX_API RTWord PDSetJpeg32Handle(RTWord handle);
