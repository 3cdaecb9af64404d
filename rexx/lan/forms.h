// Functions that convert a value to a text for scripts (Form), or a text from a script to a value (Parse).
// Internal to rexx/lan.
#pragma once

#include "rexx/lan/call.h"

#include <span>

namespace lan {

using Form = std::string (*)(const Value& value);
using Parse = Value (*)(Text text);

// --- Numbers, texts and times ---

std::string Plain(const Value& value); // a number is written as a signed 32-bit number
std::string Date(const Value& value);  // "Thu Jan  1 00:00:00 1970" and a line feed, in UTC
std::string Printed(const char* format, const Value& value);
inline std::string Hex(const Value& value) { return Printed("%X", value); }
inline std::string Hex4(const Value& value) { return Printed("%04X", value); }
std::string AlignedRight(Text text, size_t width);
std::string DefaultRemark(Message message); // the message, followed by the local time

template <Message message> std::string Or(const Value& value) {
    return value.text.empty() ? getMessage(message) : value.text;
}
template <uint32_t special, Message message, Form form = Plain> std::string Unless(const Value& value) {
    return value.number == special ? getMessage(message) : form(value);
}
template <Message zero, Message other> std::string Either(const Value& value) {
    return getMessage(value.number ? other : zero);
}

inline Value Decimal(Text text) { return uint32_t(NumberOf(text)); }

// UpTo truncates a text to the length of its field. ListUpTo refuses a list that is too long. Do not use UpTo
// for a password or for the name of an existing account, because the truncated text could be that of another
// one.
template <size_t longest> Value UpTo(Text text) { return Cut(text, longest); }
template <size_t longest> Value ListUpTo(Text text) {
    Require(text.size() <= longest, ERROR_INVALID_PARAMETER);
    return text;
}

inline constexpr size_t kLongestRemark = 48, kLongestPath = 260;

// --- Coded values ---

// One of the values that a field can have. A script that reads the field gets `text` instead of the number. A
// script that sets the field can pass `text`, `word` or `otherWord`, which all mean the same value.
struct Meaning {
    uint32_t value;
    Message text;
    const char *word = nullptr, *otherWord = nullptr;
};
std::string TextOf(std::span<const Meaning> meanings, uint64_t value); // "Unknown" if there is no text
enum class Case { Ignored, Exact };
std::optional<uint32_t> ValueOf(std::span<const Meaning> meanings, Text text, Case comparison);
// Returns the text of the last entry that has a bit in common with `value`, or `otherwise` if there is none.
Message LastThatApplies(std::span<const Meaning> meanings, uint64_t value, Message otherwise);

template <const auto& meanings> std::string Named(const Value& value) {
    return TextOf(meanings, value.number);
}
template <const auto& meanings, uint32_t otherwise> Value Keyword(Text text) {
    return ValueOf(meanings, text, Case::Ignored).value_or(otherwise);
}

// --- Bits as letters ---

struct Letter {
    char letter;
    uint32_t bit;
};
std::string LettersOf(std::span<const Letter> letters, uint64_t bits);
uint32_t BitsOf(std::span<const Letter> letters, Text text); // other characters are ignored

template <const auto& letters> std::string Letters(const Value& value) {
    return LettersOf(letters, value.number);
}
template <const auto& letters, uint32_t always = 0> Value Bits(Text text) {
    return always | BitsOf(letters, Upper(text));
}

std::string formatPermissions(const Value& mask);
std::string formatAuditFlags(const Value& mask);
uint16_t parsePermissions(Text text);
uint16_t parseAuditFlags(Text text);

} // namespace lan
