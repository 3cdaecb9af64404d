// A code page is a table from its codes to Unicode, and the same table sorted by Unicode characters. The
// tables of the single-byte code pages are written out below. The Japanese one has 9,000 characters, and is
// built with the host's iconv when it is first used.
#include "platform/control/text/code_page.h"

#include "platform/control/text/utf8.h"

#include <algorithm>
#include <atomic>
#include <cstdint>
#include <iconv.h>
#include <memory>
#include <mutex>
#include <vector>

namespace platform {

namespace {

// Table::Unicode and TakeUtf8 also return it for input that they cannot convert.
constexpr char16_t kNone = 0xFFFD; // stands for a code without a character
constexpr int kJapanese = 932;

// Codes below 128 are not stored, because FillSingleByte maps them to themselves. `characters`
// must have 128 elements, since it is indexed with code - 128 without a check.
struct UpperHalf {
    int codePage;
    std::u16string_view characters; // for the codes 128 to 255
};

const UpperHalf kUpperHalves[] = {
    // clang-format off
    {437,
     u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒ"
     u"áíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
     u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀"
     u"αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0"},
    {850,
     u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜø£Ø×ƒ"
     u"áíóúñÑªº¿®¬½¼¡«»░▒▓│┤ÁÂÀ©╣║╗╝¢¥┐"
     u"└┴┬├─┼ãÃ╚╔╩╦╠═╬¤ðÐÊËÈ€ÍÎÏ┘┌█▄¦Ì▀"
     u"ÓßÔÒõÕµþÞÚÛÙýÝ¯´\u00AD±‗¾¶§÷¸°¨·¹³²■\u00A0"},
    {1252,
     u"€\uFFFD‚ƒ„…†‡ˆ‰Š‹Œ\uFFFDŽ\uFFFD\uFFFD‘’“”•–—˜™š›œ\uFFFDžŸ"
     u"\u00A0¡¢£¤¥¦§¨©ª«¬\u00AD®¯°±²³´µ¶·¸¹º»¼½¾¿"
     u"ÀÁÂÃÄÅÆÇÈÉÊËÌÍÎÏÐÑÒÓÔÕÖ×ØÙÚÛÜÝÞß"
     u"àáâãäåæçèéêëìíîïðñòóôõö÷øùúûüýþÿ"},
    // clang-format on
};

// Decoding indexes `unicode`, and encoding searches `codes`. MakeTable fills both and hands the
// table out as const, so threads can read it without a lock.
struct Table {
    std::vector<char16_t> unicode;                    // by code: one byte, or lead byte * 256 + second byte
    std::vector<std::pair<char16_t, uint16_t>> codes; // sorted by character
    unsigned char upper[256];                         // the upper case of each single byte
    // Marks the bytes that begin a two-byte character. It stays false for the single-byte pages,
    // so the same functions serve both kinds.
    bool lead[256] = {};

