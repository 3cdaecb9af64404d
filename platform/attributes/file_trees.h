// Functions that copy and delete whole trees of host files.
//
// A copy has a hidden name until it is complete. A folder gets a hidden name before its contents are deleted,
// unless it cannot be renamed (HasFixedName). A file or folder with such a hidden name is called a draft. It
// stays in the same parent folder, and its name contains a number.
//
// The process that works on a draft locks its entry in a list in the run-time folder, so the drafts of killed
// processes can be recognized. They are deleted or get their old names back.
//
// Symbolic links are not followed, except `source` itself with Links::FollowFirst. Functions that return an
// int return 0 or the host's errno.
// Internal to platform/attributes.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/control/descriptor.h"

#include <functional>
#include <string>

namespace platform {

class Draft {
public:
    // Chooses a hidden name in the folder of `target`, and adds its path to the list of drafts. The caller
    // then creates a temporary file or folder at this path, or renames an existing one to this path.
    //
    // The destructor deletes the file or folder at this path. If an existing one is renamed and must not be
    // lost, pass its old name as `original`. The destructor then renames it back instead. Call GiveUpOriginal
    // as soon as it may be deleted after all.
    //
    // If the process is killed, DeleteAbandonedDrafts later does the work of the destructor, but only if
    // IsListed returned true.
    explicit Draft(const std::string& target, const std::string& original = "");
    ~Draft(); // renames the draft back if its old name is known, otherwise deletes it
    Draft(const Draft&) = delete;
    Draft& operator=(const Draft&) = delete;

    // The host path of the draft. It remains valid if the user renames or moves the folder around the draft.
    const std::string& Path() const { return path_; }
    // Whether DeleteAbandonedDrafts can find this hidden file or folder if the process is killed. If not, the
    // file or folder keeps its hidden name in that case.
    bool IsListed() const { return isListed_; }
    int GiveUpOriginal();
    // Renames the draft back to `name`. Call this if the draft is a folder that could not be deleted
    // completely, and `name` was its name before the deletion. If another file has taken this name, a number
    // is added. If the renaming fails, it is tried again later.
    int GiveBack(const std::string& name);

private:
    const Descriptor folder_;
    std::string path_, entry_, original_;
    off_t pathSize_ = 0; // the length of the draft's path in the list entry; `original_` follows it
    Descriptor lock_{-1};
    bool isListed_ = false;
};

enum class Links { Copy, FollowFirst };
enum class Aim {
    New,     // a new file or folder; EEXIST if its name has been taken meanwhile
    Replace, // replaces an existing file
    // Like New, but the copy is on the disk when CopyTree returns. The original will be deleted next, so a
    // power failure must not lose the copy.
    Move,
};
// Returns the sum of the sizes of all files in a tree.
uint64_t BytesIn(const std::string& path);

// Returns a hash of the names, sizes and dates of all files in a tree. If it has changed, somebody has saved,
// added or deleted a file there.
size_t StateOf(const std::string& path);

// Copies a file, or a folder with its contents. The copies get the dates and permissions of the originals.
// Where the host allows it, they also get the owners and the host's extended attributes. The attributes in
// the suite's own database are not copied (see CopyAttributes in attributes.h).
//
// If the target folder has the set-group-ID bit, copies with Aim::New get the group of that folder.
//
// `state` receives the StateOf value that the source had while it was copied.
int CopyTree(const std::string& source, const std::string& target, Links links, Aim aim,
             FileProgress* progress, size_t* state = nullptr);

// Corrects a relative symbolic link that was copied or moved from `oldPath` to `path`, so that it still leads
// to the same file.
void KeepLinkTarget(const std::string& path, const std::string& oldPath);

// Renames a file if only the case of its name changes, on a drive that ignores case. Such a drive refuses to
// do this in one step, so the file first gets a hidden temporary name. Returns EEXIST if another file has the
// new name, and ENOSPC if the temporary name cannot be recorded (Draft::IsListed).
int ChangeCase(const std::string& path, const std::string& newPath);

// Whether `copy` contains all files of `original` with the same sizes. If `withDates` is true, the dates must
// match, too, as exactly as the drive of the copy can store them.
bool HasAllOf(const std::string& copy, const std::string& original, bool withDates = false);

// Whether a folder cannot be renamed because it is part of the image of a live system or container.
// RemoveTree deletes such a folder under its own name. Any other folder gets a hidden name before its
// contents are deleted.
bool HasFixedName(const std::string& folder);

// Renames a file or folder from its hidden name back to the name in `path`, its old drive path. Call this
// after a process was killed that may have been moving or renaming it. For example, such a process gives a
// folder a hidden name while it compares the folder with a copy on another file system. Does nothing if there
// is no such file or folder.
void GiveNameBack(const std::string& path);

// Deletes a file, or a folder with its contents. Nothing is deleted if some part certainly cannot be deleted.
// A folder gets a hidden name before its contents are deleted. If the deletion fails or is canceled after
// that, the rest gets its old name back. If it cannot be renamed now, DeleteAbandonedDrafts tries to rename
// it later.
//
// `mayRemove` can prevent the deletion, for example after it has compared the folder with a copy. It is
// called with the present path just before anything is deleted. If it returns false, nothing is deleted, and
// the result is EACCES. During the call, the folder already has its hidden name. So most other programs no
// longer save files in it, and the host does not use outdated cached data about it.
//
// Some programs can still save files in the folder: those whose current folder is inside it, and all programs
// if it cannot be renamed (HasFixedName). If `mayRemove` is given, and a file was created or changed after
// its call, the deletion stops at this file with EACCES.
int RemoveTree(const std::string& path, FileProgress* progress,
               const std::function<bool(const std::string&)>& mayRemove = nullptr);

// Returns an error if something in the tree certainly cannot be deleted, otherwise 0.
int CheckRemovable(const std::string& path);

} // namespace platform
