// Files, file systems and paths.
//
// A file system is a record of procedures that opens, reads and writes the files that
// its path names stand for. The library brings one, for the files of the machine; it is
// meant wherever a file system is null. Plug-ins register others, whose files may arrive
// over a network piece by piece.
//
//     RTPathPtr path(RTPathFromPlatformPath("C:\\DOCS\\A.PDF"));
//     RTFilePtr file(RTFileOpen(nullptr, path.get(), kFileRead));
//     int32_t count = RTFileRead(file.get(), buffer, sizeof buffer);
//
// Functions that return an RTErrorCode don't raise; the others raise. Positions and
// lengths are 32 bits wide: the machine's files of 2 GB and more are refused at open.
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
// 0x400D0000 and the host's errno: why a file could not be opened, removed or renamed.
inline constexpr RTErrorCode kErrorHost = 0x400D0000;

// --- File systems ----------------------------------------------------------

// A path, known only to its file system: copied, converted and released through it.
struct RTPath;
using RTPathName = RTPath*;

struct RTExtension;
struct RTFile;           // an open file
using RTMDFile = RTWord; // what the file system calls it; 0 if none

// How a file is opened: any of these together. A file system may know further bits.
inline constexpr int16_t kFileRead = 1;
inline constexpr int16_t kFileWrite = 2;
inline constexpr int16_t kFileCreate = 4; // made when missing; read and write; old contents are kept

// What a file system says about an open file.
inline constexpr int32_t kFileIsSlow = 3;     // either bit: read it through small buffers
inline constexpr int32_t kFileIsArriving = 4; // over time, and ranges of it can be asked for
inline constexpr int32_t kStatusAborted = 1;

struct RTAsyncRequest;

// The procedures of a file system, in the order that plug-ins know. Optional ones may be
// null or lie beyond `size`.
struct RTFileSys {
    int32_t size = sizeof(RTFileSys);
    RTErrorCode (*open)(RTPathName path, int16_t mode, RTMDFile* file) = nullptr;
    RTErrorCode (*close)(RTMDFile file) = nullptr;
    RTErrorCode (*flush)(RTMDFile file) = nullptr;
    RTErrorCode (*setPos)(RTMDFile file, int32_t position) = nullptr;
    RTErrorCode (*getPos)(RTMDFile file, int32_t* position) = nullptr;
    RTErrorCode (*setEOF)(RTMDFile file, int32_t length) = nullptr;
    RTErrorCode (*getEOF)(RTMDFile file, int32_t* length) = nullptr;
    // At the file's position; they return the number of bytes moved.
    int32_t (*read)(void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile file,
                    RTErrorCode* error) = nullptr;
    int32_t (*write)(const void* buffer, int32_t itemSize, int32_t itemCount, RTMDFile file,
                     RTErrorCode* error) = nullptr;
    RTErrorCode (*remove)(RTPathName path) = nullptr;
    // May close and reopen the file, and put another handle in place.
    RTErrorCode (*rename)(RTMDFile* file, RTPathName from, RTPathName to) = nullptr;
    RTBool (*isSame)(RTMDFile file, RTPathName pathOfFile, RTPathName other) = nullptr;
    RTErrorCode (*getName)(RTPathName path, char* buffer, int32_t size) = nullptr; // the last component
    // A new file of its own, beside another or (null) where temporary files go.
    RTPathName (*getTempPath)(RTPathName sibling) = nullptr;
    RTPathName (*copyPath)(RTPathName path) = nullptr;
    // Optional: to and from the form "/C/DOCS/A.PDF" that documents use; relative to another path when one is
    // given. The text is freed with RTfree; the path is null if there is no such file.
    char* (*diPathFromPath)(RTPathName path, RTPathName relativeTo) = nullptr;
    RTPathName (*pathFromDIPath)(const char* text, RTPathName relativeTo) = nullptr;
    void (*releasePath)(RTPathName path) = nullptr;
    RTAtom (*getFileSysName)() = nullptr;
    int32_t (*getFreeSpace)(RTPathName path) = nullptr; // -1: unknown
    // Optional, all that follow; files that are still arriving need yield and getStatus.
    RTErrorCode (*flushVolume)(RTPathName path) = nullptr;
    int32_t (*getFlags)(RTMDFile file) = nullptr;
    RTErrorCode (*readAsync)(RTAsyncRequest* request) = nullptr;
    RTErrorCode (*writeAsync)(RTAsyncRequest* request) = nullptr;
    void (*stopIO)(RTMDFile file) = nullptr;
    void (*yield)(RTMDFile file) = nullptr; // lets data arrive while a read waits
    // Asks for ranges, to be delivered with RTFilePushData. With none at all it only says
    // which RTFile belongs to a file just opened.
    RTErrorCode (*requestRanges)(RTMDFile file, RTFile* rtFile, const RTByteRange* ranges,
                                 int32_t count) = nullptr;
    int32_t (*getStatus)(RTMDFile file) = nullptr;
    RTPathName (*createPath)(RTAtom type, const void* specification, RTWord reserved) = nullptr;
    RTPathName (*pathForFileSys)(RTPathName path, const RTFileSys* other) = nullptr;
    void (*cancelRanges)(RTMDFile file) = nullptr; // forgets what was asked for
};

