// The registered file systems, and the functions that pass a path to its file system.
#include "support/files/file.h"
#include "support/files/open_file.h"

#include <algorithm>

using namespace support;

namespace {

// The vector is made at the first call and never destroyed, so the functions here also work while
// static objects are being constructed or destroyed.
std::vector<const RTFileSys*>& FileSystems() {
    static auto* fileSystems = new std::vector<const RTFileSys*>;
    return *fileSystems;
}

void CopyData(const RTFileSys* from, RTPathName source, const RTFileSys* to, RTPathName target) {
    RTFilePtr in(RTFileOpen(from, source, kFileRead));
    RTFilePtr out(RTFileOpen(to, target, kFileWrite | kFileCreate));
    uint8_t buffer[4096];
    // RTFileRead returns less than asked only at the end of the file, so 0 means that everything
    // is copied. A file of 10,000 bytes takes chunks of 4096, 4096 and 1808 bytes.
    while (int32_t count = RTFileRead(in.get(), buffer, sizeof buffer)) {
        RTFileWrite(out.get(), buffer, count);
    }
    // Closes the target here because its guard would drop the error code, and a failure could then
    // pass for a complete copy. release() keeps the guard from closing the file a second time.
    if (RTErrorCode error = RTFileClose(out.release())) Raise(error);
}

} // namespace

RTBool RTFileRegisterFileSys(RTExtension*, const RTFileSys* fileSys) {
    if (RTFileGetFileSysByName(fileSys->getFileSysName())) return false;
    // Stores the pointer and no copy, so the record has to stay in memory until it is
    // unregistered.
    FileSystems().push_back(fileSys);
    return true;
}

RTBool RTFileUnregisterFileSys(RTExtension*, const RTFileSys* fileSys) {
    // Compares addresses, so another record with the same name does not remove the registered one.
    return std::erase(FileSystems(), fileSys) > 0;
}

const RTFileSys* RTFileGetFileSysByName(RTAtom name) {
    for (const RTFileSys* fileSys : FileSystems()) {
        if (fileSys->getFileSysName() == name) return fileSys;
    }
    return nullptr;
}

RTAtom RTFileSysGetName(const RTFileSys* fileSys) { return OrDefault(fileSys)->getFileSysName(); }

RTPathName RTFileSysCreatePathName(const RTFileSys* fileSys, RTAtom type, const void* specification,
                                   RTWord reserved) {
    fileSys = OrDefault(fileSys);
    if (!RT_HAS(fileSys, createPath)) Raise(kErrorNoOperation);
    return fileSys->createPath(type, specification, reserved);
}

RTPathName RTFileSysCopyPathName(const RTFileSys* fileSys, RTPathName path) {
    return OrDefault(fileSys)->copyPath(path);
}

void RTFileSysReleasePathName(const RTFileSys* fileSys, RTPathName path) {
    OrDefault(fileSys)->releasePath(path);
}

RTPathName RTFileSysGetTempPathName(const RTFileSys* fileSys, RTPathName sibling) {
    return OrDefault(fileSys)->getTempPath(sibling);
}

RTPathName RTFileSysAcquireFileSysPath(const RTFileSys* fileSys, RTPathName path, const RTFileSys* other) {
    fileSys = OrDefault(fileSys);
    other = OrDefault(other);
    // Null has been resolved by now, so null and the default record count as the same file system.
    if (fileSys == other) return fileSys->copyPath(path);
    // A null path from this shortcut is no error. It leads on to the copy.
    if (RT_HAS(fileSys, pathForFileSys)) {
        if (RTPathName there = fileSys->pathForFileSys(path, other)) return there;
    }
    RTPathPtr copy(other->getTempPath(nullptr), {other});
    if (!copy) return nullptr;
    // getTempPath has already created the file, so a copy that fails has to remove it before the
    // error goes on to the caller.
    if (RTErrorCode error = RTTry([&] { CopyData(fileSys, path, other, copy.get()); })) {
        other->remove(copy.get());
        Raise(error);
    }
    return copy.release();
}

char* RTFileSysDIPathFromPath(const RTFileSys* fileSys, RTPathName path, RTPathName relativeTo) {
    fileSys = OrDefault(fileSys);
    return fileSys->diPathFromPath ? fileSys->diPathFromPath(path, relativeTo) : nullptr;
}

RTPathName RTFileSysPathFromDIPath(const RTFileSys* fileSys, const char* text, RTPathName relativeTo) {
    fileSys = OrDefault(fileSys);
    // Null can thus mean a missing procedure as well as a missing file.
    return fileSys->pathFromDIPath ? fileSys->pathFromDIPath(text, relativeTo) : nullptr;
}

RTErrorCode RTFileSysGetNameFromPath(const RTFileSys* fileSys, RTPathName path, char* buffer, int32_t size) {
    fileSys = OrDefault(fileSys);
    return fileSys->getName ? fileSys->getName(path, buffer, size) : kErrorNotAvailable;
}

RTErrorCode RTFileSysRemove(const RTFileSys* fileSys, RTPathName path) {
    return OrDefault(fileSys)->remove(path);
}

int32_t RTFileSysGetStorageFreeSpace(const RTFileSys* fileSys, RTPathName path) {
    return OrDefault(fileSys)->getFreeSpace(path);
}

RTErrorCode RTFileSysFlushVolume(const RTFileSys* fileSys, RTPathName path) {
    fileSys = OrDefault(fileSys);
    // A file system without this procedure counts as flushed.
    return RT_HAS(fileSys, flushVolume) ? fileSys->flushVolume(path) : 0;
}
