/*
 * Connects the raster devices of clients to their pixels and to the conversion of colors.
 * Installation finds a device procedure by name, and resets and cleanup then reach the device as
 * messages to that procedure. The pixel map belongs to the client, so MapDevice checks it anew
 * whenever it is called and turns it into a canvas. A calibration lives in the memory of an
 * installed device or, for the one screen, in a static object, and ColorsOf looks in that order.
 * Other devices must be installed before they are calibrated, and the screen is handed out only
 * between DRWInit and the last DRWCleanup.
 */
#include "graphics/device.h"

#include <cstring>
#include <optional>
#include <utility>

using graphics::Canvas;
using graphics::Triple;

// --- The memory device ------------------------------------------------------------------

namespace {

struct Form {
    int16_t kind, bitsPerPixel;
    platform::PixelFormat format;
};
constexpr Form kForms[] = {
    {kDRWGray, 1, platform::PixelFormat::Mono},   {kDRWGray, 8, platform::PixelFormat::Gray8},
    {kDRWRGB, 16, platform::PixelFormat::Rgb565}, {kDRWRGB, 24, platform::PixelFormat::Rgb888},
    {kDRWRGB, 32, platform::PixelFormat::Rgb32},
};

int32_t MemoryDevice(DRWRasterDevice* device, int32_t message, const DRWPixelMap* pixels) {
    Canvas canvas;
    switch (message) {
    case kDRWDeviceInstall: return graphics::MapDevice(*device, &canvas);
    case kDRWDeviceReset:
    // Writes through to the client's own pixel map. The map is replaced before it is checked, so
    // after a failed reset MapDevice goes on refusing the device until it gets usable pixels.
    case kDRWDeviceLightReset: *device->data = *pixels; return graphics::MapDevice(*device, &canvas);
    case kDRWDeviceCleanup:
        // DRWDeviceColors holds plain numbers only, so its memory can be freed without a
        // destructor call. The null makes ColorsOf fall back to the screen.
        if (device->colors) device->memory.free(device->colors, device->memory.word);
        device->colors = nullptr;
        return 1;
    default: return 0;
    }
}

struct NamedDevice {
    const char* name;
    DRWDeviceProc procedure;
};
constexpr NamedDevice kDevices[] = {{"TARVO_LowResMemDevice", MemoryDevice}};

} // namespace

bool graphics::MapDevice(const DRWRasterDevice& device, Canvas* canvas) {
    const DRWPixelMap* pixels = device.data;
    if (!pixels || !pixels->data || pixels->right <= pixels->left || pixels->bottom <= pixels->top)
        return false;
    canvas->box = {pixels->left, pixels->top, pixels->right, pixels->bottom};
    if (Intersect(canvas->box, kEverywhere) != canvas->box) return false;
    const int64_t width = int64_t(pixels->right) - pixels->left;
    // A row must hold its pixels, rounded up to whole bytes: 9 pixels of 1 bit need (9 + 7) / 8 =
    // 2 bytes. The width has 64 bits so that the product can't overflow.
    if (pixels->rowBytes < (width * pixels->bitsPerPixel + 7) / 8) return false;
    for (const Form& form : kForms) {
        if (form.kind != pixels->kind || form.bitsPerPixel != pixels->bitsPerPixel) continue;
        canvas->data = static_cast<uint8_t*>(pixels->data);
        canvas->rowBytes = pixels->rowBytes;
        canvas->format = form.format;
        canvas->inverted =
            pixels->kind == kDRWGray && pixels->decode && pixels->decode[0] > pixels->decode[1];
        // Pixels of 32 bits need an address and a row length that are multiples of 4. The OR tests
        // both at once: with rowBytes = 6, bit 1 is set and the device is refused.
        return form.bitsPerPixel != 32 ||
               (reinterpret_cast<uintptr_t>(canvas->data) | uintptr_t(canvas->rowBytes)) % 4 == 0;
    }
    return false;
}

int32_t DRWInstallRasterDev(DRWRasterDevice* device, const char* name, const DRWMemObj* memory,
                            DRWPixelMap* data, DRWDeviceCleanupProc cleanup) {
    if (!device || !name || !memory || !data) return 0;
    for (const NamedDevice& known : kDevices) {
        if (std::strcmp(known.name, name) != 0) continue;
        *device = {known.procedure, cleanup, data, *memory, 1, nullptr};
        if (known.procedure(device, kDRWDeviceInstall, data)) return 1;
        device->installed = 0;
        return 0;
    }
    return 0;
}

