/*
 * Turns CIDs into text by way of one CMap per known collection, read from a resource. FSTextOfCID
 * picks the collection by name and decodes the CID with its table, which TableOf reads on first
 * use and then keeps. Any other collection gets a fixed mapping of printable ASCII.
 */
#include "fonts/collections.h"

#include "fonts/cmap/cmap.h"
#include "platform/control/modules/modules.h"
#include "support/atom.h"
#include "support/error.h"
#include "support/files/stream.h"

#include <algorithm>
#include <map>
#include <string_view>

extern "C" const platform::ResourceEntry pdcore_resources[];

namespace {

constexpr int kResourceType = 1501;
constexpr std::pair<std::string_view, int> kCollections[] = {
    {"Adobe-Japan1", 1}, {"Adobe-GB1", 2}, {"Adobe-CNS1", 3}, {"Adobe-Korea1", 4}, {"Adobe-KR", 5}};

// Returns the table that maps the CIDs of a collection to Unicode. To look up a CID, pass it to
// PDCMap::Decode as a code of two bytes.
std::shared_ptr<const PDCMap> TableOf(int collection) {
    // The tables stay for the life of the process. An entry that is still null is read again at
    // the next call.
    static std::map<int, std::shared_ptr<const PDCMap>> tables;
    auto& table = tables[collection];
    if (table) return table;
    const platform::Resource data = platform::FindResource(pdcore_resources, kResourceType, collection);
    PDCMapBuilder builder;
    if (data)
        RTTryRead([&] {
            const RTStmPtr text(RTMemStmRdOpen(data.data, int32_t(data.size)));
            PDCMapRead(text.get(), &builder);
        });
    return table = builder.Finish();
}

} // namespace

bool FSIsKnownCollection(RTAtom collection) {
    const std::string_view name = RTAtomGetString(collection);
    return std::any_of(std::begin(kCollections), std::end(kCollections),
                       [=](auto& known) { return known.first == name; });
}

PDCode FSTextOfCID(RTAtom collection, uint32_t cid) {
    const std::string_view name = RTAtomGetString(collection);
    for (auto& [known, number] : kCollections) {
        if (name != known) continue;
        // The table's codes have the high byte first, so CID 0x0123 becomes 01 23.
        const uint8_t bytes[] = {uint8_t(cid >> 8), uint8_t(cid)};
        return TableOf(number)->Decode(bytes, 2);
    }
    // Glyph 3 is the space and glyph 97 the tilde: CID 36 gives 36 - 3 + 32 = 65, the letter A.
    constexpr uint32_t kFirst = 3, kLast = 97;
    if (cid < kFirst || cid > kLast) return {};
    return {.kind = PDCode::kCode, .valueLength = 2, .value = cid - kFirst + ' '};
}
