// Finds glyphs through the tables of a TrueType or OpenType file: by Unicode value, by the codes of a symbol
// font, by Mac codes, and by glyph names.
// Internal to fonts.
#pragma once

#include "fontengine/truetype/char_map.h"

#include <memory>
#include <string>
#include <unordered_map>

class FSCharMaps {
public:
    // Reads the font file through `rec.source`, which must keep the bytes of the file in memory. `rec` must
    // outlive this object.
    explicit FSCharMaps(const FERec& rec);

    // These functions return the number of a glyph, or 0 if there is none.
    int ByUnicode(uint32_t unicode) const;
    int ByCode(int code) const;         // looks in one map after the other, symbols first
    int ByName(const char* name) const; // uses the Mac code of the name, or the names in the file

    // Whether the symbol map or the Mac map has an entry for the code, even one that names glyph 0.
    bool ListsCode(int code) const;

    bool HasAny() const { return hasAny_; }
    bool HasSymbols() const { return hasSymbols_; }

    const std::string& NameOf(int glyph) const; // empty if the file has no name for the glyph

private:
    struct Names {
        std::vector<std::string> byGlyph;
        std::unordered_map<std::string, int> glyphs;
    };
    const Names& PostNames() const;

    const FERec& rec_;
    FECharMap unicode_, symbols_, mac_, other_; // `other_` has a national encoding
    std::span<const uint8_t> groups_;           // the groups of a map that has all of Unicode
    bool hasAny_ = false, hasSymbols_ = false;
    mutable std::unique_ptr<Names> names_;
};
