#include "content/words/font_text.h"

#include "content/words/glyph_names.h"
#include "fonts/cmap/text_procs.h"
#include "fonts/encodings.h"
#include "fonts/glyphs/text_server.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"
#include "support/atom.h"

#include <algorithm>
#include <cstring>
#include <string>

namespace {

bool IsExpert(const PDFont* font) {
    char name[128];
    PDFontGetName(font, name, sizeof name);
    const char* found = std::strstr(name, "Exp");
    return found && found[3] != 'a'; // but not "Expanded"
}

bool IsTabOrBreak(char32_t c) { return (c >= '\t' && c <= '\r') || c == 0x2028 || c == 0x2029; }

// Returns whether a character is a space. Some programs use tabs or line breaks as spaces.
bool IsSpace(char32_t c) {
    return c == ' ' || c == 0xA0 || c == 0x3000 || (c >= 0x2000 && c <= 0x200B) || IsTabOrBreak(c);
}

// Returns whether a character is a word by itself, because its script has no spaces between words. Korean has
// spaces.
bool IsWordByItself(char32_t c) {
    return (c >= 0x2E80 && c < 0xA4D0) || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFE30 && c < 0xFE50) ||
           (c > 0xFF00 && c < 0xFFA0) || (c >= 0x20000 && c < 0x40000);
}
bool IsPunctuation(char32_t c) { return c >= 0x2010 && c < 0x2070; }
bool IsDash(char32_t c) { return (c >= 0x2010 && c <= 0x2015) || c == 0x2212; }

// Whether the font has a glyph for `code` that shows nothing, but has a width.
bool IsBlank(PDFont* font, const uint8_t* code, int32_t length) {
    struct Lines final : FEPathProcs {
        void MoveTo(FixedPoint) override {}
        void LineTo(FixedPoint) override { exist = true; }
        void CurveTo(FixedPoint, FixedPoint, FixedPoint, FixedPoint) override { exist = true; }
        void Close() override {}
        bool exist = false;
    } lines;
    return FSGlyphOutline(font, code, length, kIdentity, lines) && !lines.exist &&
           PDFontGetWidthObj(font)->Next(&code, &length) > 0;
}

char32_t NextOf(const char16_t*& text, const char16_t* end) {
    const char32_t unit = *text++;
    if (unit < 0xD800 || unit > 0xDBFF || text == end) return unit;
    return 0x10000 + ((unit & 0x3FF) << 10) + (*text++ & 0x3FF);
}

} // namespace

PDWFFontEntry::PDWFFontEntry(PDFont* which, const PDWordEncoding& encoding)
    : font(which), isComposite(PDFindFontLocale(which) != 0), encoding_(encoding),
      names_(isComposite ? nullptr : PDFontGetGlyphNames(which)) {
    if (isComposite) return;
    if (IsExpert(which))
        otherNames_ = PDEncodeLoadEnc(resource::ExpertEncoding).data();
    else if (PDFontGetCharSet(which) == 1)
        otherNames_ = PDEncodeLoadEnc(resource::FullStandardEncoding).data();
}

const char* PDWFFontEntry::NameOf(uint8_t code) const {
    if (names_ && names_[code]) return names_[code];
    return otherNames_ ? otherNames_[code] : nullptr;
}

const PDCodeText& PDWFFontEntry::Look(const uint8_t* text, int32_t length, int32_t* codeLength) {
    PDCodeText* result = &byByte_[*text];
    *codeLength = 1;
    if (isComposite) {
        *codeLength = PDFontGetEncoding(font).decoder->CodeLength(text, length);
        uint64_t code = uint64_t(*codeLength);
        for (int32_t i = 0; i < *codeLength; i++) code = code << 8 | text[i];
        result = &byCode_[code];
    }
    if (!result->Is(PDCodeText::kKnown)) Find(*result, text, *codeLength);
    return *result;
}

