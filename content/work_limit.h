// The work of a run, and its limit.
//
// A file of a few kilobytes can ask for any amount of work: its data may be compressed several times over,
// and its forms may draw two forms each, which draw two forms each. So work is limited in proportion to the
// size of the file.
//
// The unit is a nanosecond of an ordinary processor. The time is estimated, not measured. Otherwise a page
// that is complete on one machine would be cut off on a slow or busy one. Data that stays in memory counts
// more than its time, so that the limit holds for memory, too.
#pragma once

#include "filters/filters.h"
#include "platform/control/api.h"

#include <cstdint>

struct RTFile;

class PDWorkLimit {
public:
    static constexpr int64_t OfContent(int64_t bytes) { return bytes * 80; }
    // Returns the estimated time in which a filter of a stream decodes a piece of data, in nanoseconds.
    // `bytes` is the size of the decoded data. Each piece takes at least 100 nanoseconds, which matters for
    // filters that return short rows one by one.
    static constexpr int64_t OfDecodedPiece(int64_t bytes) { return 100 + bytes * 3; }
    static constexpr int64_t kNestedRun = 500, kInlineImage = 2000, kGlyphProcedure = 50'000;
    // Returns the estimated time for finding a resource by its name, in nanoseconds. `entries` is the number
    // of entries in the dictionaries that are searched. Each is searched from its start.
    static constexpr int64_t OfLookup(int32_t entries) { return 100 + entries / 2; }
    // Returns the estimated time for running a form or glyph that is already compiled, in nanoseconds.
    // `compilation` is the estimated time for compiling it. The time for drawing its elements is counted
    // separately.
    static constexpr int64_t OfRepetition(int64_t compilation) { return compilation / 16; }
    static constexpr int64_t OfDecodedRows(int64_t rows, int32_t bytes) {
        return rows * (bytes * int64_t(4) + 100);
    }
    // Returns the estimated time for passing a path to the port, in nanoseconds. Painting the path is counted
    // separately. For a long path, the result is deliberately too high. There are several copies of the path
    // in memory, and in this way the work limit also limits this memory.
    static constexpr int64_t OfPath(int64_t bytes) { return bytes > 65536 ? bytes * 100 : 200 + bytes; }
    static constexpr int64_t OfGlyphs(int64_t count) { return count * 200; }
    // Returns the estimated time for adding the outlines of glyphs to a path, in nanoseconds. Painting the
    // path is counted separately.
    static constexpr int64_t OfOutlines(int64_t segments) { return segments * 50; }
    // Returns the time that is counted for finding words, in nanoseconds. It is deliberately much longer than
    // the real time. Clients keep the words in memory, with their positions and styles, and in this way the
    // work limit also limits this memory.
    static constexpr int64_t OfWords(int64_t characters) { return characters * 8000; }
    static constexpr int64_t OfPrintedBytes(int64_t count) { return count * 20; }
    // Returns the estimated time for encoding `bytes` bytes of an image's samples for a print job, in
    // nanoseconds. The encoded data is counted separately (OfPrintedBytes).
    static constexpr int64_t OfEncodedSamples(int64_t bytes) { return bytes * 8; }

    // Call this when a machine begins to run its content. Starts counting the work at 0. If this thread has a
    // PDSharedWork, starts at the work that all machines on the thread have done since that object was
    // created. `file` is the document's file, or null.
    void Begin(RTFile* file);

    // Adds `work`, in nanoseconds, to the work that was counted so far. Raises kErrorListFull if the sum
    // exceeds the limit.
    void Spend(int64_t work);
    int64_t Spent() const { return spent_; }

    // The limit for the work on a page, in nanoseconds. It is kForAnyFile, plus kForEachByte for each byte of
    // the document's file. kForEachByte is so high, because a well compressed diagram can draw a dozen small
    // forms for each byte of the file, and each form takes 20 microseconds.
    static constexpr int64_t kForAnyFile = 6'000'000'000, kForEachByte = 300'000;

private:
    RTFile* file_ = nullptr;
    int64_t spent_ = 0, most_ = kForAnyFile;
};

// While an object of this class exists, all machines that run on this thread together have a single work
// limit. Otherwise each of thousands of annotations could do as much work as a whole page.
class VELX_TYPE PDSharedWork {
public:
    PDSharedWork();
    ~PDSharedWork();
    PDSharedWork(const PDSharedWork&) = delete;
    PDSharedWork& operator=(const PDSharedWork&) = delete;
};

// Limits how much data is decoded on this thread, as long as this object exists. The work for the output of
// each filter is added to a PDWorkLimit. If its limit is exceeded, reading the data raises
// kContentTooMuchData. This error is transient, so that no font or palette is marked as broken.
//
// Without this limit, a small file could take very long to draw. Many images, palettes and fonts can share
// one compressed stream, and the first filters of this stream can produce far more data than the last one
// returns.
class PDDecodingWork : public DecodingMeter {
public:
    explicit PDDecodingWork(PDWorkLimit* work) : work_(work) {}
    void Count(int64_t bytes) override;

private:
    PDWorkLimit* const work_;
};
