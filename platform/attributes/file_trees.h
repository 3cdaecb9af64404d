// Copies, moves and deletes whole trees of host files, without ever showing half of one.
//
// What is copied gets its name when it is whole, and what is deleted loses its name first. In between it is a
// draft: a hidden file or folder with a number for its name, beside the place where it belongs. A list in the
// run-time folder has all drafts, each entry locked by its process, so those of a killed process are found
// and deleted, wherever they are.
//
// No symbolic link is followed but the one that a copy is asked for. An int is 0 or the host's errno.
// Internal to platform/attributes.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/control/descriptor.h"

#include <functional>
#include <string>

namespace platform {

class Draft {
public:
    // Nothing is made yet. With the name of an original that is to become the draft, that gets its name back
    // instead of being deleted, also after its process was killed, until it is given up.
    explicit Draft(const std::string& target, const std::string& original = "");
    ~Draft(); // deletes what has not been moved away
    Draft(const Draft&) = delete;
    Draft& operator=(const Draft&) = delete;

    // Leads to the draft even if the user renames or moves the folder around it meanwhile.
    const std::string& Path() const { return path_; }
    int GiveUpOriginal();

private:
    const Descriptor folder_;
    std::string path_, entry_, original_;
    off_t pathSize_ = 0; // in the entry, before the original's name
    Descriptor lock_{-1};
};

enum class Links { Copy, FollowFirst };
enum class Aim {
    New,     // EEXIST if the target's name has been taken meanwhile
    Replace, // a file
    Move,    // as New, but the copy is on the disk when this returns, because the original will be deleted
};
uint64_t BytesIn(const std::string& path); // of all files, without what a drive adds to them

// A hash of the sizes and dates of all files, and of the names in a folder. It shows whether anything has
// been saved there meanwhile.
size_t StateOf(const std::string& path);

// With their dates, permissions and, as far as possible, owners and the host's own attributes. New copies in
// a folder that passes on its group belong to that. `state` gets that of the source, as it was copied.
int CopyTree(const std::string& source, const std::string& target, Links links, Aim aim,
             FileProgress* progress, size_t* state = nullptr);

// For a link that was copied or moved here from `oldPath`: if it is relative to its folder, changes it so
// that it still leads to the same file.
void KeepLinkTarget(const std::string& path, const std::string& oldPath);

// Renames a file on a drive that ignores case, if only the case of its name changes. Such a drive finds the
// file by its new name already, and refuses to rename it in one step. Returns EEXIST if another file has the
// new name.
int ChangeCase(const std::string& path, const std::string& newPath);

// Whether a copy has all files of the original, in their sizes. A drive may change names and dates.
bool HasAllOf(const std::string& copy, const std::string& original, bool withDates = false);

// Whether a folder came with a live system or a container that cannot rename it. Only such a folder can be
// left partly deleted when a process is killed.
bool HasFixedName(const std::string& folder);

// Gives the folder at a drive path its name back if a process was killed while it compared the folder with a
// copy. During the comparison, the folder has the name of a draft.
void GiveNameBack(const std::string& path);

// All or nothing, unless the host fails midway or the work is canceled. Then what is left has its name again.
// `mayRemove` is asked just before files are deleted. A folder has another path by then, where nobody else
// saves, and of which a drive does not repeat what it knew. One that cannot be renamed keeps each file that
// is saved after that.
int RemoveTree(const std::string& path, FileProgress* progress,
               const std::function<bool(const std::string&)>& mayRemove = nullptr);

// An error if something in the tree certainly cannot be deleted.
int CheckRemovable(const std::string& path);

} // namespace platform
