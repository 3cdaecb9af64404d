// The changes to a profile since its file was last written: appending to this file takes the same time in a
// profile of any size.
//
//   header   "PLOG"; check value of the profile's file that the changes belong to
//   record   length; CRC of the bytes; bytes, as IniFile::TakeChanges returns them
//
// A record that is incomplete, as after a power failure, ends the log. So does the end of its process at any
// moment: readers see whole records only.
// Internal to platform/profile.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace platform {

class ChangeLog {
public:
    // Begins for another file. `check` is the check value of the profile's file.
    void Begin(std::string hostPath, uint32_t check);

    // Passes on the records that were added since the last call.
    void Read(const std::function<bool(std::string_view)>& redo);

    // Both need the profile's lock, and a call of Read under it. `mode` is for a new file.
    bool Append(std::string_view changes, unsigned mode);
    void Remove();

    size_t Size() const { return end_; }

private:
    std::string hostPath_;
    uint32_t check_ = 0;
    size_t end_ = 0; // of the last record that was read or written; 0 if there is no log
};

} // namespace platform
