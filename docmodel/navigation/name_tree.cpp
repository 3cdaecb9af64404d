/*
 * Finds the value of a key in a name tree by walking down from the given node. At a node with
 * Kids, their Limits decide which one kid can hold the key, and the walk goes on there; at a node
 * without Kids, its Names are searched and that result is final. A step limit ends the walk if
 * damaged kids lead back to an earlier node.
 */
#include "docmodel/navigation/name_tree.h"

#include "objects/containers.h"
#include "objects/storage/store.h"

#include <algorithm>
#include <string_view>

static int Compare(std::string_view key, LumObj limit) { return key.compare(LumStringCopy(limit)); }

// Returns the node in `kids` whose Limits include `key`, or null.
static LumObj KidFor(LumObj kids, std::string_view key) {
    int32_t low = 0, high = LumArrayLength(kids) - 1;
    while (low <= high) {
        const int32_t middle = low + (high - low) / 2;
        const LumObj kid = LumArrayGet(kids, middle);
        const LumObj limits = LumDictGet(kid, atom::Limits);
        // Both Limits belong to the range. With kids (a) to (chap) and (chapter 2) to (x), the key
        // "chapter" lies in the gap: low becomes 1, then high becomes 0, and the result is null.
        if (Compare(key, LumArrayGet(limits, 0)) < 0)
            high = middle - 1;
        else if (Compare(key, LumArrayGet(limits, 1)) > 0)
            low = middle + 1;
        else
            return kid;
    }
    return {};
}

static LumObj ValueIn(LumObj names, std::string_view key) {
    auto order = [&](int32_t pair) {
        int32_t length = 0;
        const uint8_t* bytes = LumStringValue(LumArrayGet(names, 2 * pair), &length);
        return key.compare(std::string_view(reinterpret_cast<const char*>(bytes), size_t(length)));
    };
    const int32_t count = LumArrayLength(names) / 2;
    // Find the first name that is not before `key`. If the file has a name several times, the first one
    // counts.
    int32_t first = 0;
    for (int32_t end = count; first < end;) {
        const int32_t middle = first + (end - first) / 2;
        if (order(middle) > 0)
            first = middle + 1;
        else
            end = middle;
    }
    if (first < count && order(first) == 0) return LumArrayGet(names, 2 * first + 1);
    // Compare all names, because some files don't have them in order.
    for (int32_t i = 0; i < count; i++)
        if (order(i) == 0) return LumArrayGet(names, 2 * i + 1);
    return {};
}

LumObj PDNameTreeLookup(LumObj tree, const void* key, int32_t length) {
    // A negative length counts as an empty key, because size_t would turn it into a huge one.
    const std::string_view wanted(static_cast<const char*>(key), size_t(std::max(length, 0)));
    if (LumObjIsNull(tree)) return {};
    for (StepLimit steps(LumObjGetDoc(tree)); !LumObjIsNull(tree) && steps.Next();) {
        const LumObj kids = LumDictGet(tree, atom::Kids);
        if (LumObjIsNull(kids)) {
            const LumObj names = LumDictGet(tree, atom::Names);
            return LumObjIsNull(names) ? LumObj() : ValueIn(names, wanted);
        }
        tree = KidFor(kids, wanted);
    }
    return {};
}
