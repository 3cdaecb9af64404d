// A Type 1 or compact font for tests, with glyph programs as text.
#pragma once

#include "fontengine/font_record.h"

#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

// Converts a program such as "0 500 hsbw 100 200 rlineto" to a charstring. Numbers with a decimal point are
// only for compact fonts.
inline std::vector<uint8_t> Assemble(const std::string& text) {
    // Values from 0xC00 up are operators of two bytes. Their low byte follows the escape byte 12,
    // so seac, 0xC06, becomes 12 6.
    static const std::map<std::string, int> kOperators = {
        {"hstem", 1},
        {"vstem", 3},
        {"vmoveto", 4},
        {"rlineto", 5},
        {"hlineto", 6},
        {"vlineto", 7},
        {"rrcurveto", 8},
        {"closepath", 9},
        {"callsubr", 10},
        {"return", 11},
        {"hsbw", 13},
        {"endchar", 14},
        {"hstemhm", 18},
        {"hintmask", 19},
        {"cntrmask", 20},
        {"rmoveto", 21},
        {"hmoveto", 22},
        {"vstemhm", 23},
        {"rcurveline", 24},
        {"rlinecurve", 25},
        {"vvcurveto", 26},
        {"hhcurveto", 27},
        {"callgsubr", 29},
        {"vhcurveto", 30},
        {"hvcurveto", 31},
        {"dotsection", 0xC00},
        {"vstem3", 0xC01},
        {"hstem3", 0xC02},
        {"seac", 0xC06},
        {"sbw", 0xC07},
        {"add", 0xC0A},
        {"div", 0xC0C},
        {"callother", 0xC10},
        {"pop", 0xC11},
        {"drop", 0xC12},
        {"put", 0xC14},
        {"get", 0xC15},
        {"ifelse", 0xC16},
        {"dup", 0xC1B},
        {"exch", 0xC1C},
        {"index", 0xC1D},
        {"roll", 0xC1E},
        {"setcurrentpoint", 0xC21},
        {"hflex", 0xC22},
        {"flex", 0xC23},
        {"flex1", 0xC25},
    };
    std::vector<uint8_t> program;
    auto add = [&](std::initializer_list<int> bytes) {
        program.insert(program.end(), bytes.begin(), bytes.end());
    };
    std::istringstream words(text);
    for (std::string word; words >> word;) {
        if (auto found = kOperators.find(word); found != kOperators.end()) {
            if (found->second >= 0xC00)
                add({12, found->second & 0xFF});
            else
                add({found->second});
        } else if (word[0] == '=') { // a hexadecimal byte of a mask
            // A mask follows its operator as raw bytes, so it must not be encoded as a number:
            // "=80" gives the single byte 128.
            add({std::stoi(word.substr(1), nullptr, 16)});
        } else {
            bool fraction = word.find('.') != word.npos;
            // A fraction becomes a 16.16 number, so 0.5 gives 32768. A misspelled operator also
            // ends up here, and std::stoi throws.
            int value = fraction ? int(std::stod(word) * 65536) : std::stoi(word);
            // Small whole numbers take one byte: 100 becomes 239. Others take 255 and four bytes,
            // highest first, so 500 becomes 255 0 0 1 244. Compact fonts read these four bytes as
            // a 16.16 number, so their programs must write 500 as 500.0.
            if (!fraction && value >= -107 && value <= 107)
                add({value + 139});
            else
                add({255, value >> 24 & 0xFF, value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF});
        }
    }
    return program;
}

class TestFont : public FET1Rec {
public:
    // Names and programs are added in the same order, because CharString uses the glyph's number
    // as an index into `list`. The list must be complete before the move, which leaves `programs`
    // null.
    TestFont(std::initializer_list<std::pair<const char*, std::string>> glyphs) {
        auto programs = std::make_unique<Programs>();
        for (auto& [glyph, text] : glyphs) {
            AddGlyph(glyph);
            programs->list.push_back(Assemble(text));
        }
        source = std::move(programs);
    }
    // Assemble appends nothing of its own, so the text must include its "return".
    void AddSubr(const std::string& text) { dicts[0].subrs.Add(Assemble(text)); }

private:
    struct Programs final : FEFontSource {
        std::vector<std::vector<uint8_t>> list;
        // The index isn't checked: `glyph` must be less than the number of programs.
        FEBytes CharString(int, int glyph) override { return {list[size_t(glyph)], nullptr}; }
    };
};
