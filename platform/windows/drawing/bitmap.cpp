// Creates, loads and selects bitmaps, and reads and writes their bits.
//
// All pixels are stored with 32 bits. When a program reads the bits of a bitmap, they have the colors with
// which it was created. When a bitmap with 1 bit per pixel is copied to one with more, black and white become
// the image colors of the target.
#include "platform/windows/drawing/bitmap.h"

#include "platform/windows/drawing/png_file.h"
#include "platform/windows/drawing/space.h"
#include "platform/windows/host/host.h"
#include "platform/windows/screen_internals.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

// Keeps bitmaps in a table of handles, each with a header, a table of colors and a picture of
// 32-bit pixels, and converts between these pixels and packed rows of 1, 4, 8 or 24 bits. Incoming
// bits go through SetRows and ReadRow, outgoing ones through Nearest and WriteRow. Pictures at the
// screen's scale are first reduced by OnePerUnit and, after a change, spread out again by Enlarge.
// A bitmap's `selectedIn` ties it to one presentation space at a time and blocks its deletion.
bool HasFormat(const BITMAPINFOHEADER2& header) {
    int bits = header.cBitCount;
    return header.cPlanes == 1 && (bits == 1 || bits == 4 || bits == 8 || bits == 24);
}

// GpiQueryBitmapBits checks HasFormat instead, because there the size is a result. The limit keeps
// the number of pixels, at most 32767 * 32767, within 31 bits.
bool IsValid(const BITMAPINFOHEADER2& header) {
    return HasFormat(header) && header.cx > 0 && header.cy > 0 && header.cx <= 0x7FFF && header.cy <= 0x7FFF;
}

// Returns the standard table of colors for bitmaps with this number of bits per pixel.
std::vector<uint32_t> ColorsOf(int bits) {
    std::vector<uint32_t> colors;
    if (bits == 1) colors = {0x000000, 0xFFFFFF};
    if (bits == 4 || bits == 8) {
        // These 15 colors and white fill a table for 4 bits exactly. With a 17th entry, WriteRow
        // could get an index that spills into the neighboring pixel.
        for (int32_t i :
             {CLR_NEUTRAL, CLR_DARKBLUE, CLR_DARKGREEN, CLR_DARKCYAN, CLR_DARKRED, CLR_DARKPINK, CLR_BROWN,
              CLR_DARKGRAY, CLR_PALEGRAY, CLR_BLUE, CLR_GREEN, CLR_CYAN, CLR_RED, CLR_PINK, CLR_YELLOW})
            colors.push_back(SystemColorOf(i));
        colors.push_back(0xFFFFFF);
    }
    // The levels are 0, 51, 102, 153, 204 and 255. Their 216 combinations follow the 16 colors
    // above, so the table has 232 entries.
    if (bits == 8) // and all combinations of 6 levels of red, green and blue
        for (uint32_t r = 0; r < 256; r += 51)
            for (uint32_t g = 0; g < 256; g += 51)
                for (uint32_t b = 0; b < 256; b += 51) colors.push_back(r << 16 | g << 8 | b);
    return colors;
}

// Compares by the sum of the squared differences of the channels. For 0x808080 in a table of black
// and white, these are 49152 and 48387, so white wins. On a tie the lower index stays, and an
// exact match ends the search.
uint32_t Nearest(const std::vector<uint32_t>& colors, uint32_t color) {
    auto channel = [](uint32_t c, int shift) { return int(c >> shift & 0xFF); };
    uint32_t best = 0;
    int least = INT32_MAX;
    for (uint32_t i = 0; i < colors.size() && least; i++) {
        int distance = 0;
        for (int shift : {0, 8, 16}) {
            int d = channel(colors[i], shift) - channel(color, shift);
            distance += d * d;
        }
        if (distance < least) least = distance, best = i;
    }
    return best;
}

// The leftmost pixel is in the highest bits of its byte. With 4 bits, pixel 3 has place 1 in byte
// 1 and is shifted by 8 - 4 * 2 = 0, so it is the low half. `colors` is not used with 24 bits.
void ReadRow(const uint8_t* bits, int depth, const uint32_t* colors, uint32_t* pixels, int32_t count) {
    for (int32_t x = 0; x < count; x++) {
        if (depth == 24) {
            const uint8_t* p = bits + 3 * x;
            pixels[x] = uint32_t(p[2] << 16 | p[1] << 8 | p[0]);
            continue;
        }
        int perByte = 8 / depth, place = x % perByte;
        pixels[x] = colors[bits[x / perByte] >> (8 - depth * (place + 1)) & ((1 << depth) - 1)] & 0xFFFFFF;
    }
}