// A transfer in the background. The file system fills in `done` and `error` and calls
// the completion procedure.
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
VELX_API RTBool RTFileRegisterFileSys(RTExtension* extension, const RTFileSys* fileSys); // false: name taken
VELX_API RTBool RTFileUnregisterFileSys(RTExtension* extension, const RTFileSys* fileSys);
VELX_API const RTFileSys* RTFileGetFileSysByName(RTAtom name);
VELX_API RTAtom RTFileSysGetName(const RTFileSys* fileSys);

// --- Open files ------------------------------------------------------------

VELX_API RTErrorCode RTFileSysOpenFile(const RTFileSys* fileSys, RTPathName path, int16_t mode,
                                       RTFile** file);
VELX_API RTErrorCode RTFileReopen(RTFile* file, int16_t mode); // stays open as it was on failure
VELX_API RTErrorCode RTFileReopen_OLD(RTFile* file, int16_t mode);
VELX_API RTErrorCode RTFileClose(RTFile* file);
VELX_API RTErrorCode RTFileCloseRemove(RTFile* file);
VELX_API RTErrorCode RTFileRename(RTFile* file, RTPathName newPath);
// Atomically replaces this file with a finished local file, and continues with that. On failure
// nothing is changed, unless the new file can't be opened.
VELX_API RTErrorCode RTFileReplace(RTFile* file, RTPathName finished);
void RTFileListReset(); // clears the list of open files without closing them

VELX_API int32_t RTFileRead(RTFile* file, void* buffer, int32_t count); // fewer bytes only at the end
VELX_API int32_t RTFileWrite(RTFile* file, const void* buffer, int32_t count);
VELX_API void RTFileSetPos(RTFile* file, int32_t position);
VELX_API int32_t RTFileGetPos(RTFile* file);
VELX_API void RTFileSetEOF(RTFile* file, int32_t length); // exactly this length, shorter or longer
VELX_API int32_t RTFileGetEOF(RTFile* file);
VELX_API void RTFileFlush(RTFile* file); // to the disk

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
VELX_API RTPathName RTFileAcquirePathName(RTFile* file); // a copy, to be released
VELX_API RTBool RTFileGetMDFile(RTFile* file, RTMDFile* handle, const RTFileSys** fileSys);
VELX_API RTBool RTFileFromMDFile(RTMDFile handle, const RTFileSys* fileSys, RTFile** file);
VELX_API RTBool RTFileIsSame(RTFile* file, RTPathName path, const RTFileSys* fileSys);

// --- Files that are still arriving -----------------------------------------
//
// A read of bytes that are not there yet asks the file system for them and waits, up to
// 300 seconds without news. Code that must not wait sets raise-if-busy and gets
// kErrorNotThereYet instead; it tries again later.

VELX_API RTBool RTFileRaiseIfBusy(RTFile* file, RTBool raise); // returns the old setting
VELX_API void RTFileMReadRequest(RTFile* file, const RTByteRange* ranges, int32_t count);
VELX_API void RTFilePushData(RTFile* file, const void* data, int32_t offset, int32_t length);
VELX_API void RTFileClearUL(RTFile* file); // forgets what was asked for, so that it is asked for again
VELX_API void RTFileClearOutstandingMReads(RTFile* file); // the same, and tells the file system
VELX_API RTBool RTFileIsBusy(RTFile* file);               // a read is waiting
VELX_API RTBool RTFileIsAnyFileBusy();

inline constexpr int32_t kFileDontYield = 1; // when reporting data as not there yet
VELX_API int32_t RTFileSetMode(RTFile* file, int32_t value, int32_t mask); // returns the old flags

// --- Paths -----------------------------------------------------------------

// The default file system's path for a platform path, made absolute when it has no drive.
VELX_API RTPathName RTPathFromPlatformPath(const char* platformPath);

// `specification` by type: for the atom of "Cstring" a platform path.
VELX_API RTPathName RTFileSysCreatePathName(const RTFileSys* fileSys, RTAtom type, const void* specification,
                                            RTWord reserved);
VELX_API RTPathName RTFileSysCopyPathName(const RTFileSys* fileSys, RTPathName path);
VELX_API void RTFileSysReleasePathName(const RTFileSys* fileSys, RTPathName path);

// Makes a new empty file that only this user can read, and returns its path.
VELX_API RTPathName RTFileSysGetTempPathName(const RTFileSys* fileSys, RTPathName sibling);

// A path in another file system for the same data, which may be a copy of it.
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

// Opens a file or raises.
inline RTFile* RTFileOpen(const RTFileSys* fileSys, RTPathName path, int16_t mode) {
    RTFile* file = nullptr;
    if (RTErrorCode error = RTFileSysOpenFile(fileSys, path, mode, &file)) Raise(error);
    return file;
}
