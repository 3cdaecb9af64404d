// Functions for the drives that get the new system, and for the diskettes in them.
#pragma once

#include <cstdint>

namespace sysclone {

// These functions return the size and the free space of a drive in bytes, or 0 if the drive cannot be
// queried.
uint64_t Disk_Space_Total(char drive);
uint64_t Disk_Space_Avail(char drive);

bool UsesHpfs(char drive);

// Change_Disk asks the user for a diskette, and waits until it is in the drive. The diskette is recognized by
// its label, which depends on `kind` and `number`.
enum class Diskette { Install, Target };
void Change_Disk(int number, char drive, Diskette kind);

} // namespace sysclone
