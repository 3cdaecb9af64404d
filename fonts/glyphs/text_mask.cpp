#include "fontengine/work.h"
#include "fonts/cmap/code_decoder.h"
#include "fonts/document_font.h"
#include "fonts/font_ref.h"
#include "fonts/glyphs/glyph_picture.h"

#include <algorithm>
#include <bit>
#include <cstring>

struct FSTextMask::Glyph {
    FEBitmapHandle picture;
    int32_t x, y; // the position of its top left pixel on the device
};

FSTextMask::FSTextMask() = default;
FSTextMask::~FSTextMask() = default;

void FSTextMask::Begin(const FSSampling& sampling, const Rect16& clip) {
    glyphs_.clear();
    sampling_ = sampling;
    sampling_.stemWeight = sampling.stemWeight <= 0 ? 64 : std::min(sampling.stemWeight, 64);
    clip_ = clip;
    box_ = {};
    isIncomplete_ = false;
}

namespace {

constexpr int64_t Transform(Fixed m1, int64_t x, Fixed m2, int64_t y) { return (m1 * x + m2 * y) >> 16; }

// The entries of the engine's cache for a run of text: one for each font program and horizontal scale that
// its glyphs need. They stay in use until the object is destroyed.
class Sizes {
public:
    Sizes(const FSFontRef& ref, const FixedMatrix& matrix, const FSSampling& sampling)
        : ref_(ref), matrix_(matrix), sampling_(sampling) {}
    ~Sizes() {
        for (const Size& size : sizes_) size.at->useCount--;
    }

    struct Size {
        int key;
        FixedMatrix matrix;
        FEMatrixEntry* at;
    };

    // Returns the matrix and the cache entry for the font program that has `glyph`. The result is valid until
    // the next call. Returns null if the cache has no room.
    const Size* Find(const FSFontRef::Glyph& glyph) {
        const int key = glyph.program << 8 | glyph.fit;
        for (const Size& size : sizes_)
            if (size.key == key) return &size;
        const FSFontProgram& program = ref_.Program(glyph);
        const FixedMatrix m = ref_.MatrixFor(glyph, {matrix_.a, matrix_.b, matrix_.c, matrix_.d, 0, 0});
        const FEMatrixKey cacheKey = {m.a,
                                      m.b,
                                      m.c,
                                      m.d,
                                      program.CacheKey(),
                                      sampling_.across << 8 | sampling_.down,
                                      sampling_.stemWeight};
        FEMatrixEntry* at = FEMatrixCacheLookup(int(program.Rec().dicts.size()), cacheKey, program.Engine());
        return at ? &sizes_.emplace_back(Size{key, m, at}) : nullptr;
    }

private:
    const FSFontRef& ref_;
    const FixedMatrix& matrix_;
    const FSSampling& sampling_;
    std::vector<Size> sizes_;
};

} // namespace

void FSTextMask::Add(const FSTextRun& run) {
    const std::shared_ptr<const FSFontRef> ref = PDFontHoldRef(*run.font);
    isIncomplete_ |= !ref;
    if (!ref) return;
    const PDCodeDecoder& decoder = *PDFontGetEncoding(run.font).decoder;
    const FixedMatrix& m = run.matrix;
    Sizes sizes(*ref, m, sampling_);

    // Hardly any glyph extends farther than 4 ems from the line between its own origin and that of the next
    // glyph. If the clip is farther away from this line, the glyph is skipped.
    constexpr int64_t kEms = 4;
    const int64_t reach =
        kEms * (std::max(std::llabs(m.a) + std::llabs(m.c), std::llabs(m.b) + std::llabs(m.d)) >> 16) + 8;
    const int shiftX = std::countr_zero(unsigned(sampling_.across)),
              shiftY = std::countr_zero(unsigned(sampling_.down));
    const auto report = [&] {
        if (run.onWork && work_ > 0) run.onWork(TakeWork());
    };
    int64_t penH = 0, penV = 0;       // the origin of the next glyph, in ems
    int64_t nextX = m.h, nextY = m.v; // the same on the device
    for (int32_t i = 0; i < run.length;) {
        const PDCode code = decoder.Decode(run.codes + i, run.length - i);
        const int64_t x = nextX, y = nextY;
        penH += run.advances[i].h;
        penV += run.advances[i].v;
        i += code.length;
        nextX = m.h + Transform(m.a, penH, m.c, penV);
        nextY = m.v + Transform(m.b, penH, m.d, penV);
        const auto [left, right] = std::minmax({x >> 16, nextX >> 16});
        const auto [bottom, top] = std::minmax({y >> 16, nextY >> 16});
        if (right + reach < clip_.left || left - reach > clip_.right || top + reach < clip_.bottom ||
            bottom - reach > clip_.top)
            continue;
        report();
        const AtExit count([&, before = FEWork::done] { work_ += FEWork::done - before; });
        const FSFontRef::Glyph glyph = ref->Find(code);
        isIncomplete_ |= glyph.isMissed;
        if (glyph.number == FSFontRef::Glyph::kNone) continue;
        const Sizes::Size* size = sizes.Find(glyph);
        if (!size) continue;

        // The glyph's origin is rounded to the nearest sample, which is in the pixel (`originX`, `originY`).
        const int64_t sampleX = ((x << shiftX) + kFixedHalf) >> 16,
                      sampleY = ((y << shiftY) + kFixedHalf) >> 16;
        const auto originX = int32_t(sampleX >> shiftX), originY = int32_t(sampleY >> shiftY);
        const Rect16 seen = {int16_t(std::clamp(clip_.left - originX, -32768, 32767)),
                             int16_t(std::clamp(clip_.bottom - originY, -32768, 32767)),
                             int16_t(std::clamp(clip_.right - originX, -32768, 32767)),
                             int16_t(std::clamp(clip_.top - originY, -32768, 32767))};
        Glyph placed;
        if (!FSGetGlyphPicture({ref->Program(glyph), glyph.number, size->matrix, sampling_, *size->at},
                               int(sampleX & (sampling_.across - 1)), int(sampleY & (sampling_.down - 1)),
                               seen, &placed.picture))
            continue;
        placed.x = originX - placed.picture.xOrigin;
        placed.y = originY - placed.picture.yOrigin;
        const Rect16 box = {int16_t(std::max<int>(placed.x, clip_.left)),
                            int16_t(std::max<int>(placed.y, clip_.bottom)),
                            int16_t(std::min<int>(placed.x + placed.picture.width, clip_.right)),
                            int16_t(std::min<int>(placed.y + placed.picture.height, clip_.top))};
        if (Rect16Empty(&box)) continue;
        Rect16Empty(&box_) ? void(box_ = box) : Rect16Union(&box_, &box, &box_);
        glyphs_.push_back(std::move(placed));
    }
    report();
}

