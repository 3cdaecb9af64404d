// How much work a run may take.
//
// A file of a few kilobytes can ask for any amount: its data may be compressed several times over, its forms
// may draw two forms each, which draw two forms each, and a few bytes can fill the page. So work is counted,
// and limited in proportion to the size of the file.
//
// The unit is a nanosecond of an ordinary processor. It is estimated from what is done, and never measured:
// a page that is drawn whole on one machine is drawn whole on a slow or busy one, too. What stays in memory
// costs more than its time.
#pragma once

#include "filters/filters.h"
#include "platform/control/api.h"

#include <cstdint>

struct RTFile;

class PDWorkLimit {
public:
    static constexpr int64_t OfContent(int64_t bytes) { return bytes * 80; }
    // By one filter of a stream. Some of them make one row at a time, however short it is.
    static constexpr int64_t OfDecodedPiece(int64_t bytes) { return 100 + bytes * 3; }
    static constexpr int64_t kNestedRun = 500, kInlineImage = 2000, kGlyphProcedure = 50'000;
    // Running a form or glyph once more, whose compilation has cost so much. What it draws is counted, too.
    static constexpr int64_t OfRepetition(int64_t compilation) { return compilation / 16; }
    static constexpr int64_t OfDecodedRows(int64_t rows, int32_t bytes) {
        return rows * (bytes * int64_t(4) + 100);
    }
    // Handing a path to the port, which then counts its own work. A long one is in memory several times.
    static constexpr int64_t OfPath(int64_t bytes) { return bytes > 65536 ? bytes * 100 : 200 + bytes; }
    static constexpr int64_t OfGlyphs(int64_t count) { return count * 200; }
    // Adding the outlines of glyphs to a path, which is counted as well when it is painted.
    static constexpr int64_t OfOutlines(int64_t segments) { return segments * 50; }
    // Someone who looks for words keeps them, with their places and styles.
    static constexpr int64_t OfWords(int64_t characters) { return characters * 8000; }
    static constexpr int64_t OfPrintedBytes(int64_t count) { return count * 20; }
    // Samples are encoded again, and take far fewer bytes in the job, which are counted there.
    static constexpr int64_t OfEncodedSamples(int64_t bytes) { return bytes * 8; }

    void Begin(RTFile* file); // null when the content has no file

    // Raises kErrorListFull when the limit is exceeded, and at every later call.
    void Spend(int64_t work);
    int64_t Spent() const { return spent_; }

    // A regular plot has a dozen markers in a byte, which take 20 microseconds each on a fine device.
    static constexpr int64_t kForAnyFile = 6'000'000'000, kForEachByte = 300'000;

private:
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

// While one exists, the limit counts what this thread decodes. Any number of images, palettes and fonts can
// share one compressed stream, and most of its data may never come out of the last filter. Beyond the limit,
// reading raises kContentTooMuchData, which is transient: no font or palette is marked as broken because of
// it.
class PDDecodingWork : public DecodingMeter {
public:
    explicit PDDecodingWork(PDWorkLimit* work) : work_(work) {}
    void Count(int64_t bytes) override;

private:
    PDWorkLimit* const work_;
};
