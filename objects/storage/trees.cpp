// Enumerates the objects in a container, and destroys objects.
#include "objects/containers.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"

#include <unordered_set>

using namespace objects;

namespace {

template <class Work> void ForEachChild(LumObj obj, Work&& work) {
    bool isDict = LumObjIs(obj, kLumDict);
    LumForEach(obj, [&](LumObj first, LumObj second) { work(isDict ? second : first); });
}

constexpr int kDirectOnly = -1;

// Destroys `top`, the objects that it contains or refers to, the objects that these contain or refer to, and
// so on, down to `levels` levels. If `levels` is kDirectOnly, destroys `top` and all direct objects inside
// it, at any depth, but not the indirect objects to which they refer.
void DestroyAll(LumObj top, int levels) {
    struct Found {
        LumObj obj;
        int depth;
    };
    std::vector<Found> found{{top, 0}};
    std::unordered_set<uint32_t> words;
    for (size_t i = 0; i < found.size(); i++) {
        auto [parent, depth] = found[i];
        if (levels != kDirectOnly && depth >= levels) continue;
        RTTryRead([&] {
            ForEachChild(parent, [&](LumObj child) {
                bool isWanted = IsInside(child) || (levels != kDirectOnly && HasEntry(child));
                if (isWanted && LiveEntry(child) && words.insert(child.word).second)
                    found.push_back({child, depth + 1});
            });
        });
    }
    for (const Found& each : found)
        // A container is destroyed before the objects in it. Otherwise, the destruction of each object would
        // mark the container as changed.
        LumObjDestroy(each.obj);
}

} // namespace

// `procedure` may change the object, or evict it from memory. So no address inside the object is kept from
// one call of `procedure` to the next.
RTBool LumObjEnum(LumObj obj, LumEnumProc procedure, RTWord clientData) {
    switch (LumObjGetType(obj)) {
    case kLumStream: return procedure(LumStreamDict(obj), {}, clientData);
    case kLumArray:
        for (int32_t i = 0; i < LumArrayLength(obj); i++) {
            if (!procedure(LumArrayGet(obj, i), {}, clientData)) return false;
        }
        return true;
    case kLumDict:
        for (int32_t i = 0;; i += 2) {
            LumSlots& slots = *static_cast<LumSlots*>(LumObjGetBody(obj, kLumDict));
            if (i >= slots.count) return true;
            LumObj key = slots[i], value = slots[i + 1];
            if (!procedure(key, value, clientData)) return false;
        }
    default: return true;
    }
}

void LumObjDestroy(LumObj obj) {
    if (!HasEntry(obj) || !LiveEntry(obj)) return;
    LumDoc* doc = DocOfWord(obj.word);
    {
        EntryLock lock(doc, obj.word);
        LumObjEntry* entry = LumDocGetEntry(doc, obj.word);
        RTTryRead([&] { LumObjLoad(doc, obj.word); });
        if (entry->Has(kLoaded) && entry->type > kLumName) {
            ForEachChild(obj, LumDetach);
            if (IsInside(obj) && entry->container) LumObjMarkChanged(obj);
            LumEntryDropBody(doc, obj.word);
        }
    }
    LumDocFreeEntry(doc, obj.word);
    if (LumObjIsIndirect(obj)) doc->dirty = true;
}

void LumObjDestroyTree(LumObj obj) { DestroyAll(obj, 10); }

void LumObjDestroyDeep(LumObj obj) { DestroyAll(obj, kDirectOnly); }
