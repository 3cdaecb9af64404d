/*
 * Keeps copies of data in one map, whose key is the document's address with two atoms. The map
 * owns the blocks. An entry left behind by a closed document could be found again for a new
 * document at the same address.
 */
#include "plugins/web/support/doc_data.h"

#include "support/memory.h"

#include <cstring>
#include <map>
#include <tuple>

namespace {

using Entries = std::map<std::tuple<UIDoc*, RTAtom, RTAtom>, RTBlock<>>;

// The data of all documents. Never destroyed, because the viewer's allocator may be gone when the process
// ends.
Entries& Store() {
    static Entries* const entries = new Entries;
    return *entries;
}

} // namespace

bool PlugSupDocDataSet(UIDoc* doc, RTAtom first, RTAtom second, const void* data, int32_t length) {
    RTBlock<> copy(static_cast<uint8_t*>(RTmalloc(length)));
    if (!copy) {
        PlugSupDocDataRemove(doc, first, second);
        return false;
    }
    // The copy is complete before the earlier block is replaced, so `data` may point into that
    // block.
    if (length > 0) std::memcpy(copy.get(), data, size_t(length));
    Store()[{doc, first, second}] = std::move(copy);
    return true;
}

void* PlugSupDocDataGet(UIDoc* doc, RTAtom first, RTAtom second) {
    const auto entry = Store().find({doc, first, second});
    return entry == Store().end() ? nullptr : entry->second.get();
}

bool PlugSupDocDataRemove(UIDoc* doc, RTAtom first, RTAtom second) {
    return Store().erase({doc, first, second}) != 0;
}

void PlugSupDocDataFreeAll() { Store().clear(); }
