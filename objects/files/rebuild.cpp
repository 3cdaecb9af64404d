// The search reads the file once, word by word, and skips the data of streams. What it takes for an object is
// "7 0 obj" at the start of a line or behind "endobj". Lines of cross-reference sections on the way say which
// numbers are free.
#include "objects/files/rebuild.h"

#include "objects/files/byte_window.h"
#include "objects/files/xref_sections.h"
#include "objects/storage/document_record.h"
#include "objects/streams/stream_length.h"
#include "objects/syntax/scanner.h"
#include "support/files/stream.h"

#include <algorithm>
#include <optional>

using namespace objects;

namespace {

constexpr int32_t kLookAhead = 256; // no keyword or object header is longer than that

bool IsSpace(char character) { return uint8_t(character) <= ' '; }
bool IsLineEnd(char character) { return character == '\r' || character == '\n'; }
bool IsRegular(char character) { return (LumCharClass(uint8_t(character)) & kCharDelimiter) == 0; }

// Takes words, numbers and white space off the front of a text.
class Reader {
public:
    explicit Reader(std::string_view text) : text_(text) {}

    Reader& Space() {
        while (!text_.empty() && IsSpace(text_[0])) text_.remove_prefix(1);
        return *this;
    }
    std::string_view Word() {
        size_t length = 0;
        while (length < text_.size() && IsRegular(text_[length])) length++;
        std::string_view word = text_.substr(0, length);
        text_.remove_prefix(length);
        return word;
    }
    // An integer that fits, or nothing.
    std::optional<int32_t> Number() {
        std::string_view word = Word();
        if (word.empty() || word.size() > 10) return {};
        int64_t value = 0;
        for (char digit : word) {
            if (digit < '0' || digit > '9') return {};
            value = value * 10 + digit - '0';
        }
        if (value > INT32_MAX) return {};
        return int32_t(value);
    }
    std::string_view Rest() const { return text_; }

private:
    std::string_view text_;
};

class FileSearch {
public:
    explicit FileSearch(LumDoc* doc)
        : doc_(doc), highestNumber_(LumHighestNumber(RTStmGetLength(doc->stm))), window_(doc->stm, 0) {}

    void Run();
    // The positions behind the keywords, of the first trailer and the last ones.
    const std::vector<int32_t>& Trailers() const { return trailers_; }
    bool HasXrefStream() const { return hasXrefStream_; }

private:
    void TakeWord(std::string_view ahead);
    void TakeName(std::string_view ahead);
    bool TakeObjectHeader(std::string_view ahead);
    void TakeStream();
    void TakeXref();
    void TakeTrailer();
    void TakeXrefLine(int32_t number, int32_t generation, bool inUse);

