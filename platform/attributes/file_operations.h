// Making, listing, copying, moving and deleting files and folders, with their extended attributes.
// None of these follows a symbolic link inside a folder that it works on.
#pragma once

#include "platform/attributes/file_kind.h"
#include "platform/control/return_codes.h"

#include <atomic>
#include <functional>
#include <string>
#include <vector>

enum : uint32_t { DCPY_EXISTING = 1 }; // a file may be written over

// A file, or a folder with all that is in it, with dates and permissions. ERROR_ACCESS_DENIED when the
// target exists or lies inside the source. A copy that fails leaves nothing of itself behind.
VELX_API APIRET DosCopy(const char* from, const char* to, uint32_t options);
// Also between drives. If only the original cannot be deleted, the target is there all the same.
VELX_API APIRET DosMove(const char* from, const char* to);
VELX_API APIRET DosDelete(const char* file);
VELX_API APIRET DosCreateDir(const char* folder);
VELX_API APIRET DosDeleteDir(const char* folder); // an empty one

namespace platform {

// Lets another thread follow work on many files, and cancel it. Then the result is ERROR_INTERRUPT.
struct FileProgress {
    std::atomic<uint64_t> done = 0, total = 0; // bytes copied; or files deleted, without a total
    std::atomic<bool> isCanceled = false;
    std::atomic<bool> isHalfDone = false; // it failed when something had been deleted, or copied to be moved

    // What could not be copied, for when the work is over. A copy of a folder skips such files; a move ends
    // at the first.
    struct Trouble {
        std::string hostPath;
        int hostError;
    };
    std::vector<Trouble> troubles;

    // Asked when a copy is about to get its name, and after a file has been renamed. If it returns false, the
    // target's folder is no longer the one that was meant, and gets nothing.
    std::function<bool()> keepsTarget;
    bool HasLostTarget() const { return keepsTarget && !keepsTarget(); }

    // Called by a move to another file system when the copy is complete, just before the original is deleted.
    std::function<void()> onCopied;
};
VELX_TYPE APIRET CopyFiles(const std::string& from, const std::string& to, uint32_t options,
                           FileProgress* progress);
VELX_TYPE APIRET MoveFiles(const std::string& from, const std::string& to, FileProgress* progress);

// A file, or a folder with all that is in it. Nothing is deleted if part of it certainly cannot be. After any
// other failure, what is left has its old name.
VELX_TYPE APIRET DeleteTree(const std::string& path, FileProgress* progress = nullptr);

// For the next start after a process was killed while it copied or moved a file. What it had nearly finished
// is completed; an unfinished copy is among the abandoned drafts. Unknown means that this cannot be decided
// while a drive or folder is missing.
enum class Outcome { NotDone, Done, Unknown };
VELX_TYPE Outcome CompleteCopy(const std::string& from, const std::string& to);
// `isCopied`: whether the move of a folder has called `FileProgress::onCopied`. Then the result is Done even
// if a part of the original cannot be deleted, because the copy is complete.
VELX_TYPE Outcome CompleteMove(const std::string& from, const std::string& to, bool isCopied = false);

// Deletes what copies and deletions of killed processes have left. Every copy begins with it too.
VELX_TYPE void DeleteAbandonedDrafts();

// Like FormatVolume of platform/control/files/volumes.h, but also deletes the attributes of the files.
VELX_TYPE APIRET FormatDrive(char letter, const std::string& fileSystem, const std::string& label);

struct FolderEntry {
    std::string name;
    FileKind kind;
    bool isOnRemoteDrive = false; // and has not been asked what it is
};
VELX_TYPE bool CanReadFolder(const std::string& folder); // otherwise it only looks empty
// Without the names that begin with a dot, which the host hides. If no remote drive may be asked, those that
// one is mounted at, or that a link leads to, are taken for folders.
VELX_TYPE std::vector<FolderEntry> FolderEntries(const std::string& folder, bool asksRemoteDrives = true);

} // namespace platform
