#include "content/draw/images.h"

#include "content/device_matrix.h"
#include "content/draw/colors.h"
#include "content/draw/culling.h"
#include "content/draw/draw.h"
#include "content/draw/image_source.h"
#include "content/draw/inline_image.h"
#include "content/draw/mask_clip.h"
#include "content/draw/operators.h"
#include "content/draw/port_state.h"
#include "content/draw/smooth_scan.h"
#include "objects/containers.h"
#include "platform/control/clock.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <utility>

namespace {

constexpr int64_t kLargeImage = 0x20000;
constexpr int32_t kBandBytes = 0xC000, kArrivingBandBytes = 0x4000;

std::unique_ptr<PDImageCache> imageCache;

// --- Rows --------------------------------------------------------------------------------

// Converts rows to the form that the port needs, and draws them.
class Rows {
public:
    Rows(const PDContentMachine* machine, const PDImageRec& image, const PDImageSize& size);
    void Draw(DRWPort* port, const uint8_t* data, int32_t firstRow, int32_t count);

private:
    void SetPalette(const PDImageRec& image);

    const int32_t height_;
    DRWPixelMap map_ = {};
    uint32_t flags_ = kDRWImageFloatMatrix;
    Fixed decode_[8];
    uint8_t palette_[256 * 4];
    PDScanSmoother smoother_;
};

Rows::Rows(const PDContentMachine* machine, const PDImageRec& image, const PDImageSize& size)
    : height_(size.height), smoother_(PDDrawSmoothFactor(machine, image)) {
    map_.right = size.width;
    map_.rowBytes = size.rowBytes;
    map_.kind = int16_t(PDColorSpacePortKind(image.family));
    map_.bitsPerPixel = int16_t(image.samplesPerPixel * image.bitsPerComponent);
    if (image.hasDecode) map_.decode = std::copy_n(image.decode, 8, decode_) - 8;
    if (!image.interpolate) flags_ |= kDRWImageBlocks;
    if (image.imageMask) {
        flags_ |= kDRWImageMask;
        return;
    }
    if (image.samplesAre != PDImageRec::Plain) SetPalette(image);
    if (machine->calColor && image.family != atom::DeviceGray && image.family != atom::DeviceRGB)
        flags_ |= kDRWImageCalibrated;
}

void Rows::SetPalette(const PDImageRec& image) {
    map_.paletteCount = image.hival + 1;
    map_.palette = palette_;
    if (image.components == 3) {
        for (int i = 0; i <= image.hival; i++)
            std::copy_n(&image.lookup[size_t(3 * i)], 3, palette_ + 4 * i + 1);
    } else {
        std::copy(image.lookup.begin(), image.lookup.end(), palette_);
    }
    if (image.samplesAre != PDImageRec::Tints) return;
    // The port decodes each sample to an index into the palette of 256 tints. So the range of the decoded
    // values is changed from 0 ... 1 to 0 ... 255.
    if (!image.hasDecode) decode_[0] = 0, decode_[1] = kFixedOne;
    for (int i = 0; i < 2; i++) decode_[i] = FixedMul(decode_[i], IntToFixed(image.hival));
    map_.decode = decode_;
}

void Rows::Draw(DRWPort* port, const uint8_t* data, int32_t firstRow, int32_t count) {
    if (count < 1) return;
    map_.top = firstRow;
    map_.bottom = firstRow + count;
    map_.data = const_cast<uint8_t*>(data); // the port only reads the data
    if (smoother_.IsNeeded()) return smoother_.Draw(port, map_, height_, flags_);
    const FloatMatrix matrix = {1.0f / float(map_.right), 0, 0, -1.0f / float(height_), 0, 1};
    DRWImage(port, &map_, &matrix, flags_);
}

// --- Bands -------------------------------------------------------------------------------

// The time in milliseconds for which the user cannot interrupt an image that is decoded for the cache.
// Otherwise each step of the mouse wheel would restart the decoding, and the user would never see the image.
constexpr uint64_t kCachingTime = 120;

// The progress of an image that is drawn in several slices.
struct Progress : RTAllocated {
    Progress(PDContentMachine* machine, const PDImageRec& image, DRWPort* target)
        : port(target), source(image, machine->serial, BandsOf(machine, image),
                               machine->HasFlag(kRunNoImageCache) ? nullptr : imageCache.get(),
                               SamplesPerPixel(machine, image)),
          rows(machine, image, source.Size()), portLevel(DRWCurrentGStateLevel(machine->port)) {}

