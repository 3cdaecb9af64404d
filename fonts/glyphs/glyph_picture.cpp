#include "fonts/glyphs/glyph_picture.h"

#include "fontengine/work.h"
#include "fonts/glyphs/coverage.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <utility>

namespace {

// The number of the cache entry for the edges of a glyph. Pictures of the glyph have numbers from 0.
constexpr int32_t kEdges = -1;
constexpr int64_t kMostCached = 256 * 256; // pixels of the largest gray picture that is cached
constexpr int32_t kMostLarge = 64 << 20;   // bytes of all pictures outside the cache
constexpr int kBandPixels = 1 << 16;       // whose coverage is calculated at once

// The estimated time for drawing a gray picture, in nanoseconds. Each edge of the glyph's outline takes
// kEdge, and additionally kEdgeRow for each row of the picture.
constexpr int64_t kEdge = 50, kEdgeRow = 3;

constexpr int RoundUp(int a, int b) { return (a + b - 1) / b * b; }

// A box of pixels. `right` and `bottom` are one past its last column and row.
struct Box {
    int left, top, right, bottom;

    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    Box Within(const Rect16& clip) const {
        return {std::max<int>(left, clip.left), std::max<int>(top, clip.bottom),
                std::min<int>(right, clip.right), std::min<int>(bottom, clip.top)};
    }
};

// Creates a blank picture outside the cache. Returns false if the box is empty or there is not enough memory.
bool NewLarge(const Box& box, int rowBytes, FEBitmapHandle* picture) {
    static FEHeap large([](int32_t) { return false; }, FEHeap::kFixedBlocks);
    large.limit = kMostLarge;
    const int64_t size = int64_t(rowBytes) * box.Height();
    if (box.Width() <= 0 || box.Height() <= 0 || size > kMostLarge) return false;
    *picture = {box.Width(), box.Height(), rowBytes, -box.left, -box.top, large.Alloc(int32_t(size))};
    if (picture->bits) std::memset(picture->bits.data(), 0, size_t(size));
    return bool(picture->bits);
}

// --- One bit a pixel ---------------------------------------------------------------

bool CopyToLarge(const FEGlyphBitmap& bitmap, FEBitmapHandle* picture) {
    const int left = -bitmap.xOrigin, top = -bitmap.yOrigin;
    if (!NewLarge({left, top, left + bitmap.width, top + bitmap.height}, bitmap.rowBytes, picture))
        return false;
    std::memcpy(picture->bits.data(), bitmap.bits.data(), size_t(bitmap.rowBytes) * size_t(bitmap.height));
    return true;
}

bool MakeBitsOfOutline(const FSGlyphRequest& request, const Rect16& clip, FEBitmapHandle* picture);

// Makes the picture of a glyph that is too large for a bitmap of the engine, or for which the engine has
// failed. Leaves out hints, and pixels outside the clip.
bool MakeLargeBits(const FSGlyphRequest& request, const FEGlyph& glyph, const Rect16& clip,
                   FEBitmapHandle* picture) {
    FERunShape shape;
    if (FEBuildCharBox(request.at, request.program.Engine(), glyph, &shape, nullptr, nullptr) != kFEDone)
        return MakeBitsOfOutline(request, clip, picture);
    const Box box = Box{shape.xmin, shape.ymin, shape.xend, shape.yend}.Within(clip);
    if (!NewLarge(box, RoundUp(box.Width(), 16) / 8, picture)) return false;
    FEGlyphBitmap seen = {box.Width(), box.Height(), picture->rowBytes, -box.left, -box.top, {}};
    seen.bits.resize(size_t(seen.rowBytes) * size_t(seen.height));
    FEShapePaint(shape, &seen, 1);
    std::ranges::copy(seen.bits, picture->bits.data());
    return true;
}

// Makes the stems of a glyph a pixel thicker: to the right, or downward if `upright` is false.
void Embolden(bool upright, FEGlyphBitmap* bitmap) {
    static FERunShape shape, bold; // their memory is reused
    FEShapeFromBitmap(*bitmap, &shape);
    if (FEShapeUnion(shape, shape, upright, !upright, &bold) != kFEDone) return;
    const int32_t rowBytes = std::exchange(bitmap->rowBytes, 0);
    // A bitmap that would become too large stays as it is.
    if (FEShapePaint(bold, bitmap, 1) == kFENoBitmapRoom) bitmap->rowBytes = rowBytes;
}

bool MakeBits(const FSGlyphRequest& request, const Rect16& clip, FEBitmapHandle* picture) {
    static FEGlyphBitmap built; // its memory is reused
    const FEGlyph glyph = request.program.Prepare(request.at, request.glyph, request.matrix);
    FEGlyphMetrics metrics;
    const int result = FEBuildCharBitmap(request.at, request.program.Engine(), glyph, &built, &metrics);
    if (result != kFEDone && result != kFEClipped) return MakeLargeBits(request, glyph, clip, picture);
    // If the font wants it, stems of one pixel become two pixels wide, so that small bold text does not look
    // regular.
    if (FEBuildCharBounds(request.at, request.program.Engine(), glyph.dict))
        Embolden(request.matrix.a != 0, &built);
    const FEGlyphEntry* kept = FEGlyphCacheBuild(request.at, request.glyph, 0, metrics, built);
    if (!kept) return CopyToLarge(built, picture);
    *picture = kept->bitmap;
    return bool(picture->bits);
}

// --- Gray levels -------------------------------------------------------------------

// The gray levels of a pixel, by the number of samples that are covered.
constexpr uint8_t kLevels32[] = {0,   0,   5,   11,  23,  32,  47,  52,  55,  65,  72,
                                 79,  85,  94,  106, 116, 124, 131, 138, 147, 154, 158,
                                 169, 178, 188, 197, 206, 214, 223, 231, 240, 247, 255};
constexpr uint8_t kLevels16[] = {0, 5, 23, 47, 55, 72, 85, 106, 124, 138, 154, 169, 188, 206, 223, 240, 255};
constexpr uint8_t kLevels8[] = {0, 23, 55, 85, 124, 154, 188, 223, 255};

// Returns the gray levels for a sampling. They are darker if the font has thin stems. The result is valid
// until the next call.
std::span<const uint8_t> LevelsFor(const FSSampling& sampling) {
    const size_t samples = size_t(sampling.across * sampling.down);
    const std::span<const uint8_t> usual(samples == 32   ? kLevels32
                                         : samples == 16 ? kLevels16
                                                         : kLevels8,
                                         samples + 1);
    if (sampling.stemWeight >= 64) return usual;
    static std::array<uint8_t, std::size(kLevels32)> darker;
    const double factor = std::sqrt(64.0 / sampling.stemWeight);
    for (size_t i = 0; i <= samples; i++) darker[i] = uint8_t(std::min(255.0, usual[i] * factor + 0.5));
    return {darker.data(), samples + 1};
}

// --- Gray pictures -------------------------------------------------------------------

using Edges = std::vector<FSEdge, RTAllocator<FSEdge>>;

// Gets the edges of a glyph's outline in pixels. They are cached as a bitmap with one row.
void GetEdges(const FSGlyphRequest& request, Edges* edges) {
    if (const FEGlyphEntry* cached = FEGlyphCacheFind(request.at, request.glyph, kEdges)) {
        const FEBitmapHandle row = cached->bitmap;
        edges->resize(size_t(row.rowBytes) / sizeof(FSEdge));
        if (row.bits) std::memcpy(edges->data(), row.bits.data(), size_t(row.rowBytes));
        return;
    }
    static FSPolygon polygon; // their memory is reused
    static FEGlyphBitmap row;
    polygon.Start(request.matrix, request.program.Units());
    edges->clear();
    if (!request.program.Outline(request.glyph, polygon)) return;
    edges->assign(polygon.Edges().begin(), polygon.Edges().end());
    const auto* bytes = reinterpret_cast<const uint8_t*>(edges->data());
    row.bits.assign(bytes, bytes + edges->size() * sizeof(FSEdge));
    row.rowBytes = int32_t(row.bits.size());
    FEGlyphCacheBuild(request.at, request.glyph, kEdges, {}, row);
}

// Moves the edges, and returns the smallest box around the pixels that they touch afterwards.
Box Move(Edges& edges, FSPoint by) {
    if (edges.empty()) return {};
    constexpr float kFar = 1 << 20;
    FSPoint low = {kFar, kFar}, high = {-kFar, -kFar};
    for (FSEdge& edge : edges) {
        for (FSPoint* point : {&edge.from, &edge.to}) {
            *point = {point->x + by.x, point->y + by.y};
            low = {std::min(low.x, point->x), std::min(low.y, point->y)};
            high = {std::max(high.x, point->x), std::max(high.y, point->y)};
        }
    }
    return {int(std::floor(std::max(low.x, -kFar))), int(std::floor(std::max(low.y, -kFar))),
            int(std::ceil(std::min(high.x, kFar))), int(std::ceil(std::min(high.y, kFar)))};
}

// Writes a gray level for each pixel of the box to `rows`, in bands, because a large glyph would need too
// much memory at once.
void Cover(const Edges& edges, const Box& box, const FSSampling& sampling, uint8_t* rows, int rowBytes) {
    static FSCoverage coverage; // its memory is reused
    const int band = kBandPixels / (box.Width() + 1) + 1;
    for (int top = box.top; top < box.bottom; top += band) {
        coverage.Start(box.Width(), std::min(band, box.bottom - top));
        const auto x = float(box.left), y = float(top);
        for (const auto& [from, to] : edges) coverage.Add({{from.x - x, from.y - y}, {to.x - x, to.y - y}});
        coverage.Paint(LevelsFor(sampling), rows + int64_t(top - box.top) * rowBytes, rowBytes);
    }
}

// Makes the picture of a glyph at a size that the engine refuses. Each pixel has one bit, which is set if the
// outline covers about half of the pixel or more.
bool MakeBitsOfOutline(const FSGlyphRequest& request, const Rect16& clip, FEBitmapHandle* picture) {
    static Edges edges; // its memory is reused
    GetEdges(request, &edges);
    const Box box = Move(edges, {}).Within(clip);
    FEWork::done += int64_t(edges.size()) * (kEdge + kEdgeRow * std::max(box.Height(), 0));
    FEBitmapHandle levels;
    if (!NewLarge(box, RoundUp(box.Width(), 8), &levels) ||
        !NewLarge(box, RoundUp(box.Width(), 16) / 8, picture))
        return false;
    Cover(edges, box, request.sampling, levels.bits.data(), levels.rowBytes);
    for (int64_t y = 0; y < box.Height(); y++) {
        const uint8_t* from = levels.bits.data() + y * levels.rowBytes;
        uint8_t* to = picture->bits.data() + y * picture->rowBytes;
        for (int x = 0; x < box.Width(); x++)
            if (from[x]) to[x / 8] |= uint8_t(0x80 >> x % 8);
    }
    return true;
}

int32_t PhaseKey(int phaseX, int phaseY) { return phaseY * 8 + phaseX; }

bool MakeGray(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
              FEBitmapHandle* picture) {
    static Edges edges; // their memory is reused
    static FEGlyphBitmap built;
    const FSSampling& sampling = request.sampling;
    GetEdges(request, &edges);
    Box box = Move(edges, {float(phaseX) / float(sampling.across), float(phaseY) / float(sampling.down)});
    FEWork::done += int64_t(edges.size()) * (kEdge + kEdgeRow * box.Height());
    const int rowBytes = RoundUp(box.Width(), 8);
    if (int64_t(rowBytes + 1) * box.Height() <= kMostCached) {
        built = {box.Width(), box.Height(), rowBytes, -box.left, -box.top, std::move(built.bits)};
        built.bits.assign(size_t(rowBytes) * size_t(box.Height()), 0);
        if (!built.bits.empty()) Cover(edges, box, sampling, built.bits.data(), rowBytes);
        if (const FEGlyphEntry* kept =
                FEGlyphCacheBuild(request.at, request.glyph, PhaseKey(phaseX, phaseY), {}, built)) {
            *picture = kept->bitmap;
            return bool(picture->bits);
        }
    }
    box = box.Within(clip);
    if (!NewLarge(box, RoundUp(box.Width(), 8), picture)) return false;
    Cover(edges, box, sampling, picture->bits.data(), picture->rowBytes);
    return true;
}

} // namespace

bool FSGetGlyphPicture(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
                       FEBitmapHandle* picture) {
    if (const FEGlyphEntry* cached = FEGlyphCacheFind(request.at, request.glyph, PhaseKey(phaseX, phaseY))) {
        *picture = cached->bitmap;
        return bool(picture->bits);
    }
    return request.sampling.IsGray() ? MakeGray(request, phaseX, phaseY, clip, picture)
                                     : MakeBits(request, clip, picture);
}