void PDWFFontEntry::Find(PDCodeText& result, const uint8_t* code, int32_t length) {
    result = {.first = int32_t(chars_.size())};
    char16_t unicode[8];
    const char16_t* text = unicode;
    const char16_t* end = text + PDFontGetUnicode(font, code, length, unicode, 8);
    // Removes tabs and line breaks, unless the text of the glyph has no other characters. Some programs store
    // the tabs before a glyph as a part of its text.
    if (const char16_t* kept = std::remove_if(unicode, unicode + (end - text), IsTabOrBreak); kept > text)
        end = kept;
    const char* name = isComposite ? nullptr : NameOf(*code);
    const char32_t named = name ? PDUnicodeOfGlyphName(name) : 0;
    const bool byName = name && (text == end || (end - text == 1 && char32_t(*text) == named));
    if (!byName || !AddGlyph(result, name, *code, named)) {
        if (text == end && named) AddUnicode(result, named);
        while (text < end) AddUnicode(result, NextOf(text, end));
        if (result.count > 1 && !result.Is(PDCodeText::kWordByItself))
            for (int i = 0; i < result.count; i++) chars_[size_t(result.first + i)].type |= kTypeLigature;
    }
    if (isComposite) {
        const uint16_t type = PDMultiByteGetCharType(*PDFontGetEncoding(font).procs, code, length);
        if (type != kTypeUnknown) {
            constexpr uint16_t latin = kTypeLetter | kTypeDigit | kTypePunctuation | kTypeSpace;
            result.flags = (type & kTypeSpace ? PDCodeText::kSpace : 0) |
                           (type & kTypeNoWord ? PDCodeText::kEndsWord : 0) |
                           (type & latin ? 0 : PDCodeText::kWordByItself);
        }
    }
    // In some documents, the space is a blank glyph without a known character. Only the first characters of a
    // font are examined, because the space is among them, and drawing all glyphs of a hostile font takes
    // minutes.
    constexpr int32_t kExamined = 100;
    if (result.count == 0 && result.first < kExamined && IsBlank(font, code, length)) AddUnicode(result, ' ');
    if (result.count == 0) {
        if (length == 1 && *code == ' ')
            result.flags |= PDCodeText::kSpace;
        else if (length == 1 && *code == '\r')
            result.flags |= PDCodeText::kReturn;
        Add(result, kTypeUnknown, '?', 0xFFFD);
    }
    result.flags |= PDCodeText::kKnown;
}

const PDCodeText& PDWFFontEntry::Combined(char32_t unicode) {
    PDCodeText& result = combined_[unicode];
    if (result.count == 0) {
        result.first = int32_t(chars_.size());
        AddUnicode(result, unicode);
    }
    return result;
}

bool PDWFFontEntry::AddGlyph(PDCodeText& result, const char* name, int32_t code, char32_t unicode) {
    std::string_view letters;
    const int32_t found = PDWFMapGlyphName(name, encoding_.names, code, encoding_.ligatures, &letters);
    if (found == kNoGlyphCode) return false;
    if (found == kLigatureCode) {
        // The letters of a ligature such as "fi" get their own code points, even if there is one for the
        // whole ligature. But some names stand for a single letter, such as "AE" for Æ. Then the A gets the
        // code point of Æ, and the E gets 0.
        if (!unicode) unicode = PDUnicodeOfGlyphName(std::string(letters).c_str());
        const bool isLetter = unicode && (unicode < 0xFB00 || unicode > 0xFB06);
        for (const char& letter : letters) {
            const char32_t own = isLetter ? (&letter == letters.data() ? unicode : 0) : uint8_t(letter);
            Add(result, encoding_.types[uint8_t(letter)] | kTypeLigature, uint8_t(letter), own);
        }
        return true;
    }
    const uint16_t type = encoding_.types[found];
    if (type & kTypeSpace || IsSpace(unicode)) result.flags |= PDCodeText::kSpace;
    if (PDWFEndsWord(name)) result.flags |= PDCodeText::kEndsWord;
    Add(result, type, uint8_t(found), unicode ? unicode : platform::ToUnicode(std::string(1, char(found))));
    return true;
}

void PDWFFontEntry::AddUnicode(PDCodeText& result, char32_t unicode) {
    if (IsSpace(unicode)) {
        result.flags |= PDCodeText::kSpace;
        return Add(result, encoding_.types[' '], ' ', ' ');
    }
    if (IsWordByItself(unicode)) result.flags |= PDCodeText::kWordByItself;
    const char* name = PDGlyphNameOfUnicode(unicode);
    if (name && AddGlyph(result, name, 0, unicode)) return;

    if (IsPunctuation(unicode)) result.flags |= PDCodeText::kEndsWord;
    std::string host = platform::FromUnicode(unicode);
    // A dash is written as a hyphen. But its type is not kTypeHyphen, because a word with a dash at the end
    // of a line does not continue on the next line.
    if (host.empty() && IsDash(unicode)) return Add(result, kTypePunctuation, '-', unicode);
    if (host.empty()) host = platform::LookAlike(unicode);
    if (host.empty()) return Add(result, kTypeUnknown, '?', unicode);
    if (host.size() == 1) {
        const uint16_t type = encoding_.types[uint8_t(host[0])];
        if (type & kTypeNoWord) result.flags |= PDCodeText::kEndsWord;
        return Add(result, type, uint8_t(host[0]), unicode);
    }
    for (const char& byte : host)
        Add(result, kTypeUnknown, uint8_t(byte), &byte == host.data() ? unicode : 0);
}

void PDWFFontEntry::Add(PDCodeText& result, uint16_t type, uint8_t code, char32_t unicode) {
    chars_.push_back({type, code, unicode});
    result.count++;
}

PDWFFontEntry& PDWFFontEntries::Get(PDFont* font, const PDWordEncoding& encoding) {
    if (last_ && last_->font == font) return *last_;
    std::unique_ptr<PDWFFontEntry>& place = fonts_[PDFontGetIndex(font)];
    if (!place) place = std::make_unique<PDWFFontEntry>(font, encoding);
    return *(last_ = place.get());
}

int32_t PDFindFontLocale(const PDFont* font) { return PDFontGetSubtype(font) == atom::Type0; }
