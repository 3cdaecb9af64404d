/*
 * Turns numbers, strings, names and format strings into PostScript or PDF syntax on a stream. All
 * output ends up in PSPutChar or PSWriteBytes, which raise an error when the stream refuses data,
 * so the functions above them need no checks of their own. Nothing is remembered between calls,
 * and output written before an error stays in the stream. PostScript names and PDF names share one
 * test for characters that cannot stand as they are, but they escape them differently.
 */
#include "objects/syntax/print_stream.h"

#include "objects/errors.h"
#include "objects/syntax/scanner.h"
#include "support/atom.h"
#include "support/fixed_text.h"
#include "support/util.h"

#include <charconv>
#include <cmath>
#include <cstdarg>
#include <cstring>
#include <string_view>

namespace {

// The longest int32_t, -2147483648, has 11 characters, so there is ample room for the zero byte
// too.
constexpr int kNumberSize = 40;
constexpr char kHexDigits[] = "0123456789abcdef";

// The parameter is unsigned so that bytes from 128 on compare as large and not as negative. `#` is
// left to PSWriteNameChars, because it starts an escape only in PDF names.
bool BreaksName(uint8_t character) {
    return character < 0x21 || character > 0x7E || (LumCharClass(character) & (kCharDelimiter | kCharAlone));
}

// Returns the character after the backslash if a byte has an escape of two characters, otherwise 0.
char EscapeLetter(uint8_t byte, bool raw) {
    // CR and LF are escaped even if `raw` is set, because a PostScript reader turns each kind of
    // line end inside a string into a line feed. Brackets and backslashes would otherwise change
    // where the string ends.
    switch (byte) {
    case '\r': return 'r';
    case '\n': return 'n';
    case '\\':
    case '(':
    case ')': return char(byte);
    case '\t': return raw ? 0 : 't';
    case '\b': return raw ? 0 : 'b';
    case '\f': return raw ? 0 : 'f';
    }
    return 0;
}

} // namespace

void PSPutChar(RTStm* stm, uint8_t byte) {
    if (RTStmPutc(byte, stm) < 0) Raise(kErrorStreamWrite);
}

void PSWriteBytes(RTStm* stm, const void* bytes, int32_t length) {
    // A partial write also counts as a failure.
    if (RTStmWrite(bytes, 1, length, stm) != length) Raise(kErrorStreamWrite);
}

void PSWriteCRLF(RTStm* stm) { PSWriteBytes(stm, "\r\n", 2); }

void PSWriteCString(RTStm* stm, const char* text) { PSWriteBytes(stm, text, int32_t(std::strlen(text))); }

void PSWriteInt(RTStm* stm, int32_t value) {
    char text[kNumberSize];
    Int32ToCString(value, text, sizeof text);
    PSWriteCString(stm, text);
}

void PSWriteIntSpace(RTStm* stm, int32_t value) {
    PSWriteInt(stm, value);
    PSPutSpace(stm);
}

void PSWriteFixed(RTStm* stm, Fixed value) {
    char text[kNumberSize];
    FixedToCString(value, text, sizeof text, 4);
    PSWriteCString(stm, text);
}

void PSWriteFixedSpace(RTStm* stm, Fixed value) {
    PSWriteFixed(stm, value);
    PSPutSpace(stm);
}

void PSWriteDouble(RTStm* stm, double value) {
    // A 16.16 number ends just below 32768, so larger values take the path below.
    if (std::abs(value) < 32767) return PSWriteFixed(stm, NearestFixed(value));
    // The largest double has 309 digits before the point. With a sign, the point and four decimals
    // that makes 315 characters.
    char text[400];
    const auto end = std::to_chars(text, text + sizeof text, value, std::chars_format::fixed, 4).ptr;
    std::string_view digits(text, size_t(end - text));
    // 40000.5 arrives as "40000.5000" and becomes "40000.5". For 40000 the search stops at the
    // point, so the zeros of the integer part stay, and the next line removes the point.
    digits = digits.substr(0, digits.find_last_not_of('0') + 1);
    if (digits.back() == '.') digits.remove_suffix(1);
    PSWriteBytes(stm, digits.data(), int32_t(digits.size()));
}

void PSWriteDoubleSpace(RTStm* stm, double value) {
    PSWriteDouble(stm, value);
    PSPutSpace(stm);
}

void PSWriteHexBytes(RTStm* stm, const void* bytes, int32_t length) {
    auto* byte = static_cast<const uint8_t*>(bytes);
    for (const uint8_t* end = byte + length; byte < end; byte++) {
        PSPutChar(stm, uint8_t(kHexDigits[*byte >> 4]));
        PSPutChar(stm, uint8_t(kHexDigits[*byte & 15]));
    }
}

void PSWriteHexString(RTStm* stm, const void* bytes, int32_t length) {
    PSPutChar(stm, '<');
    PSWriteHexBytes(stm, bytes, length);
    PSPutChar(stm, '>');
}

