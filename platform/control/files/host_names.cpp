#include "platform/control/files/host_names.h"

#include "platform/control/clock.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/accents.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/utf8.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cctype>
#include <cstdint>
#include <cstring>
#include <ctime>
#include <dirent.h>
#include <memory>
#include <mutex>
#include <sys/stat.h>
#include <unordered_map>

namespace platform {

namespace {

constexpr char32_t kReplacement = 0xFFFD;
bool IsControl(char32_t c) { return c < ' ' || (c >= 0x7F && c < 0xA0); }
bool IsAscii(char c) { return uint8_t(c) < 128; }
bool IsPlain(char c) { return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }

// An alias consists of at most kStem characters of the name, a tilde, kDigits digits, and an extension with
// at most kExtension characters, including its dot.
constexpr size_t kStem = 8, kExtension = 5, kDigits = 8;

// Returns a hash of a name, with 40 bits. An alias such as "Rechnung~LAR8DIRR.pdf" contains such a hash: the
// 8 digits after the tilde, in base 32.
uint64_t NumberOf(std::string_view hostName) {
    uint64_t hash = 0xCBF29CE484222325; // FNV-1a
    for (unsigned char byte : hostName) hash = (hash ^ byte) * 0x100000001B3;
    hash ^= hash >> 40;
    return hash & ((uint64_t(1) << 5 * kDigits) - 1);
}

std::string Alias(const std::string& hostName) {
    const size_t dot = std::min(hostName.rfind('.'), hostName.size());
    std::string alias, extension = hostName.substr(dot);
    std::copy_if(hostName.begin(), hostName.begin() + dot, std::back_inserter(alias), IsPlain);
    alias.resize(std::min(alias.size(), kStem));
    if (extension.size() > kExtension ||
        !std::all_of(extension.begin() + !extension.empty(), extension.end(), IsPlain))
        extension.clear();

    alias += '~';
    uint64_t number = NumberOf(hostName);
    for (size_t i = 0; i < kDigits; i++, number >>= 5)
        alias += "0123456789ABCDEFGHIJKLMNOPQRSTUV"[number & 31];
    return alias + extension;
}

// Returns the two possible aliases of a name. The second one is used if another name has the same first
// alias, or if the first one has only digits and looks like a date.
std::array<std::string, 2> AliasesOf(const std::string& hostName) {
    return {Alias(hostName), Alias('/' + hostName)};
}

bool IsLegal(std::string_view name) {
    if (name.empty() || name == "." || name == "..") return false;
    while (!name.empty()) {
        const int length = CharLength(name);
        if (length == 1 && (uint8_t(name[0]) < ' ' || strchr("\\/:*?\"<>|", name[0]))) return false;
        name.remove_prefix(length);
    }
    return true;
}

// Whether a text seems to contain an alias: a tilde and 8 digits of the base 32, which are not all decimal.
// If the real name of a file looks like this, drive paths contain an alias instead of the name. Otherwise a
// file could be named so that it is mistaken for another one.
bool LooksAliased(std::string_view text) {
    for (size_t mark = text.find('~'); mark != text.npos; mark = text.find('~', mark + 1)) {
        const std::string_view digits = text.substr(mark + 1, kDigits);
        const auto isDigit = [](char c) { return IsPlain(c) && toupper(c) <= 'V'; };
        if (digits.size() == kDigits && std::ranges::all_of(digits, isDigit) &&
            digits.find_first_not_of("0123456789") != digits.npos)
            return true;
    }
    return false;
}

// Converts the name of a host file to the code page. Returns nothing if the name has a character that the
// code page lacks or a drive path does not allow.
std::optional<std::string> Written(const std::string& hostName) {
    bool exact = false;
    std::string name = FromUtf8(hostName, &exact);
    if (!exact || !IsLegal(name)) return std::nullopt;
    return name;
}

// Converts the name of a host file to the code page. Returns nothing if drive paths cannot contain this name,
// and use an alias such as "Rechnung~LAR8DIRR.pdf" instead.
std::optional<std::string> Expressed(const std::string& hostName) {
    return LooksAliased(hostName) ? std::nullopt : Written(hostName);
}

bool IsThere(const std::string& path) {
    struct stat status;
    return lstat(path.c_str(), &status) == 0;
}

// The real names of files on the host. The keys are the names and aliases of these files in drive paths, in
// upper case.
using Names = std::unordered_map<std::string, std::string>;

Names ReadNames(const std::string& folder) {
    const std::vector<std::string> list = ListFolder(folder);
    Names names;
    for (const std::string& hostName : list) {
        if (auto name = Expressed(hostName)) names.emplace(Upper(*name), hostName);
    }
    for (const std::string& hostName : list) {
        // A file whose name is not pure ASCII is also found by its alias, even if the code page can express
        // the name. A stored path may contain this alias, because the path was written by a process whose
        // code page could not express the name.
        if (Expressed(hostName) && std::all_of(hostName.begin(), hostName.end(), IsAscii)) continue;
        for (const std::string& alias : AliasesOf(hostName)) {
            const auto [place, isNew] = names.emplace(Upper(alias), hostName);
            if (!isNew && place->second != hostName && LooksAliased(alias))
                place->second.clear(); // this alias belongs to two names
        }
    }
    // Names that only look like an alias come last, because real aliases have priority.
    for (const std::string& hostName : list) {
        if (!LooksAliased(hostName)) continue;
        if (auto name = Written(hostName)) names.emplace(Upper(*name), hostName);
    }
    std::erase_if(names, [](const auto& name) { return name.second.empty(); });
    return names;
}

// Whether the host folder `folder` may contain the file that is meant by `name`, a name in a drive path.
// Returns false only if there is certainly no such file. On the host, the file can have a name in another
// case, or a completely different name if `name` is an alias.
bool MayHave(const std::string& folder, const std::string& name) {
    const auto isAscii = [](std::string_view text) { return std::ranges::all_of(text, IsAscii); };
    if (name.find('~') != name.npos || !isAscii(name)) return true;
    std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(folder.c_str()), closedir);
    while (const dirent* entry = directory ? readdir(directory.get()) : nullptr)
        if (!isAscii(entry->d_name) || strcasecmp(entry->d_name, name.c_str()) == 0) return true;
    return false;
}

// Returns the time when a folder was last changed, in nanoseconds. Returns 0 if that was within the last two
// seconds, because another change could then get the same time.
int64_t SettledChange(const std::string& folder) {
    constexpr int64_t kSecond = 1'000'000'000, kCoarsestClock = 2 * kSecond;
    const auto nanoseconds = [](const timespec& time) { return time.tv_sec * kSecond + time.tv_nsec; };
    struct stat status;
    timespec now;
    if (stat(folder.c_str(), &status) != 0 || clock_gettime(CLOCK_REALTIME, &now) != 0) return 0;
    const int64_t change = nanoseconds(status.st_mtim);
    return nanoseconds(now) - change > kCoarsestClock ? change : 0;
}

std::atomic<int> manyFiles = 0;

// A cache of the names in host folders. If a name is not in the cache, its folder is searched. The search is
// not necessary if the date of the folder shows that nothing has changed since all its names were read.
//
// While a ManyFiles object exists, which means that the process is working on many files, the names in a
// folder are read at most once a second.
class NameCache {
public:
    // Returns the real name of a file in the host folder `folder`, or an empty text if there is no such file.
    // `name` is what a drive path contains for this file, in upper case: its name or its alias.
    //
    // If the file is missing, the caller may create it next, with the real name `asNew`. The cache may store
    // this name in advance, so that later calls find the new file even before the folder is read again.
    std::string Find(const std::string& folder, const std::string& name, const std::string& asNew) {
        const std::shared_ptr<Listing> kept = ListingOf(folder);
        std::unique_lock lock(kept->mutex);
        Listing& listing = *kept;
        auto known = listing.names.find(name);
        if (known != listing.names.end()) {
            const std::string hostName = known->second;
            // Do not hold the lock here, because another drive may be mounted at this name and not answer.
            lock.unlock();
            if (IsThere(JoinHostPath(folder, hostName))) return hostName;
            lock.lock();
        }

        const uint64_t now = Milliseconds();
        if (manyFiles && listing.isComplete && now < listing.readAt + kMostAge) {
            listing.names[name] = asNew; // the caller may create this file next
            return "";
        }
        const int64_t change = SettledChange(folder);
        const bool isUnchanged = change && change == listing.change;
        if (isUnchanged && listing.isComplete) return "";
        // A single search does not need the list of all names, and MayHave is much faster than reading it.
        if (!manyFiles && !isUnchanged && !MayHave(folder, name)) {
            listing.change = change;
            listing.isComplete = false;
            return "";
        }
        listing.names = ReadNames(folder);
        listing.change = change;
        listing.isComplete = true;
        listing.readAt = now;
        known = listing.names.find(name);
        return known != listing.names.end() ? known->second : std::string();
    }

private:
    static constexpr size_t kFolders = 100;
    static constexpr uint64_t kMostAge = 1000; // milliseconds
    struct Listing {
        // Each folder has its own mutex, so that a drive that does not answer blocks only the threads that
        // use this folder.
        std::mutex mutex;
        Names names;
        int64_t change = 0;
        bool isComplete = false;
        uint64_t readAt = 0;
    };

