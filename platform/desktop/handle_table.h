// The numbers of files and folders: a tree of names in the system profile.
//
// Its bytes are cut into the keys BLOCK1, BLOCK2 and so on of one of two applications; a third says
// which. They begin with the last number that was given out, 32 bits. Then, for each drive:
//
//   "DRIV", 16 bytes, the drive's name
//   "NODE", 16 bits, number, number of the parent or 0, 20 bytes, length of the name, name
//
// with a NODE for the drive itself and one for each name under it. Paths here are full, spelled as
// on the disk, and the top of a drive is "C:".
#pragma once

#include "platform/desktop/profiles.h"

namespace platform::desktop {

// The spelling of a file's path that the table uses; empty when there is no such file.
VELX_TYPE std::string ObjectPath(std::string_view path);
// The top of a drive with its backslash, as the calls on files want it.
inline std::string FilePath(const std::string& path) { return path.size() == 2 ? path + '\\' : path; }
// The folder, empty for the top of a drive, and the last name.
VELX_TYPE std::pair<std::string, std::string> SplitPath(const std::string& path);
// Whether a path is that of a file or folder, or leads into that folder.
inline bool IsIn(const std::string& path, const std::string& folder) {
    return (path + '\\').starts_with(folder + '\\');
}

// What WinQueryObject returns for each of the files, with one change of the stored table for hundreds of
// them.
VELX_TYPE std::vector<HOBJECT> QueryFiles(const std::vector<std::string>& paths);

class VELX_TYPE HandleTable {
public:
    explicit HandleTable(const Profile& system); // as far as the bytes are sound

    uint16_t Find(const std::string& path) const;          // 0 if none
    uint16_t FindInAnyCase(const std::string& path) const; // for a missing file, which cannot tell its case
    std::string PathOf(uint16_t number) const;             // empty if none
    std::vector<uint16_t> Subtree(uint16_t number) const;  // itself first

    uint16_t Enter(const std::string& path); // 0 when all numbers are taken
    uint16_t Last() const { return last_; }  // the number that was given out last
    void ContinueAfter(uint16_t number) { changed_ |= last_ != number, last_ = number; }
    void Move(uint16_t number, const std::string& path);
    void Remove(uint16_t number); // with all under it
    bool IsNearlyFull() const;    // the rest should be kept for what the user creates

    // Does nothing if nothing has changed. A damaged table is left to the checker: false.
    bool Save(Profile* system);

private:
    using Node = std::pair<uint16_t, std::string>; // parent and name
    void Add(uint16_t number, Node node);
    std::string Encode() const;

    std::map<uint16_t, Node> nodes_;
    std::map<Node, uint16_t> numbers_;
    uint16_t last_ = 0;
    bool changed_ = false, damaged_ = false;
};

} // namespace platform::desktop