void WriteRow(const uint32_t* pixels, int depth, const std::vector<uint32_t>& colors, uint8_t* bits,
              int32_t count) {
    // The indexes are combined with |= below, so old bits must be gone. This also clears the
    // padding at the end of the row.
    std::memset(bits, 0, BitmapRowBytes(count, depth));
    // Remembers the last color and its index, so that a run of equal pixels searches the table
    // once. The start values must belong together, or a row that begins with black would get a
    // wrong index.
    uint32_t lastColor = 0, lastIndex = colors.empty() ? 0 : Nearest(colors, 0);
    for (int32_t x = 0; x < count; x++) {
        uint32_t color = pixels[x] & 0xFFFFFF;
        if (depth == 24) {
            uint8_t* p = bits + 3 * x;
            p[0] = uint8_t(color), p[1] = uint8_t(color >> 8), p[2] = uint8_t(color >> 16);
            continue;
        }
        if (color != lastColor) lastColor = color, lastIndex = Nearest(colors, color);
        int perByte = 8 / depth, place = x % perByte;
        bits[x / perByte] |= uint8_t(lastIndex << (8 - depth * (place + 1)));
    }
}

// Copies rows from bits to pixels. The lowest row comes first. Returns the number of rows.
int32_t SetRows(Pixmap& pixels, int32_t first, int32_t count, const void* bits, const BITMAPINFO2& info) {
    int32_t moved = 0;
    size_t rowBytes = BitmapRowBytes(info.header.cx, info.header.cBitCount);
    // Row 0 of a Pixmap is the top one, so the order is reversed: with a height of 10, row 2 from
    // the bottom is Row(7). Rows above the top are dropped. If the source is narrower, the pixels
    // to its right stay as they are.
    for (; moved < count && first + moved < pixels.height; moved++)
        ReadRow(static_cast<const uint8_t*>(bits) + size_t(moved) * rowBytes, info.header.cBitCount,
                info.colors, pixels.Row(pixels.height - 1 - first - moved),
                std::min(info.header.cx, pixels.width));
    return moved;
}

// Returns a smaller copy of a picture, with one pixel for each unit (logical pixel). Each pixel of the copy
// is the upper left device pixel of its unit.
std::shared_ptr<Pixmap> OnePerUnit(const std::shared_ptr<Pixmap>& pixels) {
    const Scale scale = pixels->scale;
    // Here the result is the picture itself, not a copy, so writing to it changes the bitmap.
    // GpiSetBitmapBits relies on this and compares the pointers to see if it must call Enlarge.
    if (scale.IsOne()) return pixels;
    const Box size = scale.Units({0, 0, pixels->width, pixels->height});
    auto units = std::make_shared<Pixmap>(size.right, size.bottom);
    for (int32_t y = 0; y < units->height; y++)
        for (int32_t x = 0; x < units->width; x++)
            units->Row(y)[x] = pixels->Row(scale.Pixel(y))[scale.Pixel(x)];
    return units;
}

// Reverses OnePerUnit: each device pixel gets the color of its unit. Details finer than a unit are
// not restored.
void Enlarge(Pixmap& units, Pixmap& pixels) {
    for (int32_t y = 0; y < pixels.height; y++)
        for (int32_t x = 0; x < pixels.width; x++)
            pixels.Row(y)[x] = units.Row(pixels.scale.Unit(y))[pixels.scale.Unit(x)];
}

// Weighs red, green and blue by 3, 6 and 1 tenths and reduces alpha to three eighths. Opaque red,
// 0xFFFF0000, becomes 0x5F4C4C4C: gray is 765 / 10 = 76 and alpha is 765 / 8 = 95.
uint32_t Faint(uint32_t color) {
    uint32_t gray = ((color >> 16 & 0xFF) * 3 + (color >> 8 & 0xFF) * 6 + (color & 0xFF)) / 10;
    return (color >> 24) * 3 / 8 << 24 | gray * 0x010101;
}

