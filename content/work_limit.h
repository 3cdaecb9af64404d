// How much work a run may take.
//
// A file of a few kilobytes can ask for any amount: its data may be compressed several times over, and its
// forms may draw two forms each, which draw two forms each, and so on. So work is counted in bytes, as if
// the content were fully expanded, and limited in proportion to the size of the file.
#pragma once

#include "platform/control/api.h"

#include <cstdint>

struct RTFile;

class PDWorkLimit {
public:
    // What the parts of a page cost, expressed as an equivalent number of content bytes.
    static constexpr int64_t kNestedRun = 64, kInlineImage = 256, kGlyphProcedure = 1024;
    static constexpr int64_t OfImageRows(int64_t rows, int32_t width) { return rows * (width / 32 + 1); }
    // When a path of so many bytes is handed to the port, and each time that the port has been busy for some
    // thousand points or has painted some million pixels: a curve can be long, and a few bytes fill the page.
    static constexpr int64_t OfPath(int64_t bytes) { return bytes * 4; }
    static constexpr int64_t kPartOfPath = 32768;
    static constexpr int64_t OfGlyphs(int64_t count) { return count * 4; }
    // Someone who looks for words keeps them, with their places and styles.
    static constexpr int64_t OfWords(int64_t characters) { return characters * 32; }
    static constexpr int64_t OfPrintedBytes(int64_t count) { return count / 8; }

    void Begin(RTFile* file); // null when the content has no file

    // Raises kErrorListFull when the limit is exceeded, and at every later call.
    void Spend(int64_t work);
    int64_t Spent() const { return spent_; }

private:
    static constexpr int64_t kForAnyFile = 64 << 20, kForEachByte = 256;

    RTFile* file_ = nullptr;
    int64_t spent_ = 0, most_ = kForAnyFile;
};

// While one exists, the runs of this thread share one limit: a page can have thousands of annotations.
class VELX_TYPE PDSharedWork {
public:
    PDSharedWork();
    ~PDSharedWork();
    PDSharedWork(const PDSharedWork&) = delete;
    PDSharedWork& operator=(const PDSharedWork&) = delete;
};