void PSWriteOctalEscape(RTStm* stm, uint8_t byte) {
    PSPutChar(stm, '\\');
    // Three digits are written even for small values, so that a digit after the escape is not read
    // as part of it. Byte 10 gives 0, 1 and 2.
    for (int shift = 6; shift >= 0; shift -= 3) PSPutChar(stm, uint8_t('0' + (byte >> shift & 7)));
}

// Breaks lines after `width` columns, but never inside an escape sequence.
void WritePSString(RTStm* stm, const void* bytes, int32_t length, RTBool raw, int32_t width) {
    auto* byte = static_cast<const uint8_t*>(bytes);
    int32_t column = 0;
    PSPutChar(stm, '(');
    for (const uint8_t* end = byte + length; byte < end; byte++) {
        if (char letter = EscapeLetter(*byte, raw)) {
            PSPutChar(stm, '\\');
            PSPutChar(stm, uint8_t(letter));
            column += 2;
        } else if (!raw && (*byte < 32 || *byte >= 128)) {
            PSWriteOctalEscape(stm, *byte);
            column += 4;
        } else {
            PSPutChar(stm, *byte);
            column++;
        }
        // The test comes after a whole character or escape, so a line can be up to three columns
        // too long: an octal escape at column 71 ends at 75. A reader ignores the backslash
        // together with the line end.
        if (column >= width) {
            PSPutChar(stm, '\\');
            PSPutCR(stm);
            column = 0;
        }
    }
    PSPutChar(stm, ')');
}

void WritePSStr(RTStm* stm, const void* bytes, int32_t length, RTBool raw) {
    WritePSString(stm, bytes, length, raw, 72);
}

void PSWriteAtomString(RTStm* stm, RTAtom atom) { PSWriteCString(stm, RTAtomGetString(atom)); }

RTBool PSIsPlainName(const char* text) {
    // An empty name is not plain either, so PSWriteName writes it as `()`.
    if (!text || !*text) return false;
    for (; *text; text++) {
        if (BreaksName(uint8_t(*text))) return false;
    }
    return true;
}

void PSWriteName(RTStm* stm, RTAtom name, RTBool raw, RTBool asKey) {
    const char* text = RTAtomGetString(name);
    if (PSIsPlainName(text)) {
        PSPutChar(stm, '/');
        PSWriteCString(stm, text);
    } else {
        // Inside the string, the characters of the name cannot act as PostScript code. `A B`
        // becomes `(A B) cvn cvlit`, where cvn makes a name and cvlit keeps it from being
        // executed.
        WritePSStr(stm, text, int32_t(std::strlen(text)), raw);
        if (!asKey) PSWriteCString(stm, " cvn cvlit");
    }
    PSPutSpace(stm);
}

void PSWriteNameChars(RTStm* stm, RTAtom name) {
    for (const char* text = RTAtomGetString(name); *text; text++) {
        auto character = uint8_t(*text);
        // `#` must be escaped itself, or a reader would take it for the start of an escape: `A#B
        // D` is written as `A#23B#20D`.
        if (BreaksName(character) || character == '#') {
            const char* digits = "0123456789ABCDEF";
            PSPutChar(stm, '#');
            PSPutChar(stm, uint8_t(digits[character >> 4]));
            PSPutChar(stm, uint8_t(digits[character & 15]));
        } else {
            PSPutChar(stm, character);
        }
    }
}

int32_t PSPrintf(RTStm* stm, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    AtExit end([&] { va_end(arguments); });
    while (*format) {
        // Writes the longest piece without a directive or line feed in one call. After it,
        // `format` is at one of these two or at the end.
        if (size_t run = std::strcspn(format, "%\n")) {
            PSWriteBytes(stm, format, int32_t(run));
            format += run;
            continue;
        }
        if (*format++ == '\n') {
            PSWriteCRLF(stm);
            continue;
        }
        switch (*format++) {
        case 's': PSWriteCString(stm, va_arg(arguments, const char*)); break;
        case 'S': {
            const char* text = va_arg(arguments, const char*);
            WritePSString(stm, text, int32_t(std::strlen(text)), false, 255);
            break;
        }
        case 'd': PSWriteInt(stm, va_arg(arguments, int32_t)); break;
        case 'f': PSWriteFixed(stm, va_arg(arguments, Fixed)); break;
        // The type named here must be the one that the caller passes, so an atom has to be passed
        // as an int.
        case 'a': PSWriteAtomString(stm, RTAtom(va_arg(arguments, int))); break;
        case '%': PSPutChar(stm, '%'); break;
        // A percent sign at the end of `format` also comes here, with the zero byte as its
        // directive. Returning at once matters, because `format` is then already past the end.
        default: return -1;
        }
    }
    return 0;
}
