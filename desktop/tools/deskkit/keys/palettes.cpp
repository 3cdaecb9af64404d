// Converts the settings of palettes to setup strings: the size of the grid, and the contents of its cells.
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/keys/key_writer.h"

#include <algorithm>

using namespace deskkit;

namespace {

constexpr uint16_t kColumnsTag = 1000, kRowsTag = 1001, kFirstCellTag = 1050;

// Appends the contents of all cells of a palette. The loop goes through the tags of the block and not through
// the grid, because a damaged record can claim any grid size.
void WriteCells(std::string* setup, const SavedClassBlock& block, const char* keyword, size_t cellSize,
                std::string (*textOf)(const FixedRecord& cell)) {
    KeyWriter keys(setup, block);
    const uint64_t count = uint64_t(keys.Long(kColumnsTag).value_or(0)) * keys.Long(kRowsTag).value_or(0);
    std::vector<uint16_t> tags;
    for (const SavedClassTag& tag : block.tags)
        if (tag.number >= kFirstCellTag && tag.number < kFirstCellTag + count) tags.push_back(tag.number);
    std::ranges::sort(tags);
    tags.erase(std::unique(tags.begin(), tags.end()), tags.end());

    std::vector<std::string> values;
    for (uint16_t tag : tags)
        if (const FixedRecord cell = keys.Record(tag, cellSize)) values.push_back(textOf(cell));
    if (!values.empty()) keys.Raw(keyword, Joined(values));
}

} // namespace

void GetWPPaletteOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    KeyWriter keys(setup, block);
    uint16_t tag = kColumnsTag;
    for (const char* keyword :
         {"XCELLCOUNT", "YCELLCOUNT", "XCELLWIDTH", "YCELLHEIGHT", "XCELLGAP", "YCELLGAP"})
        keys.Number(keyword, keys.Long(tag++));
}

void GetWPFontPaletteOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr size_t kCellSize = 144, kNameOffset = 60;
    WriteCells(setup, block, "FONTS", kCellSize, [](const FixedRecord& cell) {
        const std::string_view name = cell.From(kNameOffset);
        return std::string(name.substr(0, name.find('\0')));
    });
}

void GetWPColorPaletteOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr size_t kCellSize = 8, kColorOffset = 4;
    WriteCells(setup, block, "COLORS", kCellSize,
               [](const FixedRecord& cell) { return desktools::Format("0x%6.6X", cell.Long(kColorOffset)); });
}
