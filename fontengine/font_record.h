// Font records: font programs as the engine sees them.
//
// The parsers of the font services make them, one class for each kind of program. A record
// holds what every glyph needs: encoding, dictionaries with hinting values and subroutines,
// where the glyphs' programs lie, and the masters of a multiple-master font. The font data
// itself stays with the font services and is fetched through FEFontSource.
#pragma once

#include "fontengine/xform.h"
#include "support/memory.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <unordered_map>
#include <vector>

inline constexpr int kFEMaxMasters = 16;
inline constexpr int kFEMaxAxes = 14;
inline constexpr int kFEMaxStemSnaps = 12;
inline constexpr int kFEMaxZones = 12;

// Bytes together with whatever keeps them in memory. A purge may drop the cache entry
// that they came from while a glyph still reads them.
struct FEBytes {
    std::span<const uint8_t> bytes;
    std::shared_ptr<const void> owner;

    explicit operator bool() const { return bytes.data() != nullptr; }
};

// What the font services supply for a record. Both may raise an RTError, for example
// while the file is still arriving; the glyph can then be asked for again.
class FEFontSource {
public:
    virtual ~FEFontSource() = default;

    // The program of a glyph, not encrypted. Null when there is none.
    virtual FEBytes CharString(int /*dict*/, int /*glyph*/) { return {}; }

    // `length` bytes of a TrueType font at an offset. Null when they are not all there.
    virtual FEBytes Data(uint32_t /*offset*/, uint32_t /*length*/) { return {}; }
};

// Many small byte strings in one block.
class FEByteStrings {
public:
    int count() const { return int(ends_.size()); }
    std::span<const uint8_t> operator[](int i) const {
        uint32_t start = i ? ends_[i - 1] : 0;
        return {data_.data() + start, ends_[i] - start};
    }
    void Add(std::span<const uint8_t> bytes) {
        data_.insert(data_.end(), bytes.begin(), bytes.end());
        ends_.push_back(uint32_t(data_.size()));
    }

private:
    std::vector<uint8_t, RTAllocator<uint8_t>> data_;
    std::vector<uint32_t> ends_;
};

// Alignment zones in the font's order, each with its upper edge first. Bottom zones (the
// baseline and those below it) have their bit set.
struct FEZones {
    struct Zone {
        Fixed upper, lower;
    };
    int count = 0;
    uint32_t bottomMask = 0;
    std::array<Zone, kFEMaxZones> zones = {};
};

struct FEStemSnaps {
    int count = 0;
    std::array<Fixed, kFEMaxStemSnaps> widths = {};
};

// The Private values of one master design. Widths and edges in character units.
struct FEPrivate {
    Fixed stdHW = 0, stdVW = 0;
    FEStemSnaps stemSnapH, stemSnapV;
    FEZones blues, familyBlues;
    Fixed blueScale = 2596; // 0.039625
    Fixed blueFuzz = kFixedOne, blueShift = 7 * kFixedOne;
    bool forceBold = false;
    Fixed defaultSidebearingX = 0, defaultSidebearingY = 0;
    Fixed defaultWidthX = 0, defaultWidthY = 0;
    Fixed nominalWidthX = 0;
};

// One font dictionary. A Type 1 or TrueType font has one, a CID-keyed font several.
struct FEFontDict {
    int charStringType = 1; // 2 for the programs of compact fonts
    FEFontMatrix fontMatrix = kFontMatrix1000;
    std::array<Fixed, 4> fontBBox = {}; // left, bottom, right, top
    int paintType = 0;                  // 2: stroked
    Fixed strokeWidth = 0;
    int languageGroup = 0;
    Fixed expansionFactor = 3932; // 0.06
    Fixed forceBoldThreshold = kFixedHalf;
    int32_t initialRandomSeed = 0;
    int lenIV = 4; // -1: the font's charstrings are not encrypted
    int lenBuildCharArray = 0;
    int32_t subroutineNumberBias = 0, gSubNumberBias = 0;
    FEByteStrings subrs;                            // plain
    std::vector<FEPrivate> masters = {FEPrivate()}; // 1 to kFEMaxMasters
};

