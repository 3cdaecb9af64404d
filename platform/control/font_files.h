// The fonts that are installed on the host, as files mapped into memory.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <memory>
#include <string>

namespace platform {

struct FontFile {
    std::shared_ptr<const void> owner; // keeps the bytes in memory
    const uint8_t* data = nullptr;     // null if there is no such font
    size_t size = 0;
    int face = 0; // which font of the file

    explicit operator bool() const { return data != nullptr; }
};

// A font by its PostScript name ("NimbusSans-Regular"). Only an exact match counts. Printers
// need a Type 1 program; everything else uses the format that loads fastest.
VELX_TYPE FontFile FindFontByName(const std::string& name, bool type1Only = false);

// The alphabetically first Type 1 font whose PostScript name has this ending.
VELX_TYPE FontFile FindType1FontByEnding(const std::string& ending);

struct FontWish {
    std::string language;   // as "ja" or "zh-cn"; empty: any
    uint32_t character = 0; // that it must have, when it isn't 0
    bool serif = false, bold = false, italic = false;
};
// The best matching font.
VELX_TYPE FontFile FindFontFor(const FontWish& wish);

} // namespace platform
