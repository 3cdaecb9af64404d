// Copies pixels between presentation spaces and bitmaps, with any raster operation.
#include "platform/windows/drawing/space.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

struct Source {
    const uint32_t* origin = nullptr; // null if there is no source, or if it has no pixels
    ptrdiff_t stride = 0;
    int32_t height = 0;     // in units; all other values are in device pixels
    Box valid = {};         // the part that has pixels
    bool twoColors = false; // black and white become the image colors of the target
    std::shared_ptr<Pixmap> keep;
    Grid grid = {};
};

Source SourceOf(const std::shared_ptr<Pixmap>& pixels, bool twoColors) {
    const Box all = {0, 0, pixels->width, pixels->height};
    return {pixels->data.get(), pixels->width, pixels->scale.Units(all).bottom, all,
            twoColors,          pixels,        Grid(pixels->scale, 0, 0)};
}

Source SourceOf(const Space& space) {
    Box valid = {};
    if (space.pixels)
        valid = Common(space.grid.Pixels(Box{0, 0, space.width, space.height}),
                       Moved({0, 0, space.pixels->width, space.pixels->height}, -space.grid.corner().x,
                             -space.grid.corner().y));
    bool twoColors = space.bitmap && space.bitmap->header.cBitCount == 1;
    return {space.origin, space.stride, space.height, valid, twoColors, space.pixels, space.grid};
}

uint32_t Combine(int32_t rop, uint32_t pattern, uint32_t source, uint32_t target) {
    if (rop == ROP_SRCCOPY) return source;
    if (rop == ROP_SRCAND) return source & target;
    uint32_t result = 0;
    for (int n = 0; n < 8; n++)
        if (rop >> n & 1)
            result |= (n & 4 ? pattern : ~pattern) & (n & 2 ? source : ~source) & (n & 1 ? target : ~target);
    return result & 0xFFFFFF;
}

// Copies pixels from the source to positions that differ by `distance`. At a fractional scale, the target can
// have one row or column more than the source, although both have the same size in units (logical pixels).
// Then the last row or column is copied twice.
void CopyRows(Drawing& on, const Box& target, const Source& source, Point distance) {
    const Box& valid = source.valid;
    const int32_t more = source.grid.scale().IsWhole() ? 0 : 1;
    const Box copied =
        Moved({valid.left, valid.top, valid.right + more, valid.bottom + more}, distance.x, distance.y);
    for (const Box& visible : on->clip.Boxes()) {
        const Box part = Common(Common(target, visible), copied);
        if (Empty(part) || Empty(valid)) continue;
        on.canvas.Touch(part);
        const int32_t left = part.left - distance.x,
                      count = std::min(part.right - distance.x, valid.right) - left;
        for (int32_t y = part.top; y < part.bottom; y++) {
            const uint32_t* row = source.origin + std::min(y - distance.y, valid.bottom - 1) * source.stride;
            if (count > 0) std::memcpy(on.canvas.At(part.left, y), row + left, size_t(count) * 4);
            if (count < part.right - part.left) *on.canvas.At(part.right - 1, y) = row[valid.right - 1];
        }
    }
}

// Combines the pixels in the box `from` of the source with those in the box `target`. If the sizes differ,
// the source is stretched. Where the source has no pixels, the target does not change.
void Transfer(Drawing& on, const Box& target, Source source, const Box& from, int32_t rop) {
    int64_t width = target.right - target.left, height = target.bottom - target.top;
    int64_t fromWidth = from.right - from.left, fromHeight = from.bottom - from.top;
    if (width <= 0 || height <= 0) return;
    bool needsSource = (rop >> 2 & 0x33) != (rop & 0x33);
    if (needsSource && (!source.origin || fromWidth <= 0 || fromHeight <= 0)) return;
    bool plain = rop == ROP_SRCCOPY && width == fromWidth && height == fromHeight && !source.twoColors;

    // If the source and the target are on the same surface, the source is copied first. Otherwise parts of it
    // could be overwritten before they are read.
    if (needsSource && source.keep == on->pixels) {
        Box used = Common(from, source.valid);
        if (Empty(used)) return;
        auto copy = std::make_shared<Pixmap>(used.right - used.left, used.bottom - used.top);
        for (int32_t y = 0; y < copy->height; y++)
            std::memcpy(copy->Row(y), source.origin + (used.top + y) * source.stride + used.left,
                        size_t(copy->width) * 4);
        source.origin = copy->data.get() - ptrdiff_t(used.top) * copy->width - used.left;
        source.stride = copy->width;
        source.valid = used;
        source.keep = copy;
    }

    uint32_t pattern = on->Color(on->areaColor);
    uint32_t ones = on->Color(on->imageColor), zeros = on->Color(on->imageBack);
    bool toTwoColors = on->bitmap && on->bitmap->header.cBitCount == 1;
    if (plain) return CopyRows(on, target, source, {target.left - from.left, target.top - from.top});
    for (const Box& visible : on->clip.Boxes()) {
        Box part = Common(target, visible);
        if (Empty(part)) continue;
        on.canvas.Touch(part);
        for (int32_t y = part.top; y < part.bottom; y++) {
            uint32_t* pixel = on.canvas.At(part.left, y);
            // A pixel of the target gets the pixel of the source that is under its middle.
            int64_t fromY =
                needsSource ? from.top + (2 * int64_t(y - target.top) + 1) * fromHeight / (2 * height) : 0;
            if (needsSource && (fromY < source.valid.top || fromY >= source.valid.bottom)) continue;
            const uint32_t* row = needsSource ? source.origin + fromY * source.stride : nullptr;
            for (int32_t x = part.left; x < part.right; x++, pixel++) {
                uint32_t color = 0;
                if (needsSource) {
                    int64_t fromX = from.left + (2 * int64_t(x - target.left) + 1) * fromWidth / (2 * width);
                    if (fromX < source.valid.left || fromX >= source.valid.right) continue;
                    color = row[fromX];
                    if (source.twoColors && !toTwoColors) color = color & 0xFFFFFF ? ones : zeros;
                }
                *pixel = Combine(rop, pattern, color, *pixel);
            }
        }
    }
}

