/*
 * Finds out where the pages and shared objects of a linearized PDF lie in the file.
 * LinearHeader::Read parses the linearization dictionary and the start of the first
 * cross-reference table, and checks the numbers against the file length. The HintTables
 * constructor takes this header and the hint stream, which a HintReader loads into memory and
 * reads bit by bit. The tables follow each other without separators, so each function must leave
 * the reader exactly where the next table begins. ReadPages has to run first, because ReadShared
 * and ReadThumbs use the page list. Most positions are not stored but result from adding up
 * lengths.
 */
#include "objects/files/hint_tables.h"

#include "objects/containers.h"
#include "objects/storage/entries.h"
#include "objects/streams/stream_data.h"
#include "objects/syntax/scanner.h"

#include <algorithm>
#include <numeric>
#include <string_view>

namespace objects {

// --- The linearization dictionary ------------------------------------------

namespace {

// Numbers with a width of 0 bits take no space in the hint stream, so its size does not limit the
// vectors that have one element per page. This constant does.
constexpr int32_t kMostPages = 32000;

// A key of the linearization dictionary, and where to store its one or two numbers.
struct Field {
    std::string_view key;
    int32_t* value;
    // If this is not null, the value is an array such as "[ 500 300 ]".
    int32_t* second = nullptr;
};

// Reads the value after a key. A token that is not an integer leaves the target unchanged, so it
// keeps the value from before the call.
void ReadNumbers(RTStm* stm, const Field& field) {
    LumToken token;
    LumScanToken(stm, true, nullptr, 0, &token);
    if (field.second) LumScanToken(stm, true, nullptr, 0, &token); // the first token was the bracket
    if (token.kind != kTokenInteger) return;
    *field.value = token.value;
    if (!field.second) return;
    LumScanToken(stm, true, nullptr, 0, &token);
    if (token.kind == kTokenInteger) *field.second = token.value;
}

} // namespace

bool LinearHeader::Read(const uint8_t* bytes, int32_t count, int32_t length) {
    *this = {};
    // A missing key leaves `version` at 0, and a missing table leaves `lines` at 0. The checks at
    // the end then fail. The fields can hold some of the numbers even if the result is false.
    int32_t version = 0, lines = 0;
    const Field fields[] = {{"/Linearized", &version}, {"/L", &fileLength},   {"/H", &hintStart, &hintLength},
                            {"/O", &firstPageObject},  {"/E", &firstPageEnd}, {"/N", &pageCount},
                            {"/P", &firstPage},        {"/T", &mainXref}};
    RTStmPtr stm(RTMemStmRdOpen(bytes, count));
    RTErrorCode error = RTTry([&] {
        LumToken token;
        std::string_view word;
        do {
            LumScanToken(stm.get(), true, nullptr, 0, &token);
            word = token.kind == kTokenWord ? token.text : "";
            auto field = std::ranges::find(fields, word, &Field::key);
            if (field != std::end(fields)) ReadNumbers(stm.get(), *field);
        } while (token.kind != kTokenEnd && word != "xref");
        // The keyword has 4 letters. If the stream is at 1004 after it, the table begins at 1000.
        firstPageXref = RTStmTell(stm.get()) - 4;
        // The line after "xref" has the first object number and the number of lines. For "43 14",
        // firstInFirstXref becomes 43 and `lines` becomes 14.
        ReadNumbers(stm.get(), {"", &firstInFirstXref});
        ReadNumbers(stm.get(), {"", &lines});
    });
    auto isInside = [=](int32_t position) { return position > 0 && position < length; };
    // If something was appended to the file, its length differs from the one in the dictionary,
    // and the hints may no longer be right. The ranges of pageCount and firstPage matter later:
    // ReadPages uses them as a size and an index without another check.
    return !error && version == 1 && fileLength == length && isInside(hintStart) && isInside(hintLength) &&
           firstPageObject > 0 && isInside(firstPageEnd) && pageCount > 0 && pageCount <= kMostPages &&
           firstPage >= 0 && firstPage < pageCount && isInside(mainXref) && firstInFirstXref > 0 && lines > 0;
}

// --- The hint stream -------------------------------------------------------

namespace {

constexpr int32_t kMostHintBytes = 16 << 20; // after decoding
constexpr int32_t kMostReferences = 1 << 20;

class HintReader {
public:
    HintReader(const LinearHeader& header, LumObj hints) : header_(header) {
        RTStmPtr stm(LumStreamOpenStm(hints, kDataDecoded));
        // Each pass takes over everything in the stream's buffer and then marks the buffer as
        // empty, so that the next call fills it again. The limit is checked before the bytes are
        // copied.
        while (int32_t count = RTStmAvailable(stm.get())) {
            if (bytes_.size() + size_t(count) > kMostHintBytes) Raise(kSyntaxHintTable);
            bytes_.insert(bytes_.end(), stm->current, stm->current + count);
            stm->current += count;
            stm->count = 0;
        }
    }

