/*
 * Shares ids between equal keys by counting references. FEFontLookup adds a reference or creates
 * an entry with one, and the FEKeyRelease that drops the last one removes the entry from both
 * maps.
 */
#include "fontengine/identity.h"

#include "fontengine/caches.h"

#include <map>

namespace {

struct FEKeyEntry {
    FEKey key;
    RTAtom name;
    int32_t uses;
};

struct FEKeyTable {
    std::map<int32_t, FEKeyEntry> byID;
    std::map<FEKey, int32_t> byKey; // without keys of the kind kNone
};

// The table is never destroyed, because fonts may exist longer than any static object.
FEKeyTable& table = *new FEKeyTable;

} // namespace

int32_t FEFontLookup(const FEKey& key, RTAtom name) {
    if (const auto known = table.byKey.find(key); known != table.byKey.end()) {
        FEKeyRetain(known->second);
        return known->second;
    }
    const int32_t id = FENewClientID();
    table.byID[id] = {key, name, 1};
    if (key.kind != FEKey::kNone) table.byKey[key] = id;
    return id;
}

void FEKeyRetain(int32_t id) {
    auto found = table.byID.find(id);
    if (found != table.byID.end()) found->second.uses++;
}

void FEKeyRelease(int32_t id) {
    auto found = table.byID.find(id);
    if (found == table.byID.end() || --found->second.uses > 0) return;
    // This must come first, because the key is read from the entry that the next line destroys.
    // For kNone, there is nothing to erase here.
    table.byKey.erase(found->second.key);
    table.byID.erase(found);
}

const FEKey* FEInstGetKey(int32_t id) {
    auto found = table.byID.find(id);
    return found == table.byID.end() ? nullptr : &found->second.key;
}

bool FEInstExists(FEFontType type, int32_t uniqueID, RTAtom name) {
    const auto known = table.byKey.find({FEKey::kUniqueID, type, {uniqueID}});
    // A UniqueID without an entry gives true. Otherwise, the name must equal the one stored when
    // the entry was created.
    return known == table.byKey.end() || table.byID.at(known->second).name == name;
}
