// The fonts of the user interface: finds the host's font file for a font name, and the pixels of a character.
//
// Characters that a font lacks come from other fonts of the host. The desk's lock protects all fonts.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/scale.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct FT_FaceRec_;

namespace platform {

struct FontKey {
    std::string face; // the name that programs use, such as "Helv"
    uint16_t selection = 0;
    int32_t width = 0, height = 0; // the em square, in units
    Scale scale = {};              // device pixels per unit, for glyphs and metrics
    auto operator<=>(const FontKey&) const = default;
};

inline constexpr int32_t kFractions = 64; // fractions per pixel

struct Glyph {
    // The offset of the picture's upper left corner from the character's point on the base line. `top` grows
    // upward.
    int32_t left = 0, top = 0;
    int32_t width = 0, height = 0;
    int32_t advance = 0;
    int32_t exactAdvance = 0; // not rounded; in 64ths of a pixel
    std::vector<uint8_t> coverage;
};

class Font {
public:
    explicit Font(const FontKey& key);

    // Returns the picture of a character, shifted to the right by up to three quarters of a pixel.
    const Glyph& GlyphOf(char32_t character, int32_t quarters = 0);
    Font& At(Scale scale);                            // the font for another scale
    int32_t ascender = 0, descender = 0, leading = 0; // in pixels, all positive
    int32_t average = 0;                              // the average width of a character
    int32_t size;

private:
    FT_FaceRec_* FaceFor(char32_t character);

    FontKey key_;
    Font* sharp_ = nullptr;           // the font that At returned last
    std::vector<FT_FaceRec_*> faces_; // the font itself, then fonts for characters that it lacks
    std::map<std::pair<char32_t, int32_t>, Glyph> glyphs_;
};

// Returns the font for a key. Fonts are kept until the program ends.
Font& FontOf(const FontKey& key);

// Parses a font name such as "8.Helv" or "10.Courier.Bold.Italic". It begins with the size in points, which
// is converted to units (logical pixels): 72 points are 96 units.
FontKey ParseFontName(std::string_view nameSize);
inline constexpr std::string_view kDefaultFont = "10.Helv";

// These functions return the faces that the user interface uses, and whether the host has a font for a face.
const std::vector<std::string>& StandardFaces();
bool HasFace(const std::string& face);

} // namespace platform
