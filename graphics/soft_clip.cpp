/*
 * Turns the path of a clip into spans, which are either stored as a shape for reuse or sent once
 * straight to a sink.
 */
#include "graphics/soft_clip.h"

namespace graphics {

const Shape& SoftClip::GetShape(Scanner& scanner) {
    if (!shape_) {
        Record([&](SpanSink& sink) {
            scanner.Scan(area_, rule_, sink, [&](Scanner& lines) { path_->AddLines(lines); });
        });
        path_.reset();
        scanner.cancel.work += shape_->Work();
    }
    return *shape_;
}

bool SoftClip::SendDirectly(const Box& area, Scanner& scanner, SpanSink& sink) {
    // std::exchange comes last, so a call refused for another reason does not use up the one
    // direct send.
    if (shape_ || outer_ || !smooth_ || std::exchange(sent_, true)) return false;
    scanner.Scan(Intersect(area, area_), rule_, sink, [&](Scanner& lines) { path_->AddLines(lines); });
    return true;
}

} // namespace graphics