    LumDoc* doc_;
    int32_t highestNumber_;
    ByteWindow window_;
    std::vector<int32_t> trailers_;
    bool atStart_ = true;       // of a line, or behind "endobj"
    char before_ = 0;           // the last character that wasn't white space
    int32_t statedLength_ = -1; // of the stream whose dictionary this may be
    int32_t wrongLengths_ = 0;
    bool hasXrefStream_ = false;
};

void FileSearch::Run() {
    for (;;) {
        std::string_view ahead = window_.Ahead(kLookAhead);
        if (ahead.empty()) return;
        char first = ahead[0];
        if (IsSpace(first)) {
            atStart_ |= IsLineEnd(first);
            window_.Skip(1);
        } else if (first == '%') {
            size_t end = 1;
            while (end < ahead.size() && !IsLineEnd(ahead[end])) end++;
            window_.Skip(end);
            // The rest of a very long comment is searched like anything else.
        } else if (IsRegular(first)) {
            TakeWord(ahead);
        } else if (first == '/') {
            TakeName(ahead);
        } else {
            atStart_ = false;
            before_ = first;
            window_.Skip(1);
        }
    }
}

void FileSearch::TakeWord(std::string_view ahead) {
    bool atStart = atStart_;
    atStart_ = false;
    if (atStart && TakeObjectHeader(ahead)) return;
    Reader reader(ahead);
    std::string_view word = reader.Word();
    char before = before_;
    before_ = word.back();
    window_.Skip(word.size());
    if (word == "endobj") {
        atStart_ = true;
    } else if (word == "stream" && before == '>') {
        TakeStream();
    } else if (word == "xref" && atStart) {
        TakeXref();
    } else if (word == "trailer" && reader.Space().Rest().starts_with("<<")) {
        TakeTrailer();
    }
}

void FileSearch::TakeName(std::string_view ahead) {
    Reader reader(ahead.substr(1));
    std::string_view name = reader.Word();
    if (name == "Length") {
        std::optional<int32_t> length = reader.Space().Number();
        bool isReference = reader.Space().Number() && reader.Space().Word() == "R";
        statedLength_ = isReference ? -1 : length.value_or(-1);
    }
    hasXrefStream_ |= name == "XRef";
    atStart_ = false;
    before_ = '/';
    window_.Skip(1 + name.size());
}

bool FileSearch::TakeObjectHeader(std::string_view ahead) {
    Reader reader(ahead);
    std::optional<int32_t> number = reader.Number(), generation = reader.Space().Number();
    reader.Space();
    std::string_view rest = reader.Rest();
    if (!number || !generation || !rest.starts_with("obj")) return false;
    if (*number < 1 || *number > highestNumber_ || *generation > UINT16_MAX) return false;

    LumDocGrowTable(doc_, *number, true);
    uint32_t word = WordOf(doc_, true, uint32_t(*number));
    LumObjEntry* entry = LumDocGetRawEntry(doc_, word);
    *entry = {};
    entry->generation = uint16_t(*generation);
    entry->position = window_.Position();
    LumDocMarkPageModified(doc_, word);
    window_.Skip(size_t(rest.data() - ahead.data()) + 3);
    statedLength_ = -1;
    return true;
}

void FileSearch::TakeStream() {
    std::string_view ahead = window_.Ahead(2);
    window_.Skip(ahead.starts_with("\r\n") ? 2 : !ahead.empty());
    constexpr int32_t kMostWrong = 20; // then it costs less to search all of the data
    int32_t stated = wrongLengths_ < kMostWrong ? statedLength_ : -1;
    int32_t length = LumFindStreamEnd(window_, stated);
    if (length < 0) Raise(kErrorRepairFailed);
    if (stated >= 0 && length != stated) wrongLengths_++;
}

void FileSearch::TakeTrailer() {
    constexpr size_t kMost = 64;
    if (trailers_.size() == kMost) trailers_.erase(trailers_.begin() + 1);
    trailers_.push_back(window_.Position());
}

void FileSearch::TakeXref() {
    // Goes on behind what was read, or leaves the text to be looked at as something else.
    auto numbers = [this](int32_t* first, int32_t* second, char* letter) {
        std::string_view ahead = window_.Ahead(kLookAhead);
        Reader reader(ahead);
        std::optional<int32_t> a = reader.Space().Number(), b = reader.Space().Number();
        if (!a || !b) return false;
        if (letter) {
            std::string_view word = reader.Space().Word();
            if (word != "n" && word != "f") return false;
            *letter = word[0];
        }
        *first = *a;
        *second = *b;
        window_.Skip(size_t(reader.Rest().data() - ahead.data()));
        return true;
    };
    int32_t first, count;
    while (numbers(&first, &count, nullptr)) {
        int32_t position, generation;
        char letter;
        for (int32_t i = 0; i < count && numbers(&position, &generation, &letter); i++) {
            if (first > highestNumber_ - i) break;
            TakeXrefLine(first + i, generation, letter == 'n');
        }
    }
    atStart_ = true;
}

// A line is never used to locate an object. It can show that an object was deleted, or that an
// object has been lost. In many files all lines are one off, and the one of object 0 (generation
// 65535) seems to delete object 1.
void FileSearch::TakeXrefLine(int32_t number, int32_t generation, bool inUse) {
    if (number == 0 || generation > UINT16_MAX) return;
    LumDocGrowTable(doc_, number, true);
    uint32_t word = WordOf(doc_, true, uint32_t(number));
    LumObjEntry* entry = LumDocGetRawEntry(doc_, word);
    bool isFound = entry->position >= 0;
    if (isFound && (inUse || generation == UINT16_MAX)) return;
    *entry = {};
    entry->generation = uint16_t(std::min(generation + inUse, int(UINT16_MAX)));
    LumDocMarkPageModified(doc_, word);
}

// Links the free numbers, from the lowest to the highest. Numbers that appeared nowhere are not
// used again.
void LinkFreeNumbers(LumDoc* doc) {
    LumEntryTable& table = doc->tables[1];
    table.firstFree = 0;
    for (size_t page = table.pages.size(); page-- > 0;) {
        if (table.pages[page].copy == kPagePristine) continue;
        uint32_t first = std::max(uint32_t(page) << doc->pageBits, 1u);
        uint32_t end = std::min(uint32_t(page + 1) << doc->pageBits, uint32_t(table.count));
        for (uint32_t number = end; number-- > first;) {
            LumObjEntry* entry = LumDocGetRawEntry(doc, WordOf(doc, true, number));
            if (entry->position != kPositionFree) continue;
            entry->nextFree = table.firstFree;
            table.firstFree = number;
        }
    }
}

// Returns whether the trailer leads to a dictionary.
bool TryTrailer(LumDoc* doc, int32_t position) {
    bool isGood = false;
    RTErrorCode error = RTTry([&] {
        LumDocReadTrailer(doc, position);
        isGood = LumObjIs(doc->root, kLumDict);
    });
    if (error && !RTIsDamage(error)) Raise(error);
    return isGood;
}

} // namespace

void LumDocRebuild(LumDoc* doc) {
    LumDocClear(doc);
    doc->rebuilt = true;
    FileSearch search(doc);
    search.Run();
    LinkFreeNumbers(doc);
    const std::vector<int32_t>& trailers = search.Trailers();
    for (size_t i = trailers.size(); i-- > 0;) {
        if (TryTrailer(doc, trailers[i])) return;
    }
    if (search.HasXrefStream()) Raise(kErrorNoXrefTable);
    if (trailers.empty()) Raise(kErrorRepairFailed);
    LumDocReadTrailer(doc, trailers[0]);
}
