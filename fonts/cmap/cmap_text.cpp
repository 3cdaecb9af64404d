// Reads the text of CMaps, and caches predefined ones.
#include "fonts/cmap/cmap.h"
#include "objects/streams/stream_data.h"
#include "objects/syntax/scanner.h"
#include "platform/control/files/drives.h"
#include "support/atom.h"
#include "support/files/file.h"
#include "support/resources.h"

#include <cctype>
#include <map>
#include <utility>

namespace {

// The section decides what ReadEntry expects after the codes: nothing for kCodeSpace, an integer
// for kCIDs and kNotdefs, and a string or an array of strings for kCodes.
enum Section { kCodeSpace, kCIDs, kCodes, kNotdefs };

// The words that begin and end a section of a CMap's text. If `ranges` is true, each entry begins with the
// first and the last code of a range, otherwise with a single code.
struct SectionWords {
    const char *begin, *end;
    Section section;
    bool ranges;
};
constexpr SectionWords kSections[] = {
    {"begincodespacerange", "endcodespacerange", kCodeSpace, true},
    {"begincidrange", "endcidrange", kCIDs, true},
    {"begincidchar", "endcidchar", kCIDs, false},
    {"beginbfrange", "endbfrange", kCodes, true},
    {"beginbfchar", "endbfchar", kCodes, false},
    {"beginnotdefrange", "endnotdefrange", kNotdefs, true},
    {"beginnotdefchar", "endnotdefchar", kNotdefs, false},
};

void Require(bool condition) {
    if (!condition) Raise(kErrorCMap);
}

// Works with a single current token, `token_`. ReadEntry starts at the first token of an entry and
// stops at its last one, so that the loop in Read can move on with Next. A method that leaves the
// token elsewhere would shift all following entries.
class Reader {
public:
    Reader(RTStm* text, PDCMapBuilder* builder) : text_(text), builder_(*builder) {}

    // Operands come before their operator, as in "/Identity-H usecmap" or "3 usefont". The loop
    // therefore remembers the last integer and the last word until an operator needs them.
    void Read() {
        int32_t count = 0;
        std::string lastName;
        bool hasBase = false;
        while (Next() && !IsWord("endcmap")) {
            if (token_.kind == kTokenInteger) count = token_.value;
            // In "/WMode 1 def", the integer directly follows the name. The word "def" then
            // replaces `lastName`, so that later integers do not change the direction.
            if (token_.kind == kTokenInteger && lastName == "WMode") builder_.SetVertical(count == 1);
            if (token_.kind != kTokenWord) continue;
            if (IsWord("usecmap")) {
                // A CMap can have only one base. The exchange returns false for the first usecmap
                // and true for a second one, which raises the error.
                Require(!std::exchange(hasBase, true));
                builder_.AddAll(*PDAcquireCMapByName(RTAtomFromString(lastName.c_str())));
            } else if (IsWord("usefont")) {
                // SetFont keeps only the lowest byte, so 300 would silently become font 44.
                Require(count >= 0 && count <= 255);
                builder_.SetFont(count);
            } else if (const SectionWords* words = FindSection()) {
                // The number of entries in front of a section is ignored, because some applications write a
                // wrong number.
                for (Next(); !IsWord(words->end); Next()) ReadEntry(*words);
            } else {
                // Names arrive as words with their slash. Adding the comparison to the pointer
                // skips it: "/WMode" is stored as "WMode", and "def" stays as it is.
                lastName = token_.text + (token_.text[0] == '/');
            }
        }
    }

private:
    // The length is part of the code: <20> and <0020> have the same value, but are different
    // codes.
    struct Code {
        uint32_t value;
        int length;
    };

    // The result matters only where the text may end. If it ends inside a section, the token is no
    // string, and CodeOfToken raises the error instead of letting the loop in Read go on.
    bool Next() {
        LumScanToken(text_, true, nullptr, 0, &token_);
        return token_.kind != kTokenEnd;
    }
    bool IsWord(const char* word) const {
        return token_.kind == kTokenWord && std::string_view(token_.text) == word;
    }
    const SectionWords* FindSection() const {
        for (const SectionWords& words : kSections) {
            // The loop in Read consumes the end word of an open section, so an end word that gets
            // here has no beginning.
            Require(!IsWord(words.end));
            if (IsWord(words.begin)) return &words;
        }
        return nullptr;
    }

    Code CodeOfToken() const {
        Require(token_.kind == kTokenString && token_.length >= 1 && token_.length <= 4);
        Code code = {0, token_.length};
        // Without the cast, a byte such as 0x81 could be negative as a char, and its sign bits
        // would overwrite the bytes before it. <8140> becomes 0x81 << 8 | 0x40 = 0x8140.
        for (int i = 0; i < code.length; i++) code.value = code.value << 8 | uint8_t(token_.text[i]);
        return code;
    }