    // The bytes 93 FA give the index 0x93FA. A code beyond the end of a single-byte table gives
    // kNone.
    char16_t Unicode(std::string_view character) const {
        size_t code = 0;
        for (unsigned char byte : character) code = code << 8 | byte;
        return code < unicode.size() ? unicode[code] : kNone;
    }
    // Returns -1 if the page lacks the character. The binary search relies on the sorting in
    // MakeTable.
    int Code(char32_t character) const {
        if (character < 128) return int(character);
        auto place =
            std::lower_bound(codes.begin(), codes.end(), character,
                             [](const auto& entry, char32_t wanted) { return entry.first < wanted; });
        return place != codes.end() && place->first == character ? place->second : -1;
    }
    // Gives 1 for an empty text too, so a caller that removes this many bytes must test for the
    // end first.
    int Length(std::string_view text) const { return text.size() > 1 && lead[uint8_t(text[0])] ? 2 : 1; }
};

// U+00F7 is the division sign, which stands among the small letters but has no capital. The
// capital of U+00FF is not 32 below it, but at U+0178.
char32_t UpperOf(char32_t c) {
    if ((c >= 'a' && c <= 'z') || (c >= 0xE0 && c <= 0xFE && c != 0xF7)) return c - 32;
    if (c == 0xFF) return 0x178;
    return c == 0x153 || c == 0x161 || c == 0x17E ? c - 1 : c; // the ligature oe, and s and z with caron
}

void FillSingleByte(Table* table, std::u16string_view upperHalf) {
    for (int code = 0; code < 256; code++) {
        table->unicode.push_back(code < 128 ? char16_t(code) : upperHalf[code - 128]);
        // A code without a character gets no entry, so encoding cannot produce it.
        if (table->unicode[code] != kNone) table->codes.emplace_back(table->unicode[code], code);
    }
}

// Converts a single character, for which 8 bytes are enough. iconv returns the number of
// irreversible conversions or -1, so a mere approximation gives an empty text, just as a failure
// does.
std::string Convert(iconv_t converter, std::string_view from) {
    char to[8], *in = const_cast<char*>(from.data()), *out = to;
    size_t left = from.size(), room = sizeof to;
    // Puts the converter back into its initial state, so that the previous character has no
    // influence on this one.
    iconv(converter, nullptr, nullptr, nullptr, nullptr);
    return iconv(converter, &in, &left, &out, &room) == 0 ? std::string(to, out) : std::string();
}

// Tries each possible code in both directions. Needs `lead` to be filled in already, and returns
// false if the host's iconv lacks one of the converters.
bool FillJapanese(Table* table) {
    iconv_t decoder = iconv_open("UTF-16LE", "CP932"), encoder = iconv_open("CP932", "UTF-16LE");
    const iconv_t missing = iconv_t(-1);
    bool there = decoder != missing && encoder != missing;
    if (there) {
        table->unicode.assign(0x10000, kNone);
        for (int code = 0; code < 0x10000; code++) {
            const char bytes[] = {char(code >> 8), char(code)};
            std::string_view text(bytes, 2);
            // Codes below 256 are single bytes, so the zero in front is dropped.
            if (code < 256) text.remove_prefix(1);
            if (code >= 256 && !table->lead[code >> 8]) continue;
            std::string unicode = Convert(decoder, text);
            // Two bytes are one UTF-16 unit, which is all that an element of `unicode` can hold.
            // Codes that are skipped keep kNone.
            if (unicode.size() != 2) continue;
            table->unicode[code] = char16_t(uint8_t(unicode[0]) | uint8_t(unicode[1]) << 8);
            // If a character has several codes, only the one that iconv produces is used for encoding.
            if (Convert(encoder, unicode) == text) table->codes.emplace_back(table->unicode[code], code);
        }
    }
    // One converter may have been opened although the other is missing, so each is closed on its
    // own.
    if (decoder != missing) iconv_close(decoder);
    if (encoder != missing) iconv_close(encoder);
    return there;
}

std::unique_ptr<const Table> MakeTable(int codePage) {
    auto table = std::make_unique<Table>();
    if (codePage == kJapanese) {
        // The bytes A0 to DF between the two ranges are not lead bytes. Half-width katakana are
        // there, such as B1.
        for (int byte = 0x81; byte <= 0xFC; byte++) table->lead[byte] = byte <= 0x9F || byte >= 0xE0;
        if (!FillJapanese(table.get())) return nullptr;
    } else {
        for (const UpperHalf& half : kUpperHalves) {
            if (half.codePage == codePage) FillSingleByte(table.get(), half.characters);
        }
    }
    // Pairs are ordered by character first, as Table::Code needs. The loop below calls it already,
    // so the sorting must come first.
    std::sort(table->codes.begin(), table->codes.end());
    for (int code = 0; code < 256; code++) {
        // A byte stays as it is if the page lacks the capital or needs two bytes for it. In page
        // 850, 0x81 (ü) becomes 0x9A (Ü), but 0x98 (ÿ) remains.
        int upper = table->Code(UpperOf(table->unicode[code]));
        table->upper[code] = uint8_t(upper >= 0 && upper < 256 ? upper : code);
    }
    return table;
}

// The first thread that needs a page builds its table, while others that need it wait. If that
// fails, `table` stays null and is not tried again.
struct Page {
    int codePage;
    std::once_flag once = {};
    const Table* table = nullptr; // never freed, because other threads may use it until the process ends
};

const Table* FindTable(int codePage) {
    static Page pages[] = {{850}, {1252}, {437}, {kJapanese}};
    if (codePage == 1004) codePage = 1252; // the older name of the same page
    for (Page& page : pages) {
        if (page.codePage != codePage) continue;
        std::call_once(page.once, [&] { page.table = MakeTable(codePage).release(); });
        return page.table;
    }
    return nullptr;
}

std::atomic<int> current{850};

// The pointer needs no check: the table of 850 does not depend on iconv, and SetCodePage stores a
// number only after FindTable has returned its table.
const Table& Current() { return *FindTable(current); }

// Removes the first character of `text` and returns it. If the text does not begin with valid UTF-8, removes
// one byte and returns kNone.
char32_t TakeUtf8(std::string_view* text) {
    const uint8_t first = uint8_t(text->front());
    // The bytes 80 to BF only continue a character, C0 and C1 could only begin forms that are too
    // long, and F5 and above would exceed U+10FFFF. They all get the length 0.
    const int length = first < 0x80   ? 1
                       : first < 0xC2 ? 0
                       : first < 0xE0 ? 2
                       : first < 0xF0 ? 3
                       : first < 0xF5 ? 4
                                      : 0;
    // The shift comes before the `&`: for three bytes the mask is 0x7F >> 3 = 0x0F, which leaves
    // the low four bits.
    char32_t c = length > 1 ? first & 0x7F >> length : first;
    bool good = length > 0 && size_t(length) <= text->size();
    for (int i = 1; good && i < length; i++) {
        good = (uint8_t((*text)[i]) & 0xC0) == 0x80;
        c = c << 6 | (uint8_t((*text)[i]) & 0x3F);
    }
    // The smallest character for each length. It rejects longer forms than necessary, such as E0
    // 80 AF for '/', which is 0x2F and below 0x800. Surrogates are rejected too.
    const char32_t least[] = {0, 0, 0x80, 0x800, 0x10000};
    good = good && c >= least[length] && c <= 0x10FFFF && (c < 0xD800 || c > 0xDFFF);
    // After an error only one byte is removed, so that a valid character right behind it is not
    // lost. The incomplete E6 97 therefore counts as two errors.
    text->remove_prefix(good ? length : 1);
    return good ? c : kNone;
}

std::string Decode(const Table& table, std::string_view text) {
    std::string utf8;
    while (!text.empty()) {
        const int length = table.Length(text);
        AppendUtf8(&utf8, table.Unicode(text.substr(0, length)));
        text.remove_prefix(length);
    }
    return utf8;
}

void AppendCode(std::string* text, int code) {
    if (code > 255) *text += char(code >> 8);
    *text += char(code);
}

std::string Encode(const Table& table, std::string_view utf8, bool* exact) {
    std::string text;
    if (exact) *exact = true;
    while (!utf8.empty()) {
        // Each invalid byte gives kNone and so its own '?'.
        const int code = table.Code(TakeUtf8(&utf8));
        if (code < 0 && exact) *exact = false;
        AppendCode(&text, code < 0 ? '?' : code);
    }
    return text;
}

} // namespace

int CodePage() { return current; }

bool SetCodePage(int codePage) {
    if (!FindTable(codePage)) return false;
    // Stores the number as given, so CodePage returns 1004 after 1004 was set, although its table
    // is that of 1252.
    current = codePage;
    return true;
}

void AppendUtf8(std::string* utf8, char32_t c) {
    if (c < 0x80) {
        *utf8 += char(c);
        return;
    }
    // The number of bytes after the first. U+00E9 needs one: the first byte is 0xC0 | 0xE9 >> 6 =
    // C3, the second 0x80 | 0x29 = A9.
    const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
    *utf8 += char((0xFF00 >> (more + 1) & 0xFF) | c >> 6 * more);
    for (int i = more - 1; i >= 0; i--) *utf8 += char(0x80 | (c >> 6 * i & 0x3F));
}

std::u32string Utf8ToUnicode(std::string_view utf8) {
    constexpr char32_t kReplacement = 0xFFFD;
    std::u32string text;
    while (!utf8.empty()) {
        const char32_t character = TakeUtf8(&utf8);
        text += character == kNone ? kReplacement : character;
    }
    return text;
}

// The bytes are taken as UTF-8 only if all of them are valid. Otherwise they count as text in the
// code page and are returned as they are, except for the byte order mark.
std::string TextOfFile(std::string_view bytes) {
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    if (bytes.starts_with(kByteOrderMark)) bytes.remove_prefix(kByteOrderMark.size());
    for (std::string_view rest = bytes; !rest.empty();) {
        const bool isNone = rest.starts_with("\uFFFD"); // valid UTF-8 for the character kNone itself
        if (TakeUtf8(&rest) == kNone && !isNone) return std::string(bytes);
    }
    return FromUtf8(bytes);
}

std::string ToUtf8(std::string_view text) { return Decode(Current(), text); }
std::string FromUtf8(std::string_view utf8, bool* exact) { return Encode(Current(), utf8, exact); }

std::string Translate(std::string_view text, int from, int to) {
    const Table *source = FindTable(from), *target = FindTable(to);
    // The tables are compared, not the numbers, so a text from 1004 to 1252 is returned unchanged.
    // So is one with an unsupported page.
    return source && target && source != target ? Encode(*target, Decode(*source, text), nullptr)
                                                : std::string(text);
}

char32_t ToUnicode(std::string_view character) {
    const char16_t unicode = Current().Unicode(character);
    return unicode == kNone ? 0 : unicode;
}

std::string FromUnicode(char32_t character) {
    const int code = Current().Code(character);
    std::string text;
    if (code >= 0) AppendCode(&text, code);
    return text;
}

int CharLength(std::string_view text) { return Current().Length(text); }
bool IsLeadByte(unsigned char byte) { return Current().lead[byte]; }

void UpperCase(char* text) {
    const Table& table = Current();
    while (*text) {
        // A lead byte right before the terminating zero is treated as a single byte, because a
        // step of 2 would jump over the end.
        if (table.lead[uint8_t(*text)] && text[1]) {
            text += 2;
        } else {
            *text = char(table.upper[uint8_t(*text)]);
            text++;
        }
    }
}

std::string Upper(std::string_view text) {
    std::string upper(text);
    // Stops at the first zero byte, so anything after a zero inside `text` is copied unchanged.
    UpperCase(upper.data());
    return upper;
}

} // namespace platform