    int32_t Number() { return Checked(Bits(32)); }
    int32_t Short() { return int32_t(Bits(16)); }

    // Reads a position in the file. The hint tables count positions as if the file did not contain the hint
    // stream. So the length of this stream is added to the positions after it.
    int32_t Place() {
        // With a hint stream of 300 bytes at 500, the number 499 stays the same and 500 becomes
        // 800. The sum has 64 bits, so Checked can still see an overflow.
        int64_t place = Number();
        if (place >= header_.hintStart) place += header_.hintLength;
        return Checked(place);
    }

    // Reads `count` numbers of `bits` bits each, and the padding up to the next whole byte.
    HintVector<int32_t> Numbers(size_t count, int32_t bits) {
        // This check comes before the allocation, so a wrong count with a width above 0 cannot
        // request more numbers than the stream has bits for.
        if (bits > 32 || int64_t(count) * bits > Left()) Raise(kSyntaxHintTable);
        HintVector<int32_t> numbers(count);
        if (bits == 0) return numbers;
        for (int32_t& number : numbers) number = Checked(Bits(bits));
        // Three numbers of 5 bits end at bit 15, and the next table item begins at bit 16.
        position_ = (position_ + 7) / 8 * 8;
        return numbers;
    }
    void Skip(int64_t bits) {
        if (bits > Left()) Raise(kSyntaxHintTable);
        position_ += bits;
    }

    static int32_t Checked(int64_t number) {
        if (number < 0 || number > INT32_MAX) Raise(kSyntaxHintTable);
        return int32_t(number);
    }

private:
    int64_t Left() const { return int64_t(bytes_.size()) * 8 - position_; }
    int64_t Bits(int32_t count) {
        if (count > Left()) Raise(kSyntaxHintTable);
        int64_t value = 0;
        for (; count > 0; position_++, count--)
            value = value << 1 | (bytes_[size_t(position_ / 8)] >> (7 - position_ % 8) & 1);
        return value;
    }

