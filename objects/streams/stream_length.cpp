#include "objects/streams/stream_length.h"

#include "objects/containers.h"
#include "objects/files/byte_window.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/scanner.h"
#include "support/error.h"
#include "support/files/read_mode.h"
#include "support/files/stream.h"

#include <algorithm>
#include <optional>

using namespace objects;

namespace {

constexpr std::string_view kEnd = "endstream", kObjectEnd = "endobj", kObject = "obj";
// The number of bytes before and after a keyword such as "endstream" that are read to decide whether the data
// of a stream ends there.
constexpr int32_t kContextSize = 64;

bool IsSpace(char character) { return uint8_t(character) <= ' '; }
bool IsLineEnd(char character) { return character == '\r' || character == '\n'; }
bool IsDigit(char character) { return character >= '0' && character <= '9'; }

size_t CountSpace(std::string_view text) {
    return size_t(std::ranges::find_if_not(text, IsSpace) - text.begin());
}

// --- Ends that are found by their keywords ---------------------------------

// Returns whether the "endstream" at `place` ends the data. It must be a line of its own, or be followed by
// "endobj".
bool IsEnd(std::string_view text, size_t place) {
    std::string_view behind = text.substr(place + kEnd.size());
    const bool startsLine = place == 0 || IsLineEnd(text[place - 1]);
    if (startsLine && (behind.empty() || IsLineEnd(behind[0]))) return true;
    behind.remove_prefix(CountSpace(behind));
    return behind.starts_with(kObjectEnd);
}

// Moves `place` back over characters of the kind `isKind`. Returns false if there are none.
bool StepBack(std::string_view text, size_t* place, bool (*isKind)(char)) {
    const size_t before = *place;
    while (*place > 0 && isKind(text[*place - 1])) --*place;
    return *place < before;
}

// Checks whether the "obj" at `place` in `text` shows that the data of a stream has ended, although its
// "endstream" was lost. This is the case if the "obj" belongs to a line "endobj", or to the header of the
// next object ("7 0 obj <<"). Returns the start of this line or header. Returns nothing if the "obj" is a
// part of the data.
std::optional<size_t> EndBeforeObject(std::string_view text, size_t place) {
    const std::string_view before = text.substr(0, place), behind = text.substr(place + kObject.size());
    const auto startsLine = [=](size_t start) { return start == 0 || IsLineEnd(text[start - 1]); };
    if (before.ends_with("end")) {
        const bool isLine = startsLine(place - 3) && (behind.empty() || IsLineEnd(behind[0]));
        return isLine ? std::optional(place - 3) : std::nullopt;
    }
    size_t start = place;
    for (int number = 0; number < 2; number++)
        if (!StepBack(text, &start, IsSpace) || !StepBack(text, &start, IsDigit)) return {};
    if (!startsLine(start) || !behind.substr(CountSpace(behind)).starts_with("<<")) return {};
    return start;
}

// Returns the first position in `text` at which the data of the stream can end. This is the start of
// "endstream" or, if that was lost, of "endobj" or the next object ("7 0 obj"). Searches for the keywords
// "endstream" and "obj" only from `from` up to `limit`.
std::optional<size_t> FirstEnd(std::string_view text, size_t from, size_t limit) {
    size_t keyword = text.find(kEnd, from), object = text.find(kObject, from);
    while (std::min(keyword, object) < limit) {
        if (keyword < object) {
            if (IsEnd(text, keyword)) return keyword;
            keyword = text.find(kEnd, keyword + 1);
        } else {
            if (const std::optional<size_t> end = EndBeforeObject(text, object)) return end;
            object = text.find(kObject, object + 1);
        }
    }
    return {};
}

// --- The stated length -----------------------------------------------------

// Returns the length of a stream's data if "endstream" follows the stated length, otherwise nothing. `behind`
// is the text after the stated length. If there is white space before "endstream", it belongs to the data,
// because the stated length may be too low. But a single line end does not. Zero bytes count as white space,
// because data can end with them.
std::optional<int32_t> LengthNear(std::string_view behind, int32_t stated) {
    const size_t space = CountSpace(behind);
    if (!behind.substr(space).starts_with(kEnd)) return {};
    const std::string_view gap = behind.substr(0, space);
    const bool isLineEnd = gap.empty() || gap == "\n" || gap == "\r" || gap == "\r\n";
    return isLineEnd ? stated : stated + int32_t(space);
}

std::string_view Read(RTStm* stm, int32_t position, char (&buffer)[kContextSize]) {
    RTStmSeek(stm, position, 0);
    return {buffer, size_t(RTStmRead(buffer, 1, kContextSize, stm))};
}

// Returns the end of the stream data that begins at `start`. `dataEnds` stores the results, so that each part
// of the file is searched only once.
int32_t FindEnd(LumDoc* doc, int32_t start) {
    std::map<int32_t, int32_t>& ends = doc->dataEnds;
    const auto next = ends.upper_bound(start);
    if (next != ends.begin() && std::prev(next)->second >= start) return std::prev(next)->second;
    ByteWindow window(doc->stm, start);
    const int32_t length = LumFindStreamEnd(window, -1, next == ends.end() ? INT32_MAX : next->first);
    const int32_t end = length >= 0          ? start + length
                        : next != ends.end() ? next->second
                                             : std::max(RTStmGetLength(doc->stm), start);
    ends[start] = end;
    return end;
}

// Returns the length of a stream's data without the line end that follows the data. `length` may include this
// line end. If the line end counted as data, it would be decrypted, too. In the data of an image, it would
// also be sent to the printer.
int32_t WithoutLineEnd(RTStm* stm, int32_t start, int32_t length) {
    char buffer[kContextSize];
    const int32_t count = std::min(length, 2);
    const std::string_view last = Read(stm, start + length - count, buffer).substr(0, size_t(count));
    return length - (last == "\r\n" ? 2 : !last.empty() && IsLineEnd(last.back()));
}

} // namespace