class FERec {
public:
    FERec();
    virtual ~FERec() = default;

    const int32_t serial; // no other record ever has it
    std::string name;     // as the program gives it
    std::vector<FEFontDict> dicts = std::vector<FEFontDict>(1);
    std::array<uint16_t, 256> encoding = {}; // glyph by character code
    FEByteStrings globalSubrs;               // of a compact font
    std::unique_ptr<FEFontSource> source;
    RTWord client = 0; // what the font services have built around the record

    // Whether a font dictionary exists.
    bool HasDict(int dict) const { return dict >= 0 && size_t(dict) < dicts.size(); }
};

// The masters of a multiple-master font and the design space between them.
struct FEBlend {
    int masterCount = 0, axisCount = 0;
    std::array<Fixed, kFEMaxMasters> defaultWeights = {};
    std::vector<uint8_t> cornerTable; // master at each corner of the design cube, see mm_fit.h
    std::array<std::string, kFEMaxAxes> axisNames;
    // How an axis's design coordinates (weight 215 to 1200, say) map to 0 .. 1.0.
    struct MapPoint {
        Fixed design, normal;
    };
    std::array<std::vector<MapPoint>, kFEMaxAxes> designMaps;
    std::vector<std::array<Fixed, 4>> masterBoxes; // left, bottom, right, top

    // The advance widths of each glyph in the masters; a font that imitates others needs them.
    std::vector<std::array<int16_t, kFEMaxMasters>> widths;
    // How far beyond the masters the design of each glyph may go (MMLimits::FromTable); may be
    // absent.
    std::vector<std::array<int16_t, 8>> limits;
};

// A Type 1 font: a program with glyphs by name. Compact fonts that are not CID-keyed are
// read into it too.
class FET1Rec : public FERec {
public:
    static constexpr uint16_t kNoGlyph = 0xFFFF;

    bool standardEncoding = true; // false: the font brings an encoding of its own
    int32_t fontID = 0;           // UniqueID, or a number given by the loader
    uint16_t notdef = 0;

    // Returns the new glyph's index. A name that is there already keeps its first glyph.
    int AddGlyph(const std::string& glyph);
    int GlyphCount() const { return int(names_.size()); }
    const std::string& GlyphName(int glyph) const { return *names_[glyph]; }

    // The glyph of a name, or `missing`.
    uint16_t FindCharName(const std::string& glyph, uint16_t missing) const;
    // The glyph of a code of the standard encoding; accents and their letters are given so.
    uint16_t GlyphIndexForCode(int code) const;

    Fixed underlineThickness = 0, underlinePosition = 0, italicAngle = 0;
    std::unique_ptr<FEBlend> blend;

private:
    std::unordered_map<std::string, uint16_t> glyphs_;
    std::vector<const std::string*> names_; // keys of glyphs_
};

// A CID-keyed font: glyphs by number, spread over several dictionaries.
class FECIDRec : public FERec {
public:
    std::string registry, ordering;
    int32_t supplement = 0;
    int32_t cidCount = 0;
    int32_t uidBase = 0;

    // For each CID the dictionary (fdBytes) and the place of the program (gdBytes),
    // big-endian. An offset into the font file, or a glyph index of a compact font.
    int fdBytes = 0, gdBytes = 0;
    std::vector<uint8_t, RTAllocator<uint8_t>> cidMap;

    struct Place {
        int dict;
        uint32_t program;
    };
    Place PlaceOf(int cid) const; // of CID 0 for a number that the font does not have

    Fixed underlineThickness = 0, underlinePosition = 0;
};

// A TrueType font. Its tables are read through the source; see fontengine/truetype.
class FETTRec : public FERec {
public:
    int32_t unitsPerEm = 0;
    int32_t glyphCount = 0;
    std::array<Fixed, 4> bbox = {}; // left, bottom, right, top, in thousandths of an em
};
