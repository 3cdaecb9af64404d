// The table that gives files and folders their numbers. A number is the lower half of a handle. The table is
// stored in the system profile, as a tree of names.
//
// The bytes of the table are divided among the keys BLOCK1, BLOCK2 and so on. The application (section) of
// the profile that has these keys is named in the application PM_Workplace:ActiveHandles. The bytes begin
// with the last number that was given out, 32 bits. Then, for each drive:
//
//   "DRIV", 16 bytes, the drive's name
//   "NODE", 16 bits, number, number of the parent or 0, 20 bytes, length of the name, name
//
// A drive has one NODE for itself, and one for each file or folder below it that has a number. All paths are
// full and spelled as on the disk. The path of a drive's root folder is "C:", without a backslash.
#pragma once

#include "platform/desktop/profiles.h"

#include <set>

namespace platform::desktop {

// Returns `path` in the spelling that the table of handles uses, or an empty string if there is no such file.
VELX_TYPE std::string ObjectPath(std::string_view path);
// Adds a backslash to the path of a whole drive, such as "C:", because the functions for files need it.
inline std::string FilePath(const std::string& path) { return path.size() == 2 ? path + '\\' : path; }
// Returns the path of the folder around a file, and the file's name. For a whole drive, the path is empty.
VELX_TYPE std::pair<std::string, std::string> SplitPath(const std::string& path);
inline bool IsIn(const std::string& path, const std::string& folder) {
    return (path + '\\').starts_with(folder + '\\');
}

// Returns the handles of files, like WinQueryObject. This is faster for many files, because the shell gives
// new handles to hundreds of files before it stores the table of handles.
VELX_TYPE std::vector<HOBJECT> QueryFiles(const std::vector<std::string>& paths);

class VELX_TYPE HandleTable {
public:
    explicit HandleTable(const Profile& system); // reads up to the first damage

    uint16_t Find(const std::string& path) const;          // 0 if none
    uint16_t FindInAnyCase(const std::string& path) const; // ignores case; for a missing file
    std::string PathOf(uint16_t number) const;             // empty if none
    std::vector<uint16_t> Subtree(uint16_t number) const;  // `number` first, then all below it

    uint16_t Enter(const std::string& path); // 0 if the table is full or damaged
    uint16_t Last() const { return last_; }  // the number that was given out last
    void ContinueAfter(uint16_t number) { changed_ |= last_ != number, last_ = number; }
    void Move(uint16_t number, const std::string& path);
    void Remove(uint16_t number); // and everything below it
    bool IsNearlyFull() const;    // room is left only for what the user creates

    // Writes the table of handles to `system` if it has changed. Returns false if this fails. A damaged table
    // is not written, because the program that checks the profiles has to repair it.
    bool Save(Profile* system);

private:
    using Node = std::pair<uint16_t, std::string>; // the parent's number and the name
    void Add(uint16_t number, Node node);
    std::string Encode() const;

    std::map<uint16_t, Node> nodes_;
    std::map<Node, uint16_t> numbers_;
    std::set<uint16_t> further_; // Find returns another number for their paths
    uint16_t last_ = 0;
    bool changed_ = false, damaged_ = false;
};

} // namespace platform::desktop
