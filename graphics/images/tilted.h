// A sink that paints spans with the pixels of a picture that is drawn at an angle.
// Internal to graphics.
#pragma once

#include "graphics/cancel.h"
#include "graphics/canvas.h"
#include "graphics/geometry.h"

namespace graphics {

// A part of a picture, as lines of pixels, beginning at `firstLine` and `firstColumn`.
struct PixelLines {
    const Rgb* pixels;
    int64_t firstLine, lineCount;
    int64_t firstColumn, lineSize;
};

class TiltedSpans final : public SpanSink {
public:
    // `toLines` maps positions on the device to columns and lines of the picture. Only pixels whose center
    // lies between the lines `from` and `to` are painted. Stencils are painted in the color of `painter`.
    TiltedSpans(const PixelLines& lines, const Matrix& toLines, double from, double to, bool stencil,
                Painter& painter, SpanSink& next, CancelCheck& cancel)
        : lines_(lines), toLines_(toLines), from_(from), to_(to), stencil_(stencil), painter_(painter),
          next_(next), cancel_(cancel) {}

    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

private:
    struct Part {
        int32_t begin, end;
    };

    Part Crossing(int32_t y, int32_t x, int32_t count) const;
    void Paint(int32_t y, int32_t x, int32_t count, const uint8_t* cover);
    Rgb Between(Point place) const;

    const PixelLines lines_;
    const Matrix toLines_;
    const double from_, to_;
    const bool stencil_;
    Painter& painter_;
    SpanSink& next_;
    CancelCheck& cancel_;
};

} // namespace graphics