int32_t LumStatedLength(LumObj dict) {
    int32_t length = -1;
    RTTryRead([&] {
        LumObj value = LumDictGet(dict, atom::Length);
        if (LumObjIs(value, kLumInteger)) length = LumIntegerValue(value);
    });
    return length;
}

int32_t LumFindStreamEnd(ByteWindow& window, int32_t statedLength, int32_t limit) {
    const int32_t start = window.Position();
    if (statedLength >= 0 && statedLength <= INT32_MAX - start) {
        window.Seek(start + statedLength);
        const std::string_view behind = window.Ahead(kContextSize);
        if (LengthNear(behind.substr(0, kContextSize), statedLength)) return statedLength;
        window.Seek(start);
    }
    // Search the data for "endstream" or, if that was lost, for "endobj" or the next object. The last bytes
    // of each piece stay in the window, because the text before such a keyword can show whether the data of
    // the stream ends there.
    for (size_t from = 0;;) {
        constexpr int32_t kPiece = 1024;
        const std::string_view ahead = window.Ahead(kPiece);
        const bool isLast = ahead.size() < kPiece;
        const size_t end = isLast ? ahead.size() : ahead.size() - kContextSize;
        const int64_t left = int64_t(limit) - window.Position();
        if (const std::optional<size_t> place = FirstEnd(ahead, from, end)) {
            if (int64_t(*place) >= left) return -1;
            window.Skip(*place);
            return window.Position() - start;
        }
        if (isLast || int64_t(end) >= left) return -1;
        window.Skip(end - kContextSize);
        from = kContextSize;
    }
}

int32_t LumMeasureData(LumDoc* doc, int32_t start, int32_t stated) {
    const int32_t before = RTStmTell(doc->stm);
    const AtExit restore([&] { RTStmSeek(doc->stm, before, 0); });
    std::optional<int32_t> length;
    if (stated >= 0 && stated <= INT32_MAX - start) {
        char buffer[kContextSize];
        length = LengthNear(Read(doc->stm, start + stated, buffer), stated);
    }
    if (!length) length = FindEnd(doc, start) - start;
    return *length == stated ? stated : WithoutLineEnd(doc->stm, start, *length);
}

bool LumCanMeasureData(LumDoc* doc, int32_t start, int32_t stated) {
    RTFile* file = RTFileStmGetFile(doc->stm);
    return !file || stated < 0 || stated > INT32_MAX - start ||
           RTFileIsThere(file, start + stated, kContextSize);
}

void LumStreamCorrectLength(LumObj stream) {
    LumDoc* doc = LumObjGetDoc(stream);
    const LumStreamBody body = *static_cast<LumStreamBody*>(LumObjGetBody(stream, kLumStream));
    if (body.place != LumDataPlace::File) return;
    const int32_t length = LumStreamLength(stream);
    if (length == LumStatedLength(body.dict)) return;
    const bool wasDirty = doc->dirty; // a corrected Length is no change of the document
    LumDictPut(body.dict, atom::Length, LumDirectInteger(length));
    doc->dirty = wasDirty;
}