    static int SamplesPerPixel(const PDContentMachine* machine, const PDImageRec& image) {
        const PDSamplesPerPixel samples = PDDrawSamplesPerPixel(machine->port, image);
        return int(
            std::clamp<double>(std::min(samples.across, samples.down), 1, PDImageReducer::kMaxReduction));
    }

    static PDImageSrc::Bands BandsOf(const PDContentMachine* machine, const PDImageRec& image) {
        const int32_t bytes = machine->progressiveFile ? kArrivingBandBytes : kBandBytes;
        if (image.bitsPerComponent == 1 && image.samplesPerPixel == 1)
            return {bytes, PDScanSmoother::kBandRows, PDScanSmoother::kBandRows};
        return {bytes, 2, 1};
    }

    DRWPort* const port;
    PDImageSrc source;
    Rows rows;
    const uint64_t start = platform::Milliseconds();
    int32_t portLevel;         // how many graphics states the machine's port had before the image
    bool isBackground = false; // the area below the image was not made white
    bool wasVisible = false;   // whether the last band was visible
};

void PDImageSrcAbortProc(PDContentMachine*, void* data) { delete static_cast<Progress*>(data); }

// Returns whether a band touches the area to be drawn. Always returns true in forms and glyphs.
bool IsVisible(PDContentMachine* machine, double height, const PDImageSrc::Band& band) {
    const PDDrawState& state = machine->State();
    if (state.noCullDepth > 0) return true;
    const DoubleBox box =
        state.ctm.Around({0, 1 - (band.firstRow + band.rowCount) / height, 1, 1 - band.firstRow / height});
    const Rect16& clip = state.clipBox;
    return box.left < clip.right && clip.left < box.right && box.bottom < clip.top && clip.bottom < box.top;
}

void ReportShort(PDContentMachine* machine, PDImageRec* image) {
    if (!std::exchange(image->isReported, true)) PDContentReport(machine, kContentImageShort);
}

// Sets the port's current path to a rectangle that covers the image from its lower edge up to `top`. The
// height of the image is 1.
void TracePlace(DRWPort* port, Fixed top) {
    const FixedPoint corners[] = {{0, 0}, {kFixedOne, 0}, {kFixedOne, top}, {0, top}};
    DRWNewPath(port);
    DRWMoveTo(port, &corners[0]);
    for (int i = 1; i < 4; i++) DRWLineTo(port, &corners[i]);
    DRWClosePath(port);
}

void PDDrawImagePlaceholder(DRWPort* port, const DRWColor& color, Fixed top = kFixedOne) {
    DRWSetColor(port, &color);
    TracePlace(port, top);
    DRWFill(port);
}

// Draws a gray outline in place of an image that is mostly transparent, or that has a mask and cannot be
// drawn. Unlike a gray area, an outline does not hide what is below the image.
void DrawFrame(PDContentMachine* machine) {
    PDDrawFlushErase(machine);
    const PDPortState state(machine->port);
    DRWSetColor(machine->port, &kHalfGray);
    DRWSetLineWidth(machine->port, 0);
    TracePlace(machine->port, kFixedOne);
    DRWStroke(machine->port);
}

// Draws bands until the image or the time slice ends. Returns true if the image has ended.
bool PDDrawImageBands(PDContentMachine* machine, PDImageRec* image, Progress* progress) {
    constexpr DRWColor kWhite = {0, kFixedOne, kDRWGray, 0, {kFixedOne}};
    for (;;) {
        const bool mayStop =
            !progress->source.IsFillingCache() || platform::Milliseconds() - progress->start > kCachingTime;
        if (mayStop && PDContentMachinePollCancel(machine, true)) return false;
        const bool isDecoded = progress->source.IsDecoding();
        const PDImageSrc::Band band = progress->source.Read();
        const PDImageSize& size = progress->source.Size();
        const bool isVisible = IsVisible(machine, size.height, band);
        if (isDecoded)
            machine->tools->work.Spend(PDWorkLimit::OfDecodedRows(
                band.rowCount * int64_t(image->height) / size.height, image->bytesPerRow));
        if (isVisible) progress->rows.Draw(progress->port, band.data, band.firstRow, band.rowCount);
        if (band.isShort) {
            const int32_t missing = size.height - band.firstRow - band.rowCount;
            if (progress->isBackground)
                PDDrawImagePlaceholder(progress->port, kWhite, FixedDiv(missing, size.height));
            ReportShort(machine, image);
            return true;
        }
        if (band.isLast) return true;
        // The visible rows of an image follow each other. After the last visible row, only the cache needs
        // more rows.
        const bool wasVisible = std::exchange(progress->wasVisible, isVisible);
        if (wasVisible && !isVisible && !progress->source.IsFillingCache()) return true;
        if (PDDrawIsRangeStop(machine) && machine->xobjectStop.IsImageLate(platform::Milliseconds()))
            Raise(kErrorNotThereYet);
        if (machine->slice.IsLate() || (mayStop && machine->slice.MustYield())) return false;
    }
}

// --- Images ------------------------------------------------------------------------------

// Makes the update area white before `image` is drawn, if that must still be done (see PDDrawFlushErase).
// Returns true if the area was left as it is instead, because the image covers all of it.
bool PrepareBackground(PDContentMachine* machine, const PDImageRec& image) {
    if (!machine->pendingErase) return false;
    const Rect16 &area = machine->updateRect, &box = image.box;
    const bool covers = !image.imageMask && !image.hasMask && !LumObjIsNull(image.object) &&
                        machine->State().ctm.IsUpright() && !machine->xobjectStop.IsSet() &&
                        area.left > box.left && area.right < box.right && area.bottom > box.bottom &&
                        area.top < box.top;
    if (covers) machine->pendingErase.reset();
    PDDrawFlushErase(machine);
    return covers;
}

// Makes the mask of an image a clip of the port. If the mask cannot be used, the image is drawn without it.
void ClipToMask(PDContentMachine* machine, const PDImageRec& image) {
    const RTErrorCode error = RTTryRead([&] {
        PDImageRec mask;
        PDImageReadMask(&mask, image);
        PDDrawClipToMask(machine, [&](DRWPort* port) {
            Progress progress(machine, mask, port);
            progress.isBackground = true; // so that missing rows become white, which is opaque
            while (!PDDrawImageBands(machine, &mask, &progress) && !machine->canceled) continue;
        });
    });
    if (error) PDContentReportSimplified(machine, kContentMaskDropped);
}

// Prepares the port for an image, and clips it to the image's mask if there is one. For an image mask, sets
// the fill color, in which the mask is painted. For any other image, sets the calibration of its color space.
// Returns false if the image cannot be drawn.
bool Prepare(PDContentMachine* machine, const PDImageRec& image) {
    if (image.hasMask) ClipToMask(machine, image);
    if (!image.imageMask) return PDDrawApplyCalibration(machine, image.baseSpace);
    PDDrawSetFillColor(machine);
    return true;
}

void DrawFromMemory(PDContentMachine* machine, PDImageRec* image) {
    const PDPortState state(machine->port);
    if (!Prepare(machine, *image)) return;
    const int64_t rows = int64_t(image->samples.size()) / image->bytesPerRow;
    const PDImageSize size = PDImageReducer::SizeOf(*image, 1);
    Rows(machine, *image, size).Draw(machine->port, image->samples.data(), 0, int32_t(rows));
}

void Finish(PDContentMachine* machine) {
    if (!machine->continuation.abort) return;
    PDRestorePort(machine->port, static_cast<Progress*>(machine->continuation.data)->portLevel);
    PDContentMachineAbortContinuation(machine);
}

void Begin(PDContentMachine* machine, const PDImageRec& image, bool isBackground) {
    if (PDDrawIsRangeStop(machine)) machine->xobjectStop.BeginImage(platform::Milliseconds());
    auto* progress = new Progress(machine, image, machine->port);
    progress->isBackground = isBackground;
    machine->continuation = {progress, PDImageSrcAbortProc};
    DRWGSave(machine->port);
    if (!Prepare(machine, image)) Finish(machine);
}

// Draws the next bands, until the image or the time slice ends.
void GoOn(PDContentMachine* machine, PDImageRec* image) {
    if (!machine->continuation.abort) return;
    const bool isDone = PDDrawImageBands(machine, image, static_cast<Progress*>(machine->continuation.data));
    if (isDone || machine->canceled) Finish(machine);
}

} // namespace

