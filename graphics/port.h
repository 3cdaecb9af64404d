// The implementation of a DRWPort: its target, its graphics states and the chain of span sinks.
// Internal to graphics.
#pragma once

#include "graphics/device.h"
#include "graphics/images/picture.h"
#include "graphics/paths/stroke.h"
#include "graphics/soft_clip.h"

#include <memory>
#include <optional>

namespace graphics {

struct State {
    Matrix matrix;
    Rgb color = 0;
    LineStyle line;
    Calibrations calibrations;
    // The clip is what lies in the box and, if there is one, inside the soft clip.
    Box clip = kEverywhere;
    std::shared_ptr<SoftClip> softClip;
    bool hasCachedClip = false; // DRWCacheClip was called in this state
};

// Where a port gets its pixels: a raster device, a bitmap's surface, or whatever surface the
// window's procedure names.
struct PortTarget {
    DRWRasterDevice* device = nullptr;
    std::shared_ptr<platform::Surface> surface;
    bool isWindow = false;
    DRWWinDCProc windowProc = nullptr;
    RTWord windowData = 0;
    int updates = 0;      // nested modal updates
    bool holdsDC = false; // between two operations
};

} // namespace graphics

struct DRWPort {
    DRWPort(const DRWMemObj& from, graphics::PortTarget where);
    ~DRWPort();

    const DRWMemObj memory;
    graphics::PortTarget target;
    bool smoothText = true, smoothGraphics = true;
    uint8_t error = 0;

    // The units of the window or presentation space on the device. User space begins as these.
    graphics::Matrix units;
    graphics::State state;
    graphics::Vector<graphics::State> saved;

    graphics::Path path;
    graphics::Scanner scanner;
    graphics::Stroker stroker;
    graphics::StencilCache stencils;
    std::optional<graphics::Picture> picture; // one that waits for its next band
    graphics::Vector<uint8_t> mask;           // memory for masks

    void Fail(uint8_t code) { error = code; }
    void FollowUnits();
    void AcquireDC();
    void ReleaseDC();
};

namespace graphics {

// One operation on the port's pixels. Shapes sent to Sink() are clipped and painted; the
// surface is told about them at the end.
//
//     Drawing drawing(port);
//     if (drawing.Reaches(path.Bounds())) scanner.Scan(drawing.Area(), rule, drawing.Sink(), ...);
class Drawing {
public:
    explicit Drawing(DRWPort& port) : Drawing(port, port.smoothGraphics) {}
    Drawing(DRWPort& port, bool smooth);
    ~Drawing();
    Drawing(const Drawing&) = delete;
    Drawing& operator=(const Drawing&) = delete;

    // What of the box can be seen; false when there is nothing.
    bool Reaches(const Box& box);
    const Box& Area() const { return area_; }

    // All that can be seen of the target through the clip's box, and all that there is.
    const Box& Clip() const { return clip_; }
    const Box& Extent() const { return canvas_.box; }
    // Whether parts of that are hidden behind other windows.
    bool IsCovered() const { return visible_.has_value(); }
    // Whether edges are anti-aliased.
    bool IsSmooth() const { return smooth_ && canvas_.format != platform::PixelFormat::Mono; }

    Painter& Ink() { return painter_; }
    SpanSink& Sink();
    // A whole box, cut to what can be seen.
    void Fill(const Box& box);

private:
    bool Map();

    DRWPort& port_;
    const bool borrowsDC_; // only for this operation
    const bool smooth_;
    Canvas canvas_;
    Box clip_ = {}, area_ = {}, changed_ = {};
    Painter painter_;
    std::optional<VisibleSpans> visible_;
    std::optional<ClippedSpans> clipped_;
    std::optional<HardSpans> hard_;
    SpanSink* behindClip_ = &painter_;
    SpanSink* sink_ = nullptr; // made when it is needed
};

// Makes the clip smaller: set(clip) gives the new one its path or its shape. Nothing is left when
// that fails.
template <class Set> void ClipTo(DRWPort& port, const Box& bounds, Set&& set) {
    Drawing drawing(port);
    State& state = port.state;
    const Box area = Intersect(Intersect(drawing.Extent(), state.clip), bounds);
    std::shared_ptr<SoftClip> outer = std::move(state.softClip);
    state.clip = {};
    if (Empty(area)) return;
    if (outer) outer->GetShape(port.scanner); // so that no chain of paths grows
    state.softClip = std::allocate_shared<SoftClip>(Allocator<SoftClip>(&port.memory), &port.memory, area,
                                                    drawing.IsSmooth(), std::move(outer));
    set(*state.softClip);
    state.clip = area;
}

// Runs a piece of clean-up at the end of a scope.
template <class Work> class AtEnd {
public:
    explicit AtEnd(Work work) : work_(work) {}
    ~AtEnd() { work_(); }
    AtEnd(const AtEnd&) = delete;
    AtEnd& operator=(const AtEnd&) = delete;

private:
    Work work_;
};

// Runs a piece of drawing; what it throws becomes the port's error.
template <class Work> void Try(DRWPort* port, Work&& work) {
    if (!port) return;
    try {
        work();
    } catch (const Canceled&) { // the client knows
    } catch (const std::bad_alloc&) {
        port->Fail(kDRWErrorMemory);
    } catch (const std::length_error&) { // a container asked for more than there can be
        port->Fail(kDRWErrorMemory);
    }
}

} // namespace graphics