    void ReadEntry(const SectionWords& words) { // the current token is the entry's first code
        const Code low = CodeOfToken();
        Code high = low;
        if (words.ranges) {
            Next();
            high = CodeOfToken();
            Require(high.length == low.length);
        }
        if (words.section == kCodeSpace) {
            Require(builder_.AddCodeSpace(low.value, high.value, low.length));
            return;
        }
        Next();
        if (words.section != kCodes) {
            Require(token_.kind == kTokenInteger && token_.value >= 0);
            const PDCode::Kind kind = words.section == kCIDs ? PDCode::kCID : PDCode::kNotdef;
            Require(builder_.Add(low.value, high.value, low.length, kind, uint32_t(token_.value), 2));
        } else if (IsWord("[")) { // an array with a string for each code
            // Strings beyond the last code are read but not added, so that the entry still ends at
            // "]". If there are too few strings, the remaining codes get no value.
            for (uint32_t code = low.value; Next() && !IsWord("]"); code++)
                if (code <= high.value) AddString(code, code, low.length);
        } else {
            AddString(low.value, high.value, low.length);
        }
    }

    // Adds the current string as the value of the codes from `low` to `high`. Up to four bytes fit
    // into the value of a range, so a single call of Add covers all codes. An empty or longer
    // string needs a separate text for each code.
    void AddString(uint32_t low, uint32_t high, int length) {
        Require(token_.kind == kTokenString);
        if (token_.length <= 4 && token_.length > 0) {
            const Code code = CodeOfToken();
            Require(builder_.Add(low, high, length, PDCode::kCode, code.value, code.length));
            return;
        }
        // For each following code, the last byte of the text increases by one.
        std::string text(token_.text, size_t(token_.length));
        // The last byte has only 256 values, so codes further from `low` get no text. "ABCDEF" for
        // <0020> <0021> gives "ABCDEF" and "ABCDEG".
        for (uint32_t code = low; code <= high && code - low < 256; code++) {
            Require(builder_.AddText(code, code, length, text));
            if (!text.empty()) text.back()++;
        }
    }

    RTStm* text_;
    PDCMapBuilder& builder_;
    LumToken token_;
};

} // namespace

void PDCMapRead(RTStm* text, PDCMapBuilder* builder) { Reader(text, builder).Read(); }

// An error leaves before Finish, so the caller gets no incomplete map. Callers who want the ranges
// before the error use PDCMapRead with their own builder.
std::shared_ptr<const PDCMap> PDCMapParse(RTStm* text) {
    PDCMapBuilder builder;
    PDCMapRead(text, &builder);
    return builder.Finish();
}

namespace {

std::shared_ptr<const PDCMap> ReadFromLibrary(const char* name) {
    int32_t size = 0;
    const std::unique_ptr<void, decltype(&RTFreeResourceData)> data(RTLoadResLibData(name, 0, &size),
                                                                    RTFreeResourceData);
    if (!data) return nullptr;
    // `text` is declared after `data` and so is destroyed first: the bytes outlive the stream that
    // reads them.
    const RTStmPtr text(RTMemStmRdOpen(data.get(), size));
    return PDCMapParse(text.get());
}

// Looks for a predefined CMap on the host. The resource library has only the older ones. The others are in
// the package poppler-data.
std::shared_ptr<const PDCMap> ReadFromHost(const std::string& name) {
    // The name becomes part of a path. Refusing "/" and "." keeps the path inside the directories
    // below. The cast is needed because isalnum is undefined for negative values.
    for (const char c : name)
        if (!isalnum(uint8_t(c)) && c != '-') return nullptr;
    for (const char* collection : {"Adobe-Japan1", "Adobe-GB1", "Adobe-CNS1", "Adobe-Korea1", "Adobe-KR"}) {
        const std::string place = std::string("/usr/share/poppler/cMap/") + collection + '/' + name;
        const RTPathPtr path(RTPathFromPlatformPath(platform::DrivePath(place).c_str()));
        RTFilePtr file;
        // A file that cannot be opened only means that the next collection is tried. Errors in the
        // text of a file that was found are raised to the caller.
        if (RTTry([&] { file.reset(RTFileOpen(nullptr, path.get(), kFileRead)); })) continue;
        const RTStmPtr text(RTFileStmRdOpen(file.get(), 0));
        return PDCMapParse(text.get());
    }
    return nullptr;
}

} // namespace

std::shared_ptr<const PDCMap> PDAcquireCMapByName(RTAtom name) {
    // The weak pointers let all users of a CMap share it, but do not keep it loaded. After the
    // last user is gone, lock returns null, as it does for a new name, and the CMap is read again.
    static std::map<RTAtom, std::weak_ptr<const PDCMap>> known;
    if (std::shared_ptr<const PDCMap> map = known[name].lock()) return map;
    std::shared_ptr<const PDCMap> map = ReadFromLibrary(RTAtomGetString(name));
    if (!map) map = ReadFromHost(RTAtomGetString(name));
    Require(map != nullptr);
    known[name] = map;
    return map;
}

std::shared_ptr<const PDCMap> PDFontAcquireCMap(LumObj encoding) {
    if (LumObjIs(encoding, kLumName)) return PDAcquireCMapByName(LumNameValue(encoding));
    if (!LumObjIs(encoding, kLumStream)) return nullptr;
    const RTStmPtr text(LumStreamOpenToKeep(encoding));
    // Unlike a predefined CMap, one in a stream is not cached here: each call parses it and
    // returns a separate map.
    return PDCMapParse(text.get());
}
