// Font records: parsed fonts in the form that the engine needs.
//
// The parsers of the font services create them. A record has what every glyph needs, such as the encoding,
// hinting values and subroutines. The font data itself stays with the font services, and is read through
// FEFontSource.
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

// Bytes, together with an owner that keeps them in memory. So they can still be read while a glyph is built,
// even if their cache entry is evicted. The owner is null if the bytes exist as long as the font record.
struct FEBytes {
    std::span<const uint8_t> bytes;
    std::shared_ptr<const void> owner;

    explicit operator bool() const { return bytes.data() != nullptr; }
};

// The data of a font, supplied by the font services. Its functions may raise an RTError, for example if the
// file is still arriving.
class FEFontSource {
public:
    virtual ~FEFontSource() = default;

    // Returns the decrypted program of a glyph, or null if there is none.
    virtual FEBytes CharString(int /*dict*/, int /*glyph*/) { return {}; }

    // Returns `length` bytes of a TrueType or OpenType font, starting at `offset`, or null if not all of them
    // exist.
    virtual FEBytes Data(uint32_t /*offset*/, uint32_t /*length*/) { return {}; }
};

// A list of small byte strings in a single block of memory.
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

// The alignment zones of a font, in the font's order. `bottomMask` has a bit for each zone. It is set for
// bottom zones, which align the lower edges of letters. The other zones align upper edges.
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

// The hinting values and default metrics in the Private dictionary of one master design. Widths and edges are
// in units of character space.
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

// One font dictionary. A Type 1 or TrueType font has one, and a CID-keyed font can have several.
struct FEFontDict {
    int charStringType = 1; // 2 for the programs of most compact fonts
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
    FEByteStrings subrs;                            // decrypted
    std::vector<FEPrivate> masters = {FEPrivate()}; // 1 to kFEMaxMasters
};

class FERec {
public:
    FERec();
    virtual ~FERec() = default;

    const int32_t serial; // unique: no other record ever gets the same number
    std::string name;     // the font's name, as it is written in the font
    std::vector<FEFontDict> dicts = std::vector<FEFontDict>(1);
    std::array<uint16_t, 256> encoding = {}; // glyph by character code
    FEByteStrings globalSubrs;               // only in a compact font
    std::unique_ptr<FEFontSource> source;
    RTWord client = 0; // the font services' object for this font

    bool HasDict(int dict) const { return dict >= 0 && size_t(dict) < dicts.size(); }
};

// The master designs of a multiple-master font, and the design space between them.
struct FEBlend {
    int masterCount = 0, axisCount = 0;
    std::array<Fixed, kFEMaxMasters> defaultWeights = {};
    std::vector<uint8_t> cornerTable; // master at each corner of the design cube, see mm_fit.h
    std::array<std::string, kFEMaxAxes> axisNames;
    // The same coordinate on a design axis in two units. `design` is in the font's own units, such as a
    // weight of 400, and `normal` is in the range from 0 to 1.0.
    struct MapPoint {
        Fixed design, normal;
    };
    std::array<std::vector<MapPoint>, kFEMaxAxes> designMaps;
    std::vector<std::array<Fixed, 4>> masterBoxes; // left, bottom, right, top

    // The advance width of each glyph in each master design. These widths are set only if the font replaces a
    // missing font. They are needed to make its glyphs as wide as those of the missing font.
    std::vector<std::array<int16_t, kFEMaxMasters>> widths;
    // How far the design of each glyph may go beyond the master designs, in the format of
    // MMLimits::FromTable. May be empty.
    std::vector<std::array<int16_t, 8>> limits;
};

// A Type 1 font, or a compact font that is not CID-keyed. Its glyphs have names.
class FET1Rec : public FERec {
public:
    static constexpr uint16_t kNoGlyph = 0xFFFF;

    bool standardEncoding = true; // false if the font has another encoding
    int32_t fontID = 0;           // the font's UniqueID, or 0 if it has none
    uint16_t notdef = 0;

    // Adds a glyph and returns its index. If a name is used several times, FindCharName finds the first
    // glyph.
    int AddGlyph(const std::string& glyph);
    int GlyphCount() const { return int(names_.size()); }
    const std::string& GlyphName(int glyph) const { return *names_[glyph]; }

    uint16_t FindCharName(const std::string& glyph, uint16_t missing) const;
    // Returns the glyph for a code of the standard encoding, or kNoGlyph. Accented glyphs refer to their
    // parts by such codes.
    uint16_t GlyphIndexForCode(int code) const;

    Fixed underlineThickness = 0, underlinePosition = 0, italicAngle = 0;
    std::unique_ptr<FEBlend> blend;

private:
    std::unordered_map<std::string, uint16_t> glyphs_;
    std::vector<const std::string*> names_; // the name of each glyph, which is a key of glyphs_
};

// A CID-keyed font. Its glyphs have numbers (CIDs) instead of names. Each glyph belongs to one of the font
// dictionaries.
class FECIDRec : public FERec {
public:
    std::string registry, ordering;
    int32_t supplement = 0;
    int32_t cidCount = 0;
    int32_t uidBase = 0;

    // `cidMap` has an entry for each CID. The first `fdBytes` bytes of the entry are the index of the glyph's
    // font dictionary in `dicts`. The next `gdBytes` bytes are the index of the glyph's charstring in the
    // font. Both indices are big-endian.
    int fdBytes = 0, gdBytes = 0;
    std::vector<uint8_t, RTAllocator<uint8_t>> cidMap;

    struct Place {
        int dict;
        uint32_t program;
    };
    // Returns the font dictionary and the number of the charstring for the glyph with this CID. If the font
    // does not have this CID, returns those of CID 0.
    Place PlaceOf(int cid) const;

    Fixed underlineThickness = 0, underlinePosition = 0;
};

// A TrueType font. The engine reads its tables through `source`; see fontengine/truetype.
class FETTRec : public FERec {
public:
    int32_t unitsPerEm = 0;
    int32_t glyphCount = 0;
    std::array<Fixed, 4> bbox = {}; // left, bottom, right, top, in thousandths of an em
};
