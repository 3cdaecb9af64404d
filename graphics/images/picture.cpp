#include "graphics/images/picture.h"

#include "graphics/images/tilted.h"
#include "graphics/paths/path.h"

namespace graphics {

Frame::Frame(const DRWPixelMap& image, const Matrix& m, const Matrix& toDevice) {
    const double width = double(image.right) - image.left, height = double(image.bottom) - image.top;
    const double upper = m.d * image.top + m.v, lower = m.d * image.bottom + m.v;
    constexpr double kRounding = 1e-3;
    auto near = [](double a, double b) { return std::abs(a - b) < kRounding; };
    const bool inUnitSquare = m.b == 0 && m.c == 0 && m.d < 0 && near(m.a * width, 1) &&
                              near(m.a * image.left + m.h, 0) && upper < 1 + kRounding && lower > -kRounding;
    if (!inUnitSquare) {
        const Matrix all = m.Then(toDevice);
        origin = all({double(image.left), double(image.top)});
        along = all.Delta({width, 0});
        down = all.Delta({0, height});
        firstRow = image.top;
        rowCount = height;
        complete = true;
        return;
    }
    origin = toDevice({0, 1});
    along = toDevice.Delta({1, 0});
    down = toDevice.Delta({0, -1});
    auto whole = [](double x) { return std::abs(x - std::round(x)) < 0.02 ? std::round(x) : x; };
    rowCount = whole(-1 / m.d);
    firstRow = whole((1 - m.v) / m.d);
    complete = image.bottom > firstRow + rowCount - 0.5;
}

Box Frame::Bounds(double fromRow, double toRow) const {
    const Point first = origin + down * ((fromRow - firstRow) / rowCount);
    const Point last = origin + down * ((toRow - firstRow) / rowCount);
    auto [left, right] = std::minmax({first.x, last.x, first.x + along.x, last.x + along.x});
    auto [top, bottom] = std::minmax({first.y, last.y, first.y + along.y, last.y + along.y});
    return {ToPixel(left - 1), ToPixel(top - 1), ToPixel(right + 2), ToPixel(bottom + 2)};
}

// Returns how an image is enlarged. Samples keep sharp edges if the image has 1 bit for each pixel, or if
// they become large and the flag kDRWImageBlocks is set. Other images are smoothed.
static Enlarge EnlargementOf(const Band& band) {
    constexpr double kCell = 4; // pixels
    const Frame& frame = band.frame;
    const double width =
        std::hypot(frame.along.x, frame.along.y) / (double(band.image.right) - band.image.left);
    const double height = std::hypot(frame.down.x, frame.down.y) / frame.rowCount;
    const bool hasCells = band.blocks && std::max(width, height) >= kCell;
    return hasCells || band.image.bitsPerPixel == 1 ? Enlarge::Sharp : Enlarge::Smooth;
}

Picture::Picture(const Band& band, const Calibrations& calibrations, const DRWDeviceColors& device,
                 const DRWMemObj* memory)
    : memory_(memory), form_(band.image), frame_(band.frame), stencil_(band.stencil),
      paper_(form_.decode && form_.decode[0] > form_.decode[1] ? 0 : 255),
      indexed_(!stencil_ && form_.paletteCount > 0 && form_.palette), enlarge_(EnlargementOf(band)),
      resampler_(memory), pixels_(Allocator<Rgb>(memory)) {
    if (indexed_)
        ReadPalette(form_, band.calibrated, calibrations, device, palette_);
    else if (!stencil_)
        colors_.emplace(form_, band.calibrated, calibrations, device);

    const Point along = frame_.along, down = frame_.down;
    const bool upright = std::abs(along.y) < 0.5 && std::abs(down.x) < 0.5;
    const bool turned = std::abs(along.x) < 0.5 && std::abs(down.y) < 0.5;
    layout_ = upright ? Layout::Upright : turned ? Layout::Turned : Layout::Tilted;
    if (layout_ == Layout::Tilted) {
        // A tilted picture is first scaled to `lineCount_` lines of `lineSize_` pixels. Then the device
        // pixels are interpolated between these pixels. This would blur samples that must keep sharp edges.
        // So for such samples, the scaled pixels are as small as device pixels. The exception is a picture
        // that is distorted to a narrow parallelogram, because very many lines would fall on a few device
        // pixels.
        const double area = std::abs(along.x * down.y - along.y * down.x);
        const bool fine = enlarge_ == Enlarge::Sharp &&
                          area > std::hypot(along.x, along.y) * std::hypot(down.x, down.y) / 2;
        auto size = [fine](Point side, double samples) {
            constexpr double kMost = 1 << 30;
            const double most = fine ? kMost : std::max(samples, 1.0);
            return int64_t(std::clamp(std::ceil(std::hypot(side.x, side.y)), 1.0, most));
        };
        lineSize_ = size(along, double(form_.right) - form_.left);
        lineCount_ = size(down, frame_.rowCount);
        return;
    }
    const Point end = frame_.origin + along + down;
    box_ = Rectangle{std::min(frame_.origin.x, end.x), std::min(frame_.origin.y, end.y),
                     std::max(frame_.origin.x, end.x), std::max(frame_.origin.y, end.y)}
               .Aligned();
    const int64_t width = int64_t(box_.right) - box_.left, height = int64_t(box_.bottom) - box_.top;
    lineSize_ = upright ? width : height;
    lineCount_ = upright ? height : width;
    columnsBack_ = (upright ? along.x : along.y) < 0;
    linesBack_ = (upright ? down.y : down.x) < 0;
}

// Returns whether `band` is a later band of this picture. Bands come in order, so a band that begins no lower
// than the previous one is the start of a new drawing.
bool Picture::GoesOn(const Band& band) const {
    const DRWPixelMap& image = band.image;
    return !frame_.complete && band.Top() > lastTop_ && image.top > band.frame.firstRow + 0.5 &&
           band.frame.origin == frame_.origin && band.frame.along == frame_.along &&
           band.frame.down == frame_.down && band.stencil == stencil_ && image.left == form_.left &&
           image.right == form_.right && image.kind == form_.kind &&
           image.bitsPerPixel == form_.bitsPerPixel && image.paletteCount == form_.paletteCount;
}

void Picture::Draw(const Band& band, const Target& target) {
    lastTop_ = band.Top();
    switch (layout_) {
    case Layout::Upright: return DrawUpright(band, target);
    case Layout::Turned: return DrawTurned(band, target);
    case Layout::Tilted: return DrawTilted(band, target);
    }
}

template <class Line>
void Picture::EachLine(const Band& band, const Target& target, Range lines, Range columns, Line&& line) {
    const DRWPixelMap& image = band.image;
    const Axis axis = {double(image.left), (double(image.right) - image.left) / double(lineSize_), image.left,
                       image.right, enlarge_};
    if (columns != columns_) {
        constexpr int64_t kColumn = 12; // nanoseconds
        target.scanner.cancel.Count(kColumn * (columns.end - columns.begin));
        resampler_.SetColumns(axis, columnsBack_ ? columns.end - 1 : columns.begin,
                              int32_t(columns.end - columns.begin), columnsBack_);
        columns_ = columns;
    }
    const Axis rows = {band.frame.firstRow, band.frame.rowCount / double(lineCount_), image.top, image.bottom,
                       enlarge_};
    // Draw is not called for bands that can't be seen, so their lines are skipped here. If samples are
    // interpolated, this band affects lines up to one row of samples above its first row.
    const double firstRow = image.top - (rows.IsSmooth() ? 1 : 0);
    next_ = std::max({next_, lines.begin, int64_t((firstRow - rows.begin) / rows.perPixel)});
    SampleReader samples(image, indexed_ ? palette_ : nullptr, memory_);
    const double samplesOfPixel =
        axis.perPixel * std::min<double>(rows.perPixel + 1, std::max(image.bottom - image.top, 1));
    // Estimated nanoseconds for each line, even if a clip hides it.
    const int64_t timeForLine = 50 + int64_t(double(columns.end - columns.begin) *
                                             (1 + samplesOfPixel * double(samples.TimeForSample()) +
                                              (colors_ ? colors_->TimeForPixel() : 1)));
    for (; next_ < lines.end; ++next_) {
        target.scanner.cancel.Count(timeForLine);
        const uint8_t* bytes = resampler_.Line(next_, rows, samples, !band.frame.complete);
        if (!bytes) break;
        line(next_, bytes);
    }
}

void Picture::Convert(const uint8_t* bytes, int64_t count, Rgb* pixels) const {
    if (stencil_) {
        for (int64_t i = 0; i < count; ++i) pixels[i] = bytes[i] ^ paper_;
    } else if (indexed_) {
        for (int64_t i = 0; i < count; ++i, bytes += 3) pixels[i] = MakeRgb(bytes[0], bytes[1], bytes[2]);
    } else {
        colors_->Convert(bytes, int32_t(count), pixels);
    }
}

// Returns the lines or columns of the picture that lie between the device coordinates `low` and `high`. The
// picture lies between `boxLow` and `boxHigh`. If `back` is true, its first line or column is at `boxHigh`.
Picture::Range Picture::ToRange(int32_t low, int32_t high, int32_t boxLow, int32_t boxHigh, bool back) const {
    return back ? Range{int64_t(boxHigh) - high, int64_t(boxHigh) - low}
                : Range{int64_t(low) - boxLow, int64_t(high) - boxLow};
}

// Copies an image of 32-bit pixels that is not scaled, turned or recolored. Returns false for other images.
bool Picture::CopyPixels(const Band& band, const Target& target, const Box& seen) const {
    const DRWPixelMap& image = band.image;
    const uint8_t* data = static_cast<const uint8_t*>(image.data);
    if (image.kind != kDRWRGB || image.bitsPerPixel != 32 || indexed_ || image.decode || band.calibrated ||
        linesBack_ || columnsBack_ || lineSize_ != int64_t(image.right) - image.left ||
        lineCount_ != int64_t(image.bottom) - image.top || !band.frame.complete ||
        (reinterpret_cast<uintptr_t>(data) | uintptr_t(image.rowBytes)) % 4 != 0)
        return false;
    for (int32_t y = seen.top; y < seen.bottom; ++y) {
        const Rgb* row = reinterpret_cast<const Rgb*>(data + (int64_t(y) - box_.top) * image.rowBytes);
        target.painter.SetColors(row, box_.left);
        target.sink.Solid(y, seen.left, seen.right - seen.left, 255);
    }
    return true;
}

bool Picture::DrawSmallStencil(const Band& band, const Target& target, const Box& seen) {
    const DRWPixelMap& image = band.image;
    const bool whole = band.frame.complete && band.frame.firstRow == image.top &&
                       band.frame.rowCount == double(image.bottom) - image.top;
    const StencilCache::Use use = {int32_t(lineSize_), int32_t(lineCount_), columnsBack_, linesBack_, paper_};
    if (!stencil_ || !whole || !StencilCache::IsSmall(image, use)) return false;
    Vector<uint8_t>& covers = target.stencils.Covers(image, use);
    if (covers.empty()) {
        Vector<uint8_t> made(size_t(lineSize_ * lineCount_), 0, covers.get_allocator());
        EachLine(band, target, {0, lineCount_}, {0, lineSize_}, [&](int64_t line, const uint8_t* bytes) {
            uint8_t* row = &made[size_t((linesBack_ ? lineCount_ - 1 - line : line) * lineSize_)];
            for (int64_t i = 0; i < lineSize_; ++i) row[i] = bytes[i] ^ paper_;
        });
        covers = std::move(made);
    }
    const uint8_t* corner = &covers[size_t((seen.top - box_.top) * lineSize_ + (seen.left - box_.left))];
    for (int32_t y = seen.top; y < seen.bottom; ++y)
        target.sink.Cover(y, seen.left, seen.right - seen.left, corner + (y - seen.top) * lineSize_);
    return true;
}

void Picture::DrawUpright(const Band& band, const Target& target) {
    const Box seen = Intersect(box_, target.clip);
    if (Empty(seen) || CopyPixels(band, target, seen) || DrawSmallStencil(band, target, seen)) return;
    const int32_t width = seen.right - seen.left;
    pixels_.resize(size_t(width));
    Vector<uint8_t> covers(stencil_ ? size_t(width) : 0, 0, Allocator<uint8_t>(memory_));
    EachLine(band, target, ToRange(seen.top, seen.bottom, box_.top, box_.bottom, linesBack_),
             ToRange(seen.left, seen.right, box_.left, box_.right, columnsBack_),
             [&](int64_t line, const uint8_t* bytes) {
                 const int32_t y = int32_t(linesBack_ ? box_.bottom - 1 - line : box_.top + line);
                 if (stencil_) {
                     for (int32_t i = 0; i < width; ++i) covers[size_t(i)] = bytes[i] ^ paper_;
                     return target.sink.Cover(y, seen.left, width, covers.data());
                 }
                 Convert(bytes, width, pixels_.data());
                 target.painter.SetColors(pixels_.data(), seen.left);
                 target.sink.Solid(y, seen.left, width, 255);
             });
}

// Draws a picture that is turned by 90 degrees, so that its lines are columns on the device. Up to kLines
// columns are painted together, because a single column would need a span for each pixel.
void Picture::DrawTurned(const Band& band, const Target& target) {
    const Box seen = Intersect(box_, target.clip);
    if (Empty(seen)) return;
    constexpr int32_t kLines = 32;
    const int32_t height = seen.bottom - seen.top;
    pixels_.resize(size_t(height) * (kLines + 1));
    Rgb* column = &pixels_[size_t(height) * kLines];
    // `count` is the number of collected columns, and `left` the device column where the rows of pixels_
    // begin.
    int32_t count = 0, left = 0;

    auto paint = [&] {
        // If linesBack_ is true, the rows of pixels_ are filled from the right.
        const int32_t first = linesBack_ ? kLines - count : 0;
        for (int32_t i = 0; i < height && count > 0; ++i) {
            const Rgb* row = &pixels_[size_t(i) * kLines + size_t(first)];
            if (stencil_) {
                uint8_t covers[kLines];
                for (int32_t k = 0; k < count; ++k) covers[k] = uint8_t(row[k]);
                target.sink.Cover(seen.top + i, left + first, count, covers);
            } else {
                target.painter.SetColors(row, left + first);
                target.sink.Solid(seen.top + i, left + first, count, 255);
            }
        }
        count = 0;
    };
    EachLine(band, target, ToRange(seen.left, seen.right, box_.left, box_.right, linesBack_),
             ToRange(seen.top, seen.bottom, box_.top, box_.bottom, columnsBack_),
             [&](int64_t line, const uint8_t* bytes) {
                 const int32_t x = int32_t(linesBack_ ? box_.right - 1 - line : box_.left + line);
                 if (count == 0) left = linesBack_ ? x - (kLines - 1) : x;
                 Convert(bytes, height, column);
                 for (int32_t i = 0; i < height; ++i)
                     pixels_[size_t(i) * kLines + size_t(x - left)] = column[i];
                 if (++count == kLines) paint();
             });
    paint();
}

void Picture::DrawTilted(const Band& band, const Target& target) {
    const Matrix fromUnits = {frame_.along.x, frame_.along.y,  frame_.down.x,
                              frame_.down.y,  frame_.origin.x, frame_.origin.y};
    if (std::abs(fromUnits.Determinant()) < 1e-9) return;
    const Matrix toLines = fromUnits.Inverse().Then({double(lineSize_), 0, 0, double(lineCount_), 0, 0});

    // Finds the visible lines and columns of the picture, and their neighbors, which are needed for
    // interpolation.
    Point low = {1e30, 1e30}, high = {-1e30, -1e30};
    const Box& clip = target.clip;
    for (Point corner : {Point{double(clip.left), double(clip.top)},
                         {double(clip.right), double(clip.top)},
                         {double(clip.left), double(clip.bottom)},
                         {double(clip.right), double(clip.bottom)}}) {
        const Point place = toLines(corner);
        low = {std::min(low.x, place.x), std::min(low.y, place.y)};
        high = {std::max(high.x, place.x), std::max(high.y, place.y)};
    }
    auto range = [](double from, double to, int64_t count) {
        const double end = double(count);
        return Range{int64_t(std::clamp(from - 2, 0.0, end)), int64_t(std::clamp(to + 2, 0.0, end))};
    };
    const Range columns = range(low.x, high.x, lineSize_), lines = range(low.y, high.y, lineCount_);
    if (columns.begin >= columns.end || lines.begin >= lines.end) return;

    const int64_t size = columns.end - columns.begin;
    if (columns != columns_) pixels_.clear();
    int64_t count = int64_t(pixels_.size()) / size;
    EachLine(band, target, lines, columns, [&](int64_t line, const uint8_t* bytes) {
        if (count == 0 || line != firstKept_ + count) { // the first line, or the first one after a gap
            firstKept_ = line;
            count = 0;
            if (line > lines.begin) drawnTo_ = std::max(drawnTo_, double(line));
        }
        pixels_.resize(size_t((count + 1) * size));
        Convert(bytes, size, &pixels_[size_t(count++ * size)]);
    });
    if (count == 0) return;

    const double drawnTo = band.frame.complete ? 1e30 : double(firstKept_ + count) - 0.5;
    const PixelLines kept = {pixels_.data(), firstKept_, count, columns.begin, size};
    TiltedSpans spans(kept, toLines, drawnTo_, drawnTo, stencil_, target.painter, target.sink,
                      target.scanner.cancel);
    Path outline(memory_);
    for (Point corner : {Point{0, 0}, {1, 0}, {1, 1}, {0, 1}}) outline.Line(fromUnits(corner));
    // Scans only a box around the part of the picture that is painted now. Otherwise each band of the image
    // would take as long as the whole picture.
    Path strip(memory_);
    const double first = std::clamp(drawnTo_ / double(lineCount_), 0.0, 1.0);
    const double last = std::clamp(drawnTo / double(lineCount_), 0.0, 1.0);
    for (Point corner : {Point{0, first}, {1, first}, {1, last}, {0, last}}) strip.Line(fromUnits(corner));
    Box box = strip.Bounds();
    box = Intersect({box.left - 1, box.top - 1, box.right + 1, box.bottom + 1}, target.clip);
    if (!Empty(box))
        target.scanner.Scan(box, FillRule::NonZero, spans,
                            [&](Scanner& scanner) { outline.AddLines(scanner); });
    drawnTo_ = drawnTo;

    // Keeps only the last line, which is needed to interpolate between this band and the next one.
    pixels_.erase(pixels_.begin(), pixels_.end() - size);
    firstKept_ += count - 1;
}

} // namespace graphics
