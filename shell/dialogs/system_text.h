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

void InitSystemText(); // once at the start, when the code page is set
const SystemTextInfo& SystemText();

} // namespace shell
