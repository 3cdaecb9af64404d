// The drives that take the copy, and the diskettes in them.
#pragma once

#include <cstdint>

namespace sysclone {

// In bytes; 0 if the drive cannot be queried.
uint64_t Disk_Space_Total(char drive);
uint64_t Disk_Space_Avail(char drive);

bool UsesHpfs(char drive);

// Returns once the diskette with that number is in the drive, which is recognized by its label.
enum class Diskette { Install, Target };
void Change_Disk(int number, char drive, Diskette kind);

} // namespace sysclone
