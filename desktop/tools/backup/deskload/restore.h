// Restores one record of a backup: updates the object, or creates it if it does not exist. An existing launch
// pad is replaced, and an existing shadow does not change.
#pragma once

#include "desktop/tools/backup/object_record.h"

namespace desktools {

struct RestoreOptions {
    bool recreates = false; // replaces existing objects instead of updating them
    bool answersYes = false;
};

// Restores an object and prints what it does. Asks the user before it creates an object, unless `answersYes`
// is set. Waits for a key after an error.
void RestoreObject(ObjectRecord record, const RestoreOptions& options);

} // namespace desktools
