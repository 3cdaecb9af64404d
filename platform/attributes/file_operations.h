// Functions that create, list, copy, move and delete files and folders together with their extended
// attributes. When they copy, move or delete a folder, they do not follow the symbolic links inside it.
#pragma once

#include "platform/attributes/file_kind.h"
#include "platform/control/return_codes.h"

#include <atomic>
#include <functional>
#include <string>
#include <vector>

enum : uint32_t { DCPY_EXISTING = 1 }; // an existing file may be overwritten

// Copies a file, or a folder with its contents. Dates and permissions are copied, too. Returns
// ERROR_ACCESS_DENIED if the target already exists, unless `from` and `to` are two different files and
// `options` has DCPY_EXISTING. Returns the same error if a folder would be copied into itself. If the files
// cannot be copied, no part of the copy is left behind.
VELX_API APIRET DosCopy(const char* from, const char* to, uint32_t options);
// Moves or renames a file or folder, also to another drive. To move it to another file system, the function
// copies it and then deletes the original. If this deletion fails, an error is returned, but the complete
// copy remains.
VELX_API APIRET DosMove(const char* from, const char* to);
VELX_API APIRET DosDelete(const char* file);
VELX_API APIRET DosCreateDir(const char* folder);
VELX_API APIRET DosDeleteDir(const char* folder); // only an empty folder

namespace platform {

// The progress of an operation on many files. Another thread can read it, and can cancel the operation by
// setting `isCanceled`. The result is ERROR_INTERRUPT then.
struct FileProgress {
    // The number of bytes copied so far, and of all bytes to copy. When files are deleted, `done` is the
    // number of deleted files and folders, and `total` is not set.
    std::atomic<uint64_t> done = 0, total = 0;
    std::atomic<bool> isCanceled = false;
    // Whether an operation that failed has changed something: some files were deleted, or everything that was
    // to be moved was copied, but the original could not be deleted.
    std::atomic<bool> isHalfDone = false;

    // The files that could not be copied, with the errors. Read this list only after the operation has ended.
    // The copy of a folder skips such files, but a move stops at the first one.
    struct Trouble {
        std::string hostPath;
        int hostError;
    };
    std::vector<Trouble> troubles;

    // Called just before a complete copy gets its final name, and after a file or folder has been renamed. If
    // it returns false, the target folder is no longer the one that the user meant, for example because its
    // drive was removed. The operation is undone then.
    std::function<bool()> keepsTarget;
    bool HasLostTarget() const { return keepsTarget && !keepsTarget(); }

    // Called when a file or folder that moves to another file system has been copied completely, just before
    // the original is deleted.
    std::function<void()> onCopied;
};
VELX_TYPE APIRET CopyFiles(const std::string& from, const std::string& to, uint32_t options,
                           FileProgress* progress);
VELX_TYPE APIRET MoveFiles(const std::string& from, const std::string& to, FileProgress* progress);

// Deletes a file, or a folder with its contents. Nothing is deleted if some part certainly cannot be deleted,
// for example because of its permissions. If the host allows it, a folder is renamed to a hidden name before
// its contents are deleted. If the deletion fails or is canceled after that, the rest gets the old name back,
// or this name and a number if another file has taken the name.
VELX_TYPE APIRET DeleteTree(const std::string& path, FileProgress* progress = nullptr);

// Completes a copy that was interrupted because its process was killed. Call this when the program is started
// again. If the copied file already has its final name, this adds its attributes, and the result is Done. An
// unfinished copy is deleted by DeleteAbandonedDrafts, and the result is NotDone. Unknown means that the
// outcome cannot be determined now, for example because a drive or folder is missing.
enum class Outcome { NotDone, Done, Unknown };
VELX_TYPE Outcome CompleteCopy(const std::string& from, const std::string& to);
// Like CompleteCopy, but for a move. Set `isCopied` if FileProgress::onCopied was called before the process
// was killed. The copy is complete in this case, so the result is Done even if a part of the original cannot
// be deleted.
VELX_TYPE Outcome CompleteMove(const std::string& from, const std::string& to, bool isCopied = false);

// Cleans up the hidden temporary files and folders that killed processes have left behind. Unfinished copies,
// and folders whose deletion had begun, are deleted. All others get their old names back. Every copy of a
// file or folder begins with this call, too.
VELX_TYPE void DeleteAbandonedDrafts();

// Formats a drive as FormatVolume (platform/control/files/volumes.h) does, and also deletes the extended
// attributes of the files that were on it.
VELX_TYPE APIRET FormatDrive(char letter, const std::string& fileSystem, const std::string& label);

struct FolderEntry {
    std::string name;
    FileKind kind;
    // Whether the entry leads to a remote drive, such as a network folder, that was not accessed. It is then
    // unknown whether the entry is a file or a folder, and `kind` is always Folder.
    bool isOnRemoteDrive = false;
};
// Whether the user may list the folder. If not, FolderEntries returns an empty list.
VELX_TYPE bool CanReadFolder(const std::string& folder);
// Returns the files and folders in `folder`, without hidden ones, whose names begin with a dot. A remote
// drive, such as a network folder, may be mounted inside `folder`, or a link may lead to one. If
// `asksRemoteDrives` is false, these entries are listed as folders without asking the drive, which could take
// minutes.
VELX_TYPE std::vector<FolderEntry> FolderEntries(const std::string& folder, bool asksRemoteDrives = true);

} // namespace platform
