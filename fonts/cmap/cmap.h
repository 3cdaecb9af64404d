// CMaps: tables that map the codes of fonts to characters, to other codes or to text.
//
// A CMap is predefined or a stream in a document. It has the syntax of PostScript:
//
//     1 begincodespacerange <8140> <9FFC> endcodespacerange
//     1 begincidrange <8140> <817E> 633 endcidrange
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "objects/object.h"
#include "support/memory.h"

#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct RTStm;

// The error of a CMap that is unknown or cannot be read.
inline constexpr RTErrorCode kErrorCMap = 0x2003003C;

// A range of codes, and what they stand for. `low` and `high` are the first and the last code.
//
// - In PDCMap::characters_ and PDCMap::notdefs_, the first byte of a code is the highest byte of `low` and
//   `high`. The unused bytes of shorter codes are 0 in `low` and 0xFF in `high`.
// - In PDCMap::codeSpace_, the last byte of a code is the lowest byte of `low` and `high`. A code is in the
//   range only if each of its bytes is between the corresponding bytes of `low` and `high`.
struct PDCMapRange {
    uint32_t low, high;
    uint32_t value; // the value of the first code, or the offset of its text in the map's strings
    uint8_t length, valueLength, font;
    PDCode::Kind kind;

    int Shift() const { return 32 - 8 * length; }
};

class PDCMap final : public PDCodeDecoder {
public:
    PDCode Decode(const uint8_t* text, int32_t length) const override { return Find(text, length, true); }
    int32_t CodeLength(const uint8_t* text, int32_t length) const override {
        return Find(text, length, false).length;
    }
    bool IsVertical() const { return vertical_; } // whether the map is for vertical text

private:
    friend class PDCMapBuilder;

    using Ranges = std::vector<PDCMapRange, RTAllocator<PDCMapRange>>;

    PDCode Find(const uint8_t* text, int32_t length, bool characters) const;
    int32_t LengthOf(const uint8_t* text, int32_t length) const;

    Ranges characters_, notdefs_; // sorted, and without overlaps
    Ranges codeSpace_;
    std::string strings_;
    int32_t shortest_ = 1, longest_ = 4;
    bool vertical_ = false;
};

// Creates a CMap from ranges of codes. If a code is in several ranges, the range that was added last counts.
// Ranges of the kind kNotdef count only for codes in no other range.
class PDCMapBuilder {
public:
    // These functions add a range of codes with `length` bytes (1 to 4). Each byte of a code can have any
    // value from the corresponding byte of `low` to that of `high`. They return false if the range is
    // invalid, or if there are too many ranges or too much text.
    bool Add(uint32_t low, uint32_t high, int length, PDCode::Kind kind, uint32_t value, int valueLength);
    bool AddText(uint32_t low, uint32_t high, int length, std::string_view text);
    bool AddCodeSpace(uint32_t low, uint32_t high, int length);

    void SetFont(int number) { font_ = uint8_t(number); } // for later calls of Add and AddText
    void SetVertical(bool vertical) { map_->vertical_ = vertical; }
    void AddAll(const PDCMap& other);

    // Returns the CMap. The builder is empty afterwards.
    std::shared_ptr<const PDCMap> Finish();

private:
    static void JoinNeighbors(PDCMap::Ranges* ranges);
    bool AddRows(uint32_t low, uint32_t high, int length, PDCMapRange range);

    std::shared_ptr<PDCMap> map_ = std::make_shared<PDCMap>();
    uint8_t font_ = 0;
};

// Reads the text of a CMap, and adds its ranges to `builder`. Raises kErrorCMap if the text is invalid.
// `builder` then has everything before the error.
void PDCMapRead(RTStm* text, PDCMapBuilder* builder);
std::shared_ptr<const PDCMap> PDCMapParse(RTStm* text);

// Returns a predefined CMap. Raises kErrorCMap if there is no CMap with this name.
std::shared_ptr<const PDCMap> PDAcquireCMapByName(RTAtom name);

// Returns the CMap of a composite font. `encoding` is the Encoding entry of its dictionary. Returns null if
// this is neither a name nor a stream. Raises kErrorCMap if the CMap is unknown or invalid.
std::shared_ptr<const PDCMap> PDFontAcquireCMap(LumObj encoding);
