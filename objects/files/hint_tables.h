// The hint tables of a linearized file, which say where its objects are.
//
// Reading the tables raises kSyntaxHintTable if the data ends too early, or if a number is impossible. After
// that, no number is negative, but any may be wrong. So check an index into `shared` before you use it.
// Internal to objects.
#pragma once

#include "objects/object.h"
#include "support/memory.h"

#include <vector>

namespace objects {

template <class T> using HintVector = std::vector<T, RTAllocator<T>>;

// The linearization dictionary of a file, and the cross-reference section after it. The letters in the
// comments are the keys of the dictionary.
struct LinearHeader {
    int32_t fileLength = 0;                // L: the length of the file
    int32_t hintStart = 0, hintLength = 0; // H: the position and the length of the hint stream
    int32_t firstPageObject = 0;           // O: the object number of the first page in the file
    int32_t firstPageEnd = 0;              // E: the position at which the data of the first page ends
    int32_t pageCount = 0;                 // N: the number of pages
    int32_t firstPage = 0;                 // P: the index of the first page in the file
    int32_t mainXref = 0;                  // T: the position of the lines in the main cross-reference section
    int32_t firstPageXref = 0;             // the position of the first page's cross-reference section
    int32_t firstInFirstXref = 0;          // the first object number in the section at `firstPageXref`

    // Reads the first `count` bytes of a file that has `length` bytes. Returns false if the file is not
    // linearized.
    bool Read(const uint8_t* bytes, int32_t count, int32_t length);
};

struct HintExtent {
    int32_t start = 0, length = 0;
    bool Contains(int32_t position) const { return position >= start && position - start < length; }
};

// A group of objects with consecutive numbers that follow one another in the file.
struct HintGroup : HintExtent {
    int32_t firstObject = 0, objects = 0;
};

// A reference from a page to a group of objects that it shares with other pages. `fraction` says how many
// sixteenths of the page's data can be used without this group.
struct HintReference {
    int32_t group;
    int32_t fraction;
};

struct HintPage : HintGroup {
    int32_t firstReference = 0, references = 0;
};

struct HintTables {
    HintVector<HintPage> pages;
    HintVector<HintReference> references;
    HintVector<HintGroup> shared; // the groups of the first page come first
    int32_t sharedByFirstPage = 0;

    bool hasThumbs = false;
    HintVector<HintGroup> thumbs; // one group for each page; empty if the page has no thumbnail
    HintGroup sharedByThumbs;

    HintGroup outlines, threads, dests, form; // empty if the file has none
    HintVector<int32_t> sharedByForm;         // indices in `shared`

    HintTables(const LinearHeader& header, LumObj hints);
};

} // namespace objects
