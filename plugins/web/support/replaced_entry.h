// Replaces functions of the viewer.
#pragma once

#include "plugins/web/support/plug_in.h"
#include "support/atom.h"

// Replaces an entry of the viewer's table "PdScreen", and returns the procedure that it had before. The entry
// stays replaceable for other plug-ins.
template <class Procedure> Procedure* PlugSupReplaceEntry(int32_t selector, Procedure* procedure) {
    constexpr int32_t kTableVersion = 0x20000;
    const HFT table = RTGetHFTByNameAndVersion(RTAtomFromString("PdScreen"), kTableVersion);
    void* own = reinterpret_cast<void*>(PlugSupCallback(procedure));
    HFTReplaceEntry(table, selector, own, kHFTReplaceable);
    return reinterpret_cast<Procedure*>(HFTGetReplacedEntry(table, selector, own));
}
