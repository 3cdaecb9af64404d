// Anti-aliased clips, each made from a path or a mask inside the previous clip.
// Internal to graphics.
#pragma once

#include "graphics/clip.h"
#include "graphics/paths/path.h"

#include <memory>
#include <optional>
#include <utility>

namespace graphics {

// A clip of any shape, whose edges are anti-aliased if `smooth` is true. If the clip has a path, the first
// call of GetShape converts it to a Shape (stored spans).
class SoftClip {
public:
    // Creates a clip that lies inside the box `area` and the clip `outer`, which may be null. `outer` must
    // already have a shape (see GetShape).
    SoftClip(const DRWMemObj* memory, const Box& area, bool smooth, std::shared_ptr<SoftClip> outer)
        : memory_(memory), area_(area), smooth_(smooth), outer_(std::move(outer)) {}

    const Box& Area() const { return area_; }

    void SetPath(Path&& path, FillRule rule) { path_.emplace(std::move(path)), rule_ = rule; }

    // Calls draw(sink), which must send the spans of a shape to `sink`, and stores them as the shape of the
    // clip.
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

    // Returns the shape of the clip, which the first call makes from the path.
    const Shape& GetShape(Scanner& scanner);

    // Sends the part of the clip inside `area` to `sink` without storing a shape. Returns false if the clip
    // already has a shape, an outer clip or hard edges. From the second call on, always returns false,
    // because a stored shape is faster then.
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
