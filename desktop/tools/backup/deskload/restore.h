// Restores one record of a backup: updates its object if it exists, and otherwise creates it.
#pragma once

#include "desktop/tools/backup/object_record.h"

namespace desktools {

struct RestoreOptions {
    bool recreates = false; // also the objects that are there
    bool answersYes = false;
};

// Says what it does, asks before it makes an object, and waits for a key after a failure.
void RestoreObject(ObjectRecord record, const RestoreOptions& options);

} // namespace desktools
