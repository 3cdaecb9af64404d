// Restores one record of a backup: updates its object if it exists, and otherwise creates it. An existing
// launch pad is replaced, and an existing shadow does not change.
#pragma once

#include "desktop/tools/backup/object_record.h"

namespace desktools {

struct RestoreOptions {
    bool recreates = false; // replaces existing objects instead of updating them
    bool answersYes = false;
};

// Restores an object and prints what it does. Before it creates an object, it asks the user, unless
// `answersYes` is set. After an error, it waits for a key.
void RestoreObject(ObjectRecord record, const RestoreOptions& options);

} // namespace desktools
