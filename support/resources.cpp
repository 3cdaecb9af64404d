/*
 * Finds data in the core library by index, or in the resource library by name, and returns it as a
 * new block. Both ways compute a type and an identifier, look the resource up, and end in Copy,
 * which adds the closing zero byte. The character classes are then converted from text to numbers
 * within that block. The caller owns the block and gives it back with RTFreeResourceData.
 */
#include "support/resources.h"

#include "platform/control/modules/modules.h"
#include "platform/control/text/code_page.h"
#include "support/memory.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <string>

extern "C" const platform::ResourceEntry pdcore_resources[];

namespace {

constexpr int kFirstOwn = 4096;
constexpr int kOwnCount = 27;

// Returns the resource type for an index. The third range, 6 to 24, includes the glyph names and
// the PostScript header, so these must be tested first. What remains for it is 6 to 19 and 24.
int TypeOf(int index) {
    if (index == resource::PSHeader) return 2304;
    if (index >= resource::GlyphNames && index < resource::PSHeader) return 2306;
    if (index >= resource::Metrics && index <= resource::CharacterClasses) return 9;
    return 2305;
}

// A resource can have variants for several code pages. The usual resource is for code page 850. To get the
// identifier of a variant, multiply the number of its code page by this constant, and add the identifier of
// the usual resource.
constexpr int kCodePageStep = 10000;

constexpr int kFirstInLibrary = 2000;
constexpr int kLibraryTypes[] = {1500, 1600}; // for the kinds 0 and 1
const std::string kLibraryPrefixes[] = {"CMAP_", "CHARTYPE_"};
// The position in this table determines the identifier: "CMAP_H" is at position 17 and has the
// identifier 2017. A name inserted or moved here would make other names load the wrong data.
constexpr std::string_view kLibraryNames[] = {"CMAP_GB-EUC-H",
                                              "CMAP_GB-EUC-V",
                                              "CMAP_GBpc-EUC-H",
                                              "CMAP_B5pc-H",
                                              "CMAP_B5pc-V",
                                              "CMAP_ETen-B5-H",
                                              "CMAP_ETen-B5-V",
                                              "CMAP_CNS-EUC-H",
                                              "CMAP_CNS-EUC-V",
                                              "CMAP_83pv-RKSJ-H",
                                              "CMAP_90ms-RKSJ-H",
                                              "CMAP_90ms-RKSJ-V",
                                              "CMAP_90pv-RKSJ-H",
                                              "CMAP_Add-RKSJ-H",
                                              "CMAP_Add-RKSJ-V",
                                              "CMAP_Ext-RKSJ-H",
                                              "CMAP_Ext-RKSJ-V",
                                              "CMAP_H",
                                              "CMAP_V",
                                              "CMAP_RKSJ-H",
                                              "CMAP_RKSJ-V",
                                              "CMAP_Hojo-EUC-H",
                                              "CMAP_Hojo-EUC-V",
                                              "CMAP_KSC-EUC-H",
                                              "CMAP_KSC-EUC-V",
                                              "CMAP_KSCpc-EUC-H",
                                              "CMAP_Identity-H",
                                              "CMAP_Identity-V",
                                              "CMAP_Adobe-Japan1",
                                              "CMAP_Adobe-Japan1-H-Host",
                                              "CMAP_Adobe-Japan1-H-CID",
                                              "CHARTYPE_Adobe-Japan1"};
static_assert(std::size(kLibraryNames) == 32);

// Leaves `*size` unchanged when it returns null. An empty resource counts as missing.
char* Copy(platform::Resource resource, int32_t* size) {
    if (!resource || resource.size == 0) return nullptr;
    auto* block = static_cast<char*>(RTmalloc(int32_t(resource.size) + 1));
    if (!block) return nullptr;
    std::memcpy(block, resource.data, resource.size);
    // Besides serving the callers, this zero stops strtoul at the end of the text in ReadClasses.
    block[resource.size] = 0;
    *size = int32_t(resource.size);
    return block;
}

// Converts the character classes in `block` from hexadecimal text to 16-bit numbers. These need less room
// than the text, so they are stored in the same block.
void ReadClasses(char* block, int32_t* size) {
    char* text = block;
    for (int i = 0; i < 256; i++) {
        // strtoul skips white space and moves `text` behind the number it has read.
        auto value = uint16_t(std::strtoul(text, &text, 16));
        // Number i fills the bytes 2i and 2i + 1, which must already have been read. With four
        // digits for each number, the first is read from the bytes 0 to 3 and stored in 0 and 1,
        // so writing stays behind reading. The numbers have the byte order of the processor.
        std::memcpy(block + sizeof value * i, &value, sizeof value);
    }
    *size = 256 * sizeof(uint16_t);
    block[*size] = 0;
}

} // namespace

void* RTLoadOwnResourceData(int32_t index, int32_t* size) {
    if (index < 0 || index >= kOwnCount) return nullptr;
    int type = TypeOf(index), identifier = kFirstOwn + index;
    // Looks for the variant first. For the character classes and code page 1004, the identifier is
    // 4096 + 24 + 1004 * 10000 = 10044120. Without such a variant, the usual resource 4120 is
    // taken.
    auto resource = FindResource(pdcore_resources, type, identifier + platform::CodePage() * kCodePageStep);
    if (!resource) resource = FindResource(pdcore_resources, type, identifier);
    char* block = Copy(resource, size);
    if (block && index == resource::CharacterClasses) ReadClasses(block, size);
    return block;
}

void* RTLoadResLibData(const char* name, int32_t kind, int32_t* size) {
    // `kind` is an index into both the prefixes and the types, so it is checked before either is
    // used.
    if (kind < 0 || kind >= int32_t(std::size(kLibraryTypes))) return nullptr;
    // Callers pass the name without its prefix. "Adobe-Japan1" is therefore found at position 28
    // for kind 0, but at position 31 for kind 1. `name` must not be null.
    auto place = std::find(std::begin(kLibraryNames), std::end(kLibraryNames), kLibraryPrefixes[kind] + name);
    if (place == std::end(kLibraryNames)) return nullptr;
    // Loaded only after the name is found, so an unknown name never needs the library.
    platform::Module* library = platform::LoadModule("DIZOZER");
    if (!library) return nullptr;
    int identifier = kFirstInLibrary + int(place - kLibraryNames);
    return Copy(FindResource(library, kLibraryTypes[kind], identifier), size);
}

void RTFreeResourceData(void* block) { RTfree(block); }
