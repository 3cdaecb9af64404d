// Reads CMaps, and keeps the named ones.
#include "content/cmap/cmap.h"
#include "objects/scanner.h"
#include "objects/stream_data.h"
#include "platform/control/modules.h"
#include "support/atom.h"

#include <cstdio>
#include <map>

namespace {

enum Section { kCodeSpace, kCIDs, kCodes, kNotdefs };

// Ranges give two codes, single characters one.
struct SectionWords {
    // `end` must follow directly after the announced number of entries. `section` decides how an
    // entry's value is read.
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

// Works with a single current token. Next replaces token_, and the other methods look at it, so
// the order of the calls to Next is the grammar. Bad input raises kErrorCMap through Require.
class Reader {
public:
    Reader(RTStm* text, PDCMapBuilder* builder) : text_(text), builder_(*builder) {}

    void Read() {
        int32_t count = 0;
        std::string lastName;
        // The end of the text also ends the loop, so a CMap without endcmap is accepted.
        while (Next() && !IsWord("endcmap")) {
            // The number stands before the word that uses it, as in "2 begincidrange", so the
            // latest integer is kept.
            if (token_.kind == kTokenInteger) count = token_.value;
            if (token_.kind != kTokenWord) continue;
            if (IsWord("usecmap")) {
                // The name also comes first, as in "/H usecmap". The named map goes through the
                // same reader if it is not in memory.
                builder_.AddAll(*PDAcquireCMapByName(RTAtomFromString(lastName.c_str())));
            } else if (IsWord("usefont")) {
                Require(count >= 0 && count <= 255);
                builder_.SetFont(count);
            } else if (const SectionWords* words = FindSection()) {
                // The count must be exact. With a count of 2 and three entries, the third entry
                // stands where the end word is required, and that raises an error.
                for (int32_t i = 0; i < count; i++) ReadEntry(*words);
                Require(Next() && IsWord(words->end));
            } else {
                // The comparison yields 1 for a leading slash, which skips it: "/H" is kept as
                // "H".
                lastName = token_.text + (token_.text[0] == '/');
            }
        }
    }

private:
    struct Code {
        uint32_t value;
        int length;
    };

    bool Next() {
        LumScanToken(text_, true, nullptr, 0, &token_);
        return token_.kind != kTokenEnd;
    }
    bool IsWord(const char* word) const {
        return token_.kind == kTokenWord && std::string_view(token_.text) == word;
    }
    const SectionWords* FindSection() const {
        for (const SectionWords& words : kSections) {
            // An end word is an error here, because Read consumes the proper ones together with
            // their sections.
            Require(!IsWord(words.end));
            if (IsWord(words.begin)) return &words;
        }
        return nullptr;
    }

    Code CodeOfToken() const {
        Require(token_.kind == kTokenString && token_.length >= 1 && token_.length <= 4);
        Code code = {0, token_.length};
        // The first byte is the highest: bytes 81 40 (hexadecimal) give 0x8140 with length 2. The
        // cast keeps bytes from 0x80 up from being extended with their sign.
        for (int i = 0; i < code.length; i++) code.value = code.value << 8 | uint8_t(token_.text[i]);
        return code;
    }

    // Leaves token_ on the last token of the entry, so that the next call of Next finds the
    // following entry or the end word.
    void ReadEntry(const SectionWords& words) {
        Next();
        const Code low = CodeOfToken();
        Code high = low;
        if (words.ranges) {
            Next();
            high = CodeOfToken();
            Require(high.length == low.length);
        }
        if (words.section == kCodeSpace) {
            // A code space entry has no value after its codes, so no further token may be read.
            Require(builder_.AddCodeSpace(low.value, high.value, low.length));
            return;
        }
        Next();
        if (words.section != kCodes) {
            Require(token_.kind == kTokenInteger && token_.value >= 0);
            const PDCode::Kind kind = words.section == kCIDs ? PDCode::kCID : PDCode::kNotdef;
            Require(builder_.Add(low.value, high.value, low.length, kind, uint32_t(token_.value), 2));
        } else if (IsWord("[")) { // a string for each code
            // Strings beyond the end of the range are read but dropped, so that reading continues
            // after the bracket. Too few strings leave the remaining codes without an entry: codes
            // 0 to 2 with two strings fill 0 and 1.
            for (uint32_t code = low.value; Next() && !IsWord("]"); code++)
                if (code <= high.value) AddString(code, code, low.length);
        } else {
            AddString(low.value, high.value, low.length);
        }
    }

