#include "content/resources/resource_cache.h"

#include "content/machine.h"
#include "objects/document.h"
#include "support/error.h"

#include <algorithm>
#include <unordered_map>
#include <vector>

namespace {

constexpr uint32_t kPurgePriority = 110;

struct Kind {
    RTAtom name;
    PDRsrcBuildProc build;
    RTErrorCode failure;
};

struct Key {
    RTAtom kind;
    int32_t serial; // of the document; -1 for names, which are the same in all documents
    LumObj object;
    // Normally null. But if the resource did not fit a caller and was in use, a separate copy was built for
    // that caller. The key of this copy contains the caller's resource dictionary.
    LumObj callersResources;
};
struct KeyHasher {
    size_t operator()(const Key& key) const {
        return (LumObjHash(key.object) * 31 + LumObjHash(key.callersResources)) * 31 + size_t(key.serial) +
               size_t(key.kind);
    }
};
struct SameKey {
    bool operator()(const Key& a, const Key& b) const {
        return a.kind == b.kind && a.serial == b.serial && LumObjEqual(a.object, b.object) &&
               LumObjEqual(a.callersResources, b.callersResources);
    }
};

struct Entry {
    std::unique_ptr<PDRsrc> resource; // null if the resource can't be used
    enum : uint8_t { New, Building, Built, Stale } state = New;

    bool IsFree() const { return state != Building && (!resource || resource->uses == 0); }
};

using Entries = std::unordered_map<Key, Entry, KeyHasher, SameKey>;
std::vector<Kind> kinds;
Entries entries;

RTBool PurgeOne(int32_t, RTWord) {
    auto free = std::find_if(entries.begin(), entries.end(),
                             [](const auto& each) { return each.second.resource && each.second.IsFree(); });
    if (free == entries.end()) return false;
    // The entry is erased before its resource is destroyed, because the destructor may release other
    // resources of the cache.
    const std::unique_ptr<PDRsrc> resource = std::move(free->second.resource);
    entries.erase(free);
    return true;
}

Key MakeKey(RTAtom kind, LumObj object) {
    const bool isShared = !LumObjIsIndirect(object) && LumObjGetType(object) <= kLumName;
    return {kind, isShared ? -1 : LumDocGetSerialNum(LumObjGetDoc(object)), object, {}};
}

void Build(const Kind& kind, Entries::iterator place, PDContentMachine* machine) {
    Entry& entry = place->second;
    entry.state = Entry::Building;
    entry.resource.reset();
    const RTErrorCode error = RTTry([&] {
        entry.resource = kind.build(place->first.object, kind.name, machine);
        if (entry.resource) entry.resource->object = place->first.object;
    });
    if (RTIsTransient(error)) {
        entries.erase(place);
        Raise(error);
    }
    entry.state = Entry::Built;
    if (error) PDContentReport(machine, kind.failure ? kind.failure : error);
}

// Whether `resource` can be used for `caller` without building it again. This check can purge the cache, so
// `resource` counts as used meanwhile.
bool Fits(PDRsrc& resource, const PDContentMachine* caller) {
    resource.uses++;
    const AtExit release([&] { resource.uses--; });
    return resource.Fits(caller);
}

// Returns the resource with this key, or null if it cannot be used. If the resource does not fit the caller,
// it is built again. But a resource that is in use must not change, so it is returned although it does not
// fit. PDRsrcCacheAcquire checks this, and then uses a separate copy.
PDRsrc* FindOrBuild(const Kind& kind, const Key& key, PDContentMachine* machine) {
    const auto place = entries.try_emplace(key).first;
    Entry& entry = place->second;
    if (entry.state == Entry::Building) {
        PDContentReport(machine, kContentReentered);
        return nullptr;
    }
    const bool isCurrent = entry.state == Entry::Built && (!entry.resource || Fits(*entry.resource, machine));
    if (!isCurrent && entry.IsFree()) Build(kind, place, machine);
    return entry.resource.get();
}

} // namespace

void PDRsrcCacheRegisterKind(RTAtom kind, PDRsrcBuildProc build, RTErrorCode failure) {
    if (kinds.empty()) MemRegisterClientCallback(PurgeOne, 0, kPurgePriority);
    kinds.push_back({kind, build, failure});
}

PDRsrc* PDRsrcCacheAcquire(RTAtom kindName, LumObj object, PDContentMachine* machine) {
    if (LumObjIsNull(object)) return nullptr;
    auto kind =
        std::find_if(kinds.begin(), kinds.end(), [&](const Kind& each) { return each.name == kindName; });
    if (kind == kinds.end()) Raise(kErrorBadParameter);

    Key key = MakeKey(kindName, object);
    PDRsrc* resource = FindOrBuild(*kind, key, machine);
    if (resource && resource->uses > 0 && !Fits(*resource, machine)) {
        key.callersResources = machine->resources.Dict();
        resource = FindOrBuild(*kind, key, machine);
    }
    if (resource) resource->uses++;
    return resource;
}

void PDRsrcCacheRelease(PDRsrc* resource) {
    if (resource) resource->uses--;
}

void PDRsrcCacheMarkStale(LumDoc* doc) {
    const int32_t serial = LumDocGetSerialNum(doc);
    for (auto& [key, entry] : entries)
        if (key.serial == serial && entry.state == Entry::Built) entry.state = Entry::Stale;
}

void PDRsrcCacheRemoveDoc(LumDoc* doc) {
    const int32_t serial = LumDocGetSerialNum(doc);
    std::erase_if(entries,
                  [&](const auto& each) { return each.first.serial == serial && each.second.IsFree(); });
}

void PDRsrcCacheShutdown() {
    if (kinds.empty()) return;
    MemUnregisterClientCallback(PurgeOne, 0);
    entries.clear();
    kinds.clear();
}
