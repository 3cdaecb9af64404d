// DRWMask, with which clients draw text. The client is first asked to draw without a mask. If it can't, it is
// asked for the pixels of the mask.
#include "graphics/port.h"

using namespace graphics;

namespace {

// A mask whose pixels have 8 bits if `gray` is true, and 1 bit otherwise.
struct Mask {
    Box box;
    bool gray;
    int32_t rowBytes;
    const uint8_t* rows;

    // Sends the part of the mask inside `area` to `sink`. `area` must lie inside `box`.
    void Send(const Box& area, SpanSink& sink) const {
        const int32_t first = area.left - box.left, width = area.right - area.left;
        for (int32_t y = area.top; y < area.bottom; ++y) {
            const uint8_t* row = rows + (int64_t(y) - box.top) * rowBytes;
            if (gray) {
                sink.Cover(y, area.left, width, row + first);
                continue;
            }
            uint8_t covers[256];
            for (int32_t done = 0, part; done < width; done += part) {
                part = std::min(width - done, 256);
                UnpackSamples(row, 1, first + done, part, 255, covers);
                sink.Cover(y, area.left + done, part, covers);
            }
        }
    }
};

FixedMatrix NearestFixed(const Matrix& m) {
    return {DoubleToFixed(m.a), DoubleToFixed(m.b), DoubleToFixed(m.c),
            DoubleToFixed(m.d), DoubleToFixed(m.h), DoubleToFixed(m.v)};
}

} // namespace

void DRWMask(DRWPort* port, const DRWMaskProcs* procs, void* clientData, int32_t kind) {
    if (!port || port->error) return;
    Try(port, [&] {
        uint32_t flags = port->state.color == 0 ? kDRWMaskPlainColor : 0;
        Rect16 clip;
        {
            Drawing drawing(*port, port->smoothText);
            clip = ToRect16(drawing.Clip());
            if (drawing.IsSmooth()) flags |= kDRWMaskSmooth;
            if (!port->state.softClip && !drawing.IsCovered()) flags |= kDRWMaskPlainClip;
        }
        FixedMatrix matrix;
        FloatMatrix floats;
        if (DRWCurrentMatrix(port, &matrix, &floats) != 1) matrix = NearestFixed(port->state.matrix);

        if (procs->direct(procs, clientData, flags, port, &clip, &matrix)) return;
        Rect16 bounds = {};
        int16_t gray = 0;
        procs->bounds(procs, clientData, flags, &matrix, &clip, &bounds, &gray);
        const Box box = ToBox(bounds);

        // Small masks are stored on the stack, and large ones in the buffer port->mask. While a mask is being
        // drawn, `large` owns this buffer. Otherwise the client's procedure could overwrite it by drawing
        // another mask.
        const int64_t width = box.right - box.left, height = box.bottom - box.top;
        const int64_t rowBytes = gray ? (width + 3) / 4 * 4 : (width + 31) / 32 * 4;
        const int64_t size = rowBytes * height;
        port->scanner.cancel.Count(width * height); // about a nanosecond for a pixel, even if a clip hides it
        alignas(8) uint8_t small[800];
        Vector<uint8_t> large{Allocator<uint8_t>(&port->memory)};
        uint8_t* buffer = small;
        if (size > int64_t(sizeof(small))) {
            large.swap(port->mask);
            if (large.size() < size_t(size)) large.resize(size_t(size));
            buffer = large.data();
        }
        std::fill_n(buffer, size, uint8_t(0));
        procs->fill(procs, clientData, &matrix, gray, buffer, &bounds, int32_t(rowBytes));

        const Mask mask = {box, gray != 0, int32_t(rowBytes), buffer};
        if (kind == kDRWMaskClip) {
            ClipTo(*port, box, [&](SoftClip& soft) {
                soft.Record([&](SpanSink& sink) { mask.Send(soft.Area(), sink); });
            });
        } else if (!Empty(box)) {
            Drawing drawing(*port, port->smoothText);
            if (drawing.Reaches(box)) mask.Send(drawing.Area(), drawing.Sink());
        }
        if (!large.empty()) port->mask.swap(large);
    });
}
