/*
 * Splits PostScript text into tokens and builds values, such as numbers and nested arrays, from
 * them. Next moves the position `at_`, which the other methods share: Peek calls Next and then
 * restores the position, and ValueOf calls Next until an array is closed. Binary takes raw bytes
 * from the same position, so it must be called right after the token in front of the data has been
 * read. The text of a token is not a copy but refers to the scanned bytes.
 */
#include "fonts/programs/ps_scanner.h"

#include <charconv>
#include <cstring>

namespace {

constexpr int kDeepestList = 8;
constexpr size_t kMostValues = 16384; // in an array and all arrays inside it

bool IsSpace(uint8_t c) { return c == ' ' || c == '\n' || c == '\r' || c == '\t' || c == '\f' || c == 0; }
// strchr also finds the zero that ends its string, so a zero byte must be excluded first.
bool IsDelimiter(uint8_t c) { return c != 0 && std::strchr("()<>[]{}/%", c); }

// Reads a number such as 12, -1.5, .039 or 16#FF. Returns false if the text is not a number.
bool ReadNumber(std::string_view text, double* number) {
    // from_chars does not accept a plus sign.
    if (!text.empty() && text[0] == '+') text.remove_prefix(1);
    const char* end = text.data() + text.size();
    size_t mark = text.find('#');
    if (mark != text.npos) {
        int base = 0;
        int64_t value = 0;
        std::from_chars(text.data(), text.data() + mark, base);
        if (base < 2 || base > 36) return false;
        // For "16#FF", the base is 16 and the rest gives 255.
        auto [stop, error] = std::from_chars(text.data() + mark + 1, end, value, base);
        *number = double(value);
        return error == std::errc() && stop == end;
    }
    if (text.find_first_of("0123456789") == text.npos) return false; // words such as "inf" are not numbers
    auto [stop, error] = std::from_chars(text.data(), end, *number);
    return error == std::errc() && stop == end;
}

} // namespace

double PSValue::At(size_t i) const {
    if (!isList) return number;
    return i < list.size() ? list[i].number : 0;
}

void PSScanner::SkipString() {
    int depth = 1;
    while (at_ < bytes_.size() && depth > 0) {
        uint8_t c = bytes_[at_++];
        // The byte after a backslash is skipped, so an escaped parenthesis does not change the
        // depth.
        if (c == '\\')
            at_++;
        else if (c == '(')
            depth++;
        else if (c == ')')
            depth--;
    }
    Seek(at_);
}

PSToken PSScanner::Next() {
    for (; at_ < bytes_.size(); at_++) {
        if (bytes_[at_] == '%')
            while (at_ + 1 < bytes_.size() && bytes_[at_] != '\n' && bytes_[at_] != '\r') at_++;
        else if (!IsSpace(bytes_[at_]))
            break;
    }
    if (at_ >= bytes_.size()) return {};

    uint8_t first = bytes_[at_];
    auto textFrom = [&](size_t start) {
        return std::string_view(reinterpret_cast<const char*>(bytes_.data()) + start, at_ - start);
    };
    if (IsDelimiter(first) && first != '/') {
        size_t start = ++at_;
        if (first == '(') {
            SkipString();
            return {PSToken::kString, textFrom(start)};
        }
        bool open = first == '[' || first == '{', close = first == ']' || first == '}';
        return {open ? PSToken::kOpen : close ? PSToken::kClose : PSToken::kWord, textFrom(start - 1)};
    }
    size_t start = at_ + (first == '/');
    at_ = start;
    while (at_ < bytes_.size() && !IsSpace(bytes_[at_]) && !IsDelimiter(bytes_[at_])) at_++;
    PSToken token = {first == '/' ? PSToken::kName : PSToken::kWord, textFrom(start)};
    if (token.kind == PSToken::kWord) {
        if (ReadNumber(token.text, &token.number)) token.kind = PSToken::kNumber;
        // The word "true" counts as 1, so that callers can read booleans as numbers.
        token.number += token.text == "true";
    }
    return token;
}

PSToken PSScanner::Peek() {
    size_t at = at_;
    PSToken token = Next();
    at_ = at;
    return token;
}

PSValue PSScanner::Value() {
    size_t left = kMostValues;
    return ValueOf(Next(), 0, &left);
}

PSValue PSScanner::ValueOf(const PSToken& token, int depth, size_t* left) {
    PSValue value;
    value.number = token.number;
    value.text = token.text;
    value.isList = token.kind == PSToken::kOpen;
    if (!value.isList) return value;
    for (PSToken next = Next(); next.kind != PSToken::kEnd && next.kind != PSToken::kClose; next = Next()) {
        // Nested lists share `left`, so both the recursion and the total number of values are
        // bounded. A list that reaches a limit keeps the values read so far.
        if (depth == kDeepestList || *left == 0) return value;
        --*left;
        size_t count = value.list.size();
        // Numbers can be written as quotients, such as "1 1000 div".
        if (next.text == "div" && count >= 2 && value.list[count - 1].number != 0) {
            // "[1 1000 div]" becomes a list with the single value 0.001. After a zero divisor, the
            // word "div" is instead added as a value.
            value.list[count - 2].number /= value.list[count - 1].number;
            value.list.pop_back();
        } else {
            value.list.push_back(ValueOf(next, depth + 1, left));
        }
    }
    return value;
}

std::span<const uint8_t> PSScanner::Binary(double count) {
    // Skips the single byte that separates the last token from the data.
    size_t start = at_ + 1;
    // The count is compared as a double, because a huge one would not fit into size_t. If bytes
    // are missing, the position stays unchanged.
    if (start > bytes_.size() || count < 0 || count > double(bytes_.size() - start)) return {};
    const auto length = size_t(count);
    at_ = start + length;
    return bytes_.subspan(start, length);
}
