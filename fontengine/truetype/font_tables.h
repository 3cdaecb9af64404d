// The tables of a TrueType font, fetched through the font services.
#pragma once

#include "fontengine/error.h"
#include "fontengine/font_record.h"

// What the TrueType scaler raises as FEError.
enum TTSErrorCode {
    kTTSNoGlyph = 0x10A,         // no such glyph index
    kTTSPanic = 0x115,           // a program did what it may not do
    kTTSTooLong = 0x116,         // or ran for too long
    kTTSOutOfRange = 0x11F,      // pixels beyond the 16-bit range
    kTTSBadPoints = 0x133,       // more points than the font announces, or points that are invalid
    kTTSBadInstructions = 0x134, // more instructions than the font announces
    kTTSBadContours = 0x135,
    kTTSBadMagic = 0x137,
    kTTSNoCharMap = 0x138,
    kTTSBadGlyph = 0x139, // neither contours nor components
    kTTSNoData = 0x13A,   // the font services have no such bytes
    kTTSMissingTable = 0x13B,
    kTTSBadCharMap = 0x13C, // a format that is not supported
};

constexpr uint32_t TTSTag(const char (&text)[5]) {
    return uint32_t(text[0]) << 24 | uint32_t(text[1]) << 16 | uint32_t(text[2]) << 8 | uint32_t(text[3]);
}

class TTSTables {
public:
    // Reads the font's table directory. Raises an FEError without one.
    explicit TTSTables(const FERec& rec);

    // A whole table; null when the font has none. Raises an FEError when its bytes cannot be obtained.
    FEBytes Read(uint32_t tag) const;

    // The same, but a missing table is an error.
    FEBytes Need(uint32_t tag) const { return Need(tag, 0, UINT32_MAX); }
    // Only a piece; less when the table ends before.
    FEBytes Need(uint32_t tag, uint64_t offset, uint64_t length) const;

private:
    struct Table {
        uint32_t tag, offset, length;
    };
    const Table* Find(uint32_t tag) const;

    FEFontSource& source_;
    std::vector<Table> tables_;
};
