#include "support/extensions/hft.h"

#include "support/atom.h"
#include "support/error.h"

#include <algorithm>
#include <deque>
#include <memory>
#include <vector>

struct HFTServer {
    RTAtom name;
    HFTProvideProc provide;
    HFTDestroyProc destroy;
    RTWord clientData;
};

namespace {

struct Replaced {
    void* procedure;
    int32_t flags;
};

struct EntryInfo {
    int32_t flags = kHFTReplaceable;
    std::vector<Replaced> replaced; // oldest first
};

// The information about a host function table. The first word of the table points to this record.
struct Header {
    HFTServer* server;
    int32_t selectors;
    std::vector<EntryInfo> entries; // empty for an obsolete table
};

Header* HeaderOf(HFT table) { return static_cast<Header*>(table[0]); }

// Returns the information about an entry, or null if there is no such entry.
EntryInfo* InfoOf(HFT table, int32_t selector) {
    auto& entries = HeaderOf(table)->entries;
    return selector >= 1 && selector <= int32_t(entries.size()) ? &entries[size_t(selector - 1)] : nullptr;
}

void FillWithObsolete(HFT table) {
    std::fill_n(table + 1, HeaderOf(table)->selectors, reinterpret_cast<void*>(CallObsoleteProc));
}

// All host function tables. They are not freed when the process ends, because plug-ins may use them until
// then.
auto& tables = *new std::vector<HFT>;
std::vector<HFTServer*> servers; // newest first
HFTRecord* record = nullptr;

} // namespace

void CallObsoleteProc() { Raise(kErrorObsoleteEntry); }

// --- Tables ------------------------------------------------------------------

HFT HFTNew(HFTServer* server, int32_t selectors) {
    if (selectors < 0) Raise(kErrorBadParameter);
    auto header = std::make_unique<Header>(server, selectors, std::vector<EntryInfo>(size_t(selectors)));
    auto words = std::make_unique<void*[]>(size_t(selectors) + 1);
    tables.push_back(words.get());
    HFT table = words.release();
    table[0] = header.release();
    FillWithObsolete(table);
    if (record) record->tables.push_back(table);
    return table;
}

void HFTDestroy(HFT table) {
    if (!table) return;
    std::erase(tables, table);
    delete HeaderOf(table);
    delete[] table;
}

RTBool HFTSelectorIsValid(HFT table, int32_t selector) {
    return table && selector >= 1 && selector <= HeaderOf(table)->selectors && table[selector];
}

RTBool HFTEntryIsReplaceable(HFT table, int32_t selector) {
    const EntryInfo* info = table ? InfoOf(table, selector) : nullptr;
    return info && info->flags & kHFTReplaceable;
}

void HFTReplaceEntry(HFT table, int32_t selector, void* procedure, int32_t flags) {
    if (!table) return;
    if (!HFTEntryIsReplaceable(table, selector)) Raise(kErrorNotReplaceable);
    EntryInfo& info = *InfoOf(table, selector);
    if (table[selector]) info.replaced.push_back({table[selector], info.flags});
    table[selector] = procedure;
    info.flags = flags;
}

void* HFTGetReplacedEntry(HFT table, int32_t selector, void* procedure) {
    const EntryInfo* info = table ? InfoOf(table, selector) : nullptr;
    void* newer = info ? table[selector] : nullptr;
    for (size_t i = info ? info->replaced.size() : 0; i > 0; i--) {
        void* older = info->replaced[i - 1].procedure;
        if (newer == procedure) return older;
        newer = older;
    }
    return nullptr;
}

// --- Servers -----------------------------------------------------------------

HFTServer* HFTServerNew(const char* name, HFTProvideProc provide, HFTDestroyProc destroy, RTWord clientData) {
    static auto* all = new std::deque<HFTServer>; // never freed, because a destroyed server may still be used
    HFTServer* server = &all->emplace_back(RTAtomFromString(name), provide, destroy, clientData);
    servers.insert(servers.begin(), server);
    if (record) record->servers.push_back(server);
    return server;
}

namespace {

void Detach(HFTServer* server) {
    std::erase(servers, server);
    *server = {server->name, nullptr, nullptr, 0};
}

} // namespace

void HFTServerDestroy(HFTServer* server) {
    if (!server) return;
    std::erase(servers, server);
    if (server->destroy) server->destroy(server, server->clientData);
    Detach(server);
}

RTAtom HFTServerGetName(const HFTServer* server) { return server ? server->name : kNoAtom; }

HFT HFTServerGetHFT(HFTServer* server, int32_t version) {
    if (!server || !server->provide) return nullptr;
    // Many servers create their table when it is first requested. If a plug-in requests it while its own
    // tables are being recorded, the new table must not count as one of them.
    HFTRecord* const recording = record;
    if (record && std::ranges::find(record->servers, server) == record->servers.end()) record = nullptr;
    const AtExit resume([=] { record = recording; });
    return server->provide(server, version, server->clientData);
}

HFT RTGetHFTByNameAndVersion(RTAtom name, int32_t version) {
    auto found = std::ranges::find(servers, name, &HFTServer::name);
    return found != servers.end() ? HFTServerGetHFT(*found, version) : nullptr;
}

void HFTServerShutdown() { servers.clear(); }

// --- Tables from a list ------------------------------------------------------

namespace {

HFT Provide(HFTServer* server, int32_t version, RTWord clientData) {
    auto* definition = reinterpret_cast<HFTDefinition*>(clientData);
    if (version > definition->version) return nullptr;
    if (!definition->table) {
        HFT table = HFTNew(server, definition->selectors);
        for (auto [selector, procedure, flags] : definition->entries) {
            HFTReplaceEntry(table, selector, procedure, flags);
        }
        definition->table = table;
    }
    return definition->table;
}

void Destroy(HFTServer*, RTWord clientData) {
    auto* definition = reinterpret_cast<HFTDefinition*>(clientData);
    HFTDestroy(definition->table);
    definition->table = nullptr;
}

} // namespace

HFTServer* HFTServe(HFTDefinition* definition) {
    return HFTServerNew(definition->name, Provide, Destroy, reinterpret_cast<RTWord>(definition));
}

// --- What a plug-in leaves behind --------------------------------------------

void HFTStartRecord(HFTRecord* newRecord) { record = newRecord; }

void HFTMakeObsolete(const HFTRecord& left) {
    for (HFT table : left.tables) {
        if (std::ranges::find(tables, table) == tables.end()) continue; // destroyed already
        FillWithObsolete(table);
        HeaderOf(table)->entries.clear();
    }
    for (HFTServer* server : left.servers) Detach(server);
}