// Draws a picture, or records it if the target is a metafile.
bool Place(Drawing& on, const Source& source, int count, const POINTL* points, int32_t rop) {
    if (count < 3 || count > 4) return Fail(PMERR_INVALID_PARAMETER);
    RECTL to = {points[0].x, points[0].y, points[1].x, points[1].y};
    POINTL corner = count == 4
                        ? points[3]
                        : POINTL{points[2].x + to.xRight - to.xLeft, points[2].y + to.yTop - to.yBottom};
    const Box units = {points[2].x, source.height - corner.y, corner.x, source.height - points[2].y};
    Box from = source.grid.Pixels(units);
    auto device = Objects().devices.find(on->device);
    if (device == Objects().devices.end() || device->second.kind != OD_METAFILE) {
        const Box target = on->DeviceBox(to);
        const bool isSameSize = units.right - units.left == to.xRight - to.xLeft &&
                                units.bottom - units.top == to.yTop - to.yBottom;
        // Because of rounding, the source can be a device pixel larger or smaller than the target. The source
        // then gets the size of the target, so that the picture is not stretched.
        if (isSameSize && source.grid.scale() == on->grid.scale())
            from.right = from.left + target.right - target.left,
            from.bottom = from.top + target.bottom - target.top;
        Transfer(on, target, source, from, rop);
        return true;
    }
    from = Common(from, source.valid);
    if (!source.origin || Empty(from)) return Fail(PMERR_NOT_RECORDED);
    auto pixels = std::make_shared<Pixmap>(from.right - from.left, from.bottom - from.top);
    for (int32_t y = 0; y < pixels->height; y++)
        std::memcpy(pixels->Row(y), source.origin + (from.top + y) * source.stride + from.left,
                    size_t(pixels->width) * 4);
    device->second.recording.push_back({to, rop, std::move(pixels)});
    return true;
}

} // namespace

void DrawPicture(Drawing& on, const Picture& picture, const RECTL& place) {
    Transfer(on, on->DeviceBox(place), SourceOf(picture.pixels, false),
             {0, 0, picture.pixels->width, picture.pixels->height}, picture.rop);
}

} // namespace platform

using namespace platform;

bool GpiBitBlt(HPS target, HPS sourceHandle, int count, const POINTL* points, int32_t rop, uint32_t) {
    Drawing on(target);
    if (!on) return false;
    if (!sourceHandle) {
        if (count < 2) return Fail(PMERR_INVALID_PARAMETER);
        Transfer(on, on->DeviceBox({points[0].x, points[0].y, points[1].x, points[1].y}), {}, {}, rop);
        return true;
    }
    std::shared_ptr<Space>* source = FindObject(Objects().spaces, sourceHandle);
    if (!source) return false;
    (*source)->Refresh();
    return Place(on, SourceOf(**source), count, points, rop);
}

bool GpiWCBitBlt(HPS target, HBITMAP handle, int count, const POINTL* points, int32_t rop, uint32_t) {
    Drawing on(target);
    std::shared_ptr<Bitmap>* bitmap = on ? FindObject(Objects().bitmaps, handle) : nullptr;
    return bitmap &&
           Place(on, SourceOf((*bitmap)->pixels, (*bitmap)->header.cBitCount == 1), count, points, rop);
}

bool GpiDrawBits(HPS target, const void* bits, const BITMAPINFO2* info, int count, const POINTL* points,
                 int32_t rop, uint32_t) {
    std::shared_ptr<Pixmap> pixels = PixelsOf(bits, *info);
    if (!pixels) return Fail(PMERR_INVALID_PARAMETER);
    Drawing on(target);
    return on && Place(on, SourceOf(pixels, false), count, points, rop);
}

bool WinDrawBitmap(HPS ps, HBITMAP handle, const RECTL* part, const POINTL* at) {
    BITMAPINFOHEADER2 header;
    if (!GpiQueryBitmapInfoHeader(handle, &header)) return false;
    RECTL from = part ? *part : RECTL{0, 0, header.cx, header.cy};
    POINTL points[3] = {*at,
                        {at->x + from.xRight - from.xLeft, at->y + from.yTop - from.yBottom},
                        {from.xLeft, from.yBottom}};
    return GpiWCBitBlt(ps, handle, 3, points, ROP_SRCCOPY, BBO_IGNORE);
}
