/*
 * Turns glyphs into pictures and keeps them in the engine's cache, one for each phase. A gray
 * picture is made by counting the covered samples in each pixel and looking up the gray level for
 * that count. The samples come from the engine and are cached as well, so that other phases can be
 * averaged from them. If the engine cannot build the samples or the cache does not keep a result,
 * the glyph is painted straight from its outline, and only within the clip.
 */
#include "fonts/glyph_picture.h"

#include "fonts/outline_sampler.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstring>

namespace {

// Where the cache keeps the samples themselves, beside the pictures at each phase.
constexpr int32_t kSamples = -1;
constexpr int kFiner = 2;                // rows of samples for one of the sampling
constexpr int32_t kMostLarge = 64 << 20; // bytes

// Rounds down for negative `a` too, where plain division would round toward zero: FloorDiv(-1, 8)
// is -1, not 0. `b` must be positive.
constexpr int FloorDiv(int a, int b) { return a >= 0 ? a / b : -((b - 1 - a) / b); }
constexpr int RoundUp(int a, int b) { return (a + b - 1) / b * b; }

// --- Gray levels -------------------------------------------------------------------

// For each number of covered samples, as the sampling counts them.
constexpr uint8_t kLevels32[] = {0,   0,   5,   11,  23,  32,  47,  52,  55,  65,  72,
                                 79,  85,  94,  106, 116, 124, 131, 138, 147, 154, 158,
                                 169, 178, 188, 197, 206, 214, 223, 231, 240, 247, 255};
constexpr uint8_t kLevels16[] = {0, 5, 23, 47, 55, 72, 85, 106, 124, 138, 154, 169, 188, 206, 223, 240, 255};
constexpr uint8_t kLevels8[] = {0, 23, 55, 85, 124, 154, 188, 223, 255};

// The same for the finer samples that there are.
using Levels = std::array<uint8_t, 32 * kFiner + 1>;

// Keeps one table, for the last sampling. The reference is good until a call with another sampling
// overwrites the table.
const Levels& LevelsFor(const FSSampling& sampling) {
    static FSSampling last = {};
    static Levels levels;
    if (last.across == sampling.across && last.down == sampling.down &&
        last.stemWeight == sampling.stemWeight)
        return levels;
    // Must be 8, 16 or 32: other numbers would not fit the table chosen below, and more than 32
    // would not fit `levels`.
    const size_t samples = size_t(sampling.across * sampling.down);
    const uint8_t* counted = samples == 32 ? kLevels32 : samples == 16 ? kLevels16 : kLevels8;
    const double darker = sampling.stemWeight < 64 ? std::sqrt(64.0 / sampling.stemWeight) : 1;
    // Each count of finer samples is rounded to a count that the table knows. With 32 samples, i =
    // 5 becomes (5 + 1) / 2 = 3, which gives level 11; a stem weight of 16 doubles that to 22.
    for (size_t i = 0; i <= samples * kFiner; i++)
        levels[i] = uint8_t(std::min(255.0, std::round(counted[(i + kFiner / 2) / kFiner] * darker)));
    last = sampling;
    return levels;
}

// --- Pictures of usual size -------------------------------------------------------------

constexpr auto kBitsIn = [] {
    std::array<uint8_t, 256> counts = {};
    for (unsigned i = 0; i < 256; i++) counts[i] = uint8_t(std::popcount(i));
    return counts;
}();

// Counts the samples in each pixel. `samples` begins `shift` samples behind a pixel's edge.
void AddSamples(const uint8_t* samples, int bytes, int shift, int across, uint8_t* counts) {
    unsigned before = 0;
    // The extra round at the end brings out the bits that the shift pushed beyond the last byte.
    // So `counts` needs room for `bytes` + 1 cells.
    for (int i = 0; i <= bytes; i++) {
        const unsigned next = i < bytes ? samples[i] : 0u;
        // A cell joins the low bits of the last byte with the high bits of this one. With a shift
        // of 3, a single byte 0xFF gives 0x1F and then 0xE0, so 5 samples count for the first cell
        // and 3 for the next.
        const unsigned cell = (before << 8 | next) >> shift & 0xFF;
        before = next;
        if (cell == 0) continue;
        if (across == 8) {
            counts[i] = uint8_t(counts[i] + kBitsIn[cell]);
        } else {
            // With 4 samples across, a cell of 8 samples covers two pixels, and its high half is
            // the left one.
            counts[2 * i] = uint8_t(counts[2 * i] + kBitsIn[cell >> 4]);
            counts[2 * i + 1] = uint8_t(counts[2 * i + 1] + kBitsIn[cell & 15]);
        }
    }
}

void Average(const FEBitmapRef& samples, const FSSampling& sampling, int phaseX, int phaseY,
             FEGlyphBitmap* picture) {
    const int down = FSRowsInPixel(sampling);
    // The place of the first sample, counted from the corner of the pixel. `phaseY` is in steps of
    // the sampling, but the rows are finer.
    const int left = phaseX - samples.xOrigin, top = phaseY * kFiner - samples.yOrigin;
    const int firstColumn = FloorDiv(left, sampling.across), firstRow = FloorDiv(top, down);
    // Always from 0 to `across` - 1, as firstColumn is rounded down. With xOrigin 3, phaseX 1 and
    // 8 samples across, `left` is -2, firstColumn -1 and the shift 6; 10 samples then take (6 + 10
    // + 7) / 8 = 2 pixels.
    const int shift = left - firstColumn * sampling.across;
    picture->xOrigin = -firstColumn;
    picture->yOrigin = -firstRow;
    picture->width = (shift + samples.width + sampling.across - 1) / sampling.across;
    picture->height = (top - firstRow * down + samples.height + down - 1) / down;
    // AddSamples works in whole bytes plus one, which can reach beyond the width. The row must be
    // long enough for that, or counts would spill into the next row.
    const int perByte = 8 / sampling.across, counted = (samples.rowBytes + 1) * perByte;
    picture->rowBytes = RoundUp(std::max(picture->width, counted), 8);
    picture->bits.assign(size_t(picture->rowBytes) * size_t(picture->height), 0);
    for (int row = 0; row < samples.height; row++) {
        const int y = FloorDiv(top + row, down) - firstRow;
        AddSamples(samples.bits.data() + size_t(row) * size_t(samples.rowBytes), samples.rowBytes, shift,
                   sampling.across, picture->bits.data() + size_t(y) * size_t(picture->rowBytes));
    }
    const Levels& levels = LevelsFor(sampling);
    // This also runs over the padding, which stays zero because a count of 0 has level 0.
    for (uint8_t& value : picture->bits) value = levels[value];
}

// --- Very large glyphs ---------------------------------------------------------------------

FEHeap large([](int32_t) { return false; });

// Counts the samples from `from` to `to` of a row into its pixels.
void AddRun(int from, int to, int across, uint8_t* counts) {
    for (int x = from; x < to;) {
        // The run is cut at the edges of pixels. With 4 samples across, a run from 3 to 9 adds 1,
        // 4 and 1 to three pixels.
        const int end = std::min(to, x / across * across + across);
        counts[x / across] = uint8_t(counts[x / across] + end - x);
        x = end;
    }
}

bool PaintLarge(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
                FEBitmapRef* picture) {
    FSOutlineSampler outline;
    FEGlyphMetrics metrics;
    if (FEBuildCharPathTT(request.at, request.engine, request.glyph, &metrics, outline) != kFEDone ||
        outline.left >= outline.right)
        return false;
    const int across = request.sampling.across, down = FSRowsInPixel(request.sampling);
    phaseY *= kFiner;
    const int left = std::max<int>(FloorDiv(outline.left + phaseX, across), clip.left);
    // The right edge is exclusive, hence the last sample is taken and 1 is added after the
    // division. An outline from -3 to 10 with 8 samples across covers the pixels from -1 up to,
    // but not including, 2.
    const int right = std::min<int>(FloorDiv(outline.right + phaseX - 1, across) + 1, clip.right);
    // Rows are counted upward from `top`, while `clip` has its smaller y in `bottom`; so the two
    // names cross here and below.
    const int top = std::max<int>(FloorDiv(outline.top + phaseY, down), clip.bottom);
    const int bottom = std::min<int>(FloorDiv(outline.bottom + phaseY - 1, down) + 1, clip.top);
    if (left >= right || top >= bottom) return false;

    const bool gray = request.sampling.IsGray();
    *picture = {right - left, bottom - top, 0, -left, -top, {}};
    // A gray pixel takes a byte, others a bit, padded to 16 bits: a width of 20 gives 24 bytes or
    // 4.
    picture->rowBytes = gray ? RoundUp(picture->width, 8) : RoundUp(picture->width, 16) / 8;
    // Computed in 64 bits so that the comparison with the limit sees the true size; only then is
    // it narrowed for Alloc.
    const int64_t size = int64_t(picture->rowBytes) * picture->height;
    large.limit = kMostLarge;
    if (size > kMostLarge || !(picture->bits = large.Alloc(int32_t(size)))) return false;
    uint8_t* pixels = picture->bits.data();
    std::memset(pixels, 0, size_t(size));
    for (int row = top * down; row < bottom * down; row++) {
        uint8_t* pixelRow = pixels + int64_t(FloorDiv(row, down) - top) * picture->rowBytes;
        // The outline knows nothing of the phase, so it is taken off the row here and added to the
        // columns below.
        for (auto [start, end] : outline.Row(row - phaseY)) {
            // Runs are moved to the picture's left edge and cut to its width. One that lies wholly
            // outside ends up with `from` >= `to` and is skipped.
            const int from = std::max(start + phaseX - left * across, 0);
            const int to = std::min(end + phaseX - left * across, picture->width * across);
            if (from >= to) continue;
            gray ? AddRun(from, to, across, pixelRow) : FESetBits(pixelRow, from, to);
        }
    }
    if (gray) {
        const Levels& levels = LevelsFor(request.sampling);
        for (int64_t i = 0; i < size; i++) pixels[i] = levels[pixels[i]];
    }
    return true;
}

} // namespace