    std::shared_ptr<Listing> ListingOf(const std::string& folder) {
        const std::lock_guard lock(mutex_);
        if (codePage_ != CodePage() || folders_.size() > kFolders) folders_.clear();
        codePage_ = CodePage();
        std::shared_ptr<Listing>& listing = folders_[folder];
        if (!listing) listing = std::make_shared<Listing>();
        return listing;
    }

    std::mutex mutex_;
    int codePage_ = 0;
    std::unordered_map<std::string, std::shared_ptr<Listing>> folders_;
};

// The aliases that this process knows, and the names that they replace.
class AliasBook {
public:
    // Stores that `alias` stands for `hostName`. If the alias already stands for another name, returns false,
    // and the alias stands for neither from then on. One of the names was probably chosen to be mistaken for
    // the other.
    bool Add(const std::string& alias, const std::string& hostName) {
        std::lock_guard lock(mutex_);
        std::string& known = names_.emplace(Upper(alias), hostName).first->second;
        if (known != hostName) known.clear();
        return known == hostName;
    }
    std::string AliasFor(const std::string& hostName) {
        std::string alias = Alias(hostName);
        if (!LooksAliased(alias) || !Add(alias, hostName)) Add(alias = AliasesOf(hostName)[1], hostName);
        return alias;
    }
    std::string Find(std::string_view alias) {
        if (alias.find('~') == alias.npos) return "";
        std::lock_guard lock(mutex_);
        auto place = names_.find(Upper(alias));
        return place != names_.end() ? place->second : std::string();
    }

private:
    std::mutex mutex_;
    Names names_;
};

AliasBook& Aliases() { // for the names of files
    static auto& book = *new AliasBook;
    return book;
}
AliasBook& TextAliases() {
    static auto& book = *new AliasBook;
    return book;
}

constexpr int kCodeBits = 24; // the bits of a Unicode character

// Returns a table for decoding aliases that stand for a single character, such as "~OJ0OGRU0" for "ř". After
// the tilde, such an alias is a number in base 32. An element of the table has this number in its upper bits,
// and the character in its lower 24 bits. The table is sorted.
std::vector<uint64_t> Letters() {
    // Unicode has no characters between U+40000 and the selectors, which choose a variant of a character.
    constexpr char32_t kFirstUnused = 0x40000, kSelectors = 0xE0000, kEnd = 0xE01F0;
    std::vector<uint64_t> letters;
    for (char32_t code = ' '; code < kEnd; code++) {
        if (code == kFirstUnused) code = kSelectors;
        std::string utf8;
        AppendUtf8(&utf8, code);
        if (IsPlain(utf8[0])) continue;
        uint64_t number = NumberOf(utf8), digits = number;
        while (digits && (digits & 31) < 10) digits >>= 5;
        if (!digits) number = NumberOf('/' + utf8); // the second alias, as in AliasesOf
        letters.push_back(number << kCodeBits | code);
    }
    std::ranges::sort(letters);
    return letters;
}

// Returns the character that an alias such as "~OJ0OGRU0" stands for, or an empty text if the alias does not
// stand for a single character.
//
// The number in the alias is looked up in a table of all characters. It is not enough to look for the alias
// in an AliasBook: the alias may be in a text that was edited in another process, and this process may never
// have met it before.
std::string LetterBehind(std::string_view alias) {
    if (alias.size() != 1 + kDigits || alias[0] != '~' || !LooksAliased(alias)) return "";
    uint64_t number = 0;
    for (size_t i = kDigits; i > 0; i--)
        number = number << 5 | uint64_t(alias[i] <= '9' ? alias[i] - '0' : toupper(alias[i]) - 'A' + 10);
    static const std::vector<uint64_t>& letters = *new std::vector<uint64_t>(Letters());
    const auto found = std::ranges::lower_bound(letters, number << kCodeBits);
    std::string utf8;
    if (found != letters.end() && *found >> kCodeBits == number)
        AppendUtf8(&utf8, char32_t(*found & ((1 << kCodeBits) - 1)));
    return utf8;
}

std::string Behind(std::string_view alias) {
    for (AliasBook* book : {&Aliases(), &TextAliases()})
        if (const std::string known = book->Find(alias); !known.empty()) return known;
    return LetterBehind(alias);
}

} // namespace

