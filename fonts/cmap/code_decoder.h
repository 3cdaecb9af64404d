// How the strings of a font are split into codes.
//
// Simple fonts have one byte for each code; composite fonts say through a CMap how many bytes
// a code takes and what it stands for.
#pragma once

#include <cstdint>

struct PDCode {
    enum Kind : uint8_t {
        kCode = 0,   // another code, `valueLength` bytes long
        kCID = 1,    // a character of the font's collection
        kNotdef = 2, // none; `value` is the CID to show in its place
        kText = 3,   // the `valueLength` bytes at `text`
        kByte = 3,   // of a simple font: its glyph's name, null for none, is at `text`
    };

    uint32_t code = 0; // the bytes as one number
    int32_t length = 1;
    Kind kind = kNotdef;
    uint8_t font = 0; // which font of a composite one the code belongs to
    int32_t valueLength = 0;
    uint32_t value = 0;
    const char* text = nullptr;
};

class PDCodeDecoder {
public:
    virtual ~PDCodeDecoder() = default;

    // Reads the first code of a text of at least one byte. Never more bytes than there are.
    virtual PDCode Decode(const uint8_t* text, int32_t length) const = 0;

    // Only how many bytes it has.
    virtual int32_t CodeLength(const uint8_t* text, int32_t length) const = 0;
};

// For simple fonts. `names` has the 256 glyph names, null for codes without one; it may be null itself.
class PDByteDecoder final : public PDCodeDecoder {
public:
    explicit PDByteDecoder(const char* const* names = nullptr) : names_(names) {}

    PDCode Decode(const uint8_t* text, int32_t) const override {
        PDCode code = {.code = *text, .kind = PDCode::kByte};
        code.text = names_ ? names_[*text] : nullptr;
        for (const char* end = code.text; end && *end; end++) code.valueLength++;
        return code;
    }
    int32_t CodeLength(const uint8_t*, int32_t) const override { return 1; }

private:
    const char* const* names_;
};
