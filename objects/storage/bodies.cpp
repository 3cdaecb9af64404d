/*
 * Creates, counts and frees the bodies of objects, and keeps the links from direct objects to
 * their containers. A new body is counted toward the storage budget, then held by a BodyHolder
 * until a table entry takes it over. LumObjGetBody brings evicted bodies back when they are used.
 * LumAttach and LumDetach maintain the `container` links, which LumRootOf follows outward so that
 * LumObjMarkChanged can mark the outermost object.
 */
#include "objects/storage/bodies.h"

#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"

#include <algorithm>
#include <cstring>

using namespace objects;

namespace {

// These functions return the size with which a body counts toward the storage budget.
int32_t StringSize(int32_t length) { return length + 3; }
int32_t SlotsSize(int32_t capacity) { return int32_t(sizeof(LumSlots)) + capacity * int32_t(sizeof(LumObj)); }

// Must give the same size as was counted at allocation, or the budget drifts. Slots are therefore
// measured by capacity, not by the count in use.
int32_t BodySize(LumType type, void* body) {
    switch (type) {
    case kLumString: return StringSize(static_cast<LumStringBody*>(body)->length);
    case kLumArray:
    case kLumDict: return SlotsSize(static_cast<LumSlots*>(body)->capacity);
    default: return sizeof(LumStreamBody);
    }
}

// Allocates a new body. This can evict other objects.
template <class Body> Body* NewBody(LumDoc* doc, int32_t size) {
    // Counting comes first, so that other objects can be evicted before memory is requested. If
    // the allocation fails, the count is taken back below.
    LumDocAccountStorage(doc, size);
    try {
        return static_cast<Body*>(RTSureMalloc(size));
    } catch (...) {
        LumDocAccountStorage(doc, -size);
        throw;
    }
}

} // namespace

LumStringBody* LumNewStringBody(LumDoc* doc, const void* bytes, int32_t length) {
    // A string of 5 bytes takes 8. The length must not exceed kMaxStringLength, because it is
    // stored in 16 bits.
    auto* body = NewBody<LumStringBody>(doc, StringSize(length));
    body->length = uint16_t(length);
    if (bytes) {
        std::memcpy(body->Bytes(), bytes, size_t(length));
    } else {
        std::memset(body->Bytes(), 0, size_t(length));
    }
    return body;
}

LumSlots* LumNewSlots(LumDoc* doc, int32_t capacity) {
    // The limit is even, so a full dictionary has 16383 entries of two slots each.
    if (capacity > kMaxSlots) Raise(kErrorTooManyElements);
    auto* slots = NewBody<LumSlots>(doc, SlotsSize(capacity));
    slots->count = 0;
    slots->capacity = uint16_t(capacity);
    std::fill_n(slots->begin(), capacity, LumObj());
    return slots;
}

LumStreamBody* LumNewStreamBody(LumDoc* doc, const LumStreamBody& contents) {
    return new (NewBody<LumStreamBody>(doc, sizeof(LumStreamBody))) LumStreamBody(contents);
}

void LumFreeBody(LumDoc* doc, LumType type, void* body) {
    // The size is read from the body itself, so this must come before the body is freed.
    doc->bodyBytes -= BodySize(type, body);
    RTfree(body);
}

void BodyHolder::MoveTo(uint32_t word) {
    LumObjEntry* entry = LumDocGetEntry(doc_, word);
    entry->type = uint8_t(type_);
    entry->flags |= kTypeKnown | kLoaded;
    entry->body = body_;
    // Counts the loaded bodies on the page. LumEntryDropBody takes this back.
    LumPageOf(doc_, word).loaded++;
    // Ownership has passed to the entry, so the destructor must find nothing to free.
    body_ = nullptr;
}

void LumEntryDropBody(LumDoc* doc, uint32_t word) {
    LumObjEntry* entry = LumDocGetEntry(doc, word);
    LumFreeBody(doc, LumType(entry->type), entry->body);
    entry->body = nullptr;
    // The type stays known. Only the body has to be loaded again.
    entry->flags &= uint8_t(~kLoaded);
    LumPageOf(doc, word).loaded--;
}

