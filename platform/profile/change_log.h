// The log of the changes to a profile since its file was last written. Adding a change takes the same time
// for small and large profiles.
//
//   header   "PLOG"; check value of the profile's file that the changes belong to
//   record   length; CRC of the bytes; bytes, as IniFile::TakeChanges returns them
//
// The log ends before an incomplete record, which a power failure or a killed process can leave.
//
// Never change this format. After an update, programs of an earlier version may still use the same profile,
// and would lose changes that they cannot read.
// Internal to platform/profile.
#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace platform {

class ChangeLog {
public:
    // Selects the log file `hostPath`. `check` is the check value in the header of the profile's file
    // (ini_file.h). A log with another check value is ignored, because it belongs to an earlier version of
    // the profile.
    void Begin(std::string hostPath, uint32_t check);

    // Reads the records of the log, and calls `redo` for each of them until it returns false. Skips the
    // records that this object has read, or added with Append, since the last call of Begin.
    void Read(const std::function<bool(std::string_view)>& redo);

    // Append adds a record to the log, and Remove deletes the log. The caller must first lock the profile and
    // call Read. `mode` has the permissions for a new log file.
    bool Append(std::string_view changes, unsigned mode);
    void Remove();

    size_t Size() const { return end_; }

private:
    std::string hostPath_;
    uint32_t check_ = 0;
    size_t end_ = 0; // the end of the last record that was read or written; 0 if there is no log
};

} // namespace platform
