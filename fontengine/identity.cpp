#include "fontengine/identity.h"

#include <algorithm>
#include <map>

namespace {

struct Entry {
    FEKey key;
    RTAtom name;
    int32_t uses;
};

// By id. There are as many as fonts in use, so a search by key looks at all.
std::map<int32_t, Entry> entries;
int32_t lastID = 0;

} // namespace

int32_t FEFontLookup(const FEKey& key, RTAtom name) {
    if (key.kind != FEKey::kNone) {
        for (auto& [id, entry] : entries) {
            if (entry.key == key) {
                entry.uses++;
                return id;
            }
        }
    }
    entries[++lastID] = {key, name, 1};
    return lastID;
}

void FEKeyRetain(int32_t id) {
    auto found = entries.find(id);
    if (found != entries.end()) found->second.uses++;
}

void FEKeyRelease(int32_t id) {
    auto found = entries.find(id);
    if (found != entries.end() && --found->second.uses == 0) entries.erase(found);
}

const FEKey* FEInstGetKey(int32_t id) {
    auto found = entries.find(id);
    return found == entries.end() ? nullptr : &found->second.key;
}

bool FEInstExists(FEFontType type, int32_t uniqueID, RTAtom name) {
    const FEKey key = {FEKey::kUniqueID, type, {uniqueID}};
    return std::none_of(entries.begin(), entries.end(),
                        [&](const auto& item) { return item.second.key == key && item.second.name != name; });
}
