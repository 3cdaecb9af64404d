/*
 * Fetches texts by number, fills values into them in the manner of printf, and copies texts into
 * buffers of limited size. Format goes through its format once: plain characters are copied, and
 * at a percent sign one conversion is parsed and the next argument printed. The parsing functions
 * share one string_view and shorten it from the front, so they must be called in the order in
 * which the parts of a conversion stand.
 */
#include "viewer/base/strings.h"

#include "viewer/base/system.h"

#include <algorithm>
#include <charconv>

namespace viewer {
namespace {

// One conversion of a format, such as %-5.2s.
struct Conversion {
    bool leftAligned = false;
    bool zeros = false;
    size_t width = 0;
    // npos means that no precision was given, so a text is printed whole.
    size_t precision = std::string::npos;
    char letter = 0;
};

bool Take(std::string_view& format, char c) {
    if (!format.starts_with(c)) return false;
    format.remove_prefix(1);
    return true;
}

// Returns 0 if there is no digit. The limit is applied at each digit, so that a long number cannot
// overflow or demand huge padding: 99999 gives 1000.
size_t TakeNumber(std::string_view& format) {
    constexpr size_t kLargest = 1000;
    size_t number = 0;
    for (; !format.empty() && format[0] >= '0' && format[0] <= '9'; format.remove_prefix(1))
        number = std::min(number * 10 + size_t(format[0] - '0'), kLargest);
    return number;
}

Conversion TakeConversion(std::string_view& format) {
    Conversion conversion;
    conversion.leftAligned = Take(format, '-');
    conversion.zeros = Take(format, '0');
    conversion.width = TakeNumber(format);
    // A point without digits means a precision of 0, with which a text prints nothing.
    if (Take(format, '.')) conversion.precision = TakeNumber(format);
    while (Take(format, 'l') || Take(format, 'h')) continue;
    if (!format.empty()) conversion.letter = format[0];
    // At the end of the format the letter is 0, and nothing is removed.
    Take(format, conversion.letter);
    return conversion;
}

void PadLeft(std::string& text, size_t length, char filler) {
    if (text.size() < length) text.insert(0, length - text.size(), filler);
}

std::string Digits(int64_t number, const Conversion& conversion) {
    if (conversion.letter == 'c') return std::string(1, char(number));
    const bool hex = conversion.letter == 'x' || conversion.letter == 'X';
    // Only the low 32 bits count here, so -1 prints as ffffffff with %x.
    if (hex || conversion.letter == 'u') number = uint32_t(number);
    char buffer[24];
    std::string digits(buffer, std::to_chars(buffer, std::end(buffer), number, hex ? 16 : 10).ptr);
    for (char& digit : digits) {
        if (conversion.letter == 'X' && digit >= 'a') digit += 'A' - 'a';
    }
    const size_t sign = number < 0;
    // The sign is taken off before the padding and put back afterwards, so that zeros go between
    // it and the digits. With %05d, -42 becomes 42, then 0042, then -0042.
    digits.erase(0, sign);
    if (conversion.precision != std::string::npos) PadLeft(digits, conversion.precision, '0');
    if (conversion.zeros && conversion.width > sign) PadLeft(digits, conversion.width - sign, '0');
    return digits.insert(0, sign, '-');
}

std::string Print(const FormatArgument& argument, const Conversion& conversion) {
    std::string text = argument.isNumber ? Digits(argument.number, conversion)
                                         : std::string(argument.text.substr(0, conversion.precision));
    // After this the text has its full width, so the PadLeft below adds nothing.
    if (conversion.leftAligned) text.resize(std::max(text.size(), conversion.width), ' ');
    PadLeft(text, conversion.width, ' ');
    return text;
}

} // namespace

std::string Text(TextId id) {
    // The buffer starts out empty because it stays untouched if there is no server.
    char buffer[500] = "";
    UISysGetString(id, buffer, sizeof buffer);
    return buffer;
}

std::string Format(std::string_view format, std::initializer_list<FormatArgument> arguments) {
    std::string result;
    const FormatArgument* next = arguments.begin();
    while (!format.empty()) {
        if (!Take(format, '%')) {
            result += format[0];
            format.remove_prefix(1);
            continue;
        }
        const Conversion conversion = TakeConversion(format);
        if (conversion.letter == '%')
            result += '%';
        else if (next != arguments.end())
            result += Print(*next++, conversion);
    }
    return result;
}

int32_t CopyText(std::string_view text, char* buffer, int32_t size) {
    if (!buffer || size < 1) return 0;
    // One byte is kept back for the null byte.
    const size_t length = text.copy(buffer, size_t(size) - 1);
    buffer[length] = 0;
    return int32_t(length);
}

} // namespace viewer
