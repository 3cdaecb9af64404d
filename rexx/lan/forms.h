// How values are written for scripts (a Form) and read from them (a Parse). Tables name these functions.
// Internal to rexx/lan.
#pragma once

#include "rexx/lan/call.h"

#include <span>

namespace lan {

using Form = std::string (*)(const Value& value);
using Parse = Value (*)(Text text);

// --- Numbers, texts and times ---

std::string Plain(const Value& value); // a number of 32 bits has a sign
std::string Date(const Value& value);  // "Thu Jan  1 00:00:00 1970" and a line feed, in UTC
std::string Printed(const char* format, const Value& value);
inline std::string Hex(const Value& value) { return Printed("%X", value); }
inline std::string Hex4(const Value& value) { return Printed("%04X", value); }
std::string AlignedRight(Text text, size_t width);
std::string DefaultRemark(Message message); // with the local time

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

// Texts are cut to the length of their field. What would then mean another person or password is passed on
// whole, for the service to refuse, and a list that would lose entries is refused here.
template <size_t longest> Value UpTo(Text text) { return Cut(text, longest); }
template <size_t longest> Value ListUpTo(Text text) {
    Require(text.size() <= longest, ERROR_INVALID_PARAMETER);
    return text;
}

inline constexpr size_t kLongestRemark = 48, kLongestPath = 260;

// --- Coded values ---

// Scripts are given the text, and may give back that text or one of the words.
struct Meaning {
    uint32_t value;
    Message text;
    const char *word = nullptr, *otherWord = nullptr;
};
std::string TextOf(std::span<const Meaning> meanings, uint64_t value); // "Unknown" for any other
enum class Case { kIgnored, kExact };
std::optional<uint32_t> ValueOf(std::span<const Meaning> meanings, Text text, Case comparison);
// The text of the last one that has a bit in common with the value.
Message LastThatApplies(std::span<const Meaning> meanings, uint64_t value, Message otherwise);

template <const auto& meanings> std::string Named(const Value& value) {
    return TextOf(meanings, value.number);
}
template <const auto& meanings, uint32_t otherwise> Value Keyword(Text text) {
    return ValueOf(meanings, text, Case::kIgnored).value_or(otherwise);
}

// --- Bits as letters ---

struct Letter {
    char letter;
    uint32_t bit;
};
std::string LettersOf(std::span<const Letter> letters, uint64_t bits);
uint32_t BitsOf(std::span<const Letter> letters, Text text); // other characters are skipped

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
