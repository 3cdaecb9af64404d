// Functions that create, list, copy, move and delete files and folders together with their extended
// attributes. When a folder is copied, moved or deleted, symbolic links inside it are not followed.
#pragma once

#include "platform/attributes/file_kind.h"
#include "platform/control/return_codes.h"

#include <atomic>
#include <functional>
#include <string>
#include <vector>

enum : uint32_t { DCPY_EXISTING = 1 }; // an existing file may be overwritten

// Copies a file, or a folder with its contents, including dates and permissions. If `options` has
// DCPY_EXISTING, a file can replace another file. In all other cases, returns ERROR_ACCESS_DENIED if the
// target exists. Also returns this error if a folder would be copied into itself. If the files cannot be
// copied, no part of the copy remains.
VELX_API APIRET DosCopy(const char* from, const char* to, uint32_t options);
// Moves or renames a file or folder. A move to another file system copies it and then deletes the original.
// If this deletion fails, an error is returned, but the complete copy remains.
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
    // Whether a failed operation has changed something: some files were deleted, or a move has copied
    // everything, but could not delete the original.
    std::atomic<bool> isHalfDone = false;

    // The files that could not be copied, with the errors. Read this list only after the operation has ended.
    // The copy of a folder skips such files, but a move stops at the first one.
    struct Trouble {
        std::string hostPath;
        int hostError;
    };
    std::vector<Trouble> troubles;

    // Called just before a complete copy gets its final name, and after a file or folder has been renamed. It
    // returns false if the target folder is no longer the one that the user meant, for example because its
    // drive was removed. The operation is undone then.
    std::function<bool()> keepsTarget;
    bool HasLostTarget() const { return keepsTarget && !keepsTarget(); }

    // Called when a move to another file system has copied everything, just before the original is deleted.
    std::function<void()> onCopied;
};
VELX_TYPE APIRET CopyFiles(const std::string& from, const std::string& to, uint32_t options,
                           FileProgress* progress);
VELX_TYPE APIRET MoveFiles(const std::string& from, const std::string& to, FileProgress* progress);
// Returns the path of a file that was moved from `from` to `to`, with the name that the drive has stored for
// it. Some drives store all names in small letters, so the file can have another name than the one that it
// was given. Returns `to` itself if there is no such file.
VELX_TYPE std::string ListedPath(const std::string& from, const std::string& to);

// Deletes a file, or a folder with its contents. Nothing is deleted if some part certainly cannot be deleted.
//
// If the host allows it, a folder gets a hidden name before its contents are deleted. If the deletion fails
// or is canceled after that, the rest gets the old name back. A number is added if another file has taken
// this name.
VELX_TYPE APIRET DeleteTree(const std::string& path, FileProgress* progress = nullptr);

// Completes a copy whose process was killed. Call this when the program is started again. The results are:
// - Done: The copy already has its final name. Its attributes have now been copied, too.
// - NotDone: The copy was not finished. DeleteAbandonedDrafts deletes the rest.
// - Unknown: This cannot be determined now, for example because a drive or folder is missing.
enum class Outcome { NotDone, Done, Unknown };
VELX_TYPE Outcome CompleteCopy(const std::string& from, const std::string& to);
// Completes a move whose process was killed, and returns the same results as CompleteCopy. If the files had
// been copied to another file system, this function also deletes what is left of the original, if that is
// safe.
//
// Set `isCopied` if FileProgress::onCopied was called before the process was killed. The result is then Done
// even if a part of the original cannot be deleted.
VELX_TYPE Outcome CompleteMove(const std::string& from, const std::string& to, bool isCopied = false);

// Cleans up after copies and deletions that were interrupted, for example because their process was killed.
// They can leave files and folders with hidden names. Those that must be kept get their old names back, and
// the others are deleted.
VELX_TYPE void DeleteAbandonedDrafts();

// Formats a drive as FormatVolume (platform/control/files/volumes.h) does, and also deletes the extended
// attributes of the files that were on it.
VELX_TYPE APIRET FormatDrive(char letter, const std::string& fileSystem, const std::string& label);

struct FolderEntry {
    std::string name;
    FileKind kind;
    // Whether the entry leads to a remote drive that was not accessed. `kind` is Folder then, although the
    // entry may be a file.
    bool isOnRemoteDrive = false;
};
// Whether the user may list the folder.
VELX_TYPE bool CanReadFolder(const std::string& folder);
// Returns the files and folders in `folder`, except those whose names begin with a dot. If `asksRemoteDrives`
// is false, entries that lead to a remote drive, such as a network folder, are listed as folders without
// asking the drive, which could take minutes.
VELX_TYPE std::vector<FolderEntry> FolderEntries(const std::string& folder, bool asksRemoteDrives = true);

} // namespace platform
