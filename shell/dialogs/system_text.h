// The system's text settings: code page, double-byte characters, and font.
#pragma once

#include <array>
#include <cstdint>
#include <string>

namespace shell {

struct SystemTextInfo {
    std::string fontName;
    int16_t fontSize = 0, titleFontSize = 0;
    int doubleByteCodePage = 0; // 0 when no character has two bytes
    int codePage = 0;
    std::array<bool, 256> leadBytes = {};
};

void InitSystemText(); // must be called once at the start, after the code page was set
const SystemTextInfo& SystemText();

} // namespace shell
