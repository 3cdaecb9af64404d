// For tests: creates Type 1 programs from text.
#pragma once

#include "fontengine/type1/test_font.h"

inline std::string Encrypt(const std::string& plain, uint16_t key, char first = '0') {
    std::string result;
    for (char c : first + ("000" + plain)) { // readers skip the first four bytes
        uint8_t byte = uint8_t(c) ^ uint8_t(key >> 8);
        key = uint16_t(unsigned(byte + key) * 52845 + 22719);
        result += char(byte);
    }
    return result;
}

struct Parts {
    std::string clear, secret;
};

// Creates the two parts of a Type 1 font. Each glyph has a name and a program for Assemble.
inline Parts MakeType1(const std::string& dictionary, const std::string& privateValues,
                       std::initializer_list<std::pair<const char*, const char*>> glyphs) {
    auto program = [](const char* text) {
        std::vector<uint8_t> bytes = Assemble(text);
        std::string secret = Encrypt(std::string(bytes.begin(), bytes.end()), 4330);
        return " " + std::to_string(secret.size()) + " RD " + secret;
    };
    Parts parts = {"%!PS-AdobeFont-1.0: Test\n" + dictionary + "\ncurrentfile eexec\n",
                   "dup /Private 9 dict dup begin\n" + privateValues + "\n/Subrs 1 array\ndup 0"};
    parts.secret += program("return") + " NP\nND\n2 index /CharStrings 9 dict dup begin\n";
    for (auto [name, text] : glyphs) parts.secret += "/" + std::string(name) + program(text) + " ND\n";
    parts.secret += "end\nend\n";
    return parts;
}

// Creates a font with four masters: a light and a bold one, each narrow and wide. Its axes are a weight of
// 200 to 800, for stems of 40 to 160, and a width of 300 to 700. The letters I and l are bars as wide as the
// stem. They advance by 300, 340, 700 and 740 in the masters, and by 520 by default.
inline std::string MakeMultipleMaster(const std::string& name) {
    const char* bar = "50 300 0 0 0 40 400 440 8 15 callother pop pop hsbw 0 vmoveto "
                      "40 120 0 120 4 14 callother pop hlineto 700 vlineto "
                      "-40 -120 0 -120 4 14 callother pop hlineto closepath endchar";
    const Parts font =
        MakeType1("/FontInfo 9 dict dup begin /FamilyName (Test) def\n"
                  "/BlendDesignPositions [[0 0][1 0][0 1][1 1]] def\n"
                  "/BlendDesignMap [[[200 0][800 1]][[300 0][700 1]]] def /BlendAxisTypes [/Weight /Width] "
                  "def end def\n"
                  "/FontName /" +
                      name +
                      " def /FontType 1 def /FontMatrix [0.001 0 0 0.001 0 0] def\n"
                      "/WeightVector [0.25 0.25 0.25 0.25] def /Encoding StandardEncoding def\n"
                      "/FontBBox {{0 0 0 0}{-20 -20 -20 -20}{300 340 700 740}{700 700 720 720}} def",
                  "/StdVW [[40 160 40 160]] def /StdHW [[30 90 30 90]] def",
                  {{".notdef", "0 250 hsbw endchar"}, {"I", bar}, {"l", bar}});
    return font.clear + Encrypt(font.secret, 55665);
}
