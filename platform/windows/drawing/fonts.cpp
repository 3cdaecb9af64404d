#include "platform/windows/drawing/fonts.h"

#include "platform/control/modules/late_fontconfig.h"
#include "platform/windows/drawing/late_freetype.h"

#include <algorithm>
#include <charconv>

namespace platform {

namespace {

// The name of a face that programs use, and the font families of the host that can stand for it, the best one
// first.
struct Standing {
    std::string_view face;
    std::vector<const char*> families;
};
// Returns the faces that programs use, and the host's fonts for them. "Helv" and "Helvetica" are the fonts of
// menus, dialogs and panes, so both stand for the same font. "Arial" is used for documents, so its characters
// need the widths that documents expect.
const std::vector<Standing>& Table() {
    static const std::vector<Standing> table = {
        {"Helv", {"Open Sans", "Noto Sans", "Liberation Sans", "Nimbus Sans", "sans-serif"}},
        {"Helvetica", {"Open Sans", "Noto Sans", "Liberation Sans", "Nimbus Sans", "sans-serif"}},
        {"Helv Combined", {"Open Sans", "Noto Sans", "Noto Sans CJK JP", "Nimbus Sans", "sans-serif"}},
        {"Arial", {"Nimbus Sans", "Liberation Sans", "Arial"}},
        {"Tms Rmn", {"Nimbus Roman", "Liberation Serif", "serif"}},
        {"Times New Roman", {"Nimbus Roman", "Liberation Serif", "serif"}},
        {"Courier", {"Nimbus Mono PS", "Liberation Mono", "monospace"}},
        {"Symbol Set", {"Standard Symbols PS", "Symbol"}},
        {"System Monospaced", {"Noto Sans Mono", "DejaVu Sans Mono", "Liberation Mono", "monospace"}},
    };
    return table;
}

FcPattern* PatternOf(const FontKey& key) {
    FcPattern* pattern = FcPatternCreate();
    auto add = [&](const char* family) {
        FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
    };
    auto standing =
        std::find_if(Table().begin(), Table().end(), [&](const Standing& s) { return s.face == key.face; });
    if (standing == Table().end())
        add(key.face.c_str());
    else
        std::for_each(standing->families.begin(), standing->families.end(), add);
    FcPatternAddInteger(pattern, FC_WEIGHT, key.selection & 2 ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(pattern, FC_SLANT, key.selection & 1 ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(pattern, FC_SCALABLE, FcTrue);
    return pattern;
}

FT_Face Open(const char* file, int index, const FontKey& key) {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    FT_Face face = nullptr;
    if (FT_New_Face(library, file, index, &face) != 0) return nullptr;
    // The size is in 64ths of a pixel, because a scaled size need not be a whole number.
    FT_Set_Char_Size(face, key.scale.Pixel(key.width * kFractions), key.scale.Pixel(key.height * kFractions),
                     0, 0);
    return face;
}

// Opens the font of the user interface. Returns null for any other font, or if the file of this font is
// missing. The folder of this font is known, so most programs need not read the host's list of fonts before
// they show anything.
FT_Face OpenKnown(const FontKey& key) {
    static constexpr const char* kFiles[] = {"Regular", "Italic", "Bold", "BoldItalic"};
    if (key.face != "Helv" && key.face != "Helvetica") return nullptr;
    const std::string folder = "/usr/share/fonts/truetype/open-sans/";
    return Open((folder + "OpenSans-" + kFiles[key.selection & 3] + ".ttf").c_str(), 0, key);
}

// Opens the host's font that matches a pattern best. Deletes the pattern.
FT_Face OpenMatch(FcPattern* pattern, const FontKey& key) {
    FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
    FcDefaultSubstitute(pattern);
    FcResult result;
    FcPattern* match = FcFontMatch(nullptr, pattern, &result);
    FcPatternDestroy(pattern);
    FcChar8* file = nullptr;
    int index = 0;
    FT_Face face = nullptr;
    if (match && FcPatternGetString(match, FC_FILE, 0, &file) == FcResultMatch) {
        FcPatternGetInteger(match, FC_INDEX, 0, &index);
        face = Open(reinterpret_cast<const char*>(file), index, key);
    }
    if (match) FcPatternDestroy(match);
    return face;
}

} // namespace

Font::Font(const FontKey& key) : size(key.height), key_(key) {
    const bool hasLibraries = fontconfig.Load() && freetype.Load();
    FT_Face face = hasLibraries ? OpenKnown(key) : nullptr;
    if (hasLibraries && !face) face = OpenMatch(PatternOf(key), key);
    // Without fonts, a text takes up space but is not visible.
    if (!face) {
        ascender = key.height * 4 / 5, descender = key.height - ascender, average = key.width / 2;
        return;
    }
    faces_.push_back(face);
    const FT_Size_Metrics& metrics = face->size->metrics;
    ascender = int32_t((metrics.ascender + 63) >> 6);
    descender = int32_t((-metrics.descender + 63) >> 6);
    leading = std::max(0, int32_t(metrics.height >> 6) - ascender - descender);
    // Some fonts do not count accents on capital letters as a part of the ascender. So a part of the gap
    // between lines is added to the ascender.
    if (FT_IS_SCALABLE(face) && face->ascender - face->descender <= face->units_per_EM) {
        const int32_t forAccents = (key.height + 4) / 6;
        ascender += forAccents;
        leading = std::max(0, leading - forAccents);
    }
    average = GlyphOf('x').advance;
}

Font& Font::At(Scale scale) {
    if (scale == key_.scale) return *this;
    if (!sharp_ || sharp_->key_.scale != scale) {
        FontKey key = key_;
        key.scale = scale;
        sharp_ = &FontOf(key);
    }
    return *sharp_;
}

FT_FaceRec_* Font::FaceFor(char32_t character) {
    for (FT_Face face : faces_)
        if (FT_Get_Char_Index(face, character)) return face;
    if (faces_.empty()) return nullptr;
    FcPattern* pattern = PatternOf(key_);
    FcCharSet* characters = FcCharSetCreate();
    FcCharSetAddChar(characters, character);
    FcPatternAddCharSet(pattern, FC_CHARSET, characters);
    FcPatternAddBool(pattern, FC_COLOR, FcFalse); // the color pictures of emoji cannot be drawn
    FcCharSetDestroy(characters);
    FT_Face face = OpenMatch(pattern, key_);
    if (face && FT_Get_Char_Index(face, character)) {
        faces_.push_back(face);
        return face;
    }
    if (face) FT_Done_Face(face);
    return faces_.front(); // shows the font's symbol for missing characters
}

const Glyph& Font::GlyphOf(char32_t character, int32_t quarters) {
    auto [found, fresh] = glyphs_.try_emplace({character, quarters});
    Glyph& glyph = found->second;
    if (!fresh) return glyph;
    FT_Face face = FaceFor(character);
    glyph.advance = key_.scale.Pixel(key_.width) / 2;
    glyph.exactAdvance = glyph.advance * kFractions;
    FT_Vector shift = {quarters * kFractions / 4, 0};
    if (face) FT_Set_Transform(face, nullptr, &shift); // hinting is only vertical and does not undo this
    if (!face || FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_TARGET_LIGHT) != 0) return glyph;
    const FT_GlyphSlot slot = face->glyph;
    glyph.advance = int32_t((slot->advance.x + 32) >> 6);
    glyph.exactAdvance = int32_t(slot->linearHoriAdvance / (65536 / kFractions));
    glyph.left = slot->bitmap_left;
    glyph.top = slot->bitmap_top;
    if (slot->bitmap.pixel_mode != FT_PIXEL_MODE_GRAY) return glyph;
    glyph.width = int32_t(slot->bitmap.width);
    glyph.height = int32_t(slot->bitmap.rows);
    glyph.coverage.resize(size_t(glyph.width) * size_t(glyph.height));
    for (int32_t y = 0; y < glyph.height; y++)
        std::copy_n(slot->bitmap.buffer + ptrdiff_t(y) * slot->bitmap.pitch, glyph.width,
                    glyph.coverage.begin() + ptrdiff_t(y) * glyph.width);
    return glyph;
}

Font& FontOf(const FontKey& key) {
    static auto* fonts = new std::map<FontKey, std::unique_ptr<Font>>;
    std::unique_ptr<Font>& font = (*fonts)[key];
    if (!font) font = std::make_unique<Font>(key);
    return *font;
}

FontKey ParseFontName(std::string_view name) {
    FontKey key;
    int points = 0;
    auto [end, error] = std::from_chars(name.data(), name.data() + name.size(), points);
    if (error != std::errc() || points <= 0) points = 10;
    key.height = key.width = (std::clamp(points, 1, 1000) * 96 + 36) / 72;
    name.remove_prefix(size_t(end - name.data()));
    if (name.starts_with('.')) name.remove_prefix(1);
    auto cut = [&](std::string_view suffix, uint16_t bit) {
        if (!name.ends_with(suffix)) return false;
        name.remove_suffix(suffix.size());
        key.selection |= bit;
        return true;
    };
    while (cut(".Bold", 2) || cut(".Italic", 1) || cut(" Bold", 2) || cut(" Italic", 1)) {
    }
    key.face = name;
    return key;
}

const std::vector<std::string>& StandardFaces() {
    static const auto* faces = [] {
        auto* made = new std::vector<std::string>;
        for (const Standing& standing : Table()) made->emplace_back(standing.face);
        return made;
    }();
    return *faces;
}

bool HasFace(const std::string& face) {
    if (std::find(StandardFaces().begin(), StandardFaces().end(), face) != StandardFaces().end()) return true;
    if (!fontconfig.Load()) return false;
    FcPattern* pattern = FcPatternCreate();
    FcPatternAddString(pattern, FC_FAMILY, reinterpret_cast<const FcChar8*>(face.c_str()));
    FcObjectSet* objects = FcObjectSetCreate();
    FcObjectSetAdd(objects, FC_FILE);
    FcFontSet* fonts = FcFontList(nullptr, pattern, objects);
    bool any = fonts && fonts->nfont > 0;
    if (fonts) FcFontSetDestroy(fonts);
    FcObjectSetDestroy(objects);
    FcPatternDestroy(pattern);
    return any;
}

} // namespace platform
