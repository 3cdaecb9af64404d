// The hint tables of a linearized file, which say where its objects are.
//
// The numbers are untrusted. Reading raises kSyntaxHintTable when they go beyond the data, beyond the file or
// beyond what a document can have; what is in the tables afterwards is safe to use, but need not be correct.
// Internal to objects.
#pragma once

#include "objects/object.h"
#include "support/memory.h"

#include <vector>

namespace objects {

template <class T> using HintVector = std::vector<T, RTAllocator<T>>;

// The linearization dictionary and the cross-reference section after it.
struct LinearHeader {
    int32_t fileLength = 0;                // L
    int32_t hintStart = 0, hintLength = 0; // H
    int32_t firstPageObject = 0;           // O: the number of the first page's object
    int32_t firstPageEnd = 0;              // E
    int32_t pageCount = 0;                 // N
    int32_t firstPage = 0;                 // P: which page comes first in the file
    int32_t mainXref = 0;                  // T: where the lines of the main section begin
    int32_t firstPageXref = 0;             // the position of the other section
    int32_t firstInFirstXref = 0;          // and the number it begins with

    // False when the start of a file is not that of a linearized one.
    bool Read(const uint8_t* bytes, int32_t count, int32_t length);
};

struct HintExtent {
    int32_t start = 0, length = 0;
    bool Contains(int32_t position) const { return position >= start && position - start < length; }
};

// Objects whose numbers and places follow one another.
struct HintGroup : HintExtent {
    int32_t firstObject = 0, objects = 0;
};

// A group of objects that a page shares with others, and how many sixteenths of the page can be
// shown without it.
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
    HintVector<HintGroup> shared; // those of the first page come first
    int32_t sharedByFirstPage = 0;

    bool hasThumbs = false;
    HintVector<HintGroup> thumbs; // by page; without objects where there is none
    HintGroup sharedByThumbs;

    HintGroup outlines, threads, dests, form; // without objects: not there
    HintVector<int32_t> sharedByForm;         // groups

    // `hints` is the hint stream.
    HintTables(const LinearHeader& header, LumObj hints);
};

} // namespace objects
