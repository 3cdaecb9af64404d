// A font with a known name is first looked for in two known folders. They have all fonts that the system
// requires, so most programs never read the host's list of fonts, which takes long.
#include "platform/control/font_files.h"

#include "platform/control/modules/late_fontconfig.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

namespace platform {

namespace {

struct KnownPlace {
    const char *folder, *ending;
    bool type1;
};
// The order matters, because FindFontByName takes the first file that it can map. The .otf file
// therefore wins unless the caller needs Type 1.
constexpr KnownPlace kKnownPlaces[] = {
    {"/usr/share/fonts/opentype/urw-base35/", ".otf", false},
    {"/usr/share/fonts/type1/urw-base35/", ".t1", true},
};

// Returns an empty FontFile if the file cannot be opened, is not a regular file or has no bytes.
// mmap would reject a length of 0.
FontFile Map(const std::string& hostPath, int face) {
    const int file = open(hostPath.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return {};
    struct stat status;
    void* data = MAP_FAILED;
    if (fstat(file, &status) == 0 && S_ISREG(status.st_mode) && status.st_size > 0)
        data = mmap(nullptr, size_t(status.st_size), PROT_READ, MAP_PRIVATE, file, 0);
    // The mapping remains valid without the descriptor.
    close(file);
    if (data == MAP_FAILED) return {};
    const auto size = size_t(status.st_size);
    // The deleter keeps the size, which munmap needs. Copies of the FontFile share the mapping,
    // and the last one to go removes it.
    return {{data, [size](void* mapped) { munmap(mapped, size); }},
            static_cast<const uint8_t*>(data),
            size,
            face};
}

struct DropPattern {
    void operator()(FcPattern* pattern) const { FcPatternDestroy(pattern); }
};
using Pattern = std::unique_ptr<FcPattern, DropPattern>;

const FcChar8* Text(const std::string& text) { return reinterpret_cast<const FcChar8*>(text.c_str()); }

// Adds the host's substitutions and the defaults to `wanted`, which FcFontMatch expects to be done
// before. The result is the nearest font, not necessarily one with all the wanted properties, so
// callers must check those that they insist on.
Pattern Match(const Pattern& wanted) {
    FcConfigSubstitute(nullptr, wanted.get(), FcMatchPattern);
    FcDefaultSubstitute(wanted.get());
    FcResult result;
    return Pattern(FcFontMatch(nullptr, wanted.get(), &result));
}

FontFile Open(const Pattern& match) {
    FcChar8* path = nullptr;
    int face = 0;
    // `path` points into the pattern, so it must not be freed and is valid only as long as
    // `match`.
    if (!match || FcPatternGetString(match.get(), FC_FILE, 0, &path) != FcResultMatch) return {};
    // Without an index, `face` stays 0. An index of 0x20001 becomes face 1 below.
    FcPatternGetInteger(match.get(), FC_INDEX, 0, &face);
    // The upper bits of `face` are the number of an instance of a variable font.
    return Map(reinterpret_cast<const char*>(path), face & 0xFFFF);
}

} // namespace

FontFile FindFontByName(const std::string& name, bool type1Only) {
    // The name becomes part of a path, and a slash could lead to another folder. The name is empty
    // if FindType1FontByEnding has found nothing.
    if (name.empty() || name.find('/') != name.npos) return {};
    for (const KnownPlace& place : kKnownPlaces) {
        if (type1Only && !place.type1) continue;
        if (FontFile file = Map(place.folder + name + place.ending, 0)) return file;
    }
    if (!fontconfig.Load()) return {};
    const Pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_POSTSCRIPT_NAME, Text(name));
    if (type1Only) FcPatternAddString(wanted.get(), FC_FONTFORMAT, Text("Type 1"));
    const Pattern match = Match(wanted);
    // Fontconfig offers a similar font if the wanted one is not installed, so the name of the
    // match must be compared.
    FcChar8* found = nullptr;
    if (!match || FcPatternGetString(match.get(), FC_POSTSCRIPT_NAME, 0, &found) != FcResultMatch ||
        name != reinterpret_cast<const char*>(found))
        return {};
    return Open(match);
}

FontFile FindType1FontByEnding(const std::string& ending) {
    if (!fontconfig.Load()) return {};
    const Pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FONTFORMAT, Text("Type 1"));
    FcObjectSet* names = FcObjectSetCreate();
    // The listed patterns contain nothing but this name, so the file itself is looked up by name
    // at the end.
    FcObjectSetAdd(names, FC_POSTSCRIPT_NAME);
    FcFontSet* fonts = FcFontList(nullptr, wanted.get(), names);
    FcObjectSetDestroy(names);
    if (!fonts) return {};
    std::string first;
    for (int i = 0; i < fonts->nfont; i++) {
        FcChar8* text = nullptr;
        if (FcPatternGetString(fonts->fonts[i], FC_POSTSCRIPT_NAME, 0, &text) != FcResultMatch) continue;
        const std::string_view name = reinterpret_cast<const char*>(text);
        // The order of the list is not relied on. If "B-Bold" comes before "A-Bold", the ending
        // "-Bold" still gives "A-Bold". `first` is a copy, because `name` points into `fonts`,
        // which is destroyed before the lookup.
        if (name.ends_with(ending) && (first.empty() || name < first)) first = name;
    }
    FcFontSetDestroy(fonts);
    return FindFontByName(first, true);
}

FontFile FindFontFor(const FontWish& wish) {
    if (!fontconfig.Load()) return {};
    const Pattern wanted(FcPatternCreate());
    FcPatternAddString(wanted.get(), FC_FAMILY, Text(wish.serif ? "serif" : "sans-serif"));
    if (!wish.language.empty()) FcPatternAddString(wanted.get(), FC_LANG, Text(wish.language));
    if (wish.character != 0) {
        FcCharSet* characters = FcCharSetCreate();
        FcCharSetAddChar(characters, wish.character);
        FcPatternAddCharSet(wanted.get(), FC_CHARSET, characters);
        // The pattern holds its own reference to the set, so this gives up only the local one.
        FcCharSetDestroy(characters);
    }
    FcPatternAddInteger(wanted.get(), FC_WEIGHT, wish.bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
    FcPatternAddInteger(wanted.get(), FC_SLANT, wish.italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
    FcPatternAddBool(wanted.get(), FC_SCALABLE, FcTrue);
    const Pattern match = Match(wanted);
    // Even the best match can lack the character, so its character set is checked before the file
    // is opened.
    FcCharSet* characters = nullptr;
    if (wish.character != 0 && match &&
        (FcPatternGetCharSet(match.get(), FC_CHARSET, 0, &characters) != FcResultMatch ||
         !FcCharSetHasChar(characters, wish.character)))
        return {};
    return Open(match);
}

} // namespace platform