    const LinearHeader& header_;
    HintVector<uint8_t> bytes_;
    int64_t position_ = 0; // in bits
};

// Places `group` directly after `previous`, in the file and in the object numbers. After a group
// at 1000 with 200 bytes and the objects 5 to 7, the next one starts at 1200 with object 8. The
// caller must set the group's own length and number of objects before another group can follow it.
void Follow(HintGroup& group, const HintGroup& previous) {
    group.start = HintReader::Checked(int64_t(previous.start) + previous.length);
    group.firstObject = HintReader::Checked(int64_t(previous.firstObject) + previous.objects);
}

HintGroup ReadGroup(HintReader& reader) {
    HintGroup group;
    group.firstObject = reader.Number();
    group.start = reader.Place();
    group.objects = reader.Number();
    group.length = reader.Number();
    return group;
}

void ReadPages(HintReader& reader, const LinearHeader& header, HintTables& tables) {
    // The initializers run from left to right, so their order is the order in the stream. The same
    // is true of the other declarations with several reads.
    int32_t leastObjects = reader.Number(), firstPageStart = reader.Place(), objectBits = reader.Short();
    int32_t leastLength = reader.Number(), lengthBits = reader.Short();
    reader.Skip(32);
    int32_t contentOffsetBits = reader.Short();
    reader.Skip(32);
    int32_t contentLengthBits = reader.Short();
    int32_t countBits = reader.Short(), groupBits = reader.Short(), fractionBits = reader.Short();
    reader.Skip(16); // the denominator, which is always 16

    auto count = size_t(header.pageCount);
    tables.pages.resize(count);
    HintVector<int32_t> objects = reader.Numbers(count, objectBits),
                        lengths = reader.Numbers(count, lengthBits);
    HintVector<int32_t> references = reader.Numbers(count, countBits);
    // The sum of up to 32000 counts can exceed 32 bits. Once it is within the limit, `next` below
    // cannot overflow.
    int64_t total = std::accumulate(references.begin(), references.end(), int64_t(0));
    if (total > kMostReferences) Raise(kSyntaxHintTable);
    HintVector<int32_t> groups = reader.Numbers(size_t(total), groupBits);
    HintVector<int32_t> fractions = reader.Numbers(size_t(total), fractionBits);
    // The results of these two calls are not needed, but the reader has to pass the numbers to
    // reach the shared object table. If the second width is 0, that of the page lengths is used.
    reader.Numbers(count, contentOffsetBits);
    reader.Numbers(count, contentLengthBits ? contentLengthBits : lengthBits);

    int32_t next = 0;
    for (size_t i = 0; i < count; i++) {
        HintPage& page = tables.pages[i];
        page.objects = HintReader::Checked(int64_t(leastObjects) + objects[i]);
        page.length = HintReader::Checked(int64_t(leastLength) + lengths[i]);
        // The references of all pages are in one list. For the counts 2, 0 and 3, the pages begin
        // at the indexes 0, 2 and 2.
        page.firstReference = next;
        page.references = references[i];
        next += references[i];
    }
    for (size_t i = 0; i < groups.size(); i++) tables.references.push_back({groups[i], fractions[i]});

    // All other pages follow the first page in the file, but their object numbers begin with 1.
    HintPage& first = tables.pages[size_t(header.firstPage)];
    first.start = firstPageStart;
    first.firstObject = header.firstPageObject;
    // This copy keeps the start and length of the first page. If that page takes 300 bytes from
    // 1000, the next one starts at 1300, with object 1.
    HintGroup previous = first;
    previous.firstObject = 1;
    previous.objects = 0;
    for (HintPage& page : tables.pages) {
        if (&page == &first) continue;
        Follow(page, previous);
        previous = page;
    }
}

void ReadShared(HintReader& reader, const LinearHeader& header, HintTables& tables, bool isLast) {
    HintGroup section;
    section.firstObject = reader.Number();
    section.start = reader.Place();
    tables.sharedByFirstPage = reader.Number();
    int32_t count = reader.Number(), objectBits = reader.Short();
    int32_t leastLength = reader.Number(), lengthBits = reader.Short();
    if (count > kMostReferences || tables.sharedByFirstPage > count) Raise(kSyntaxHintTable);
    HintVector<int32_t> lengths = reader.Numbers(size_t(count), lengthBits);

    // The first groups in the table are parts of the first page. So the first group begins at the start of
    // this page.
    HintGroup previous = tables.pages[size_t(header.firstPage)];
    // With a length and object count of 0, Follow places the first group at the start of the page
    // instead of after it.
    previous.length = previous.objects = 0;
    for (int32_t i = 0; i < count; i++) {
        // If the first page has 2 groups, the groups 0 and 1 follow its start, and group 2 begins
        // the separate section.
        if (i == tables.sharedByFirstPage) previous = section;
        HintGroup group;
        Follow(group, previous);
        group.objects = 1;
        group.length = HintReader::Checked(int64_t(leastLength) + lengths[size_t(i)]);
        tables.shared.push_back(previous = group);
    }

    // No later table depends on the reader's position in this case, so the rest of this table does
    // not matter.
    if (isLast) return;
    // Skip the signatures of the groups, which have 16 bytes each.
    HintVector<int32_t> isSigned = reader.Numbers(size_t(count), 1);
    reader.Skip(128 * int64_t(std::ranges::count(isSigned, 1)));
    reader.Numbers(size_t(count), objectBits);
}

void ReadThumbs(HintReader& reader, HintTables& tables) {
    HintGroup previous;
    previous.firstObject = reader.Number();
    previous.start = reader.Place();
    auto count = size_t(reader.Number());
    int32_t skipBits = reader.Short(), leastLength = reader.Number(), lengthBits = reader.Short();
    int32_t leastObjects = reader.Number(), objectBits = reader.Short();
    tables.sharedByThumbs = ReadGroup(reader);
    // `count` must be checked before the vectors are created, because it comes directly from the
    // stream.
    if (count > tables.pages.size()) Raise(kSyntaxHintTable);
    HintVector<int32_t> skips = reader.Numbers(count, skipBits), objects = reader.Numbers(count, objectBits);
    HintVector<int32_t> lengths = reader.Numbers(count, lengthBits);

    tables.hasThumbs = true;
    tables.thumbs.resize(tables.pages.size());
    // Each number in `skips` counts the pages without a thumbnail before the next page that has
    // one. The numbers 0, 2 and 0 lead to the pages 0, 3 and 4.
    int64_t page = -1;
    for (size_t i = 0; i < count; i++) {
        page += 1 + int64_t(skips[i]);
        if (page >= int64_t(tables.thumbs.size())) Raise(kSyntaxHintTable);
        HintGroup& thumb = tables.thumbs[size_t(page)];
        Follow(thumb, previous);
        thumb.objects = HintReader::Checked(int64_t(leastObjects) + objects[i]);
        thumb.length = HintReader::Checked(int64_t(leastLength) + lengths[i]);
        previous = thumb;
    }
}

void ReadForm(HintReader& reader, HintTables& tables) {
    tables.form = ReadGroup(reader);
    int32_t count = reader.Number(), bits = reader.Short();
    if (count > kMostReferences) Raise(kSyntaxHintTable);
    tables.sharedByForm = reader.Numbers(size_t(count), bits);
}

} // namespace

// The tables follow one another in the hint stream. The stream's dictionary has a key for each one except the
// first.
HintTables::HintTables(const LinearHeader& header, LumObj hints) {
    // Only the presence of S is checked. The shared object table is read from where ReadPages
    // stops, not from the position in S.
    if (!LumDictKnown(hints, atom::S)) Raise(kSyntaxHintTable);
    HintReader reader(header, hints);
    ReadPages(reader, header, *this);
    const RTAtom others[] = {atom::T, atom::O, atom::A, atom::E, atom::V};
    bool isLast = std::ranges::none_of(others, [=](RTAtom key) { return LumDictKnown(hints, key) != 0; });
    ReadShared(reader, header, *this, isLast);
    // The order of these calls must match the order of the tables in the stream, because the
    // positions in the dictionary are not used.
    if (LumDictKnown(hints, atom::T)) ReadThumbs(reader, *this);
    if (LumDictKnown(hints, atom::O)) outlines = ReadGroup(reader);
    if (LumDictKnown(hints, atom::A)) threads = ReadGroup(reader);
    if (LumDictKnown(hints, atom::E)) dests = ReadGroup(reader);
    if (LumDictKnown(hints, atom::V)) ReadForm(reader, *this);
}

} // namespace objects
