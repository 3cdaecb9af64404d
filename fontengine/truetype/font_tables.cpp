/*
 * Keeps the directory entries that the constructor reads, and fetches a table's bytes from the
 * font source at each request, cut to the length in its entry.
 */
#include "fontengine/truetype/font_tables.h"

#include "fontengine/truetype/reader.h"

TTSTables::TTSTables(const FERec& rec) : source_(*rec.source) {
    constexpr uint32_t kHeader = 12, kEntry = 16;
    FEBytes header = source_.Data(0, kHeader);
    uint32_t count = uint32_t(TTSReader(header.bytes, 4).U16());
    FEBytes directory = source_.Data(kHeader, count * kEntry);
    if (!directory) FERaise(kTTSNoData, "sfnt: no table directory");
    TTSReader reader(directory.bytes);
    for (uint32_t i = 0; i < count; i++) {
        Table table;
        table.tag = reader.U32();
        reader.Skip(4); // checksum
        table.offset = reader.U32();
        table.length = reader.U32();
        // Empty tables are left out, so Read returns nothing for them and Need raises
        // kTTSMissingTable.
        if (table.length > 0) tables_.push_back(table);
    }
}

const TTSTables::Table* TTSTables::Find(uint32_t tag) const {
    for (const Table& table : tables_)
        if (table.tag == tag) return &table;
    return nullptr;
}

FEBytes TTSTables::Read(uint32_t tag) const { return Find(tag) ? Need(tag) : FEBytes(); }

FEBytes TTSTables::Need(uint32_t tag, uint64_t offset, uint64_t length) const {
    const Table* table = Find(tag);
    if (!table) FERaise(kTTSMissingTable, "sfnt: missing table");
    // In a table of 100 bytes, 8 bytes from offset 96 are cut to 4, and offset 100 gives an empty
    // result without an error.
    if (offset >= table->length) return {};
    length = std::min(length, table->length - offset);
    // The sum has 64 bits, so a large table offset cannot wrap around before the range check.
    uint64_t start = table->offset + offset;
    FEBytes bytes =
        start + length <= UINT32_MAX ? source_.Data(uint32_t(start), uint32_t(length)) : FEBytes();
    if (!bytes) FERaise(kTTSNoData, "sfnt: Callback for table failed");
    return bytes;
}
