// Draws text on a presentation space. The font services deliver masks with one bit for each pixel. The masks
// of a string are combined in a bitmap, the band. If the band would be too large, each mask is drawn by
// itself.
//
// The first row of a band is the bottom one, as GpiDrawBits requires. A bit is 0 where there is ink.
#include "content/text/band_output.h"

#include "fonts/glyphs/text_server.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/drawing.h"
#include "support/memory.h"

#include <algorithm>
#include <array>

namespace {

constexpr int kBandSize = 65536;
constexpr int kRopInk = 0xB8; // paints the area color where the source is 0

struct Band {
    std::array<uint8_t, kBandSize> bits;
    Rect16 box;
    int32_t savedColor;
    bool tooLarge, marked;

    int RowBytes() const { return (box.right - box.left + 31) / 32 * 4; }
    int Size() const { return RowBytes() * (box.top - box.bottom); }
};

Band& TheBand() {
    static const auto band = std::make_unique<Band>();
    return *band;
}

// Draws a bitmap that has the format of Band::bits. `box` is its position on the presentation space, with y
// downwards.
void DrawBits(HPS ps, const uint8_t* bits, const Rect16& box) {
    GpiCreateLogColorTable(ps, LCOL_RESET, LCOLF_RGB);
    GpiSetAttrs(ps, PRIM_AREA, 0x000000, 0xFFFFFF);
    const int32_t width = box.right - box.left, height = box.top - box.bottom;
    BITMAPINFO2 info = {{width, height, 1, 1}, {0x000000, 0xFFFFFF}};
    const int32_t bottom = HeightOf(ps) - box.top;
    const POINTL points[] = {{box.left, bottom}, {box.right, bottom + height}, {0, 0}, {width, height}};
    GpiDrawBits(ps, bits, &info, 4, points, kRopInk, BBO_IGNORE);
}

// Sets the bits of `bits` to 0 where the mask has ink. Ink outside `box` is left out.
void AddInk(uint8_t* bits, const Rect16& box, int rowBytes, int32_t x, int32_t y, int32_t width,
            int32_t height, const uint8_t* mask, int32_t maskRowBytes) {
    const int32_t offset = x - box.left, shift = offset & 7, first = offset >> 3;
    for (int32_t row = std::max(box.bottom - y, 0); row < std::min(height, box.top - y); row++) {
        const uint8_t* from = mask + int64_t(row) * maskRowBytes;
        uint8_t* to = bits + int64_t(box.top - 1 - y - row) * rowBytes;
        unsigned carried = 0;
        for (int32_t i = 0; i <= (width + 7) / 8; i++) {
            const unsigned ink = carried << 8 | (i < (width + 7) / 8 ? from[i] : 0u);
            carried = ink & 0xFF;
            if (first + i >= 0 && first + i < rowBytes) to[first + i] &= uint8_t(~(ink >> shift));
        }
    }
}

void BeginBand(RTWord presentationSpace, const Rect16* box) {
    Band& band = TheBand();
    band.box = *box;
    band.savedColor = GpiQueryColor(HPS(presentationSpace));
    band.marked = false;
    band.tooLarge = band.Size() > kBandSize;
    if (!band.tooLarge) std::fill_n(band.bits.begin(), band.Size(), uint8_t(0xFF));
}

void DrawMask(RTWord presentationSpace, int32_t x, int32_t y, int32_t width, int32_t height,
              const uint8_t* mask, int32_t, int32_t, int32_t rowBytes) {
    Band& band = TheBand();
    if (!band.tooLarge) {
        AddInk(band.bits.data(), band.box, band.RowBytes(), x, y, width, height, mask, rowBytes);
        band.marked = true;
        return;
    }
    const Rect16 box = {int16_t(x), int16_t(y), int16_t(x + width), int16_t(y + height)};
    const int bytes = (width + 31) / 32 * 4;
    std::vector<uint8_t, RTAllocator<uint8_t>> bits(size_t(bytes) * size_t(height), uint8_t(0xFF));
    AddInk(bits.data(), box, bytes, x, y, width, height, mask, rowBytes);
    DrawBits(HPS(presentationSpace), bits.data(), box);
}

void EndBand(RTWord presentationSpace) {
    const Band& band = TheBand();
    if (band.marked) DrawBits(HPS(presentationSpace), band.bits.data(), band.box);
    GpiSetColor(HPS(presentationSpace), band.savedColor);
}

// Returns 1 for a bitmap (`isDevice` is false), 3 for a printer, and 2 for any other device. But if `mode` is
// 1, returns 1 for a screen, too.
int32_t KindOfDevice(RTWord presentationSpace, RTBool isDevice, RTBool isPrinter, int32_t mode) {
    if (!isDevice) return 1;
    if (isPrinter) return 3;
    const HDC device = GpiQueryDevice(HPS(presentationSpace));
    return mode == 1 && DevQueryCaps(device, CAPS_TECHNOLOGY) == CAPS_TECH_RASTER_DISPLAY ? 1 : 2;
}

} // namespace

void PDTextRegisterBandOutput() {
    static constexpr FSOutputProcs kOutput = {BeginBand, DrawMask, EndBand};
    static constexpr FSBackendClient kClient = {&kOutput, KindOfDevice, 307200, 204800, 12288};
    FSSetBackendClientProcs(&kClient);
}
