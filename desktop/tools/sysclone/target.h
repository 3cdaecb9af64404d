// Functions for the drives that get the new system, and their diskettes.
#pragma once

#include <cstdint>

namespace sysclone {

// These functions return the size and the free space of a drive in bytes, or 0 if that is unknown.
uint64_t Disk_Space_Total(char drive);
uint64_t Disk_Space_Avail(char drive);

bool UsesHpfs(char drive);

// Change_Disk asks the user for a diskette, and waits until it is in the drive.
enum class Diskette { Install, Target };
void Change_Disk(int number, char drive, Diskette kind);

} // namespace sysclone
