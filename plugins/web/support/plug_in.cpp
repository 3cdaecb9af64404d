/*
 * Serves a plug-in's table of functions. The definition travels as the server's client data;
 * ProvideTable builds the table at the first request and keeps it there for later ones.
 */
#include "plugins/web/support/plug_in.h"

#include <utility>

namespace {

HFT ProvideTable(HFTServer* server, int32_t version, RTWord data) {
    auto* definition = reinterpret_cast<HFTDefinition*>(data);
    // A client that asks for an older version gets the current table.
    if (version > definition->version) return nullptr;
    if (definition->table) return definition->table;
    definition->table = HFTNew(server, definition->selectors);
    for (const HFTEntry& entry : definition->entries)
        HFTReplaceEntry(definition->table, entry.selector,
                        RTCallbackCreate(gPlugIn.extension, entry.procedure), entry.flags);
    return definition->table;
}

void DestroyTable(HFTServer*, RTWord data) {
    // Clearing the pointer first lets a later request build a new table.
    if (HFT table = std::exchange(reinterpret_cast<HFTDefinition*>(data)->table, nullptr)) HFTDestroy(table);
}

} // namespace

bool PlugSupServeTable(HFTDefinition* definition) {
    return HFTServerNew(definition->name, PlugSupCallback(ProvideTable), PlugSupCallback(DestroyTable),
                        reinterpret_cast<RTWord>(definition)) != nullptr;
}
