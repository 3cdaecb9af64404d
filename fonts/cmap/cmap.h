// CMaps: tables from the codes of composite fonts to characters, or to other codes.
//
// They come by name, from the resource library, or as streams in documents. Both are text in
// the syntax of PostScript:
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

// A CMap that is not available: no such name, or a text that is invalid.
inline constexpr RTErrorCode kErrorCMap = 0x2003003C;

// Codes are left-aligned, with their first byte in the highest byte. The unused bytes of shorter
// codes are 0 in `low` and 0xFF in `high`, so that codes of all lengths can be compared.
struct PDCMapRange {
    uint32_t low, high;
    uint32_t value; // of the first code; a place in the map's strings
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
    bool IsVertical() const { return vertical_; } // as its text says

private:
    friend class PDCMapBuilder;

    using Ranges = std::vector<PDCMapRange, RTAllocator<PDCMapRange>>;

    PDCode Find(const uint8_t* text, int32_t length, bool characters) const;
    int32_t LengthOf(const uint8_t* text, int32_t length) const;

    Ranges characters_, notdefs_; // sorted, apart from each other
    Ranges codeSpace_;
    std::string strings_;
    int32_t shortest_ = 1, longest_ = 4;
    bool vertical_ = false;
};

// Collects ranges. Where they overlap, the one added last holds.
class PDCMapBuilder {
public:
    // Codes of one to four bytes, as numbers. Each byte of a code runs from that of `low` to that
    // of `high`. False when they don't, or when there are too many.
    bool Add(uint32_t low, uint32_t high, int length, PDCode::Kind kind, uint32_t value, int valueLength);
    bool AddText(uint32_t low, uint32_t high, int length, std::string_view text);
    bool AddCodeSpace(uint32_t low, uint32_t high, int length);

    void SetFont(int number) { font_ = uint8_t(number); } // of the ranges that follow
    void SetVertical(bool vertical) { map_->vertical_ = vertical; }
    void AddAll(const PDCMap& other);

    std::shared_ptr<const PDCMap> Finish();

private:
    static void JoinNeighbors(PDCMap::Ranges* ranges);
    bool AddRows(uint32_t low, uint32_t high, int length, PDCMapRange range);

    std::shared_ptr<PDCMap> map_ = std::make_shared<PDCMap>();
    uint8_t font_ = 0;
};

// Reads the text of a CMap. Raises kErrorCMap; the builder then contains everything before the error.
void PDCMapRead(RTStm* text, PDCMapBuilder* builder);
std::shared_ptr<const PDCMap> PDCMapParse(RTStm* text);

// One of the predefined CMaps, which is kept as long as it is referenced. Raises kErrorCMap.
std::shared_ptr<const PDCMap> PDAcquireCMapByName(RTAtom name);

// The CMap that the Encoding of a composite font stands for: a name or a stream. Null for
// anything else.
std::shared_ptr<const PDCMap> PDFontAcquireCMap(LumObj encoding);
