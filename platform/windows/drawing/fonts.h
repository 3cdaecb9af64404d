// The fonts of the user interface: maps font names to the host's font files, and characters to pixels.
//
// A font is a face, a style and a size in pixels. Characters that it lacks come from other
// fonts of the host. Guarded by the desk's lock.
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
    std::string face; // as the callers name it: "Helv"
    uint16_t selection = 0;
    int32_t width = 0, height = 0; // of the square that characters are designed in, in units
    Scale scale = {};              // glyphs and metrics are in device pixels of that many
    auto operator<=>(const FontKey&) const = default;
};

inline constexpr int32_t kFractions = 64; // of a pixel

struct Glyph {
    int32_t left = 0, top = 0; // from the place on the base line, to the right and up
    int32_t width = 0, height = 0;
    int32_t advance = 0;
    int32_t exactAdvance = 0; // not rounded, in fractions
    std::vector<uint8_t> coverage;
};

class Font {
public:
    explicit Font(const FontKey& key);

    // Drawn so many quarters of a pixel, 0 to 3, to the right of a pixel's edge.
    const Glyph& GlyphOf(char32_t character, int32_t quarters = 0);
    Font& At(Scale scale);                            // with more pixels
    int32_t ascender = 0, descender = 0, leading = 0; // pixels, all positive
    int32_t average = 0;                              // width
    int32_t size;

private:
    FT_FaceRec_* FaceFor(char32_t character);

    FontKey key_;
    Font* sharp_ = nullptr;           // the last one that At returned
    std::vector<FT_FaceRec_*> faces_; // the font itself, then those that stood in
    std::map<std::pair<char32_t, int32_t>, Glyph> glyphs_;
};

// Kept for the whole run.
Font& FontOf(const FontKey& key);

// "8.Helv", "10.Courier.Bold.Italic": sizes in points, at 96 pixels per inch.
FontKey ParseFontName(std::string_view nameSize);
inline constexpr std::string_view kDefaultFont = "10.Helv";

// The faces that the interface's texts name, and whether the host has a font for a face.
const std::vector<std::string>& StandardFaces();
bool HasFace(const std::string& face);

} // namespace platform