void PDDrawImage(PDContentMachine* machine, PDImageRec* image) {
    const bool isBegun = machine->continuation.abort != nullptr;
    const PDSeeThrough::Paint paint =
        isBegun ? PDSeeThrough::Paint::Solid : machine->State().seeThrough.Images();
    if (paint == PDSeeThrough::Paint::Hairline) DrawFrame(machine);
    if (paint != PDSeeThrough::Paint::Solid) return;
    const bool isBackground = !isBegun && PrepareBackground(machine, *image);
    if (!isBegun) {
        if (machine->HasFlag(kRunDefaultColor)) return PDDrawImagePlaceholder(machine->port, kDefaultColor);
        if (!PDGetDrawPreferences()->largeImages && image->totalBytes > kLargeImage)
            return PDDrawImagePlaceholder(machine->port, kHalfGray);
        if (LumObjIsNull(image->object)) return DrawFromMemory(machine, image);
    }
    const RTErrorCode error = RTTry([&] {
        if (!isBegun) Begin(machine, *image, isBackground);
        GoOn(machine, image);
    });
    if (!error) return;
    Finish(machine);
    const bool lacksMemory = error == kErrorOutOfMemory; // only this image is affected
    if ((RTIsTransient(error) && !lacksMemory) || error == kErrorListFull) Raise(error);
    PDContentReport(machine, error == kErrorUnknownFilter ? kContentImageFilter : error);
    if (isBackground || PDImageIsSolid(*image))
        PDDrawImagePlaceholder(machine->port, kHalfGray);
    else
        DrawFrame(machine);
}

