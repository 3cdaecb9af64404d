// Files, file systems and path names.
//
// A file system is a record of procedures that open, read and write files by their path names. The default
// file system has the files of the machine. Functions with a parameter for a file system use the default one
// if it is null. Plug-ins can register other file systems, for example for files that arrive over a network.
//
//     RTPathPtr path(RTPathFromPlatformPath("C:\\DOCS\\A.PDF"));
//     RTFilePtr file(RTFileOpen(nullptr, path.get(), kFileRead));
//     int32_t count = RTFileRead(file.get(), buffer, sizeof buffer);
//
// Functions that return an RTErrorCode report failures by this code. Most others raise errors. Positions and
// lengths have 32 bits, so files of 2 GB and more can't be opened.
#pragma once

#include "support/error.h"
#include "support/files/byte_range.h"
#include "support/types.h"

inline constexpr RTErrorCode kErrorFileOperation = 0x400A0001;
inline constexpr RTErrorCode kErrorBadFile = 0x400A0006;  // not an open file
inline constexpr RTErrorCode kErrorFileData = 0x400A0007; // reading or writing failed
inline constexpr RTErrorCode kErrorShortWrite = 0x400A0008;
inline constexpr RTErrorCode kErrorFileRemove = 0x400A0011;
inline constexpr RTErrorCode kErrorTransferAborted = 0x300A0014;
inline constexpr RTErrorCode kErrorTimeOut = 0x400A0015;
inline constexpr RTErrorCode kErrorAlreadyWaiting = 0x400A0016;
// A file could not be opened, removed or renamed. The errno of the host is added to this code.
inline constexpr RTErrorCode kErrorHost = 0x400D0000;

// --- File systems ----------------------------------------------------------

// A path name. Only the file system that has created it can copy, convert and release it.
struct RTPath;
using RTPathName = RTPath*;

struct RTExtension;
struct RTFile;           // an open file
using RTMDFile = RTWord; // the file system's handle of an open file; 0 if none

// Flags for the mode in which a file is opened. A file system can have further flags.
inline constexpr int16_t kFileRead = 1;
inline constexpr int16_t kFileWrite = 2;
inline constexpr int16_t kFileCreate = 4; // creates a missing file, keeps existing contents; read and write

// Flags and the status of an open file, which its file system reports.
inline constexpr int32_t kFileIsSlow = 3;     // two bits; if either is set, use small buffers to read
inline constexpr int32_t kFileIsArriving = 4; // its data arrives over time, and ranges of it can be requested
inline constexpr int32_t kStatusAborted = 1;

struct RTAsyncRequest;

// The procedures of a file system. Plug-ins depend on their order, so don't change it. An optional procedure
// may be null, or be missing at the end of a shorter record, which has a smaller `size`.
struct RTFileSys {
    int32_t size = sizeof(RTFileSys);
    RTErrorCode (*open)(RTPathName path, int16_t mode, RTMDFile* file) = nullptr;
    RTErrorCode (*close)(RTMDFile file) = nullptr;
    RTErrorCode (*flush)(RTMDFile file) = nullptr;
    RTErrorCode (*setPos)(RTMDFile file, int32_t position) = nullptr;
    RTErrorCode (*getPos)(RTMDFile file, int32_t* position) = nullptr;
    RTErrorCode (*setEOF)(RTMDFile file, int32_t length) = nullptr;
    RTErrorCode (*getEOF)(RTMDFile file, int32_t* length) = nullptr;
    // These procedures read or write at the current position, and return the number of bytes.
    int32_t (*read)(void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile file,
                    RTErrorCode* error) = nullptr;
    int32_t (*write)(const void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile file,
                     RTErrorCode* error) = nullptr;
    RTErrorCode (*remove)(RTPathName path) = nullptr;
    // Renames an open file. The file system may close and reopen it, and then stores the new handle in
    // `file`.
    RTErrorCode (*rename)(RTMDFile* file, RTPathName from, RTPathName to) = nullptr;
    RTBool (*isSame)(RTMDFile file, RTPathName pathOfFile, RTPathName other) = nullptr;
    RTErrorCode (*getName)(RTPathName path, char* buffer, int32_t size) = nullptr; // the last component
    // Creates a new file and returns its path (see RTFileSysGetTempPathName).
    RTPathName (*getTempPath)(RTPathName sibling) = nullptr;
    RTPathName (*copyPath)(RTPathName path) = nullptr;
    // Optional. These two procedures convert a path to the form that documents use, such as "/C/DOCS/A.PDF",
    // and back. If `relativeTo` is not null, the text can be relative to that path. The caller frees the text
    // with RTfree. The path is null if there is no such file.
    char* (*diPathFromPath)(RTPathName path, RTPathName relativeTo) = nullptr;
    RTPathName (*pathFromDIPath)(const char* text, RTPathName relativeTo) = nullptr;
    void (*releasePath)(RTPathName path) = nullptr;
    RTAtom (*getFileSysName)() = nullptr;
    int32_t (*getFreeSpace)(RTPathName path) = nullptr; // -1 if unknown
    // All the following procedures are optional. Files that arrive over time need getFlags, yield,
    // requestRanges and getStatus.
    RTErrorCode (*flushVolume)(RTPathName path) = nullptr;
    int32_t (*getFlags)(RTMDFile file) = nullptr;
    RTErrorCode (*readAsync)(RTAsyncRequest* request) = nullptr;
    RTErrorCode (*writeAsync)(RTAsyncRequest* request) = nullptr;
    void (*stopIO)(RTMDFile file) = nullptr;
    void (*yield)(RTMDFile file) = nullptr; // lets data arrive while a read waits
    // Requests ranges, which the file system delivers with RTFilePushData. If `count` is 0, the call only
    // tells the file system which RTFile belongs to a newly opened file.
    RTErrorCode (*requestRanges)(RTMDFile file, RTFile* rtFile, const RTByteRange* ranges,
                                 int32_t count) = nullptr;
    int32_t (*getStatus)(RTMDFile file) = nullptr;
    RTPathName (*createPath)(RTAtom type, const void* specification, RTWord reserved) = nullptr;
    RTPathName (*pathForFileSys)(RTPathName path, const RTFileSys* other) = nullptr;
    void (*cancelRanges)(RTMDFile file) = nullptr;
};