    // A string of 1 to 4 bytes is stored as a number for the whole range at once. An empty or
    // longer one is stored code by code as text.
    void AddString(uint32_t low, uint32_t high, int length) {
        Require(token_.kind == kTokenString);
        if (token_.length <= 4 && token_.length > 0) {
            const Code code = CodeOfToken();
            Require(builder_.Add(low, high, length, PDCode::kCode, code.value, code.length));
            return;
        }
        // Of a longer one the last byte counts up.
        std::string text(token_.text, size_t(token_.length));
        // The last byte has 256 values, so at most 256 codes are added. The same limit ends the
        // loop if `high` is 0xFFFFFFFF, where `code <= high` would hold forever.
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

std::shared_ptr<const PDCMap> PDCMapParse(RTStm* text) {
    PDCMapBuilder builder;
    PDCMapRead(text, &builder);
    return builder.Finish();
}

namespace {

// The text of a CMap in the resource library. Its list of contents, cmaps.txt, has lines with
// type, identifier and name.
platform::Resource FindCMap(std::string_view name) {
    constexpr int kListType = 9, kListIdentifier = 1;
    platform::Module* library = platform::LoadModule("DIZOZER");
    if (!library || name.empty()) return {};
    const platform::Resource list = FindResource(library, kListType, kListIdentifier);
    const std::string_view lines(static_cast<const char*>(list.data), list.size);
    // The two spaces and the line break make the whole name match: looking for "H" does not find a
    // line that ends in "-H".
    const std::string ending = "  " + std::string(name) + "\n";
    // The line is cut from the line break before it, so an entry is found only if another line
    // precedes it.
    const size_t end = lines.find(ending), start = end == lines.npos ? end : lines.rfind('\n', end);
    if (start == lines.npos) return {};
    int type = 0, identifier = 0;
    // The copy gives sscanf the terminating zero that a string_view lacks. The line break at its
    // start is skipped as white space.
    std::sscanf(std::string(lines.substr(start, end - start)).c_str(), "%d %d", &type, &identifier);
    return FindResource(library, type, identifier);
}

} // namespace

std::shared_ptr<const PDCMap> PDAcquireCMapByName(RTAtom name) {
    // Weak pointers let a map be freed when its last user drops it. A later request then parses it
    // again.
    static std::map<RTAtom, std::weak_ptr<const PDCMap>> known;
    if (std::shared_ptr<const PDCMap> map = known[name].lock()) return map;
    const platform::Resource data = FindCMap(RTAtomGetString(name));
    Require(data.data != nullptr);
    const RTStmPtr text(RTMemStmRdOpen(data.data, int32_t(data.size)));
    std::shared_ptr<const PDCMap> map = PDCMapParse(text.get());
    // Stored after parsing has succeeded, so a name whose map failed is tried again at the next
    // call.
    known[name] = map;
    return map;
}

// A named encoding is shared through the table of known maps, while an embedded stream is parsed
// at each call. Other objects give a null pointer, not an error.
std::shared_ptr<const PDCMap> PDFontAcquireCMap(LumObj encoding) {
    if (LumObjIs(encoding, kLumName)) return PDAcquireCMapByName(LumNameValue(encoding));
    if (!LumObjIs(encoding, kLumStream)) return nullptr;
    const RTStmPtr text(LumStreamOpenStm(encoding, kDataDecoded));
    return PDCMapParse(text.get());
}
