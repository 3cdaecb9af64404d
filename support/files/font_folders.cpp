// Functions for programs that link to the core library and look for fonts.
#include "support/files/font_folders.h"

RTPathName RTFileSysXPathFromPlatformPath(const RTFileSysX* extension, const char* platformPath) {
    return extension && platformPath ? extension->pathFromPlatformPath(platformPath) : nullptr;
}

void* RTFileSysXDeComposePath(const RTFileSysX* extension, RTPathName path, void* parts) {
    return extension && path && parts ? extension->splitPath(path, parts) : nullptr;
}

RTPathName RTFileSysXComposePath(const RTFileSysX* extension, RTPathName folder, const char* name) {
    return extension ? extension->composePath(folder, name) : nullptr;
}

RTBool RTFileSysXFileExists(const RTFileSysX* extension, RTPathName path) {
    return extension && path && extension->fileExists(path);
}

void* RTFileSysXFileMMap(const RTFileSysX* extension, RTFile* file, int32_t offset, int32_t length) {
    RTMDFile handle = 0;
    return extension && RTFileGetMDFile(file, &handle, nullptr) ? extension->mapFile(handle, offset, length)
                                                                : nullptr;
}

RTBool RTFileSysXFileIsMappable(const RTFileSysX* extension, RTFile* file) {
    RTMDFile handle = 0;
    return extension && RTFileGetMDFile(file, &handle, nullptr) && extension->isMappable(handle);
}

RTWord PDSetJpeg32Handle(RTWord handle) {
    static RTWord current;
    return current = handle;
}
