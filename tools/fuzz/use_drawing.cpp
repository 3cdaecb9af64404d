// Draws a page twice: completely, as usual, and in slices on one of several other devices.
#include "docmodel/drawing/page_contents.h"
#include "docmodel/startup.h"
#include "fonts/glyphs/text_server.h"
#include "graphics/drawlib.h"
#include "support/memory.h"
#include "tools/fuzz/use.h"

#include <algorithm>
#include <map>

namespace {

struct Way {
    int16_t kind, bits;
    int pixels;     // width and height of the device
    double enlarge; // 1 if the page just fits
    int16_t smooth, greek;
    bool calibrated;
    uint8_t flags;
    bool purges; // whether to purge memory between the slices
};

constexpr Way kUsualWay = {kDRWRGB, 32, 400, 1, 1, 0, false, kDrawAnnots};
constexpr Way kOtherWays[] = {
    {kDRWRGB, 32, 160, 8, 1, 0, true, kDrawErase, false},
    {kDRWGray, 1, 300, 1, 0, 0, false, kDrawErase, true},
    {kDRWGray, 8, 64, 1, 1, 6, false, kDrawBlack, false},
    {kDRWRGB, 16, 200, 3, 0, 0, true, kDrawForCache, false},
    {kDRWRGB, 24, 100, 60, 1, 0, false, kDrawXObjects, true},
};

constexpr int kMostSlices = 6;

const DRWMemObj kMemory = {[](int32_t size, RTWord) { return RTmalloc(size); },
                           [](void* block, RTWord) { RTfree(block); }, 0};

// Returns a white bitmap for a device with the properties in `way`. Keeps the memory of the bitmap for the
// next call, because allocating it each time would take too long.
DRWPixelMap PixelsOf(const Way& way) {
    static std::map<const Way*, std::vector<uint8_t>> kept;
    const int32_t rowBytes = (way.pixels * way.bits + 31) / 32 * 4;
    std::vector<uint8_t>& bytes = kept[&way];
    bytes.assign(size_t(rowBytes) * size_t(way.pixels), 0xFF);
    return {0, 0, way.pixels, way.pixels, bytes.data(), rowBytes, way.kind, way.bits};
}

using PortPtr = std::unique_ptr<DRWPort, decltype(&DRWDeletePort)>;
using TextServerPtr = std::unique_ptr<FSTextServer, decltype(&FSTextServerDestroy)>;

// Calls `draw` with a port that shows the middle of the page on a device with the properties in `way`.
template <class Draw> void DrawOnDevice(PDPage* page, const Way& way, Draw draw) {
    PDPrefSetAntialiasLevel(way.smooth);
    PDPrefSetGreekLevel(way.greek);
    PDPrefSetCalColor(way.calibrated);

    DRWPixelMap pixels = PixelsOf(way);
    DRWRasterDevice device = {};
    if (!DRWInstallRasterDev(&device, "TARVO_LowResMemDevice", &kMemory, &pixels, nullptr)) return;
    const AtExit cleanUp([&] { DRWCleanupRasterDev(&device); });
    const PortPtr port(DRWNewRasterPort(&kMemory, 0, 0, &device), DRWDeletePort);
    if (!port) return;
    const TextServerPtr text(FSTextServerCreateBitmap(), FSTextServerDestroy);

    Fixed width, height;
    PDPageGetSize(page, &width, &height);
    const double longer = std::max({FixedToDouble(width), FixedToDouble(height), 100.0});
    const Fixed zoom = DoubleToFixed(way.enlarge * way.pixels / longer);
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    FixedMatrixPostTranslate(&matrix, -(width / 2), -(height / 2));
    FixedMatrixPostScale(&matrix, zoom, zoom);
    FixedMatrixPostTranslate(&matrix, IntToFixed(way.pixels / 2), IntToFixed(way.pixels / 2));
    DRWConcat(port.get(), &matrix, 0);
    draw(port.get(), text.get(), zoom);
}

void DrawWhole(PDPage* page, const Way& way) {
    DrawOnDevice(page, way, [&](DRWPort* port, FSTextServer* text, Fixed zoom) {
        PDPageDrawContents(page, port, text, zoom, way.flags, nullptr, nullptr, 0);
    });
}

// Draws a page in slices. `stop` ends each of the first kMostSlices slices as soon as possible, and the next
// slice draws the rest of the page. The time limit is so long that it never ends a slice, because the same
// input must always have the same effect.
void DrawInSlices(PDPage* page, const Way& way) {
    constexpr int32_t kAnHour = 3'600'000;
    DrawOnDevice(page, way, [&](DRWPort* port, FSTextServer* text, Fixed zoom) {
        const PDContentPtr content(PDPageAcquireContent(page));
        const AtExit reset([&] { PDContentResetDrawing(content.get()); });
        const PDPollProc stop = [](RTWord slice) -> RTBool { return slice < kMostSlices; };
        for (int slice = 0; !PDContentDraw(content.get(), port, text, zoom, way.flags, kAnHour, nullptr,
                                           nullptr, 0, stop, slice);
             slice++) {
            if (way.purges) PDFreeMemory(INT32_MAX);
        }
    });
}

} // namespace

void UseDrawing(PDPage* page, size_t choice) {
    RTIgnoreErrors([&] { DrawWhole(page, kUsualWay); });
    DrawInSlices(page, kOtherWays[choice % std::size(kOtherWays)]);
}
