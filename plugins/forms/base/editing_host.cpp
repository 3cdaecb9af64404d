/*
 * Fetches the host's function table at every call and returns one entry, or raises an error
 * without the table.
 */
#include "plugins/forms/base/editing_host.h"

#include "support/atom.h"
#include "support/extensions/hft.h"

void* forms::EditingProcedure(EditingEntry entry) {
    constexpr int32_t kTableVersion = 0x20000;
    const HFT table = RTGetHFTByNameAndVersion(atom::PDModel, kTableVersion);
    if (!table) Raise(kErrorObsoleteEntry);
    return table[entry];
}
