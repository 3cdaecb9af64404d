// The anti-aliased clip of a port. Each clip is the part of a path or a mask that lies inside the previous
// clip.
// Internal to graphics.
#pragma once

#include "graphics/clip.h"
#include "graphics/paths/path.h"

#include <memory>
#include <optional>
#include <utility>

namespace graphics {

// An anti-aliased clip. Its path is converted to a Shape (stored spans) only when that is needed to draw
// through the clip. Often it is not needed, because nothing that is drawn can be seen, or because only a
// single rectangle is drawn that covers the whole clip.
class SoftClip {
public:
    // Creates a clip inside the box `area` and the clip `outer`, which may be null. `outer` must already have
    // its shape, so call outer->GetShape first.
    SoftClip(const DRWMemObj* memory, const Box& area, bool smooth, std::shared_ptr<SoftClip> outer)
        : memory_(memory), area_(area), smooth_(smooth), outer_(std::move(outer)) {}

    const Box& Area() const { return area_; }

    void SetPath(Path&& path, FillRule rule) { path_.emplace(std::move(path)), rule_ = rule; }

    // Calls draw(sink), and stores the spans that `draw` sends to this sink as the shape of the clip. Parts
    // outside the outer clip are left out.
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

    // Returns the shape of the clip. If the clip has only a path so far, converts the path first.
    const Shape& GetShape(Scanner& scanner);

    // Converts the path of the clip, and sends its spans inside `area` to `sink` without storing them.
    // Returns false, and sends nothing, if the clip has a shape, an outer clip or hard edges. Also returns
    // false from the second call on, because it is faster to store the shape of a clip that is used again.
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