// Divides a color by its alpha. The alpha stays in the highest byte.
uint32_t WithoutAlpha(uint32_t premultiplied) {
    // For example, 0x80400000 becomes 0x80800000, as (64 * 255 + 64) / 128 = 128. The limit of 255
    // keeps a channel that is greater than alpha from spilling into the next one. With alpha 0,
    // the result is 0.
    const uint32_t alpha = premultiplied >> 24;
    uint32_t color = alpha << 24;
    for (int shift : {0, 8, 16})
        if (alpha)
            color |= std::min(((premultiplied >> shift & 0xFF) * 255 + alpha / 2) / alpha, 255u) << shift;
    return color;
}

// Returns a bitmap as an icon with `cx` x `cy` pixels, as 0xAARRGGBB.
std::shared_ptr<Pixmap> IconOf(const Bitmap& bitmap, int32_t cx, int32_t cy) {
    // A loaded picture still has the alpha of its file. If its size fits, it is returned without a
    // copy, so callers must not write to the result.
    std::shared_ptr<Pixmap> icon = bitmap.loaded;
    if (!icon) {
        icon = std::make_shared<Pixmap>(bitmap.pixels->width, bitmap.pixels->height);
        std::transform(bitmap.pixels->data.get(), bitmap.pixels->End(), icon->data.get(), [](uint32_t color) {
            color &= 0xFFFFFF;
            return color == SystemColorOf(CLR_PALEGRAY) ? color : color | 0xFF000000;
        });
    }
    if (icon->width == cx && icon->height == cy) return icon;
    icon = Resampled(*icon, cx, cy);
    // Blended multiplies by alpha itself, so the colors must not be multiplied already. A picture
    // that keeps its size skips this step.
    std::transform(icon->data.get(), icon->End(), icon->data.get(), WithoutAlpha);
    return icon;
}

// Adding 127 rounds to the nearest value. White with alpha 128 over black gives (255 * 128 + 127)
// / 255 = 128 per channel. Alpha 255 gives exactly `color`, and alpha 0 exactly `under`.
uint32_t Blended(uint32_t color, uint32_t under) {
    uint32_t alpha = color >> 24, mixed = 0;
    for (int shift : {0, 8, 16})
        mixed |= ((color >> shift & 0xFF) * alpha + (under >> shift & 0xFF) * (255 - alpha) + 127) / 255
                 << shift;
    return mixed;
}

} // namespace

// Rounds up to whole groups of 32 bits: 3 pixels with 24 bits are 72 bits, so (72 + 31) / 32 = 3
// groups, or 12 bytes.
size_t BitmapRowBytes(int32_t width, int depth) { return (size_t(width) * size_t(depth) + 31) / 32 * 4; }

// Gives the screen's new scale to the bitmaps from GpiCreateScreenBitmap. Their pictures are not sharp until
// they are drawn again.
void RescaleScreenBitmaps() {
    for (const auto& [handle, bitmap] : Objects().bitmaps) {
        if (!bitmap->isForScreen) continue;
        // The header holds the size in units, which stays the same at any scale, so the new size
        // is derived from it and not from the old picture.
        auto pixels = std::make_shared<Pixmap>(bitmap->header.cx, bitmap->header.cy, TheDesk().scale);
        Enlarge(*OnePerUnit(bitmap->pixels), *pixels);
        bitmap->pixels = std::move(pixels);
    }
}

std::shared_ptr<Pixmap> PixelsOf(const void* bits, const BITMAPINFO2& info) {
    if (!IsValid(info.header)) return nullptr;
    auto pixels = std::make_shared<Pixmap>(info.header.cx, info.header.cy);
    SetRows(*pixels, 0, info.header.cy, bits, info);
    return pixels;
}

} // namespace platform

using namespace platform;

bool GpiQueryDeviceBitmapFormats(HPS ps, int count, int32_t* pairs) {
    constexpr int32_t formats[] = {1, 24, 1, 1, 1, 4, 1, 8};
    // Values beyond the list stay 0: with a `count` of 10, eight values and two zeros are stored.
    // The array is filled even if `ps` turns out to be invalid.
    std::fill_n(pairs, std::max(count, 0), 0);
    std::copy_n(formats, std::clamp(count, 0, 8), pairs);
    return bool(Drawing(ps));
}