ManyFiles::ManyFiles() { manyFiles++; }
ManyFiles::~ManyFiles() { manyFiles--; }

std::string JoinHostPath(const std::string& folder, const std::string& name) {
    return (folder == "/" ? folder : folder + "/") + name;
}

std::vector<std::string> ListFolder(const std::string& folder, int* error) {
    std::vector<std::string> names;
    std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(folder.c_str()), closedir);
    int failure = directory ? 0 : errno;
    while (directory) {
        errno = 0;
        const dirent* entry = readdir(directory.get());
        failure = errno; // at the end of the folder, errno is set only after an error
        if (!entry) break;
        const std::string_view name = entry->d_name;
        if (name != "." && name != "..") names.emplace_back(name);
    }
    if (error) *error = failure;
    std::sort(names.begin(), names.end());
    return names;
}

std::string DriveName(const std::string& hostName) {
    const std::optional<std::string> name = Expressed(hostName);
    return name ? *name : Aliases().AliasFor(hostName);
}

std::optional<std::string> NewHostName(std::string_view name) {
    if (std::string hostName = Aliases().Find(name); !hostName.empty()) return hostName;
    std::string hostName = ToUtf8(name);
    if (!IsLegal(name) || FromUtf8(hostName) != name) return std::nullopt;
    return hostName;
}