// A transfer in the background. When it has ended, the file system sets `done` and `error`, and calls
// `complete`.
struct RTAsyncRequest {
    RTMDFile file;
    void* buffer;
    int32_t offset, count;
    int32_t done;
    RTErrorCode error;
    RTWord reserved;
    void (*complete)(RTAsyncRequest* request);
    RTWord reserved2;
};

VELX_API const RTFileSys* RTGetDefaultFileSys();
// Registers a file system. Returns false if there is already one with its name.
VELX_API RTBool RTFileRegisterFileSys(RTExtension* extension, const RTFileSys* fileSys);
VELX_API RTBool RTFileUnregisterFileSys(RTExtension* extension, const RTFileSys* fileSys);
VELX_API const RTFileSys* RTFileGetFileSysByName(RTAtom name);
VELX_API RTAtom RTFileSysGetName(const RTFileSys* fileSys);

// --- Open files ------------------------------------------------------------

VELX_API RTErrorCode RTFileSysOpenFile(const RTFileSys* fileSys, RTPathName path, int16_t mode,
                                       RTFile** file);
VELX_API RTErrorCode RTFileReopen(RTFile* file, int16_t mode); // if this fails, the old mode remains
VELX_API RTErrorCode RTFileReopen_OLD(RTFile* file, int16_t mode);
VELX_API RTErrorCode RTFileClose(RTFile* file);
VELX_API RTErrorCode RTFileCloseRemove(RTFile* file);
VELX_API RTErrorCode RTFileRename(RTFile* file, RTPathName newPath);
// Atomically replaces an open file of the default file system with the complete file `finished`. `file` then
// refers to the new file. If this function fails, usually nothing has changed. But it also fails if the new
// file is in place and can't be opened.
VELX_API RTErrorCode RTFileReplace(RTFile* file, RTPathName finished);
void RTFileListReset(); // clears the list of open files without closing them

VELX_API int32_t RTFileRead(RTFile* file, void* buffer, int32_t count); // reads less only at the file's end
VELX_API int32_t RTFileWrite(RTFile* file, const void* buffer, int32_t count);
VELX_API void RTFileSetPos(RTFile* file, int32_t position);
VELX_API int32_t RTFileGetPos(RTFile* file);
VELX_API void RTFileSetEOF(RTFile* file, int32_t length);
VELX_API int32_t RTFileGetEOF(RTFile* file);
VELX_API void RTFileFlush(RTFile* file);

using RTFileDoneProc = void (*)(RTFile* file, void* buffer, int32_t offset, int32_t count, int32_t done,
                                RTErrorCode error, RTWord clientData);
VELX_API void RTFileReadA(RTFile* file, void* buffer, int32_t offset, int32_t count, RTFileDoneProc done,
                          RTWord clientData);
VELX_API void RTFileWriteA(RTFile* file, void* buffer, int32_t offset, int32_t count, RTFileDoneProc done,
                           RTWord clientData);
VELX_API void RTFileStopIO(RTFile* file);

