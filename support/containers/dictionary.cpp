// Hash tables for programs that link to the core library.
//
// Each bucket is a linked list. An entry consists of a link to the next one, the key, and the value, which
// begins at the next 8-byte boundary after the key.
#include "support/containers/dictionary.h"

#include "support/containers/pool.h"
#include "support/memory.h"

#include <cstring>
#include <memory>
#include <vector>

namespace {

// The header of a pool element. The key follows it directly, so an entry is larger than
// sizeof(Entry).
struct Entry {
    Entry* next;
    uint8_t* Key() { return reinterpret_cast<uint8_t*>(this + 1); }
};

// The remainder is taken after each byte, so the sum cannot overflow and the result is a valid
// index. With 10 buckets, the bytes 3 and 4 give 3, then 3 * 32 + 4 = 100, thus bucket 0.
// `buckets` must not be 0.
uint16_t HashBytes(const void* key, uint16_t keySize, uint16_t buckets) {
    uint32_t hash = 0;
    for (int i = 0; i < keySize; i++) hash = (hash * 32 + static_cast<const uint8_t*>(key)[i]) % buckets;
    return uint16_t(hash);
}

// Returns 1 for equal keys, whereas memcmp returns 0.
int16_t CompareBytes(const void* key, const void* storedKey, uint16_t keySize) {
    return std::memcmp(key, storedKey, keySize) == 0;
}

struct FreePool {
    void operator()(os_ElemPool* pool) const { os_freePool(pool); }
};

} // namespace

struct RTDictionary : RTAllocated {
    uint16_t keySize;
    uint16_t valueSize;
    int32_t valueOffset; // from the start of the key
    RTDictionaryHash hash;
    RTDictionaryCompare compare;
    std::vector<Entry*> buckets;
    // Owns the memory of all entries. The buckets only point into it, so destroying the table
    // frees no entry individually.
    std::unique_ptr<os_ElemPool, FreePool> entries;

    // The index is not checked, so a caller's hash function must stay below the number of buckets.
    Entry*& Bucket(const void* key) { return buckets[hash(key, keySize, uint16_t(buckets.size()))]; }

    // Returns the link that points to the entry of a key, or the null link at the end of its bucket.
    Entry*& Find(const void* key) {
        // Follows the addresses of links instead of entries. The result is thus the bucket itself
        // or the `next` of the preceding entry, and RTDictionaryRemove can unlink by assigning to
        // it.
        Entry** link = &Bucket(key);
        while (*link && compare(key, (*link)->Key(), keySize) != 1) link = &(*link)->next;
        return *link;
    }
};

RTDictionary* RTDictionaryCreate(uint16_t buckets, uint16_t keySize, uint16_t valueSize,
                                 RTDictionaryHash hash, RTDictionaryCompare compare) {
    std::unique_ptr<RTDictionary> dictionary(new RTDictionary);
    dictionary->keySize = keySize;
    dictionary->valueSize = valueSize;
    // Rounds up to a multiple of 8: key sizes of 4 and 8 give 8, and 9 gives 16.
    dictionary->valueOffset = (keySize + 7) & ~7;
    dictionary->hash = hash ? hash : HashBytes;
    dictionary->compare = compare ? compare : CompareBytes;
    dictionary->buckets.resize(buckets);
    int32_t entrySize = int32_t(sizeof(Entry)) + dictionary->valueOffset + valueSize;
    dictionary->entries.reset(os_newPool(entrySize, 0, 0, 0, 0));
    return dictionary.release();
}

void RTDictionaryDestroy(RTDictionary* dictionary) { delete dictionary; }

void RTDictionaryAdd(RTDictionary* dictionary, const void* key, const void* value) {
    // Allocates before any link changes, so a failure leaves the table as it was.
    auto* entry = new (os_newElement(dictionary->entries.get())) Entry{nullptr};
    std::memcpy(entry->Key(), key, dictionary->keySize);
    uint8_t* place = entry->Key() + dictionary->valueOffset;
    if (value)
        std::memcpy(place, value, dictionary->valueSize);
    else
        std::memset(place, 0, dictionary->valueSize);

    // Walks to the end of the chain, because the first of several equal keys must be found first.
    Entry** last = &dictionary->Bucket(key);
    while (*last) last = &(*last)->next;
    *last = entry;
}

void* RTDictionaryFind(RTDictionary* dictionary, const void* key) {
    Entry* entry = dictionary->Find(key);
    return entry ? entry->Key() + dictionary->valueOffset : nullptr;
}

void RTDictionaryReplace(RTDictionary* dictionary, const void* key, const void* value) {
    // `value` must not be null here, unlike in RTDictionaryAdd, unless the value size is 0.
    if (void* place = RTDictionaryFind(dictionary, key)) std::memcpy(place, value, dictionary->valueSize);
}

RTBool RTDictionaryRemove(RTDictionary* dictionary, const void* key) {
    // A reference to the link in the table, not a copy. The assignment below therefore takes the
    // entry out of its chain, and the entry must be saved first.
    Entry*& link = dictionary->Find(key);
    if (!link) return false;
    Entry* entry = link;
    link = entry->next;
    os_freeElement(dictionary->entries.get(), entry);
    return true;
}

void RTDictionaryEnum(RTDictionary* dictionary, RTDictionaryEnumProc procedure, RTWord clientData) {
    for (Entry* entry : dictionary->buckets) {
        while (entry) {
            // Read before the call, because the procedure may free this entry. It must not remove
            // the following one, whose address is already held here.
            Entry* next = entry->next;
            if (!procedure(clientData, entry->Key(), entry->Key() + dictionary->valueOffset)) return;
            entry = next;
        }
    }
}