std::string NameBeforeAlias(std::string_view alias) {
    const std::string hostName = Aliases().Find(alias);
    return hostName.empty() ? "" : Written(hostName).value_or("");
}

std::string FormerDriveName(std::string_view alias) {
    const std::string hostName = Aliases().Find(alias);
    return hostName.empty() ? "" : Written(hostName).value_or(Alias(hostName));
}

std::string NameReadAs(const std::string& folder, std::string_view name) {
    const auto read = [](const std::string& hostName) {
        const std::string composed = WithAccentsOnLetters(hostName);
        bool exact = false;
        const std::string own = FromUtf8(composed, &exact);
        return exact ? ToUtf8(Upper(own)) : composed;
    };
    const std::string behind = Behind(name), wanted = read(behind.empty() ? ToUtf8(name) : behind);
    const std::vector<std::string> names = ListFolder(folder);
    const auto found = std::ranges::find(names, wanted, read);
    return found == names.end() ? "" : *found;
}

std::optional<std::string> HostName(const std::string& folder, std::string_view name) {
    static auto& cache = *new NameCache;
    std::optional<std::string> given = NewHostName(name);
    // Usually, `given` is the real name of the file. If this file exists, the folder need not be searched.
    //
    // But if `name` looks like an alias that this process does not know yet, `given` is only the text of the
    // alias. The folder must then be searched for the file for which the alias stands. This is necessary even
    // if a file with the name `given` exists, because somebody may have named it like the alias of another
    // file.
    const bool isAlias = LooksAliased(name), isKnown = isAlias && !Aliases().Find(name).empty();
    if (!given || (isAlias == isKnown && IsThere(JoinHostPath(folder, *given)))) return given;
    std::string found = cache.Find(folder, Upper(name), *given);
    if (found.empty() || !isAlias) return found.empty() ? given : found;
    for (const std::string& alias : AliasesOf(found))
        if (Upper(alias) == Upper(name)) return Aliases().Add(alias, found), found;
    return isKnown ? given : found; // the file's own name looks like the alias
}

