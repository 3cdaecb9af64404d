/*
 * Turns the bytes of a terminal into keys, clicks and shift key changes, and key names back into
 * such bytes. Decode separates characters from escape sequences, and DecodeSequence looks a
 * sequence up among the special keys before it tries the report, click and shift decoders, of
 * which at most one succeeds. KeyOf searches two keyboard tables whose index is the scan code, and
 * KbdXlate reads the same tables in the other direction. No state is kept between calls, so the
 * caller holds the bytes and removes Decoded::length of them each time.
 */
#include "platform/console/keys.h"

#include "platform/control/text/code_page.h"

#include <algorithm>
#include <bit>
#include <cstdio>

using namespace std::literals;

namespace platform {
namespace {

constexpr char kEscape = '\x1B';

// The characters of a US keyboard without and with Shift, by the scan code of the key.
constexpr std::string_view kPlain =
    "\0\0331234567890-=\b\tqwertyuiop[]\r\0asdfghjkl;'`\0\\zxcvbnm,./\0\0\0 "sv;
// Position 0x0F is NUL here but a tab in kPlain, so KbdXlate gives Shift+Tab no character. The sv
// suffix keeps the NULs inside the text; without it, the text would end at the first one.
constexpr std::string_view kShifted =
    "\0\033!@#$%^&*()_+\b\0QWERTYUIOP{}\r\0ASDFGHJKL:\"~\0|ZXCVBNM<>?\0\0\0 "sv;
constexpr int kScanOne = 0x02, kScanEquals = 0x0D, kScanAltOne = 0x78;

// Keys without a character, and what common terminals send for them after an escape character.
constexpr struct {
    std::string_view name;
    uint8_t scan;
    // Free places stay empty and match nothing, since a decoded sequence starts with '[' or 'O'.
    // BytesOfKey sends the first one.
    std::string_view sequences[4];
} kSpecialKeys[] = {
    {"Up", 0x48, {"[A", "OA"}},
    {"Down", 0x50, {"[B", "OB"}},
    {"Right", 0x4D, {"[C", "OC"}},
    {"Left", 0x4B, {"[D", "OD"}},
    {"Home", 0x47, {"[H", "OH", "[1~", "[7~"}},
    {"End", 0x4F, {"[F", "OF", "[4~", "[8~"}},
    {"Insert", 0x52, {"[2~"}},
    {"Delete", 0x53, {"[3~"}},
    {"PageUp", 0x49, {"[5~"}},
    {"PageDown", 0x51, {"[6~"}},
    {"Shift+Tab", 0x0F, {"[Z"}},
    {"F1", 0x3B, {"OP", "[11~", "[[A", "[P"}},
    {"F2", 0x3C, {"OQ", "[12~", "[[B", "[Q"}},
    {"F3", 0x3D, {"OR", "[13~", "[[C", "[R"}},
    {"F4", 0x3E, {"OS", "[14~", "[[D", "[S"}},
    {"F5", 0x3F, {"[15~", "[[E"}},
    {"F6", 0x40, {"[17~"}},
    {"F7", 0x41, {"[18~"}},
    {"F8", 0x42, {"[19~"}},
    {"F9", 0x43, {"[20~"}},
    {"F10", 0x44, {"[21~"}},
    {"F11", 0x85, {"[23~"}},
    {"F12", 0x86, {"[24~"}},
};

// The shift keys. A terminal that reports every key sends an escape character and "[NUMBER;MODIFIERS:EVENTu"
// for them.
constexpr struct {
    std::string_view name;
    int number;
    uint16_t state;
} kShiftKeys[] = {
    {"Shift", 57441, KBDSTF_LEFTSHIFT},
    {"RightShift", 57447, KBDSTF_RIGHTSHIFT},
    {"Ctrl", 57442, KBDSTF_CONTROL},
    {"Alt", 57443, KBDSTF_ALT},
    {"ScrollLock", 57359, KBDSTF_SCROLLLOCK_ON},
};
constexpr int kPress = 1, kRelease = 3;

// With Shift, a terminal sends "[1;2A" instead of "[A", and "[15;2~" instead of "[15~".
constexpr std::string_view kKeypadEnter = "OM", kWithShift = "[1;2", kEndWithShift = ";2~";
constexpr uint8_t kScanKeypadEnter = 0xE0;

constexpr std::pair<std::string_view, char> kNamedCharacters[] = {
    {"Enter", '\r'}, {"Escape", kEscape}, {"Tab", '\t'}, {"Backspace", '\b'}, {"Space", ' '}};

// Searches the unshifted table first, so that Enter, Backspace and the space, which are in both,
// come out without Shift. 'a' gives scan code 0x1E, and 'A' the same with KBDSTF_LEFTSHIFT.
KBDKEYINFO KeyOf(char character) {
    if (character == '\n') character = '\r';
    if (character == '\x7F') character = '\b';
    const auto key = [&](size_t scan, uint16_t state) {
        return KBDKEYINFO{uint8_t(character), uint8_t(scan), KBDTRF_FINAL_CHAR_IN, state};
    };
    if (size_t scan = kPlain.find(character); scan != kPlain.npos) return key(scan, 0);
    if (size_t scan = kShifted.find(character); scan != kShifted.npos) return key(scan, KBDSTF_LEFTSHIFT);
    // A control character belongs to the character 0x40 above it: 0x01 becomes 'A', hence scan
    // code 0x1E with Ctrl. The tables contain all of 0x40 to 0x5F, so the recursion ends after one
    // step. The cast keeps characters from 0x80 up, which can be negative as char, out of this
    // branch.
    if (uint8_t(character) < ' ') return key(KeyOf(char(character | '@')).chScan, KBDSTF_CONTROL);
    return key(0, 0);
}

KBDKEYINFO WithAlt(KBDKEYINFO key) {
    // The digit row has other scan codes with Alt: '1' moves from 0x02 to 0x78, and '=' from 0x0D
    // to 0x83.
    if (key.chScan >= kScanOne && key.chScan <= kScanEquals) key.chScan += kScanAltOne - kScanOne;
    return {0, key.chScan, key.fbStatus, uint16_t(key.fsState | KBDSTF_ALT)};
}

Decoded DecodeCharacter(std::string_view bytes, bool complete) {
    if (bytes.starts_with("\r\n")) return {2, KeyOf('\r')};
    // The leading one bits of the first byte give the length in UTF-8: 0xE2 has three. ASCII has
    // none and a stray continuation byte has one, so both count as a single byte.
    const size_t length = size_t(std::max(std::countl_one(uint8_t(bytes[0])), 1));
    if (length == 1) return {1, KeyOf(bytes[0])};
    // At the end of the input, one byte of a cut-off character is dropped without a key, so that
    // the caller's loop still advances.
    if (bytes.size() < length) return {complete ? 1u : 0u};
    return {length, KeyOf(FromUtf8(bytes.substr(0, length))[0])};
}

std::optional<Click> DecodeClick(const std::string& sequence) {
    int button = 0, column = 0, row = 0;
    if (sscanf(sequence.c_str(), "[<%3d;%4d;%4d", &button, &column, &row) != 3) return std::nullopt;
    if (button != 0 && button != 2) return std::nullopt;
    // The terminal counts from 1, and ends a press with 'M': "[<0;5;3M" presses the first button
    // in row 2, column 4.
    return Click{button ? MOUSE_BN2_DOWN : MOUSE_BN1_DOWN, sequence.back() == 'M', row - 1, column - 1};
}

std::optional<ShiftChange> DecodeShift(const std::string& sequence) {
    // A press may come as just "[57441u". Then sscanf fills only `number`, and `event` stays
    // kPress.
    int number = 0, event = kPress;
    if (!sequence.ends_with('u') || sscanf(sequence.c_str(), "[%5d;%*3d:%1d", &number, &event) < 1)
        return std::nullopt;
    for (const auto& key : kShiftKeys) {
        if (key.number == number) return ShiftChange{key.state, event != kRelease};
    }
    return std::nullopt;
}

// Decodes a key from a terminal that reports every key. The terminal sends "[CHARACTER;MODIFIERS:EVENTu".
// CHARACTER is the code point that the key has without Shift, even if Shift is down. In this case, this
// function assumes a US keyboard to find the character with Shift.
std::optional<KBDKEYINFO> DecodeReport(const std::string& sequence) {
    // The limit of 0xE000 leaves the numbers of kShiftKeys, such as 57441 (0xE061), to
    // DecodeShift.
    constexpr int kShift = 1, kAlt = 2, kControl = 4, kFirstWithoutCharacter = 0xE000;
    int character = 0, modifiers = 1, event = kPress;
    if (!sequence.ends_with('u') ||
        sscanf(sequence.c_str(), "[%6d;%3d:%1d", &character, &modifiers, &event) < 1 || character <= 0 ||
        character >= kFirstWithoutCharacter || event == kRelease)
        return std::nullopt;
    // The terminal sends the modifier bits plus one, so 1 means none and 5 means Ctrl.
    modifiers--;
    std::string utf8;
    AppendUtf8(&utf8, char32_t(character));
    KBDKEYINFO key = KeyOf(FromUtf8(utf8)[0]);
    if (modifiers & kControl && character >= '@' && character < '\x7F') {
        key = KeyOf(char(character & 0x1F));
    } else if (modifiers & kShift && key.chScan) {
        // KbdXlate needs this flag to choose the shifted table: for "[49;2u", scan code 0x02 then
        // gives '!' instead of '1'.
        key.fsState |= KBDSTF_LEFTSHIFT;
        KbdXlate(&key);
    }
    return modifiers & kAlt ? WithAlt(key) : key;
}

// Decodes `sequence`, the part of an escape sequence after the escape character.
Decoded DecodeSequence(std::string_view sequence) {
    // Counts the escape character too, and uses the original text, because `plain` may become
    // shorter below.
    const size_t length = sequence.size() + 1;
    if (sequence == kKeypadEnter)
        return {length, KBDKEYINFO{'\r', kScanKeypadEnter, KBDTRF_FINAL_CHAR_IN, 0}};
    std::string plain(sequence);
    // The end must be tested first: "[1;2~" also starts with kWithShift, but has to become "[1~"
    // and not "[~".
    const bool endsWithShift = plain.ends_with(kEndWithShift);
    const uint16_t state = endsWithShift || plain.starts_with(kWithShift) ? KBDSTF_LEFTSHIFT : 0;
    if (endsWithShift)
        plain.replace(plain.size() - kEndWithShift.size(), kEndWithShift.size(), "~");
    else if (state)
        plain.replace(0, kWithShift.size(), "[");
    for (const auto& special : kSpecialKeys) {
        if (std::ranges::count(special.sequences, plain))
            return {length, KBDKEYINFO{0, special.scan, KBDTRF_FINAL_CHAR_IN, state}};
    }
    return {length, DecodeReport(plain), DecodeClick(plain), DecodeShift(plain)};
}

} // namespace

Decoded Decode(std::string_view bytes, bool complete) {
    if (bytes[0] != kEscape) return DecodeCharacter(bytes, complete);
    const std::string_view rest = bytes.substr(1);
    if (rest.starts_with('[') || rest.starts_with('O')) {
        // A sequence ends at the first character from '@' up. The second bracket of "[[A" would
        // already match, so the search starts behind it.
        for (size_t i = rest.starts_with("[[") ? 2 : 1; i < rest.size(); i++) {
            if (rest[i] >= '@') return DecodeSequence(rest.substr(0, i + 1));
        }
        if (!complete) return {};
    }
    if (rest.empty() && !complete) return {};
    // Consumes only the escape character, so the next call decodes what follows, such as a second
    // escape sequence.
    if (rest.empty() || rest[0] <= ' ') return {1, KeyOf(kEscape)};
    return {2, WithAlt(KeyOf(rest[0]))};
}

std::string BytesOfKey(std::string_view name) {
    if (name.size() == 1) return std::string(name);
    if (name.starts_with("Alt+")) return kEscape + std::string(name.substr(4));
    for (const auto& [known, character] : kNamedCharacters) {
        if (name == known) return {character};
    }
    for (const auto& special : kSpecialKeys) {
        const std::string sequence(special.sequences[0]);
        if (name == special.name) return kEscape + sequence;
        // Works only for sequences of two characters: "[A" becomes "[1;2A", but "Shift+F5" yields
        // no bytes.
        if (name == "Shift+" + std::string(special.name) && sequence.size() == 2)
            return kEscape + std::string(kWithShift) + sequence.back();
    }
    for (const auto& key : kShiftKeys) {
        const std::string start = "\033[" + std::to_string(key.number);
        if (name == key.name) return start + 'u' + start + ";1:" + std::to_string(kRelease) + 'u';
    }
    if (name == "KeypadEnter") return kEscape + std::string(kKeypadEnter);
    return "";
}

} // namespace platform

APIRET KbdXlate(KBDKEYINFO* key) {
    const std::string_view characters =
        key->fsState & (KBDSTF_LEFTSHIFT | KBDSTF_RIGHTSHIFT) ? platform::kShifted : platform::kPlain;
    // Scan codes behind the table, such as 0x3B of F1, have no character. Ctrl and Alt make no
    // difference.
    key->chChar = key->chScan < characters.size() ? uint8_t(characters[key->chScan]) : 0;
    return NO_ERROR;
}
