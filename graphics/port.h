// The implementation of a DRWPort: what it draws on, its graphics states, and how drawing is clipped.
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
    // The clip is the part of this box that lies inside `softClip`, or the whole box if `softClip` is null.
    Box clip = kEverywhere;
    std::shared_ptr<SoftClip> softClip;
    bool hasCachedClip = false; // DRWCacheClip was called in this state
};

// What a port draws on: a raster device, a bitmap, or the pixels of a window.
struct PortTarget {
    DRWRasterDevice* device = nullptr;
    std::shared_ptr<platform::Surface> surface;
    bool isWindow = false;
    DRWWinDCProc windowProc = nullptr;
    RTWord windowData = 0;
    int updates = 0;      // number of nested modal updates
    bool holdsDC = false; // whether the window's pixels are acquired and not yet released
};

} // namespace graphics

struct DRWPort {
    DRWPort(const DRWMemObj& from, graphics::PortTarget where);
    ~DRWPort();

    const DRWMemObj memory;
    graphics::PortTarget target;
    bool smoothText = true, smoothGraphics = true;
    uint8_t error = 0;

    // Converts units (see units.h) to device pixels. A new port has this matrix as its current matrix.
    graphics::Matrix units;
    graphics::State state;
    graphics::Vector<graphics::State> saved;

    graphics::Path path;
    graphics::Scanner scanner;
    graphics::Stroker stroker;
    graphics::StencilCache stencils;
    // An image that is being drawn in bands (consecutive rows), so that the next call of DRWImage can
    // continue it.
    std::optional<graphics::Picture> picture;
    graphics::Vector<uint8_t> mask; // buffer for large masks, kept for reuse

    void Fail(uint8_t code) { error = code; }
    void FollowUnits();
    void AcquireDC();
    void ReleaseDC();
};

namespace graphics {

// A drawing operation on the pixels of a port. Spans (runs of pixels) that are sent to Sink() are clipped and
// painted. The destructor reports the changed pixels.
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

    // Sets Area() to the part of `box` that lies inside Clip(), and returns whether there is one. Call this
    // before you draw, or else the changed pixels are not reported.
    bool Reaches(const Box& box);
    const Box& Area() const { return area_; }

    // Returns a box around all pixels that can be seen. The shape of State::softClip is not taken into
    // account.
    const Box& Clip() const { return clip_; }
    // Returns the box of all pixels of the port, visible or not.
    const Box& Extent() const { return canvas_.box; }
    // Returns whether other windows cover parts of the port's window.
    bool IsCovered() const { return visible_.has_value(); }
    bool IsSmooth() const { return smooth_ && canvas_.format != platform::PixelFormat::Mono; }

    Painter& Ink() { return painter_; }
    SpanSink& Sink();
    void Fill(const Box& box);

private:
    bool Map();

    DRWPort& port_;
    const bool borrowsDC_; // whether the destructor releases the window's pixels
    const bool smooth_;
    Canvas canvas_;
    Box clip_ = {}, area_ = {}, changed_ = {};
    Painter painter_;
    std::optional<VisibleSpans> visible_;
    std::optional<ClippedSpans> clipped_;
    std::optional<HardSpans> hard_;
    SpanSink* behindClip_ = &painter_;
    SpanSink* sink_ = nullptr; // null until Sink() is called
};

// Intersects the port's clip with a shape inside `bounds`. set(clip) must give the new clip the path or the
// spans of the shape.
template <class Set> void ClipTo(DRWPort& port, const Box& bounds, Set&& set) {
    Drawing drawing(port);
    State& state = port.state;
    const Box area = Intersect(Intersect(drawing.Extent(), state.clip), bounds);
    std::shared_ptr<SoftClip> outer = std::move(state.softClip);
    state.clip = {};
    if (Empty(area)) return;
    // The outer clip is converted from a path to a shape. Otherwise each clip would keep all earlier paths.
    if (outer) outer->GetShape(port.scanner);
    state.softClip = std::allocate_shared<SoftClip>(Allocator<SoftClip>(&port.memory), &port.memory, area,
                                                    drawing.IsSmooth(), std::move(outer));
    set(*state.softClip);
    state.clip = area;
}

// Calls `work` when it goes out of scope.
template <class Work> class AtEnd {
public:
    explicit AtEnd(Work work) : work_(work) {}
    ~AtEnd() { work_(); }
    AtEnd(const AtEnd&) = delete;
    AtEnd& operator=(const AtEnd&) = delete;

private:
    Work work_;
};

// Calls `work`, and stores its exceptions as errors of the port, because none may reach the client.
template <class Work> void Try(DRWPort* port, Work&& work) {
    if (!port) return;
    try {
        work();
    } catch (const Canceled&) { // not an error: the client has canceled the operation
    } catch (const std::bad_alloc&) {
        port->Fail(kDRWErrorMemory);
    } catch (const std::length_error&) { // a container would become too large
        port->Fail(kDRWErrorMemory);
    }
}

} // namespace graphics
