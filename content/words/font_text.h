// Translates the codes of fonts for the word finder: which characters of the system's encoding a code stands
// for, and whether a word ends there.
//
// Most fonts identify characters by their glyph names, but a ToUnicode map in the document takes precedence.
// A character that the system's encoding does not have becomes a similar one, or '?' with the type
// kTypeUnknown. It keeps its Unicode value.
#pragma once

#include "content/words/word_list.h"
#include "fonts/pdfont.h"

#include <array>
#include <memory>
#include <unordered_map>

struct PDCodeText {
    static constexpr uint8_t kKnown = 0x01, kSpace = 0x02, kReturn = 0x04;
    static constexpr uint8_t kEndsWord = 0x08; // a word ends after the character
    static constexpr uint8_t kWordByItself = 0x10;

    uint8_t flags = 0;
    uint8_t count = 0;
    int32_t first = 0; // the index of its first character in the font entry

    bool Is(uint8_t flag) const { return flags & flag; }
};

// The encoding of the words' text: the type and the glyph name of each code, and the names of ligatures.
struct PDWordEncoding {
    const uint16_t* types;
    const char* const* names;
    const char* const* ligatures;
};

class PDWFFontEntry {
public:
    PDWFFontEntry(PDFont* font, const PDWordEncoding& encoding);

    // Returns the characters for the first code of `text`, and the number of its bytes in `codeLength`.
    const PDCodeText& Look(const uint8_t* text, int32_t length, int32_t* codeLength);

    // Returns the text for the accented character `unicode`, which the page shows as two glyphs, a letter and
    // an accent.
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
    const char* const* otherNames_ = nullptr; // for codes without a name in names_
    std::array<PDCodeText, 256> byByte_;
    std::unordered_map<uint64_t, PDCodeText> byCode_;
    std::unordered_map<char32_t, PDCodeText> combined_;
    std::vector<PDWordChar> chars_;
};

// The font entries of a word finder, by the index of the font in the document.
class PDWFFontEntries {
public:
    PDWFFontEntry& Get(PDFont* font, const PDWordEncoding& encoding);
    // Clears the table if it has grown too large. Call this only between pages, because the strings of a page
    // refer to the entries.
    void Limit() {
        if (fonts_.size() > 256) Clear();
    }
    void Clear() {
        last_ = nullptr;
        fonts_.clear();
    }

private:
    std::unordered_map<int32_t, std::unique_ptr<PDWFFontEntry>> fonts_;
    PDWFFontEntry* last_ = nullptr; // the entry that was returned last
};
