// The ways in which the tables of a TrueType or OpenType file name glyphs: by Unicode value, by
// a symbol font's own codes, by Mac codes, and by glyph names. Real fonts have any combination
// of them.
// Internal to fonts.
#pragma once

#include "fontengine/truetype/char_map.h"

#include <memory>
#include <string>
#include <unordered_map>

class FSCharMaps {
public:
    // The record's source has the file's bytes, and outlives this.
    explicit FSCharMaps(const FERec& rec);

    // All of these return 0 where there is no glyph.
    int ByUnicode(uint32_t unicode) const;
    int ByCode(int code) const;         // in the first map that has it
    int ByName(const char* name) const; // as the file has it, or by the Mac code

    // Whether the symbol map or the Mac map has an entry for the code, even one that names glyph 0.
    bool ListsCode(int code) const;

    bool HasAny() const { return hasAny_; }
    bool HasSymbols() const { return hasSymbols_; }

    const std::string& NameOf(int glyph) const; // empty when the file has none

private:
    struct Names {
        std::vector<std::string> byGlyph;
        std::unordered_map<std::string, int> glyphs;
    };
    const Names& PostNames() const;

    const FERec& rec_;
    FECharMap unicode_, symbols_, mac_, other_; // the last one for a national encoding
    std::span<const uint8_t> groups_;           // Unicode beyond 16 bits
    bool hasAny_ = false, hasSymbols_ = false;
    mutable std::unique_ptr<Names> names_;
};
