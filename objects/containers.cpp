// Arrays and dictionaries. They are locked while they are being changed, because an allocation could evict
// them.
#include "objects/containers.h"

#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"

#include <algorithm>

using namespace objects;

namespace {

LumDoc* DocOfLoaded(LumObj obj, LumType type) {
    LumObjGetBody(obj, type);
    return DocOfWord(obj.word);
}

// Changes a container, and keeps it in memory as long as this object exists.
class Change {
public:
    Change(LumObj obj, LumType type)
        : obj_(obj), type_(type), doc_(DocOfLoaded(obj, type)), lock_(doc_, obj.word) {}

    LumSlots& Slots() const { return *static_cast<LumSlots*>(LumDocGetEntry(doc_, obj_.word)->body); }

    // Makes room for at least `needed` slots. Growing adds spare slots, so that not every new element needs
    // an allocation.
    void Reserve(int32_t needed) {
        LumSlots& old = Slots();
        if (needed <= old.capacity) return;
        int32_t spare = std::min(old.capacity + old.capacity / 2, kMaxSlots);
        LumSlots* grown = LumNewSlots(doc_, std::max(needed, spare));
        std::copy(old.begin(), old.end(), grown->begin());
        grown->count = old.count;
        LumFreeBody(doc_, type_, &old);
        LumDocGetEntry(doc_, obj_.word)->body = grown;
    }

    // Stores a value in a slot. Reserve must have made room for this slot. The old value continues to exist,
    // without a container.
    void Store(int32_t index, LumObj value) {
        LumObj old = index < Slots().count ? Slots()[index] : LumObj();
        if (!IsSameHandle(value, old)) {
            LumAttach(value, obj_);
            LumDetach(old);
        }
        LumSlots& slots = Slots();
        slots[index] = value;
        slots.count = std::max(slots.count, uint16_t(index + 1));
        Finish();
    }

    void Finish() { LumObjMarkChanged(obj_); }

private:
    LumObj obj_;
    LumType type_;
    LumDoc* doc_;
    EntryLock lock_;
};

LumSlots& ArraySlots(LumObj array) { return *static_cast<LumSlots*>(LumObjGetBody(array, kLumArray)); }

LumObj DictOf(LumObj obj) { return LumObjGetType(obj) == kLumStream ? LumStreamDict(obj) : obj; }

LumSlots& DictSlots(LumObj obj) { return *static_cast<LumSlots*>(LumObjGetBody(DictOf(obj), kLumDict)); }

int32_t FindKey(LumSlots& slots, RTAtom key) {
    LumObj name = LumDirectName(key);
    for (int32_t i = 0; i < slots.count; i += 2) {
        if (slots[i].word == name.word) return i + 1;
    }
    return -1;
}

} // namespace

// --- Arrays ----------------------------------------------------------------

LumObj LumNewArray(LumDoc* doc, RTBool indirect, int32_t room) {
    return LumNewComposite(doc, indirect, kLumArray, LumNewSlots(doc, room < 1 ? 4 : room));
}

int32_t LumArrayLength(LumObj array) { return ArraySlots(array).count; }

LumObj LumArrayGet(LumObj array, int32_t index) {
    LumSlots& slots = ArraySlots(array);
    return index >= 0 && index < slots.count ? slots[index] : LumObj();
}

void LumArrayPut(LumObj array, int32_t index, LumObj value) {
    if (index < 0) Raise(kErrorBadParameter);
    if (index >= kMaxSlots) Raise(kErrorTooManyElements);
    Change change(array, kLumArray);
    change.Reserve(index + 1);
    change.Store(index, value);
}

void LumArrayInsert(LumObj array, int32_t index, LumObj value) {
    Change change(array, kLumArray);
    change.Reserve(change.Slots().count + 1);
    LumAttach(value, array);
    LumSlots& slots = change.Slots();
    LumObj* place = slots.begin() + std::clamp<int32_t>(index, 0, slots.count);
    std::copy_backward(place, slots.end(), slots.end() + 1);
    slots.count++;
    *place = value;
    change.Finish();
}

