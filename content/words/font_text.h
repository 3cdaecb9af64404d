// What the codes of fonts mean for words: their characters in the system's encoding, and whether words
// end there.
//
// Each code is looked up once per word finder. Most fonts identify characters by their glyph names; a
// ToUnicode map in the document takes precedence. What the system's encoding lacks becomes '?', of an
// unknown type, and keeps its Unicode value.
#pragma once

#include "content/words/word_list.h"
#include "fonts/pdfont.h"

#include <array>
#include <memory>
#include <unordered_map>

struct PDCodeText {
    static constexpr uint8_t kKnown = 0x01, kSpace = 0x02, kReturn = 0x04;
    static constexpr uint8_t kEndsWord = 0x08;  // after it
    static constexpr uint8_t kIdeograph = 0x10; // a word of its own

    uint8_t flags = 0;
    uint8_t count = 0;
    int32_t first = 0; // of its characters, in the font's store

    bool Is(uint8_t flag) const { return flags & flag; }
};

// The encoding into which words are translated.
struct PDWordEncoding {
    const uint16_t* types;
    const char* const* names;
    const char* const* ligatures;
};

class PDWFFontEntry {
public:
    PDWFFontEntry(PDFont* font, const PDWordEncoding& encoding);

    // The character for the first code of a text. Does not advance.
    const PDCodeText& Look(const uint8_t* text, int32_t length, int32_t* codeLength);

    // Of a character that has no glyph of its own: a letter and an accent make it together.
    const PDCodeText& Combined(char32_t unicode);

    std::span<const PDWordChar> Chars(const PDCodeText& text) const {
        return {chars_.data() + text.first, text.count};
    }

    PDFont* const font;
    const bool isComposite;

private:
    void Find(PDCodeText& result, const uint8_t* code, int32_t length);
    const char* NameOf(uint8_t code) const;
    bool AddGlyph(PDCodeText& result, const char* name, int32_t code, char32_t unicode);
    void AddUnicode(PDCodeText& result, char32_t unicode);
    void Add(PDCodeText& result, uint16_t type, uint8_t code, char32_t unicode);

    const PDWordEncoding& encoding_;
    const char* const* names_;
    const char* const* otherNames_ = nullptr; // for codes that have none
    std::array<PDCodeText, 256> byByte_;
    std::unordered_map<uint64_t, PDCodeText> byCode_;
    std::unordered_map<char32_t, PDCodeText> combined_;
    std::vector<PDWordChar> chars_;
};

// Fonts by their index in the document.
class PDWFFontEntries {
public:
    PDWFFontEntry& Get(PDFont* font, const PDWordEncoding& encoding);
    // Between pages: clears the table if it has grown too large.
    void Limit() {
        if (fonts_.size() > 256) Clear();
    }
    void Clear() {
        last_ = nullptr;
        fonts_.clear();
    }

private:
    std::unordered_map<int32_t, std::unique_ptr<PDWFFontEntry>> fonts_;
    PDWFFontEntry* last_ = nullptr; // neighbors mostly share a font
};
