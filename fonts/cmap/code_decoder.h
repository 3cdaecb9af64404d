// Splits the strings of a font into codes.
//
// The codes of a simple font have one byte. Those of a composite font are defined by its CMap.
#pragma once

#include <cstdint>

// A character code in a string that is shown, and what the code means.
struct PDCode {
    enum Kind : uint8_t {
        kCode = 0,   // another code, which is `value` and has `valueLength` bytes
        kCID = 1,    // a character of the font's collection, whose CID is `value`
        kNotdef = 2, // no character; `value` is the CID to show instead
        kText = 3,   // the `valueLength` bytes at `text`
        kByte = 3,   // a code of a simple font; `text` is its glyph name, or null
    };

    uint32_t code = 0; // the bytes of the code as a big-endian number
    int32_t length = 1;
    Kind kind = kNotdef;
    uint8_t font = 0; // the font number that the CMap gives to the code (usefont)
    int32_t valueLength = 0;
    uint32_t value = 0;
    const char* text = nullptr;
};

class PDCodeDecoder {
public:
    virtual ~PDCodeDecoder() = default;

    // Returns the first code of a text, which must have at least one byte.
    virtual PDCode Decode(const uint8_t* text, int32_t length) const = 0;

    virtual int32_t CodeLength(const uint8_t* text, int32_t length) const = 0;
};

// The decoder of simple fonts. `names` has the glyph names of the 256 codes, or null for codes without one.
// `names` itself may be null.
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
