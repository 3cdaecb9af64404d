// Anti-aliased clips: a path or a mask, inside the clip before it.
// Internal to graphics.
#pragma once

#include "graphics/clip.h"
#include "graphics/paths/path.h"

#include <memory>
#include <optional>
#include <utility>

namespace graphics {

// A path is scan converted when something has to pass through it, and not before: many clips
// have nothing inside that can be seen, or one rectangle that covers all of them.
class SoftClip {
public:
    // Lies in the area and inside `outer`, which may be null and else has its shape.
    SoftClip(const DRWMemObj* memory, const Box& area, bool smooth, std::shared_ptr<SoftClip> outer)
        : memory_(memory), area_(area), smooth_(smooth), outer_(std::move(outer)) {}

    const Box& Area() const { return area_; }

    void SetPath(Path&& path, FillRule rule) { path_.emplace(std::move(path)), rule_ = rule; }

    // The shape is what draw(sink) sends.
    template <class Draw> void Record(Draw&& draw) {
        Shape shape(memory_, area_);
        SpanSink* sink = &shape;
        std::optional<ClippedSpans> clipped;
        std::optional<HardSpans> hard;
        if (outer_) sink = &clipped.emplace(*outer_->shape_, *sink);
        if (!smooth_) sink = &hard.emplace(*sink);
        draw(*sink);
        shape_.emplace(std::move(shape));
        outer_ = nullptr;
    }

    const Shape& GetShape(Scanner& scanner);

    // Sends all that lies in the area without making the shape. Returns true once, for a simple
    // path: a second use needs the shape.
    bool SendDirectly(const Box& area, Scanner& scanner, SpanSink& sink);

private:
    const DRWMemObj* memory_;
    const Box area_;
    const bool smooth_;
    std::shared_ptr<SoftClip> outer_;
    std::optional<Path> path_;
    FillRule rule_ = FillRule::NonZero;
    bool sent_ = false;
    std::optional<Shape> shape_;
};

} // namespace graphics
