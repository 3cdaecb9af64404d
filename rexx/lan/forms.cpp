#include "rexx/lan/forms.h"

#include "platform/control/clock.h"
#include "platform/network/access.h"

#include <ctime>

namespace lan {

namespace {

constexpr Letter kPermissions[] = {{'R', ACCESS_READ}, {'W', ACCESS_WRITE},  {'C', ACCESS_CREATE},
                                   {'X', ACCESS_EXEC}, {'D', ACCESS_DELETE}, {'A', ACCESS_ATRIB},
                                   {'P', ACCESS_PERM}, {'G', ACCESS_GROUP}};
constexpr Letter kAuditFlags[] = {{'A', AA_AUDIT_ALL}, {'O', AA_S_OPEN},   {'W', AA_S_WRITE},
                                  {'D', AA_S_DELETE},  {'P', AA_S_ACL},    {'o', AA_F_OPEN},
                                  {'w', AA_F_WRITE},   {'d', AA_F_DELETE}, {'p', AA_F_ACL}};

// Returns a date and time in English, whatever the locale is.
std::string Stamp(time_t seconds, tm* (*breakDown)(const time_t*, tm*)) {
    tm parts = {};
    breakDown(&seconds, &parts);
    char text[64];
    snprintf(text, sizeof text, "%.3s %.3s %2d %02d:%02d:%02d %d\n",
             &"SunMonTueWedThuFriSat"[parts.tm_wday * 3],
             &"JanFebMarAprMayJunJulAugSepOctNovDec"[parts.tm_mon * 3], parts.tm_mday, parts.tm_hour,
             parts.tm_min, parts.tm_sec, parts.tm_year + 1900);
    return text;
}

} // namespace

std::string Plain(const Value& value) {
    return value.isText ? value.text : std::to_string(int32_t(value.number));
}
std::string Date(const Value& value) { return Stamp(time_t(value.number), gmtime_r); }
std::string DefaultRemark(Message message) {
    return getMessage(message) + ' ' + Stamp(platform::Seconds(), localtime_r);
}

std::string Printed(const char* format, const Value& value) {
    char text[32];
    snprintf(text, sizeof text, format, unsigned(value.number));
    return text;
}

std::string AlignedRight(Text text, size_t width) {
    return std::string(width - std::min(width, text.size()), ' ') + text;
}

std::string TextOf(std::span<const Meaning> meanings, uint64_t value) {
    for (const Meaning& meaning : meanings)
        if (meaning.value == value) return getMessage(meaning.text);
    return getMessage(kUnknown);
}

std::optional<uint32_t> ValueOf(std::span<const Meaning> meanings, Text text, Case comparison) {
    const auto is = [&](const char* word) {
        return word && (comparison == Case::Exact ? text == word : Upper(text) == Upper(word));
    };
    for (const Meaning& meaning : meanings)
        if (is(getMessage(meaning.text).c_str()) || is(meaning.word) || is(meaning.otherWord))
            return meaning.value;
    return std::nullopt;
}

Message LastThatApplies(std::span<const Meaning> meanings, uint64_t value, Message otherwise) {
    for (const Meaning& meaning : meanings)
        if (value & meaning.value) otherwise = meaning.text;
    return otherwise;
}

std::string LettersOf(std::span<const Letter> letters, uint64_t bits) {
    std::string text;
    for (const Letter& known : letters)
        if (bits & known.bit) text += known.letter;
    return text;
}

uint32_t BitsOf(std::span<const Letter> letters, Text text) {
    uint32_t bits = 0;
    for (const Letter& known : letters)
        if (text.find(known.letter) != text.npos) bits |= known.bit;
    return bits;
}

std::string formatPermissions(const Value& mask) {
    return mask.number ? Or<kNotDefined>(LettersOf(kPermissions, mask.number)) : "N";
}

std::string formatAuditFlags(const Value& mask) {
    return mask.number & AA_AUDIT_ALL ? "A" : Or<kNone>(LettersOf(kAuditFlags, mask.number));
}

// Scripts use "-none-" for an empty value. parseAuditFlags must check for this text, because its letter "o"
// is also an audit flag. parsePermissions need not check, because none of its letters is a permission.
uint16_t parsePermissions(Text text) { return uint16_t(BitsOf(kPermissions, Upper(text))); }
uint16_t parseAuditFlags(Text text) {
    return text == getMessage(kNone) ? 0 : uint16_t(BitsOf(kAuditFlags, text));
}

} // namespace lan
