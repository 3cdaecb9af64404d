/*
 * Finds and decodes the structures of a compact font in place. FontSet locates the four shared
 * tables, ForEachKey walks a dictionary, and the offsets found there lead ReadCharset and then
 * ReadEncoding, which needs the charset's result. Apart from two header bytes, numbers go through
 * Reader, whose bounds check ends a damaged structure with a thrown CFFError. CFFIndex and the
 * spans it returns point into the font's bytes, so those must outlive them.
 */
#include "print/compact/compact_font.h"

#include "fontengine/standard_names.h"

#include <algorithm>
#include <charconv>

namespace compact {

uint32_t Reader::Read(int bytes) {
    // The position is compared first because a reader may start at any offset taken from the font.
    // Past the end, the subtraction would wrap around to a huge size.
    if (at_ > data_.size() || data_.size() - at_ < size_t(bytes)) throw kCFFTooShort;
    uint32_t value = 0;
    while (bytes-- > 0) value = value << 8 | data_[at_++];
    return value;
}

// --- INDEX ---------------------------------------------------------------------------------

CFFIndex::CFFIndex(Bytes font, size_t at) : font_(font) {
    Reader reader(font, at);
    count_ = int(reader.Read(2));
    end_ = reader.Position();
    // An empty INDEX is just its two-byte count, so `end_` is already right and no offset size may
    // be read.
    if (count_ == 0) return;
    offsetSize_ = int(reader.Read());
    if (offsetSize_ < 1 || offsetSize_ > 4) throw kCFFOffsetSize;
    offsets_ = reader.Position();
    // With one entry and one-byte offsets at 7 and 8, `base_` is 8, so the first offset, 1, leads
    // to the data at 9.
    base_ = offsets_ + size_t(count_ + 1) * size_t(offsetSize_) - 1; // offsets count from 1
    end_ = Offset(count_);
}

size_t CFFIndex::Offset(int entry) const {
    return base_ + Reader(font_, offsets_ + size_t(entry) * size_t(offsetSize_)).Read(offsetSize_);
}

Bytes CFFIndex::operator[](int entry) const {
    if (entry < 0 || entry >= count_) throw kCFFBadEntry;
    const size_t from = Offset(entry), to = Offset(entry + 1);
    // Offset only adds numbers from the font, so both ends are checked here. Equal offsets give an
    // empty entry.
    if (from > to || to > font_.size()) throw kCFFBadEntry;
    return font_.subspan(from, to - from);
}

// --- Operands and operators ------------------------------------------------------------------

static CFFOperand ReadReal(Reader& reader) {
    constexpr const char* kParts[] = {"0", "1", "2", "3", "4",  "5", "6", "7",
                                      "8", "9", ".", "E", "E-", "",  "-"};
    constexpr size_t kLongest = 14;
    constexpr uint32_t kEnd = 15;
    CFFOperand real = {0};
    for (bool goesOn = true; goesOn;) {
        const uint32_t byte = reader.Read();
        for (const uint32_t half : {byte >> 4, byte & 15}) {
            // Once a half is 15 the rest is ignored, even the low half of the same byte: 0A 5F
            // gives "0", "." and "5", then ends.
            goesOn = goesOn && half != kEnd;
            if (goesOn) real.text += kParts[half];
        }
        if (real.text.size() > kLongest) throw kCFFLongReal;
    }
    const char* end = real.text.data() + real.text.size();
    const std::from_chars_result read = std::from_chars(real.text.data(), end, real.value);
    // A text that is not a number is not kept, because PostScript would take it for a name.
    if (read.ptr != end || read.ec != std::errc()) real.text.clear();
    return real;
}

int ReadOperator(Reader& reader, Syntax syntax, Operands* operands) {
    constexpr size_t kMostOperands = 48;
    constexpr int kShortInteger = 28, kLongInteger = 29, kReal = 30, kFixedPoint = 255;
    while (!reader.AtEnd()) {
        const int first = int(reader.Read());
        // 29 and 30 start numbers only in dictionaries. In a charstring they are operators.
        const bool isDictNumber = syntax == Syntax::Dict && (first == kLongInteger || first == kReal);
        if (first < 32 && first != kShortInteger && !isDictNumber)
            return first == kEscape ? Escaped(int(reader.Read())) : first;
        if (operands->size() == kMostOperands) throw kCFFStackFull;
        if (first == kReal) {
            operands->push_back(ReadReal(reader));
            continue;
        }
        // The casts to int16_t and int32_t restore the sign. Bytes 32 to 246 stand for -107 to
        // 107, the bytes 247 0 for 108, 251 0 for -108, and 255 0 0 128 0 for 0.5.
        operands->push_back({first == kShortInteger  ? int16_t(reader.Read(2))
                             : first == kLongInteger ? int32_t(reader.Read(4))
                             : first == kFixedPoint  ? int32_t(reader.Read(4)) / 65536.0
                             : first < 247           ? first - 139
                             : first < 251           ? (first - 247) * 256 + int(reader.Read()) + 108
                                                     : -(first - 251) * 256 - int(reader.Read()) - 108});
    }
    return -1;
}

void ForEachKey(Bytes dict, const std::function<void(int, const Operands&)>& visit) {
    Reader reader(dict);
    Operands operands;
    // The operands are cleared after each visit, so `visit` must copy what it wants to keep.
    for (int key; (key = ReadOperator(reader, Syntax::Dict, &operands)) >= 0; operands.clear())
        visit(key, operands);
    if (!operands.empty()) throw kCFFLooseOperands;
}

// --- Fonts -----------------------------------------------------------------------------------

FontSet::FontSet(Bytes font) : data(font) {
    constexpr size_t kShortest = 50;
    if (font.size() < kShortest) throw kCFFTooShort;
    if (font[0] != 1) throw kCFFVersion;
    names = CFFIndex(font, font[2]);
    topDicts = CFFIndex(font, names.End());
    strings = CFFIndex(font, topDicts.End());
    globalSubrs = CFFIndex(font, strings.End());
}

std::string FontSet::String(int id) const {
    if (id >= 0 && id < kFEStandardStrings) return FEStandardString(id);
    // A negative number is passed on unchanged, so that the INDEX rejects it with kCFFBadEntry.
    const Bytes text = strings[id < 0 ? id : id - kFEStandardStrings];
    return {text.begin(), text.end()};
}

std::vector<uint16_t> ReadCharset(Bytes font, size_t charset, int glyphCount) {
    std::vector<uint16_t> strings = {0};
    const auto add = [&](uint32_t first, uint32_t last) {
        // Stopping at `glyphCount` lets the last range be longer than needed. Glyph 0 is not
        // listed in a charset, so its string is already in place.
        for (uint32_t id = first; id <= last && int(strings.size()) < glyphCount; id++)
            strings.push_back(uint16_t(id));
    };
    if (charset < kFEPredefinedCharsets) {
        for (const auto [first, last] : FEPredefinedCharset(int(charset))) add(first, last);
        if (int(strings.size()) < glyphCount) throw kCFFTooShort;
        return strings;
    }
    Reader reader(font, charset);
    const uint32_t format = reader.Read();
    while (int(strings.size()) < glyphCount) {
        const uint32_t first = reader.Read(2);
        // Format 0 lists single strings. The others give a first string and how many follow it: 02
        // 00 22 00 01 means format 2 with strings 34 and 35.
        add(first, first + (format == 0 ? 0 : reader.Read(format == 2 ? 2 : 1)));
    }
    return strings;
}

static int ExpertCodeOf(uint16_t string) {
    constexpr FEStringRange kCodes[] = {
        {32, 34},   {36, 63},   {65, 69},   {73, 73},   {76, 79},   {82, 84},   {86, 91},   {93, 126},
        {161, 163}, {166, 170}, {172, 172}, {175, 175}, {178, 179}, {182, 184}, {188, 197}, {200, 255}};
    constexpr int kExpertGlyphs = 166;
    static const std::vector<uint16_t> strings = ReadCharset({}, 1, kExpertGlyphs);
    // `kCodes` has 165 codes, in the order of the glyphs after the first. A string at place 3
    // skips the three codes 32 to 34 and gets 36. An unknown string gets place 165, which lies
    // past the last range and so ends in the throw.
    auto place = std::find(strings.begin() + 1, strings.end(), string) - strings.begin() - 1;
    for (const auto [first, last] : kCodes) {
        if (place <= last - first) return first + int(place);
        place -= last - first + 1;
    }
    throw kCFFNotExpert;
}

std::vector<std::pair<int, uint16_t>> ReadEncoding(Bytes font, size_t encoding,
                                                   std::span<const uint16_t> charset) {
    constexpr uint32_t kHasSupplement = 0x80;
    std::vector<std::pair<int, uint16_t>> codes;
    if (encoding == 1) {
        for (const uint16_t string : charset.subspan(1)) codes.emplace_back(ExpertCodeOf(string), string);
        return codes;
    }
    Reader reader(font, encoding);
    const uint32_t format = reader.Read();
    size_t glyph = 1;
    for (uint32_t entries = reader.Read(); entries > 0; entries--) {
        const int first = int(reader.Read()),
                  last = first + (format & ~kHasSupplement ? int(reader.Read()) : 0);
        // Codes above 255 and glyphs beyond the charset are dropped, but `glyph` still advances,
        // so later entries keep their glyphs.
        for (int code = first; code <= last; code++, glyph++)
            if (code < 256 && glyph < charset.size()) codes.emplace_back(code, charset[glyph]);
    }
    for (uint32_t more = format & kHasSupplement ? reader.Read() : 0; more > 0; more--) {
        const int code = int(reader.Read());
        // A supplement names the string directly, which can give a glyph a second code.
        codes.emplace_back(code, reader.Read(2));
    }
    return codes;
}

} // namespace compact
