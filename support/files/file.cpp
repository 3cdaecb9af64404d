// Open files and their records. A record contains the position in the file, so that getting it, or setting
// the same one again, needs no call of the file system.
#include "support/files/open_file.h"
#include "support/files/read_mode.h"

#include "support/files/default_file_system.h"
#include "support/files/host_files.h"

#include <algorithm>
#include <deque>
#include <utility>

using namespace support;

std::vector<RTFile*>& support::OpenFiles() {
    static auto* files = new std::vector<RTFile*>;
    return *files;
}

void support::CheckIsOpen(const RTFile* file) {
    if (!file || !file->fileSys) Raise(kErrorBadFile);
}

void support::RaiseIfUnread(RTErrorCode error) {
    if (error) Raise(RTIsDamage(error) ? kErrorFileData : error);
}

namespace {

RTFile* NewRecord() {
    static auto* records = new std::deque<RTFile>;
    auto closed = std::ranges::find(*records, nullptr, &RTFile::fileSys);
    return closed != records->end() ? &*closed : &records->emplace_back();
}

void Discard(RTFile* file) {
    file->fileSys->releasePath(file->path);
    std::erase(OpenFiles(), file);
    *file = RTFile();
}

// Opens the file at `file->path` in the mode `file->mode`.
RTErrorCode OpenHandle(RTFile* file) {
    file->handle = 0;
    file->copy.reset(); // even if the file cannot be opened again, reads must not use the old copy
    RTErrorCode error = 0;
    RTErrorCode raised = RTTry([&] { error = file->fileSys->open(file->path, file->mode, &file->handle); });
    if (raised || error) return raised ? raised : error;
    file->position = 0;
    // If the temporary file for arriving data can't be created, the file can't be opened. But a file on the
    // drive of another machine can also be read directly.
    if (RTTry([&] { StartArrival(file); }) != 0 && !(RTFileGetFlags(file) & kFileIsRemote)) {
        file->fileSys->close(file->handle);
        file->handle = 0;
        return kErrorOutOfMemory;
    }
    // If the file is reopened later, it must not be created again.
    if (file->mode & kFileCreate) file->mode = int16_t((file->mode & ~kFileCreate) | kFileRead | kFileWrite);
    const bool canChange = file->fileSys == RTGetDefaultFileSys() && file->mode == kFileRead;
    file->version = canChange ? RTDefaultFileVersion(file->handle) : std::nullopt;
    file->readParts = {};
    file->readsCopy.reset();
    return 0;
}

void RaiseIf(RTErrorCode error) {
    if (error) Raise(error);
}

} // namespace

// --- Opening and closing -----------------------------------------------------

RTErrorCode RTFileSysOpenFile(const RTFileSys* fileSys, RTPathName path, int16_t mode, RTFile** place) {
    fileSys = OrDefault(fileSys);
    RTPathName copy = fileSys->copyPath(path);
    RTFile* file = NewRecord();
    file->path = copy;
    file->fileSys = fileSys;
    file->mode = mode;
    OpenFiles().push_back(file);
    *place = file;
    RTErrorCode error = OpenHandle(file);
    if (error) {
        Discard(file);
        *place = nullptr;
    } else if (file->arrival) {
        // Tells the file system which RTFile this is.
        RTIgnoreErrors([&] { fileSys->requestRanges(file->handle, file, nullptr, 0); });
    }
    return error;
}

namespace {

// Closes an open file, and opens it again in the given mode. If `tryFirst` is true, first makes sure that the
// file can be opened for reading.
//
// If the data of the file arrives over time, the file system must learn that the new handle belongs to
// `file`. The next call of `requestRanges` tells it, so there is no extra call here.
RTErrorCode Reopen(RTFile* file, int16_t mode, bool tryFirst) {
    RTMDFile oldHandle = file->handle;
    int16_t oldMode = file->mode;
    if (tryFirst) {
        RTMDFile trial = 0;
        if (RTErrorCode error = file->fileSys->open(file->path, kFileRead, &trial)) return error;
        file->fileSys->close(trial);
    }
    file->arrival.reset();
    file->fileSys->close(oldHandle);
    file->mode = mode;
    RTErrorCode error = OpenHandle(file);
    if (error) {
        file->mode = oldMode;
        OpenHandle(file);
    }
    return error;
}

} // namespace

RTErrorCode RTFileReopen(RTFile* file, int16_t mode) {
    if (!file || !file->fileSys) return kErrorBadFile;
    return Reopen(file, mode, file->fileSys == RTGetDefaultFileSys());
}

RTErrorCode RTFileReopen_OLD(RTFile* file, int16_t mode) { return Reopen(file, mode, true); }

RTErrorCode RTFileClose(RTFile* file) {
    if (!file || !file->fileSys) return kErrorBadFile;
    RTErrorCode error = 0;
    RTErrorCode raised = RTTryInCleanUp([&] { error = file->fileSys->close(file->handle); });
    Discard(file);
    return raised ? raised : error;
}

RTErrorCode RTFileCloseRemove(RTFile* file) {
    const RTFileSys* fileSys = file->fileSys;
    RTErrorCode error = 0;
    RTErrorCode raised = RTTry([&] {
        RTPathPtr path(RTFileAcquirePathName(file), {fileSys});
        error = RTFileClose(file);
        if (!error) error = RTFileSysRemove(fileSys, path.get());
    });
    return raised ? kErrorFileRemove : error;
}