// --- What people see -----------------------------------------------------------------------

size_t AliasLength(std::string_view text) {
    const size_t mark = text.substr(0, kStem + 1).find('~'), least = mark + 1 + kDigits;
    if (mark == text.npos) return 0;
    for (size_t length = std::min(text.size(), least + kExtension); length >= least; length--)
        if (!Behind(text.substr(0, length)).empty()) return length;
    return 0;
}

std::set<std::string> NamesBehind(std::string_view text) {
    std::set<std::string> names;
    for (size_t mark = text.find('~'); mark != text.npos;) {
        const size_t alias = AliasLength(text), step = alias ? alias : size_t(CharLength(text));
        if (alias) names.insert(Behind(text.substr(0, alias)));
        text.remove_prefix(step);
        mark = mark < step ? text.find('~') : mark - step;
    }
    return names;
}

void LearnName(const std::string& utf8) {
    TextShownAs(utf8);
    if (utf8 != "." && utf8 != ".." && utf8.find('/') == utf8.npos) DriveName(utf8);
}

// Converts a text to Unicode, and replaces each alias by the name that it stands for. Inside double quotes, a
// double quote in such a name becomes a single quote. Otherwise, the name could seem to end the quotes and
// look like a part of our message.
std::u32string ShownText(std::string_view text) {
    std::u32string shown;
    bool isQuoted = false;
    const bool mayHaveAliases = text.find('~') != text.npos;
    while (!text.empty()) {
        size_t length = mayHaveAliases ? AliasLength(text) : 0;
        if (length) {
            for (char32_t character : Utf8ToUnicode(Behind(text.substr(0, length))))
                shown += IsControl(character)            ? kReplacement // a terminal would obey it
                         : isQuoted && character == U'"' ? U'\''
                                                         : character;
        } else {
            length = std::min(text.size(), size_t(CharLength(text)));
            isQuoted ^= text[0] == '"';
            shown += ToUnicode(text.substr(0, length));
        }
        text.remove_prefix(length);
    }
    return shown;
}

std::string ShownUtf8(std::string_view text) {
    std::string utf8;
    for (char32_t character : ShownText(text)) AppendUtf8(&utf8, character);
    return utf8;
}

std::string Spelled(std::string_view text) {
    std::string spelled;
    while (!text.empty()) {
        const size_t alias = AliasLength(text);
        const std::string_view next = text.substr(0, alias ? alias : size_t(CharLength(text)));
        if (!alias) spelled += next;
        for (char32_t character : alias ? ShownText(next) : std::u32string()) {
            std::string utf8;
            AppendUtf8(&utf8, character);
            // A tilde gets an alias of its own. Otherwise, the tilde and the characters after it could look
            // like another alias.
            spelled += character == U'~' ? TextAliases().AliasFor(utf8) : TextShownAs(utf8);
        }
        text.remove_prefix(next.size());
    }
    return spelled;
}

