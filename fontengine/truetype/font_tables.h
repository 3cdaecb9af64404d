// Reads the tables of a TrueType or OpenType font through the font services.
#pragma once

#include "fontengine/error.h"
#include "fontengine/font_record.h"

// The TrueType scaler's own codes for FEError.
enum TTSErrorCode {
    kTTSNoGlyph = 0x10A,         // no such glyph index
    kTTSPanic = 0x115,           // a program did something that is not allowed
    kTTSTooLong = 0x116,         // a program ran for too long
    kTTSOutOfRange = 0x11F,      // positions in pixels do not fit into 16 bits
    kTTSBadPoints = 0x133,       // more points than the font declares, or invalid points
    kTTSBadInstructions = 0x134, // more instructions than the font declares
    kTTSBadContours = 0x135,
    kTTSBadMagic = 0x137,
    kTTSNoCharMap = 0x138,
    kTTSBadGlyph = 0x139, // the glyph's data is damaged
    kTTSNoData = 0x13A,   // the font services have no such bytes
    kTTSMissingTable = 0x13B,
    kTTSBadCharMap = 0x13C, // the format of the map is not supported
};

constexpr uint32_t TTSTag(const char (&text)[5]) {
    return uint32_t(text[0]) << 24 | uint32_t(text[1]) << 16 | uint32_t(text[2]) << 8 | uint32_t(text[3]);
}

class TTSTables {
public:
    // Reads the font's table directory. Raises an FEError if there is none.
    explicit TTSTables(const FERec& rec);

    // Returns a whole table, or null if the font does not have it. Raises an FEError if it cannot be read.
    FEBytes Read(uint32_t tag) const;

    // Returns a whole table. Raises an FEError if it is missing or cannot be read.
    FEBytes Need(uint32_t tag) const { return Need(tag, 0, UINT32_MAX); }
    // Returns `length` bytes of a table from `offset` on, or fewer if the table ends before. Raises an
    // FEError if the table is missing or cannot be read.
    FEBytes Need(uint32_t tag, uint64_t offset, uint64_t length) const;

private:
    struct Table {
        uint32_t tag, offset, length;
    };
    const Table* Find(uint32_t tag) const;

    FEFontSource& source_;
    std::vector<Table> tables_;
};
