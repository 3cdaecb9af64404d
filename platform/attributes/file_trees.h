// Functions that copy and delete whole trees of host files. Other programs do not see a tree under its proper
// name while it is being copied or deleted, except for a folder that cannot be renamed (HasFixedName).
//
// A copy gets its proper name only when it is complete, and a folder loses its name before its contents are
// deleted. In between, it is a draft: a hidden file or folder in the same parent folder, with a number in its
// name. A list in the run-time folder has an entry for each draft. The process that works on a draft locks
// its entry, so the drafts of killed processes can be recognized, wherever they are. They are deleted or get
// their old names back.
//
// Symbolic links inside a tree are not followed. Only a copy with Links::FollowFirst follows a link, if
// `source` itself is one. Functions that return an int return 0 or the host's errno.
// Internal to platform/attributes.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/control/descriptor.h"

#include <functional>
#include <string>

namespace platform {

class Draft {
public:
    // Creates a draft: the path of a hidden temporary file or folder beside `target`. The path is added to
    // the list of drafts, but there is no such file yet.
    //
    // An existing file or folder can be renamed to become the draft. If it must not be deleted with the
    // draft, pass its old name as `original`. When the Draft is destroyed, the file or folder then gets this
    // name back. This also happens later if the process is killed, but only if IsListed returns true. Call
    // GiveUpOriginal when the file or folder may be deleted.
    explicit Draft(const std::string& target, const std::string& original = "");
    ~Draft(); // deletes the draft if it still exists, or gives it its original name back
    Draft(const Draft&) = delete;
    Draft& operator=(const Draft&) = delete;

    // The host path of the draft. It remains valid even if the user renames or moves the folder that contains
    // the draft.
    const std::string& Path() const { return path_; }
    // Returns false if the draft could not be added to the list, for example because the disk is full. If the
    // process is killed then, nobody deletes the draft or gives it its original name back.
    bool IsListed() const { return isListed_; }
    int GiveUpOriginal();
    // Renames the draft to `name`, which was the name of the folder before it became the draft. If another
    // file has this name, a number is added. Call this if the folder could not be deleted completely. If the
    // renaming fails, the folder keeps its hidden name for now, and DeleteAbandonedDrafts tries to rename it
    // later.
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
// Returns the sum of the sizes of all files in a tree. The space that the file system needs in addition is
// not counted.
uint64_t BytesIn(const std::string& path);

// Returns a hash of the sizes and dates of all files in a tree, and of their names. If the hash has changed,
// somebody has saved, added or deleted a file there.
size_t StateOf(const std::string& path);

// Copies a file or a folder with its contents. The copies get the dates and permissions of the originals, and
// their owners and the host's own extended attributes where the host allows it. The attributes of
// attributes.h are not copied. If the target folder has the set-group-ID bit, copies with Aim::New get the
// group of that folder instead. `state` receives the StateOf value that the source had while it was copied.
int CopyTree(const std::string& source, const std::string& target, Links links, Aim aim,
             FileProgress* progress, size_t* state = nullptr);

// Corrects a relative symbolic link that was copied or moved from `oldPath` to `path`, so that it still leads
// to the same file. Does nothing to other files.
void KeepLinkTarget(const std::string& path, const std::string& oldPath);

// Renames a file if only the case of its name changes, on a drive that ignores case. Such a drive finds the
// file under its new name already, and refuses to rename it in one step. Returns EEXIST if another file has
// the new name. In between, the file has the hidden name of a draft. Returns ENOSPC if the draft cannot be
// added to the list, because the file would keep the hidden name if the process was killed.
int ChangeCase(const std::string& path, const std::string& newPath);

// Whether `copy` contains all files of `original` with the same sizes. If `withDates` is true, the dates must
// match, too, as exactly as the drive of the copy can store them.
bool HasAllOf(const std::string& copy, const std::string& original, bool withDates = false);

// Whether a folder cannot be renamed because it is part of the image of a live system or container. Such a
// folder is deleted under its own name, so it can be left partly deleted when the process is killed.
bool HasFixedName(const std::string& folder);

// Gives a folder its name back if a process was killed while it compared the folder with a copy. During that
// comparison, the folder has a hidden temporary name. `path` is the drive path that the folder had before.
void GiveNameBack(const std::string& path);

// Deletes a file, or a folder with its contents. Nothing is deleted if some part certainly cannot be deleted.
// A folder is renamed to a hidden temporary name before its contents are deleted. If the host reports an
// error after that, or the work is canceled, the rest gets its old name back. If that is impossible, the rest
// is kept under the hidden name, and DeleteAbandonedDrafts gives it the old name later.
//
// `mayRemove` is called with the present path just before anything is deleted. If it returns false, nothing
// is deleted, and the result is EACCES. The callback can compare the folder with a copy, because the folder
// already has its hidden name: other programs no longer save files in it, and the host has no outdated data
// about it from a network drive. If the host cannot rename the folder, each file that is saved after the call
// of `mayRemove` is kept.
int RemoveTree(const std::string& path, FileProgress* progress,
               const std::function<bool(const std::string&)>& mayRemove = nullptr);

// Returns an error if something in the tree certainly cannot be deleted, otherwise 0.
int CheckRemovable(const std::string& path);

} // namespace platform