int32_t DRWResetRasterDevLite(DRWRasterDevice* device, const Rect16* bounds, void* data, int32_t rowBytes) {
    if (!device || !device->installed || !bounds) return 0;
    DRWPixelMap pixels = *device->data;
    pixels.left = bounds->left;
    pixels.right = bounds->right;
    // Bounds may have either vertical direction, so top and bottom are sorted. Left and right are
    // not, and MapDevice refuses them if they are reversed.
    pixels.top = std::min(bounds->top, bounds->bottom);
    pixels.bottom = std::max(bounds->top, bounds->bottom);
    pixels.data = data;
    pixels.rowBytes = rowBytes;
    return device->procedure(device, kDRWDeviceLightReset, &pixels);
}

void DRWCleanupRasterDev(DRWRasterDevice* device) {
    if (!device || !device->installed) return;
    if (device->cleanup) device->cleanup(device);
    device->procedure(device, kDRWDeviceCleanup, nullptr);
    device->installed = 0;
}

// --- The screen ----------------------------------------------------------------------------
//
// There is only one screen, and its pixels are not accessible. `screen` has what all windows have in common:
// the depth of their pixels and their calibration.

namespace {
int starts = 0;

DRWPixelMap screenPixels = {0, 0, INT16_MAX, INT16_MAX, nullptr, 0, kDRWRGB, 32, nullptr, 0, nullptr};
// The calibration of the screen. DRWCleanup does not destroy it, because unfinished pictures can still refer
// to it.
std::optional<DRWDeviceColors> screenColors;
// `installed` stays 0, so resets and cleanup return before they would call the null procedure.
DRWRasterDevice screen = {nullptr, nullptr, &screenPixels, {}, 0, nullptr};
} // namespace

struct DRWGlobalRasDevIter {
    DRWRasterDevice* next;
};

uint8_t DRWInit() {
    ++starts;
    return 1;
}

void DRWCleanup() {
    if (starts > 0 && --starts == 0) screen.colors = nullptr;
}

int32_t DRWVersion() { return 1 << 16; }

DRWGlobalRasDevIter* DRWNewGlobalRasDevIter() {
    return new (std::nothrow) DRWGlobalRasDevIter{starts > 0 ? &screen : nullptr};
}

DRWRasterDevice* DRWNextGlobalRasDev(DRWGlobalRasDevIter* iterator) {
    return iterator ? std::exchange(iterator->next, nullptr) : nullptr;
}

void DRWDeleteGlobalRasDevIter(DRWGlobalRasDevIter* iterator) { delete iterator; }

// --- Calibration -------------------------------------------------------------------------------

const DRWDeviceColors& graphics::ColorsOf(const DRWRasterDevice* device) {
    return device && device->colors ? *device->colors : screen.colors ? *screen.colors : UncalibratedColors();
}

static int32_t Calibrate(DRWRasterDevice* device, int kind, const Fixed white[3],
                         const graphics::Matrix3& fromXYZ, const double exponents[3]) {
    if (!device || !device->data || device->data->kind != kind || white[1] != kFixedOne) return 0;
    const DRWDeviceColors colors({FixedToDouble(white[0]), 1, FixedToDouble(white[2])}, fromXYZ, exponents);
    if (device == &screen) {
        screenColors = colors;
        // DRWCleanup sets this pointer to null, so it must be set again even if screenColors
        // already had a value.
        screen.colors = &*screenColors;
    } else if (device->colors) {
        *device->colors = colors;
    } else {
        // An uninstalled device has no allocator to use. The block is freed by the cleanup
        // message, through the same memory object.
        void* block =
            device->installed ? device->memory.allocate(sizeof(colors), device->memory.word) : nullptr;
        if (!block) return 0;
        device->colors = new (block) DRWDeviceColors(colors);
    }
    return 1;
}

int32_t DRWCalibrateGrayDev(DRWRasterDevice* device, const DRWGrayDeviceCalibration* calibration) {
    const double exponent = FixedToDouble(calibration->invGamma),
                 exponents[3] = {exponent, exponent, exponent};
    // Only the middle row counts, so all three components become Y: the light 0.4, 0.5, 0.6 gives
    // 0.5, 0.5, 0.5.
    return Calibrate(device, kDRWGray, calibration->white, {{{}, {1, 1, 1}, {}}}, exponents);
}

int32_t DRWCalibrateRGBDev(DRWRasterDevice* device, const DRWRGBDeviceCalibration* calibration) {
    const Fixed* m = calibration->toRGB;
    // `m` holds the matrix for row vectors: red is X * m[0] + Y * m[3] + Z * m[6].
    auto row = [&](int i) {
        return Triple{FixedToDouble(m[i]), FixedToDouble(m[i + 1]), FixedToDouble(m[i + 2])};
    };
    const Fixed* gamma = calibration->invGamma;
    const double exponents[3] = {FixedToDouble(gamma[0]), FixedToDouble(gamma[1]), FixedToDouble(gamma[2])};
    return Calibrate(device, kDRWRGB, calibration->white, {{row(0), row(3), row(6)}}, exponents);
}