namespace {

// Eight gray pixels that are added at once. Each sum is limited to 255.
using Pixels = uint8_t __attribute__((vector_size(8)));

void AddPixels(uint8_t* to, const uint8_t* from) {
    Pixels a, b;
    std::memcpy(&a, to, sizeof a);
    std::memcpy(&b, from, sizeof b);
    const Pixels sum = a + b;
    const Pixels full = Pixels(sum < a);
    const Pixels result = sum | full;
    std::memcpy(to, &result, sizeof result);
}

// The part of a glyph's picture that is inside the mask. `left` and `top` are the position of the picture's
// top left pixel relative to the mask.
struct Part {
    int left, top;
    int firstRow, endRow, firstColumn, endColumn;
};

// Adds a gray picture to the mask, in strips of eight columns. The last strip can include the padding of the
// picture's rows, which is 0.
void AddGray(const FEBitmapHandle& picture, const Part part, uint8_t* rows, int32_t rowBytes) {
    const int64_t step = picture.rowBytes, count = part.endRow - part.firstRow;
    const uint8_t* from = picture.bits.data() + part.firstRow * step;
    uint8_t* to = rows + int64_t(part.top + part.firstRow) * rowBytes;
    int x = part.firstColumn;
    for (; x < part.endColumn && part.left + x + 8 <= rowBytes && x + 8 <= step; x += 8)
        for (int64_t row = 0; row < count; row++)
            AddPixels(to + row * rowBytes + part.left + x, from + row * step + x);
    for (; x < part.endColumn; x++) {
        for (int64_t row = 0; row < count; row++) {
            uint8_t& pixel = to[row * rowBytes + part.left + x];
            pixel = uint8_t(std::min(pixel + from[row * step + x], 255));
        }
    }
}

void AddBits(const FEBitmapHandle& picture, const Part part, uint8_t* rows, int32_t rowBytes) {
    for (int row = part.firstRow; row < part.endRow; row++) {
        const uint8_t* from = picture.bits.data() + int64_t(row) * picture.rowBytes;
        uint8_t* to = rows + int64_t(part.top + row) * rowBytes;
        for (int x = part.firstColumn; x < part.endColumn; x++)
            if (from[x / 8] >> (7 - x % 8) & 1)
                to[(part.left + x) / 8] |= uint8_t(0x80 >> (part.left + x) % 8);
    }
}

} // namespace

void FSTextMask::Paint(uint8_t* rows, const Rect16& box, int32_t rowBytes) const {
    for (const Glyph& glyph : glyphs_) {
        const Part part = {.left = glyph.x - box.left,
                           .top = glyph.y - box.bottom,
                           .firstRow = std::max(box.bottom - glyph.y, 0),
                           .endRow = std::min(glyph.picture.height, box.top - glyph.y),
                           .firstColumn = std::max(box.left - glyph.x, 0),
                           .endColumn = std::min(glyph.picture.width, box.right - glyph.x)};
        if (part.firstRow >= part.endRow) continue;
        sampling_.IsGray() ? AddGray(glyph.picture, part, rows, rowBytes)
                           : AddBits(glyph.picture, part, rows, rowBytes);
    }
}