std::string SpelledNames(std::string_view text) {
    std::string spelled;
    while (!text.empty()) {
        const size_t alias = AliasLength(text);
        const std::string next(text.substr(0, alias ? alias : size_t(CharLength(text))));
        std::string letters;
        for (char32_t character : alias ? ShownText(next) : std::u32string()) {
            std::string utf8;
            AppendUtf8(&utf8, character);
            // Characters that the code page lacks, or that are special in drive paths, such as a colon, get
            // an alias each.
            const bool isTyped = character == U'.' || (character != U'~' && Written(utf8));
            letters += isTyped ? FromUtf8(utf8) : TextAliases().AliasFor(utf8);
        }
        spelled += alias && Upper(NameTypedAs(letters)) == Upper(next) ? letters : next;
        text.remove_prefix(next.size());
    }
    return spelled;
}

std::string NameTypedAs(const std::string& text) {
    // If the whole text is the alias of a file name, return it unchanged. The code below would calculate a
    // new alias from the text that the user sees. This text can differ from the file name, because control
    // characters are replaced in it. The new alias would then stand for another name.
    if (!Aliases().Find(text).empty()) return text;
    const std::string shown = ShownUtf8(text);
    return shown == ToUtf8(text) ? text : DriveName(shown.substr(shown.rfind('/') + 1));
}

std::string TextShownAs(const std::string& utf8) {
    bool exact = false;
    const std::string text = FromUtf8(utf8, &exact);
    return exact && !LooksAliased(text) ? text : TextAliases().AliasFor(utf8);
}

std::string HostText(std::string_view text) {
    if (const std::string whole = TextAliases().Find(text); !whole.empty()) return whole;
    std::string bytes;
    while (!text.empty()) {
        size_t length = AliasLength(text);
        // Replace an alias only if it stands for a host path. Any other alias may be a name in a drive path,
        // which must not change.
        const std::string path = TextAliases().Find(text.substr(0, length));
        if (path.starts_with('/')) {
            bytes += path;
        } else {
            length = size_t(CharLength(text));
            bytes += ToUtf8(text.substr(0, length));
        }
        text.remove_prefix(length);
    }
    return bytes;
}

// Returns a key that sorts words in the order of the system's language, without regard to case.
static std::string SortKeyOfWord(std::string_view word) {
    static const locale_t language = [] {
        const locale_t chosen = newlocale(LC_CTYPE_MASK | LC_COLLATE_MASK, "", nullptr);
        return chosen ? chosen : newlocale(LC_ALL_MASK, "C", nullptr); // the language is not installed
    }();
    std::string capitals;
    for (char32_t letter : Utf8ToUnicode(word))
        AppendUtf8(&capitals, char32_t(towupper_l(wint_t(letter), language)));
    std::string key(strxfrm_l(nullptr, capitals.c_str(), 0, language) + 1, '\0');
    strxfrm_l(key.data(), capitals.c_str(), key.size(), language);
    return '\xFF' + key; // words come after punctuation and numbers
}

// Most languages ignore punctuation, so "Plane.pdf" would come before "Plan.pdf". That is why each word gets
// a key of its own, and the characters between the words are compared as they are.
std::string SortKey(const std::string& name) {
    constexpr char kDigits[] = "0123456789";
    const auto isInWord = [](char c) { return uint8_t(c) >= 0x80 || isalpha(uint8_t(c)); };
    std::string key;
    for (size_t at = 0, end = 0; at < name.size(); at = end) {
        end = std::min(name.find_first_not_of(kDigits, at), name.size());
        if (end > at) {
            // The number of digits comes first, as three digits, so that 2 comes before 10.
            const size_t start = std::min(name.find_first_not_of('0', at), end - 1);
            key += std::to_string(1000 + end - start).substr(1) + name.substr(start, end - start);
            continue;
        }
        while (end < name.size() && isInWord(name[end])) end++;
        key += end > at ? SortKeyOfWord(name.substr(at, end - at)) : std::string(1, name[end++]);
    }
    return key + '\0' + name; // so that "page 07" and "page 7" have different keys
}

} // namespace platform
