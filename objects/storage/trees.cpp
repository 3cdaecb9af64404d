// Walks over what an object holds, and the end of objects.
#include "objects/containers.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"

#include <unordered_set>

using namespace objects;

namespace {

// Calls the work for a dictionary's values, an array's elements, or a stream's dictionary.
template <class Work> void ForEachChild(LumObj obj, Work&& work) {
    bool isDict = LumObjIs(obj, kLumDict);
    LumForEach(obj, [&](LumObj first, LumObj second) { work(isDict ? second : first); });
}

constexpr int kAnyDepth = -1;

// Destroys an object and all it holds: direct objects only, or indirect ones too, so many
// levels down.
void DestroyAll(LumObj top, int indirectDepth) {
    struct Found {
        LumObj obj;
        int depth;
    };
    std::vector<Found> found{{top, 0}};
    std::unordered_set<uint32_t> words;
    for (size_t i = 0; i < found.size(); i++) {
        auto [parent, depth] = found[i];
        if (indirectDepth != kAnyDepth && depth >= indirectDepth) continue;
        RTTryRead([&] {
            ForEachChild(parent, [&](LumObj child) {
                bool isWanted = IsInside(child) || (indirectDepth != kAnyDepth && HasEntry(child));
                if (isWanted && LiveEntry(child) && words.insert(child.word).second)
                    found.push_back({child, depth + 1});
            });
        });
    }
    for (const Found& each : found)
        LumObjDestroy(each.obj); // the outer ones first: they let go of the others
}

} // namespace

// The procedure may change the object or let it leave memory, so its body is asked for again each time.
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

void LumObjDestroyDeep(LumObj obj) { DestroyAll(obj, kAnyDepth); }
