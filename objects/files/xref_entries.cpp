#include "objects/files/xref_entries.h"

#include "objects/storage/document_record.h"

#include <algorithm>

using namespace objects;

namespace {

struct Line {
    int64_t position = 0; // for a free object, the next free number
    int64_t generation = UINT16_MAX;
    bool inUse = false;
};

// Reads a number of `digits` digits, and skips the character after them, whatever it is. Returns false if
// there are fewer digits.
bool ReadNumber(const uint8_t*& bytes, int digits, int64_t* value) {
    for (*value = 0; digits > 0; digits--, bytes++) {
        if (*bytes < '0' || *bytes > '9') return false;
        *value = *value * 10 + *bytes - '0';
    }
    bytes++;
    return true;
}

// Reads a line such as "0000000016 00000 n", with white space after it. `bytes` can begin with up to two
// bytes of the previous line end. Returns false if the line is damaged.
bool ReadLine(const uint8_t* bytes, const uint8_t* end, Line* line) {
    for (int i = 0; i < 2 && bytes < end && *bytes < 33; i++) bytes++;
    if (end - bytes < 18) return false;
    if (!ReadNumber(bytes, 10, &line->position) || !ReadNumber(bytes, 5, &line->generation)) return false;
    line->inUse = *bytes == 'n';
    bool isWhole = bytes + 1 == end || bytes[1] < 33;
    return isWhole && (line->inUse || *bytes == 'f') && line->position <= INT32_MAX;
}

// Fills an entry from its cross-reference line. If an object is marked as in use, but has the position 0 or
// an impossible generation, it does not exist, and its number stays unused.
void FillEntry(LumObjEntry* entry, const Line& line) {
    bool isThere = line.inUse && line.position > 0 && line.generation <= UINT16_MAX;
    entry->generation =
        line.inUse && !isThere ? UINT16_MAX : uint16_t(std::min<int64_t>(line.generation, UINT16_MAX));
    entry->position = isThere ? int32_t(line.position) : kPositionFree;
    entry->nextFree = line.inUse ? 0 : uint32_t(line.position);
}

} // namespace

void LumDocFillEntries(LumDoc* doc, uint32_t word) {
    int32_t number = int32_t(NumberOf(word));
    int32_t perPage = 1 << doc->pageBits;
    int32_t first = number & ~(perPage - 1);
    int32_t last = std::min(first + perPage, doc->tables[1].count);
    int32_t lines = std::clamp(doc->lazyCount - first, 0, last - first);

    std::vector<uint8_t> text(size_t(lines * kXrefLineSize + 2));
    int32_t length = 0;
    if (lines > 0) {
        int32_t before = RTStmTell(doc->stm);
        AtExit restore([&] { RTStmSeek(doc->stm, before, 0); });
        RTStmSeek(doc->stm, doc->lazyXref + first * kXrefLineSize, 0);
        length = RTStmRead(text.data(), 1, int32_t(text.size()), doc->stm);
    }

    LumObjEntry* entries = doc->tables[1].pages[size_t(first >> doc->pageBits)].entries;
    for (int32_t i = 0; i < last - first; i++) {
        if (entries[i].position != kPositionNotRead) continue;
        Line line;
        int32_t at = std::min(i * kXrefLineSize, length);
        bool isGood =
            i >= lines || ReadLine(text.data() + at, text.data() + std::min(at + 22, length), &line);
        if (isGood) {
            if (first + i == 0) line.inUse = false;
            FillEntry(&entries[i], line);
        } else if (first + i == number) {
            if (!doc->damageProc) Raise(kSyntaxXrefEntry);
            const FoundObject* found = FindInFile(doc, number);
            FillEntry(&entries[i], found ? Line{found->position, found->generation, true} : Line());
            LumDocMarkPageModified(doc, word);
            doc->damageProc(doc, number, kSyntaxXrefEntry);
        }
    }
}

void LumDocFillEntry(LumDoc* doc, int32_t number, int32_t position, int32_t generation, bool inUse) {
    uint32_t word = WordOf(doc, true, uint32_t(number));
    LumObjEntry* entry = LumDocGetRawEntry(doc, word);
    if (entry->position != kPositionNotRead) return;
    FillEntry(entry, {position, generation, inUse && number > 0});
    LumDocMarkPageModified(doc, word);
}