HBITMAP GpiCreateBitmap(HPS ps, const BITMAPINFOHEADER2* header, const void* bits, const BITMAPINFO2* info) {
    Drawing on(ps);
    if (!on) return 0;
    if (!IsValid(*header) || (bits && (!info || !IsValid(info->header))))
        return Fail(PMERR_INVALID_PARAMETER);
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->header = *header;
    bitmap->colors = ColorsOf(header->cBitCount);
    // The program's own table replaces the standard one, with 16 entries for 4 bits, for instance.
    // GpiQueryBitmapBits returns it when asked for the same depth.
    if (bits && header->cBitCount < 24)
        bitmap->colors.assign(info->colors, info->colors + (1 << header->cBitCount));
    bitmap->pixels = std::make_shared<Pixmap>(header->cx, header->cy);
    if (bits) SetRows(*bitmap->pixels, 0, header->cy, bits, *info);
    HBITMAP handle = NewHandle();
    Objects().bitmaps[handle] = std::move(bitmap);
    return handle;
}

HBITMAP GpiCreateScreenBitmap(HPS ps, int32_t cx, int32_t cy) {
    const BITMAPINFOHEADER2 header = {cx, cy, 1, 24};
    const HBITMAP handle = GpiCreateBitmap(ps, &header);
    // The lock is taken only after GpiCreateBitmap has returned, and the bitmap is then looked up
    // by its handle.
    Lock lock(TheDesk().mutex);
    if (!handle) return 0;
    Bitmap& bitmap = *Objects().bitmaps[handle];
    bitmap.isForScreen = true;
    // The header keeps the size in units while the picture gets device pixels. At scale one, the
    // picture from GpiCreateBitmap already fits.
    if (const Scale scale = MeasuredDesk().scale; !scale.IsOne())
        bitmap.pixels = std::make_shared<Pixmap>(cx, cy, scale);
    return handle;
}

HBITMAP GpiLoadBitmap(HPS ps, Module* module, int id) {
    Resource resource = FindResource(module, kBitmapResource, id);
    // The file is decoded before the Drawing exists. A missing or unreadable picture is reported
    // only after `ps` has been checked.
    std::optional<Image> image = resource ? ReadPng(resource.data, resource.size) : std::nullopt;
    Drawing on(ps);
    if (!on) return 0;
    if (!image) return Fail(PMERR_INVALID_PARAMETER);
    auto bitmap = std::make_shared<Bitmap>();
    bitmap->header = {image->pixels->width, image->pixels->height, 1, image->bits};
    bitmap->colors = std::move(image->colors);
    bitmap->loaded = std::move(image->pixels);
    // Where the picture in the file is transparent, the bitmap is pale gray.
    bitmap->pixels = std::make_shared<Pixmap>(bitmap->header.cx, bitmap->header.cy);
    // Alpha is cut at one half and not blended: 127 gives pale gray, 128 the full color. The
    // smooth edges survive in `loaded`, which IconOf uses.
    std::transform(
        bitmap->loaded->data.get(), bitmap->loaded->End(), bitmap->pixels->data.get(),
        [](uint32_t color) { return color >> 24 < 128 ? SystemColorOf(CLR_PALEGRAY) : color & 0xFFFFFF; });
    HBITMAP handle = NewHandle();
    Objects().bitmaps[handle] = std::move(bitmap);
    return handle;
}

bool GpiDrawIconBitmap(HPS ps, HBITMAP handle, const POINTL* at, bool enabled) {
    Drawing on(ps);
    std::shared_ptr<Bitmap>* found = on ? FindObject(Objects().bitmaps, handle) : nullptr;
    if (!found) return false;
    const BITMAPINFOHEADER2& header = (*found)->header;
    // The header's size is in units. The icon is made to fit this box in device pixels, so that
    // its pixels match those of the target one to one.
    const Box whole = on->DeviceBox({at->x, at->y, at->x + header.cx, at->y + header.cy});
    const std::shared_ptr<Pixmap> icon = IconOf(**found, whole.right - whole.left, whole.bottom - whole.top);
    for (const Box& visible : on->clip.Boxes()) {
        Box part = Common(whole, visible);
        if (Empty(part)) continue;
        on.canvas.Touch(part);
        for (int32_t y = part.top; y < part.bottom; y++) {
            uint32_t* pixel = on.canvas.At(part.left, y);
            // `part` lies within `whole`, so this stays inside the icon. If `whole` starts at 100
            // and `part` at 110, drawing begins with the icon's column 10.
            const uint32_t* color = icon->Row(y - whole.top) + part.left - whole.left;
            for (int32_t x = part.left; x < part.right; x++, pixel++, color++)
                *pixel = Blended(enabled ? *color : Faint(*color), *pixel);
        }
    }
    return true;
}