VELX_API int32_t RTFileGetFlags(RTFile* file);
VELX_API int32_t RTFileGetStatus(RTFile* file);
VELX_API const RTFileSys* RTFileGetFileSys(RTFile* file);
VELX_API RTPathName RTFileAcquirePathName(RTFile* file); // a copy, which the caller releases
VELX_API RTBool RTFileGetMDFile(RTFile* file, RTMDFile* handle, const RTFileSys** fileSys);
VELX_API RTBool RTFileFromMDFile(RTMDFile handle, const RTFileSys* fileSys, RTFile** file);
VELX_API RTBool RTFileIsSame(RTFile* file, RTPathName path, const RTFileSys* fileSys);

// --- Files that are still arriving -----------------------------------------
//
// If a read needs bytes that have not arrived yet, it requests them from the file system and waits for them.
// It gives up when a server has sent nothing for 300 seconds. Code that must not wait calls
// RTFileRaiseIfBusy. A read then raises kErrorNotThereYet instead.

VELX_API RTBool RTFileRaiseIfBusy(RTFile* file, RTBool raise); // returns the old setting
VELX_API void RTFileMReadRequest(RTFile* file, const RTByteRange* ranges, int32_t count);
VELX_API void RTFilePushData(RTFile* file, const void* data, int32_t offset, int32_t length);
VELX_API void RTFileClearUL(RTFile* file); // forgets all requests, so that they can be made again
VELX_API void RTFileClearOutstandingMReads(RTFile* file); // forgets all requests, also in the file system
VELX_API RTBool RTFileIsBusy(RTFile* file);               // whether a read is waiting for data
VELX_API RTBool RTFileIsAnyFileBusy();

// A flag for RTFileSetMode. It affects reads that must not wait, if their data has not arrived. With this
// flag, such a read raises kErrorNotThereYet at once. Without the flag, it first lets the file system receive
// data, so that a later read can find it. Then it raises the same error.
inline constexpr int32_t kFileDontYield = 1;
VELX_API int32_t RTFileSetMode(RTFile* file, int32_t value, int32_t mask); // returns the old flags

// --- Paths -----------------------------------------------------------------

// Converts a platform path to a path name of the default file system. A path without a drive becomes
// absolute.
VELX_API RTPathName RTPathFromPlatformPath(const char* platformPath);

// Creates a path name. `type` says what `specification` is. For the atom of "Cstring", it is a platform path.
VELX_API RTPathName RTFileSysCreatePathName(const RTFileSys* fileSys, RTAtom type, const void* specification,
                                            RTWord reserved);
VELX_API RTPathName RTFileSysCopyPathName(const RTFileSys* fileSys, RTPathName path);
VELX_API void RTFileSysReleasePathName(const RTFileSys* fileSys, RTPathName path);

// Creates a new empty file that only this user can read, and returns its path, or null if that fails. The
// file is in the folder of `sibling`, or where temporary files belong if `sibling` is null.
VELX_API RTPathName RTFileSysGetTempPathName(const RTFileSys* fileSys, RTPathName sibling);

// Returns a path in the file system `other` at which the data of the file `path` can be read. If necessary,
// copies the data to a new file in that file system.
VELX_API RTPathName RTFileSysAcquireFileSysPath(const RTFileSys* fileSys, RTPathName path,
                                                const RTFileSys* other);

VELX_API char* RTFileSysDIPathFromPath(const RTFileSys* fileSys, RTPathName path, RTPathName relativeTo);
VELX_API RTPathName RTFileSysPathFromDIPath(const RTFileSys* fileSys, const char* text,
                                            RTPathName relativeTo);
VELX_API RTErrorCode RTFileSysGetNameFromPath(const RTFileSys* fileSys, RTPathName path, char* buffer,
                                              int32_t size);

VELX_API RTErrorCode RTFileSysRemove(const RTFileSys* fileSys, RTPathName path);
VELX_API RTBool RTFileSysFileIsOpen(const RTFileSys* fileSys, RTPathName path);
VELX_API int32_t RTFileSysGetStorageFreeSpace(const RTFileSys* fileSys, RTPathName path);
VELX_API RTErrorCode RTFileSysFlushVolume(const RTFileSys* fileSys, RTPathName path);

// --- Guards ----------------------------------------------------------------

struct RTFileCloser {
    void operator()(RTFile* file) const { RTFileClose(file); }
};
using RTFilePtr = std::unique_ptr<RTFile, RTFileCloser>;

struct RTPathReleaser {
    const RTFileSys* fileSys = nullptr;
    void operator()(RTPathName path) const { RTFileSysReleasePathName(fileSys, path); }
};
using RTPathPtr = std::unique_ptr<RTPath, RTPathReleaser>; // RTPathPtr(path, {fileSys})

// Opens a file, or raises an error if that fails.
inline RTFile* RTFileOpen(const RTFileSys* fileSys, RTPathName path, int16_t mode) {
    RTFile* file = nullptr;
    if (RTErrorCode error = RTFileSysOpenFile(fileSys, path, mode, &file)) Raise(error);
    return file;
}
