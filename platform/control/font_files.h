// The fonts that are installed on the host, as files mapped into memory.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <memory>
#include <string>

namespace platform {

struct FontFile {
    std::shared_ptr<const void> owner; // keeps the bytes in memory
    const uint8_t* data = nullptr;     // null if the font was not found
    size_t size = 0;
    int face = 0; // the index of the font in its file, from 0

    explicit operator bool() const { return data != nullptr; }
};

// Finds a font by its exact PostScript name, such as "NimbusSans-Regular". Set `type1Only` for printers,
// which need a Type 1 program. Otherwise, the file format that loads fastest is preferred.
VELX_TYPE FontFile FindFontByName(const std::string& name, bool type1Only = false);

// Finds the first Type 1 font, in alphabetical order, whose PostScript name ends with `ending`.
VELX_TYPE FontFile FindType1FontByEnding(const std::string& ending);

struct FontWish {
    std::string language;   // such as "ja" or "zh-cn"; empty for any language
    uint32_t character = 0; // a character that the font must have, in Unicode, or 0
    bool serif = false, bold = false, italic = false;
};
// Finds the installed font that matches `wish` best. If no font has the character `wish.character`, the
// `data` of the result is null.
VELX_TYPE FontFile FindFontFor(const FontWish& wish);

} // namespace platform
