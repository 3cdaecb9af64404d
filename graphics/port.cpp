#include "graphics/port.h"

#include <utility>

using namespace graphics;

DRWPort::DRWPort(const DRWMemObj& from, PortTarget where)
    : memory(from), target(std::move(where)), saved(Allocator<State>(&memory)), path(&memory),
      scanner(&memory), stroker(&memory), stencils(&memory), mask(Allocator<uint8_t>(&memory)) {}

DRWPort::~DRWPort() { ReleaseDC(); }

// Adapts the matrices of all graphics states to a change of the units (see units.h), for example after the
// window has moved to a screen with another scale.
void DRWPort::FollowUnits() {
    if (!target.surface) return;
    const platform::Pixels pixels = target.surface->Map();
    const Matrix now = {pixels.scale, 0, 0, pixels.scale, pixels.originX, pixels.originY};
    if (now == units) return;
    const Matrix change = std::exchange(units, now).Inverse().Then(now);
    state.matrix = state.matrix.Then(change);
    for (State& each : saved) each.matrix = each.matrix.Then(change);
}

void DRWPort::AcquireDC() {
    if (!target.isWindow || target.holdsDC || !target.windowProc) return;
    DRWWindowDC dc = {};
    target.windowProc(kDRWAcquireDC, this, &dc, target.windowData);
    target.holdsDC = true;
    target.surface = dc.presentationSpace ? platform::SurfaceOf(uintptr_t(dc.presentationSpace)) : nullptr;
    if (dc.presentationSpace && !target.surface) Fail(kDRWErrorTarget);
    FollowUnits();
}

void DRWPort::ReleaseDC() {
    if (!target.holdsDC) return;
    target.holdsDC = false;
    target.surface = nullptr;
    DRWWindowDC dc = {};
    target.windowProc(kDRWReleaseDC, this, &dc, target.windowData);
}

namespace graphics {

Drawing::Drawing(DRWPort& port, bool smooth)
    : port_(port), borrowsDC_(!port.target.holdsDC), smooth_(smooth), painter_(canvas_) {
    port.AcquireDC();
    if (Map()) painter_.SetColor(port.state.color);
}

SpanSink& Drawing::Sink() {
    if (sink_) return *sink_;
    SpanSink* sink = behindClip_;
    if (SoftClip* clip = port_.state.softClip.get())
        sink = &clipped_.emplace(clip->GetShape(port_.scanner), *sink);
    if (!IsSmooth()) sink = &hard_.emplace(*sink);
    return *(sink_ = sink);
}

void Drawing::Fill(const Box& box) {
    if (!Reaches(box)) return;
    SoftClip* clip = port_.state.softClip.get();
    if (clip && area_ == clip_ && clip->SendDirectly(area_, port_.scanner, *behindClip_)) return;
    SpanSink& sink = Sink();
    for (int32_t y = area_.top; y < area_.bottom; ++y)
        sink.Solid(y, area_.left, area_.right - area_.left, 255);
}

bool Drawing::Map() {
    const PortTarget& target = port_.target;
    if (target.device) {
        if (!MapDevice(*target.device, &canvas_)) {
            port_.Fail(kDRWErrorTarget);
            return false;
        }
        clip_ = Intersect(canvas_.box, port_.state.clip);
        return true;
    }
    if (!target.surface) return false; // a window that can't be seen
    const platform::Pixels pixels = target.surface->Map();
    if (!pixels.data || pixels.visibleCount <= 0) return false;
    canvas_.data = pixels.data;
    canvas_.rowBytes = pixels.rowBytes;
    canvas_.box = {0, 0, pixels.width, pixels.height};
    canvas_.format = pixels.format;
    Box seen = pixels.visible[0];
    for (int32_t i = 1; i < pixels.visibleCount; ++i) seen = Union(seen, pixels.visible[i]);
    clip_ = Intersect(Intersect(canvas_.box, seen), port_.state.clip);
    if (pixels.visibleCount > 1)
        behindClip_ = &visible_.emplace(pixels.visible, pixels.visibleCount, painter_);
    return true;
}

Drawing::~Drawing() {
    port_.scanner.cancel.work += painter_.Work() + (clipped_ ? clipped_->Work() : 0);
    if (!Empty(changed_) && port_.target.surface) port_.target.surface->Changed(changed_);
    if (borrowsDC_) port_.ReleaseDC();
}

bool Drawing::Reaches(const Box& box) {
    constexpr int64_t kOperation = 100; // estimated nanoseconds for an operation without its painting
    // Count asks the client whether to cancel if enough time has been counted since the last question. This
    // includes the time for painting, which the destructor adds after each operation. The destructor itself
    // cannot ask, because canceling throws an exception, and a destructor must not do that.
    port_.scanner.cancel.Count(kOperation);
    area_ = Intersect(clip_, box);
    if (Empty(area_)) return false;
    changed_ = Empty(changed_) ? area_ : Union(changed_, area_);
    return true;
}

} // namespace graphics