LumObj LumNewComposite(LumDoc* doc, bool indirect, LumType type, void* body) {
    // Takes the body before the entry is requested, so that it is freed if LumDocNewEntry raises
    // an error.
    BodyHolder holder(doc, type, body);
    uint32_t word = LumDocNewEntry(doc, indirect);
    LumObjEntry* entry = LumDocGetEntry(doc, word);
    entry->position = kPositionNone;
    // This assignment replaces all flags, so it must come before MoveTo, which adds kLoaded.
    entry->flags = kUnsaved | kDirty;
    uint16_t generation = entry->generation;
    holder.MoveTo(word);
    if (indirect) doc->dirty = true;
    return MakeHandle(type, generation, word);
}

void* LumObjGetBody(LumObj obj, LumType type) {
    LumObjEntry* entry = HasEntry(obj) ? LiveEntry(obj) : nullptr;
    if (!entry) LumRaiseTypeError(type);
    LumDoc* doc = DocOfWord(obj.word);
    if (!entry->Has(kLoaded)) entry = LumObjLoad(doc, obj.word);
    // Checked only after loading, because the type of an entry may not be known before.
    if (entry->type != type) LumRaiseTypeError(type);
    // `recent` is a ring of the objects used last. Repeated use of the same object takes only one
    // place in it.
    if (!lum.freeing && doc->recent[doc->recentAt] != obj.word) {
        doc->recentAt = (doc->recentAt + 1) % int32_t(std::size(doc->recent));
        doc->recent[doc->recentAt] = obj.word;
    }
    return entry->body;
}

uint32_t LumRootOf(LumDoc* doc, uint32_t word) {
    // For a string in a direct array in an indirect dictionary, this goes from the string to the
    // array and stops at the dictionary. It ends because LumAttach refuses cycles.
    while (!IsIndirectWord(word)) {
        uint32_t container = LumDocGetEntry(doc, word)->container;
        if (!container) break;
        word = container;
    }
    return word;
}

void LumAttach(LumObj value, LumObj container) {
    if (value.head == kLumName) LumRetainName(DocOfWord(container.word), RTAtom(value.word));
    if (!HasEntry(value)) return;
    // The top 8 bits of a word tell the document. For 0x01000005 and 0x02000005, the result is 3,
    // so the value is refused.
    if ((value.word ^ container.word) >> 24) Raise(kErrorBelongsElsewhere);
    if (!IsInside(value) || !LiveEntry(value)) return;
    LumDoc* doc = DocOfWord(value.word);
    LumObjEntry* entry = LumObjLoad(doc, value.word);
    // An object must not contain itself, not even indirectly, because traversals would then be endless.
    if (entry->container || LumRootOf(doc, container.word) == value.word) Raise(kErrorBelongsElsewhere);
    LumDocGetEntry(doc, value.word)->container = container.word;
}

void LumDetach(LumObj value) {
    if (!IsInside(value)) return;
    LumObjEntry* entry = LiveEntry(value);
    if (!entry) return;
    // Without a container, the value can be passed to LumAttach again.
    entry->container = 0;
    entry->position = kPositionNone;
    entry->flags |= kUnsaved;
}

void LumObjMarkChanged(LumObj obj) {
    LumDoc* doc = DocOfWord(obj.word);
    uint32_t root = LumRootOf(doc, obj.word);
    // Load the object now, because its text can't be found any more after `position` is reset below.
    LumObjEntry* entry = LumObjLoad(doc, root);
    entry->flags |= kUnsaved | kDirty;
    entry->position = kPositionNone;
    LumDocMarkPageModified(doc, root);
    // A change to a direct object that is in no indirect one leaves the document's own flag alone.
    if (IsIndirectWord(root)) doc->dirty = true;
}