void LumArrayRemove(LumObj array, LumObj value) {
    int32_t index = LumArrayFind(array, value);
    if (index < 0) return;
    Change change(array, kLumArray);
    LumDetach(change.Slots()[index]);
    LumSlots& slots = change.Slots();
    std::copy(slots.begin() + index + 1, slots.end(), slots.begin() + index);
    slots[--slots.count] = {};
    change.Finish();
}

// An element is skipped without a comparison if its LumObj::word differs from that of `value`. But if `value`
// is null, all elements are compared, because nulls can have different words. A comparison can load the
// element and thereby evict the array, so the address of the slots is determined again after it.
int32_t LumArrayFind(LumObj array, LumObj value) {
    const bool isNull = LumObjIsNull(value);
    LumSlots* slots = &ArraySlots(array);
    for (int32_t i = 0; i < slots->count; i++) {
        const LumObj element = (*slots)[i];
        if (element.word != value.word && !isNull) continue;
        if (LumObjEqual(value, element)) return i;
        slots = &ArraySlots(array);
    }
    return -1;
}

void LumArraySetLength(LumObj array, int32_t length) {
    if (length < 0) Raise(kErrorBadParameter);
    int32_t count = LumArrayLength(array);
    if (length > count) return LumArrayPut(array, length - 1, {});
    Change change(array, kLumArray);
    for (int32_t i = length; i < count; i++) LumDetach(change.Slots()[i]);
    LumSlots& slots = change.Slots();
    std::fill(slots.begin() + length, slots.end(), LumObj());
    slots.count = uint16_t(length);
    change.Finish();
}

int32_t LumArrayToFixedVec(LumObj array, int32_t count, Fixed* numbers) {
    count = std::min(count, LumArrayLength(array));
    for (int32_t i = 0; i < count; i++) numbers[i] = LumFixedValue(LumArrayGet(array, i));
    return count;
}

// --- Dictionaries ----------------------------------------------------------

LumObj LumNewDict(LumDoc* doc, RTBool indirect, int32_t room) {
    if (room > kMaxSlots / 2) Raise(kErrorTooManyElements);
    return LumNewComposite(doc, indirect, kLumDict, LumNewSlots(doc, room < 1 ? 4 : 2 * room));
}

LumObj LumDictGet(LumObj dict, RTAtom key) {
    LumSlots& slots = DictSlots(dict);
    int32_t index = FindKey(slots, key);
    return index < 0 ? LumObj() : slots[index];
}

RTBool LumDictKnown(LumObj dict, RTAtom key) { return !LumObjIsNull(LumDictGet(dict, key)); }

int32_t LumDictLength(LumObj dict) { return DictSlots(dict).count / 2; }

void LumDictPut(LumObj dict, RTAtom key, LumObj value) {
    Change change(DictOf(dict), kLumDict);
    int32_t index = FindKey(change.Slots(), key);
    if (index >= 0) return change.Store(index, value);
    LumRetainName(DocOfWord(dict.word), key);
    index = change.Slots().count + 1;
    change.Reserve(index + 1);
    change.Store(index, value);
    change.Slots()[index - 1] = LumDirectName(key);
}

void LumDictRemove(LumObj dict, RTAtom key) {
    Change change(DictOf(dict), kLumDict);
    int32_t index = FindKey(change.Slots(), key);
    if (index < 0) return;
    LumDetach(change.Slots()[index]);
    LumSlots& slots = change.Slots();
    slots.count -= 2;
    slots[index - 1] = slots[slots.count];
    slots[index] = slots[slots.count + 1];
    slots[slots.count] = slots[slots.count + 1] = {};
    change.Finish();
}

void LumDictUnhook(LumObj dict, RTAtom key) {
    Change change(DictOf(dict), kLumDict);
    int32_t index = FindKey(change.Slots(), key);
    if (index >= 0) change.Store(index, {});
}