bool PDDrawIsRangeStop(const PDContentMachine* machine) {
    return machine->xobjectStop.IsHere() && machine->progressiveFile && machine->HasFlag(kRunArriving);
}

void PDDrawInitImageCache(int32_t bytes) {
    if (bytes > 0 && !imageCache) imageCache = std::make_unique<PDImageCache>(bytes);
}
void PDDrawForgetDocument(int32_t serial) {
    if (imageCache) imageCache->RemoveDocument(serial);
}
void PDImageCacheDispose() { imageCache.reset(); }

static void DrawInlineImage(PDContentMachine* machine, PDOperator) {
    const int16_t element = machine->NextInt16();
    const auto* ref = machine->segment->At<PDXObjectRef>(uint16_t(element));
    auto* image = static_cast<PDImageRec*>(machine->XObject(ref));
    if (machine->Does(PDWork::Boxes)) PDBoundsOfXObject(machine, image);
    if (machine->Does(PDWork::Elements))
        machine->client.element(machine, kElementInlineImage, uint16_t(element), nullptr,
                                machine->client.data);
    if (machine->IsDrawing() && PDDrawIsWanted(machine, image->box)) PDDrawImage(machine, image);
}

void PDSetImageOperators() {
    PDContentSetInlineImageCheck(PDCheckInlineImage);
    PDContentSetExecute({{op::InlineImage, DrawInlineImage}});
}
