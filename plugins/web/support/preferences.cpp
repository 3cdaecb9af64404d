/*
 * Converts between lists of typed values and the one line of text that a profile entry holds. Read
 * and Write walk the format in step with the targets or values, and leave the conversion of each
 * word to NumberOf and Store, or to WordOf. They share a profile handle that is opened on first
 * use and kept until the destructor. Write may create the file, but Read gives up if there is
 * none.
 */
#include "plugins/web/support/preferences.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "plugins/web/support/texts.h"
#include "support/fixed.h"

#include <algorithm>
#include <charconv>

namespace {

constexpr std::string_view kLetters = "xfdlsb", kSeparators = " ,";

std::string PrefPath() { return PlugSupGetSystemDir() + "NOVAPAGE.INI"; }

std::string KeyName(const char* key, int index) {
    return index == kPlugSupNoIndex ? key : PlugSupFormat("%s-%d", {key, index});
}

std::string RealText(double value) {
    // The longest double has 309 digits before the point, so sign, point and four decimals still
    // fit.
    char text[320];
    return {text, std::to_chars(text, std::end(text), value, std::chars_format::fixed, 4).ptr};
}

std::string WordOf(char letter, const PlugSupPrefValue& value) {
    switch (letter) {
    case 's': return value.text;
    case 'b': return value.number != 0 ? "Y" : "N";
    case 'x': return RealText(value.number / kFixedOne);
    case 'f': return RealText(value.number);
    default: return std::to_string(PlugSupFloor(value.number));
    }
}

double NumberOf(char letter, std::string_view word) {
    if (letter == 'b') return word.starts_with('Y');
    double number = 0;
    // A word that is not a number leaves `number` at 0.
    std::from_chars(word.data(), word.data() + word.size(), number);
    // Store rounds down, so adding a half rounds a Fixed to the nearest value: "0.0500" gives
    // 3276.8 + 0.5, stored as 3277.
    return letter == 'x' ? number * kFixedOne + 0.5 : number;
}

struct Store {
    void operator()(std::string* target) const { *target = text; }
    void operator()(float* target) const { *target = float(number); }
    // Also serves bool, for which NumberOf supplies 1 or 0.
    template <class Integer> void operator()(Integer* target) const {
        *target = Integer(PlugSupFloor(number));
    }
    std::string_view text;
    double number;
};

} // namespace

PlugSupPrefs::~PlugSupPrefs() {
    if (profile_) PrfCloseProfile(profile_);
}

HINI PlugSupPrefs::Profile() { return profile_ ? profile_ : profile_ = PrfOpenProfile(PrefPath().c_str()); }

bool PlugSupPrefs::Read(const char* key, std::string_view format,
                        std::initializer_list<PlugSupPrefTarget> targets, int index) {
    // A missing preferences file is not opened, because that would create it.
    if (!profile_ && (!PlugSupPrefExists() || !Profile())) return false;
    char entry[2048] = "";
    PrfQueryProfileString(profile_, section_.c_str(), KeyName(key, index).c_str(), "", entry, sizeof entry);
    std::string_view rest = entry;
    if (rest.empty()) return false;
    auto target = targets.begin();
    for (char letter : format) {
        if (target == targets.end()) break;
        // An unknown letter uses up neither a word nor a target.
        if (kLetters.find(letter) == kLetters.npos) continue;
        const std::string_view word = letter == 's' ? rest : rest.substr(0, rest.find_first_of(kSeparators));
        std::visit(Store{word, NumberOf(letter, word)}, *target++);
        if (letter == 's') break;
        // A run of separators counts as one. After the last word, `rest` becomes empty, and the
        // remaining targets get 0, false or an empty text: "5" read as "db" gives 5 and false.
        rest.remove_prefix(std::min(rest.find_first_not_of(kSeparators, word.size()), rest.size()));
    }
    return true;
}

bool PlugSupPrefs::Write(const char* key, std::string_view format,
                         std::initializer_list<PlugSupPrefValue> values, int index) {
    std::string entry;
    auto value = values.begin();
    for (char letter : format) {
        if (value == values.end() || kLetters.find(letter) == kLetters.npos) continue;
        if (value != values.begin()) entry += ' ';
        entry += WordOf(letter, *value++);
    }
    // Profile() must come first, because it sets the `profile_` that the next call uses.
    return Profile() &&
           PrfWriteProfileString(profile_, section_.c_str(), KeyName(key, index).c_str(), entry.c_str());
}

bool PlugSupPrefs::Flag(const char* key, bool missing) {
    // `missing` is both the default and the target, so it keeps its value if nothing is read.
    Read(key, "b", {&missing});
    return missing;
}

std::string PlugSupGetSystemDir() { return platform::BootDrive() + std::string(":\\OS2\\"); }
bool PlugSupFileExists(std::string_view path) { return platform::FileExists(path); }
bool PlugSupPrefExists() { return PlugSupFileExists(PrefPath()); }