bool GpiDeleteBitmap(HBITMAP handle) {
    Lock lock(TheDesk().mutex);
    std::shared_ptr<Bitmap>* bitmap = FindObject(Objects().bitmaps, handle);
    if (!bitmap) return false;
    if ((*bitmap)->selectedIn) return Fail(PMERR_BITMAP_IN_USE);
    return Objects().bitmaps.erase(handle);
}

bool GpiQueryBitmapInfoHeader(HBITMAP handle, BITMAPINFOHEADER2* header) {
    Lock lock(TheDesk().mutex);
    std::shared_ptr<Bitmap>* bitmap = FindObject(Objects().bitmaps, handle);
    if (bitmap) *header = (*bitmap)->header;
    return bitmap;
}

HBITMAP GpiSetBitmap(HPS ps, HBITMAP handle) {
    Drawing on(ps);
    if (!on) return HBM_ERROR;
    std::shared_ptr<Bitmap>* bitmap = handle ? FindObject(Objects().bitmaps, handle) : nullptr;
    if ((handle && !bitmap) || on->window) return Fail(PMERR_INVALID_HANDLE), HBM_ERROR;
    // Selecting a bitmap again into the space that already has it is allowed.
    if (bitmap && (*bitmap)->selectedIn && (*bitmap)->selectedIn != ps)
        return Fail(PMERR_BITMAP_IN_USE), HBM_ERROR;
    HBITMAP old = 0;
    // The space keeps a pointer to its bitmap but no handle, so the handle to return is found by
    // comparing pointers.
    for (auto& [other, candidate] : Objects().bitmaps)
        if (on->bitmap && candidate == on->bitmap) old = other;
    // The old bitmap is released before the new one is marked. If both are the same, the reverse
    // order would leave `selectedIn` at 0, and GpiDeleteBitmap would accept a selected bitmap.
    if (on->bitmap) on->bitmap->selectedIn = 0;
    on->bitmap = bitmap ? *bitmap : nullptr;
    if (bitmap) (*bitmap)->selectedIn = ps;
    on->seen = 0;
    return old;
}

int32_t GpiQueryBitmapBits(HPS ps, int32_t first, int32_t count, void* bits, BITMAPINFO2* info) {
    Drawing on(ps);
    if (!on) return -1;
    if (!on->bitmap || !HasFormat(info->header) || first < 0) return Fail(PMERR_INVALID_PARAMETER), -1;
    const std::shared_ptr<Pixmap> units = OnePerUnit(on->bitmap->pixels);
    Pixmap& pixels = *units;
    int depth = info->header.cBitCount;
    bool own = depth == on->bitmap->header.cBitCount;
    // At another depth, the standard table is used and WriteRow picks the nearest entry for each
    // pixel.
    std::vector<uint32_t> colors = own ? on->bitmap->colors : ColorsOf(depth);
    // Clears the entries that the table does not reach, such as the last 24 after the standard
    // table for 8 bits.
    std::fill(std::begin(info->colors), std::end(info->colors), 0);
    std::copy(colors.begin(), colors.end(), info->colors);
    info->header.cx = pixels.width, info->header.cy = pixels.height;
    int32_t moved = 0;
    // Stops at the top row: with a height of 100, `first` 90 and `count` 20, it returns 10. If
    // `first` is beyond the top, it returns 0.
    for (; moved < count && first + moved < pixels.height; moved++)
        WriteRow(pixels.Row(pixels.height - 1 - first - moved), depth, colors,
                 static_cast<uint8_t*>(bits) + size_t(moved) * BitmapRowBytes(pixels.width, depth),
                 pixels.width);
    return moved;
}

int32_t GpiSetBitmapBits(HPS ps, int32_t first, int32_t count, const void* bits, const BITMAPINFO2* info) {
    Drawing on(ps);
    if (!on) return -1;
    if (!on->bitmap || !IsValid(info->header) || first < 0) return Fail(PMERR_INVALID_PARAMETER), -1;
    const std::shared_ptr<Pixmap> units = OnePerUnit(on->bitmap->pixels);
    const int32_t moved = SetRows(*units, first, count, bits, *info);
    // Enlarge rewrites the whole picture, so rows that were not set also end up with one color per
    // unit.
    if (units != on->bitmap->pixels) Enlarge(*units, *on->bitmap->pixels);
    return moved;
}