RTErrorCode RTFileRename(RTFile* file, RTPathName newPath) {
    const RTFileSys* fileSys = file->fileSys;
    RTErrorCode error = fileSys->rename(&file->handle, file->path, newPath);
    if (!error) {
        RTPathName copy = fileSys->copyPath(newPath);
        fileSys->releasePath(file->path);
        file->path = copy;
    }
    // The file system may have closed the file and opened it again. So set the position again, and forget
    // which ranges were requested, because their data might never arrive.
    if (file->handle) {
        fileSys->setPos(file->handle, file->position);
        RTFileClearUL(file);
    }
    return error;
}

RTErrorCode RTFileReplace(RTFile* file, RTPathName finished) {
    if (file->fileSys != RTGetDefaultFileSys()) return kErrorNoOperation;
    if (RTErrorCode error = RTReplaceDefaultFile(finished, file->path)) return error;
    return Reopen(file, file->mode, false);
}

void RTFileListReset() { OpenFiles().clear(); }

void RTFileShutdown() {
    BlockCacheShutdown();
    while (!OpenFiles().empty()) {
        RTFile* file = OpenFiles().front();
        RTIgnoreErrors([&] { RTFileStopIO(file); });
        RTFileClose(file);
    }
}

// --- Data --------------------------------------------------------------------

int32_t RTFileRead(RTFile* file, void* buffer, int32_t count) {
    CheckIsOpen(file);
    if (count <= 0) return 0;
    UseCopy(file);
    const int32_t start = file->position;
    if (file->arrival) {
        count = ReadArrivingFile(file, buffer, count);
        if (file->version) file->readParts.Add(start, buffer, count);
        return count;
    }
    RTErrorCode error = 0;
    count = std::min(count, INT32_MAX - start);
    int32_t done = file->fileSys->read(buffer, 1, count, file->handle, &error);
    if (file->version) file->readParts.Add(start, buffer, done);
    file->position += done;
    RaiseIfUnread(error);
    return done;
}

int32_t RTFileWrite(RTFile* file, const void* buffer, int32_t count) {
    CheckIsOpen(file);
    if (count <= 0) return 0;
    if (count > INT32_MAX - file->position) Raise(kErrorFileData);
    RTErrorCode error = 0;
    int32_t done = file->fileSys->write(buffer, 1, count, file->handle, &error);
    file->position += done;
    RaiseIf(error);
    if (done < count) Raise(kErrorShortWrite);
    return done;
}

void RTFileSetPos(RTFile* file, int32_t position) {
    CheckIsOpen(file);
    if (position == file->position) return;
    if (position < 0) Raise(kErrorFileOperation);
    RaiseIfUnread(file->fileSys->setPos(file->handle, position));
    file->position = position;
}

int32_t RTFileGetPos(RTFile* file) {
    CheckIsOpen(file);
    return file->position;
}

void RTFileFlush(RTFile* file) {
    CheckIsOpen(file);
    RaiseIf(file->fileSys->flush(file->handle));
    // The file system does not know about reads of arrived data, so its position may be wrong.
    if (!file->arrival) RaiseIf(file->fileSys->getPos(file->handle, &file->position));
}

void RTFileSetEOF(RTFile* file, int32_t length) {
    CheckIsOpen(file);
    RaiseIf(file->fileSys->setEOF(file->handle, length));
    RaiseIf(file->fileSys->getPos(file->handle, &file->position));
    file->arrival.reset();
}

int32_t RTFileGetEOF(RTFile* file) {
    CheckIsOpen(file);
    int32_t length = 0;
    RaiseIfUnread(file->fileSys->getEOF(file->handle, &length));
    return length;
}

// --- What a file is ----------------------------------------------------------

int32_t RTFileGetFlags(RTFile* file) {
    return RT_HAS(file->fileSys, getFlags) ? file->fileSys->getFlags(file->handle) : 0;
}

int32_t RTFileGetStatus(RTFile* file) {
    return RT_HAS(file->fileSys, getStatus) ? file->fileSys->getStatus(file->handle) : 0;
}

const RTFileSys* RTFileGetFileSys(RTFile* file) { return file->fileSys; }

RTPathName RTFileAcquirePathName(RTFile* file) {
    CheckIsOpen(file);
    return file->fileSys->copyPath(file->path);
}

RTBool RTFileGetMDFile(RTFile* file, RTMDFile* handle, const RTFileSys** fileSys) {
    if (!file || !file->fileSys) return false;
    if (handle) *handle = file->handle;
    if (fileSys) *fileSys = file->fileSys;
    return true;
}

RTBool RTFileFromMDFile(RTMDFile handle, const RTFileSys* fileSys, RTFile** place) {
    auto found = std::ranges::find_if(OpenFiles(), [&](RTFile* file) {
        return file->handle == handle && file->fileSys == OrDefault(fileSys);
    });
    if (found == OpenFiles().end()) return false;
    if (place) *place = *found;
    return true;
}

RTBool RTFileIsSame(RTFile* file, RTPathName path, const RTFileSys* fileSys) {
    return file->fileSys == OrDefault(fileSys) && file->fileSys->isSame(file->handle, file->path, path);
}

RTBool RTFileSysFileIsOpen(const RTFileSys* fileSys, RTPathName path) {
    return std::ranges::any_of(OpenFiles(),
                               [&](RTFile* file) { return RTFileIsSame(file, path, fileSys) != 0; });
}
