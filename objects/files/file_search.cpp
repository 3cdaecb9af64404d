// The search reads the file once, without the data of streams. It recognizes an object by a header such as
// "7 0 obj", at the start of a line or after "endobj".
#include "objects/files/file_search.h"

#include "objects/errors.h"
#include "objects/files/xref_sections.h"
#include "objects/streams/stream_length.h"
#include "objects/syntax/scanner.h"
#include "support/files/stream.h"

#include <optional>

namespace objects {

namespace {

constexpr int32_t kLookAhead = 256; // no keyword or object header is longer than that

bool IsSpace(char character) { return uint8_t(character) <= ' '; }
bool IsLineEnd(char character) { return character == '\r' || character == '\n'; }
bool IsRegular(char character) { return (LumCharClass(uint8_t(character)) & kCharDelimiter) == 0; }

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
    // Reads a word. Returns its value if it consists of digits only and is at most INT32_MAX.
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

} // namespace

FileSearch::FileSearch(RTStm* stm) : highestNumber_(LumHighestNumber(RTStmGetLength(stm))), window_(stm, 0) {}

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
            // A very long comment may continue beyond `ahead`. The rest is then searched like any other text.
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
        inObject_ = false;
    } else if (word == "endstream" || word == "startxref") {
        inObject_ = false; // the object is complete, even if its "endobj" is missing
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
    if (name == "Type" && reader.Space().Rest().starts_with('/'))
        TakeType(Reader(reader.Rest().substr(1)).Word());
    isEncrypted_ |= name == "Filter" && reader.Space().Rest().starts_with("/Standard");
    atStart_ = false;
    before_ = '/';
    window_.Skip(1 + name.size());
}

void FileSearch::TakeType(std::string_view type) {
    std::vector<int32_t>* list = type == "Page"      ? &pages_
                                 : type == "Pages"   ? &pageTrees_
                                 : type == "Catalog" ? &catalogs_
                                 : type == "XRef"    ? &xrefStreams_
                                                     : nullptr;
    if (list && number_ > 0) list->push_back(number_);
}

bool FileSearch::TakeObjectHeader(std::string_view ahead) {
    Reader reader(ahead);
    std::optional<int32_t> number = reader.Number(), generation = reader.Space().Number();
    reader.Space();
    std::string_view rest = reader.Rest();
    if (!number || !generation || !rest.starts_with("obj")) return false;
    if (*number < 1 || *number > highestNumber_ || *generation > UINT16_MAX) return false;

    number_ = *number;
    inObject_ = true;
    Found(number_, uint16_t(*generation), window_.Position());
    window_.Skip(size_t(rest.data() - ahead.data()) + 3);
    statedLength_ = -1;
    return true;
}

void FileSearch::TakeStream() {
    std::string_view ahead = window_.Ahead(2);
    window_.Skip(ahead.starts_with("\r\n") ? 2 : !ahead.empty());
    // After this many wrong lengths, Length is ignored, because it is then faster to search for the end of
    // the data at once.
    constexpr int32_t kMostWrong = 20;
    int32_t stated = wrongLengths_ < kMostWrong ? statedLength_ : -1;
    int32_t start = window_.Position();
    int32_t length = hasEnds_ ? LumFindStreamEnd(window_, stated) : -1;
    if (length < 0) { // the file was cut off, or the last keyword is damaged
        hasEnds_ = false;
        window_.Seek(start);
    }
    // If "endstream" was lost, the next object may begin here.
    atStart_ = true;
    if (stated >= 0 && length != stated) wrongLengths_++;
}

void FileSearch::TakeTrailer() {
    constexpr size_t kMost = 64;
    inObject_ = false;
    if (trailers_.size() == kMost) trailers_.erase(trailers_.begin() + 1);
    trailers_.push_back(window_.Position());
}

void FileSearch::TakeXref() {
    // Reads two numbers, and also a letter if `letter` is not null. If the text is different, skips nothing
    // and returns false.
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
    inObject_ = false;
    int32_t first, count;
    while (numbers(&first, &count, nullptr)) {
        int32_t position, generation;
        char letter;
        for (int32_t i = 0; i < count && numbers(&position, &generation, &letter); i++) {
            if (first > highestNumber_ - i) break;
            FoundXrefLine(first + i, generation, letter == 'n');
        }
    }
    atStart_ = true;
}

} // namespace objects