int FSRowsInPixel(const FSSampling& sampling) { return sampling.IsGray() ? sampling.down * kFiner : 1; }

bool FSGetGlyphPicture(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
                       FEBitmapRef* picture) {
    const bool gray = request.sampling.IsGray();
    // Phases get distinct keys as long as phaseX is below 8: phaseX 3 and phaseY 2 give 19. None
    // of them can meet kSamples, which is negative. Without gray levels the samples are the
    // picture, so the phase plays no part.
    const int32_t phase = gray ? phaseY * 8 + phaseX : kSamples;
    const int32_t glyph = request.glyph.glyph;
    if (const FEGlyphEntry* cached = FEGlyphCacheFind(request.at, glyph, phase)) {
        *picture = cached->bitmap;
        return cached->bitmap.width > 0;
    }

    static FEGlyphBitmap built, averaged; // kept for their memory
    FEGlyphMetrics metrics;
    FEBitmapRef samples;
    // The samples do not depend on the phase, so a glyph that was drawn at another phase needs
    // only averaging.
    if (const FEGlyphEntry* cached = gray ? FEGlyphCacheFind(request.at, glyph, kSamples) : nullptr) {
        samples = cached->bitmap;
        metrics = cached->metrics;
    } else {
        const int result = FEBuildCharBitmap(request.at, request.engine, request.glyph, &built, &metrics);
        if (result != kFEDone && result != kFEClipped)
            return PaintLarge(request, phaseX, phaseY, clip, picture);
        const FEGlyphEntry* kept = FEGlyphCacheBuild(request.at, glyph, kSamples, metrics, built);
        if (!kept) return PaintLarge(request, phaseX, phaseY, clip, picture);
        samples = kept->bitmap;
    }
    // An empty glyph, such as a space, ends here. Its samples may stay in the cache, so later
    // calls find the width of 0 without asking the engine again.
    if (!gray || samples.width == 0 || !samples.bits) {
        *picture = samples;
        return samples.width > 0 && samples.bits;
    }
    Average(samples, request.sampling, phaseX, phaseY, &averaged);
    const FEGlyphEntry* kept = FEGlyphCacheBuild(request.at, glyph, phase, metrics, averaged);
    if (!kept) return PaintLarge(request, phaseX, phaseY, clip, picture);
    *picture = kept->bitmap;
    return true;
}
