/*
 * Draws document pages as pixels through the core's bitmap port, either onto a printer's
 * presentation space or into an off-screen bitmap that becomes a metafile. Both routes end in
 * PrintPageRaster and differ in the matrix they pass: PrintPageLayout centers the page on the
 * paper, while PictureOf stretches it to the bitmap. A print job also passes its PrintJobShared,
 * through which drawing can be canceled and the trouble of one page is recorded without ending the
 * loop. The metafile route has no job, so a failure there is reported only by the return value.
 */
#include "shell/print/raster_pages.h"

#include "docmodel/drawing/page_contents.h"
#include "docmodel/startup.h"
#include "fonts/glyphs/text_server.h"
#include "graphics/drawlib.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/metafile.h"
#include "platform/windows/drawing/offscreen.h"
#include "print/fonts/font_manager.h"
#include "shell/dialogs/spaces.h"
#include "shell/print/print.h"
#include "shell/print/print_job.h"
#include "shell/utilities.h"
#include "support/notifications.h"
#include "viewer/doc/printing.h"

#include <algorithm>
#include <utility>

namespace shell {

namespace {

struct Size {
    double width, height;
    // A square counts as not upright.
    bool IsUpright() const { return height > width; }
};

Size SizeOf(PDPage* page) {
    Fixed width, height;
    PDPageGetSize(page, &width, &height);
    // The lower limit of 1 keeps the later divisions by the page size valid even for an empty
    // page.
    return {std::max(1.0, FixedToDouble(width)), std::max(1.0, FixedToDouble(height))};
}

double PixelsPerPoint(HPS space, DeviceCapability resolution) {
    // The device reports pixels per meter. An inch is 254/10000 of a meter and holds 72 points, so
    // 10000 pixels per meter are 254 per inch and about 3.53 per point.
    return DevQueryCaps(GpiQueryDevice(space), resolution) * 254 / 10000 / 72.0;
}

// Makes the core draw all text and images, even those that the user has chosen to leave out on the screen.
// The destructor restores these settings.
class FullDetail {
public:
    // The members below are initialized before this body runs, so they hold the user's settings
    // and not the ones made here.
    FullDetail() {
        PDPrefSetGreekLevel(0);
        PDPrefSetLargeImages(true);
    }
    ~FullDetail() {
        PDPrefSetGreekLevel(greekLevel_);
        PDPrefSetLargeImages(largeImages_);
    }
    FullDetail(const FullDetail&) = delete;

private:
    const int16_t greekLevel_ = PDPrefGetGreekLevel();
    const RTBool largeImages_ = PDPrefGetLargeImages();
};

// Prints one page. Stores an error in `job`, so that the job can continue with the next page.
void PrintPage(PrintJobShared& job, int32_t index) {
    // RTTry catches what the drawing raises, so this announcement is always followed by the
    // matching one below.
    PDDocWillPrintPageBROADCAST(job.doc, index, nullptr);
    const RTErrorCode error = RTTry([&] {
        const PDPagePtr page(PDDocAcquirePage(job.doc, index));
        const FixedMatrix matrix = PrintPageLayout(job.space, page.get(), job.state.shrinkToFit);
        // A failure of the graphics library raises nothing. It only leaves a text for the user,
        // and the page is still finished normally.
        if (!PrintPageRaster(page.get(), job.space, matrix, &job)) job.alertText = kTextCannotDraw;
        job.CheckPage(page.get());
    });
    if (error) job.error = error;
    PDDocDidPrintPageBROADCAST(job.doc, index, nullptr, error);
}

// Draws a page into a new bitmap with the size of `bounds`. Returns an empty object if this fails.
platform::OffscreenBitmap PictureOf(PDPage* page, const RECTL& bounds) {
    platform::OffscreenBitmap picture(bounds.xRight, bounds.yTop,
                                      platform::OffscreenBitmap::Pixels::OnePerUnit);
    if (!picture) return {};
    // Drawing the page adds only its own marks, so the paper has to be painted first.
    WinFillRect(picture.Space(), &bounds, CLR_WHITE);
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    const Size size = SizeOf(page);
    // The two directions are scaled separately, so the page fills the bitmap exactly even if the
    // proportions differ. A page 612 points wide in 1224 pixels gets the factor 2.
    FixedMatrixPostScale(&matrix, DoubleToFixed(bounds.xRight / size.width),
                         DoubleToFixed(bounds.yTop / size.height));
    if (!PrintPageRaster(page, picture.Space(), matrix, nullptr)) return {};
    return picture;
}

} // namespace

FixedMatrix PrintPageLayout(HPS space, PDPage* page, bool shrinkToFit) {
    int32_t columns, rows;
    GpiQueryPS(space, &columns, &rows);
    double scaleX = PixelsPerPoint(space, CAPS_HORIZONTAL_RESOLUTION),
           scaleY = PixelsPerPoint(space, CAPS_VERTICAL_RESOLUTION);
    // The paper is measured in points here, so that it can be compared with the page.
    const Size paper = {columns / scaleX, rows / scaleY};
    Size size = SizeOf(page);

    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    // A page that fits is never turned, even if the paper lies the other way.
    const bool fits = size.width <= paper.width && size.height <= paper.height;
    if (!fits && size.IsUpright() != paper.IsUpright()) {
        // The turn takes (x, y) to (y, width - x). For a page of 792 by 612, (0, 0) goes to (0,
        // 792) and (792, 612) to (612, 0), so no coordinate becomes negative. The shift needs the
        // width before the swap below.
        const FixedMatrix upright = matrix,
                          quarterTurn = {0, -kFixedOne, kFixedOne, 0, 0, DoubleToFixed(size.width)};
        FixedMatrixConcat(&matrix, &quarterTurn, &upright);
        std::swap(size.width, size.height);
    }
    if (shrinkToFit) {
        // The 1.0 prevents enlarging, and one factor for both directions keeps the proportions. A
        // page of 842 by 1191 on paper of 595 by 842 gets min(1, 0.7066, 0.7070) = 0.7066.
        const double factor = std::min({1.0, paper.width / size.width, paper.height / size.height});
        scaleX *= factor, scaleY *= factor;
    }
    FixedMatrixPostScale(&matrix, DoubleToFixed(scaleX), DoubleToFixed(scaleY));
    // Half of the free space goes to each side: 2400 columns and a page 1836 pixels wide give a
    // shift of 282. For a page larger than the paper the shift is negative, and it overhangs
    // equally on both sides.
    FixedMatrixPostTranslate(&matrix, IntToFixed(int32_t(columns - size.width * scaleX) / 2),
                             IntToFixed(int32_t(rows - size.height * scaleY) / 2));
    return matrix;
}

bool PrintPageRaster(PDPage* page, HPS space, const FixedMatrix& matrix, PrintJobShared* job) {
    // The text must be drawn into the same bitmap as the rest of the page. A text server for the presentation
    // space could pass plain text to the device instead.
    const std::unique_ptr<FSTextServer, decltype(&FSTextServerDestroy)> text(FSTextServerCreateBitmap(),
                                                                             FSTextServerDestroy);
    const std::unique_ptr<DRWPort, decltype(&DRWDeletePort)> port(DRWNewBitmapPort(space, &portMemory, 0),
                                                                  DRWDeletePort);
    if (!port || !text) return false;
    DRWConcat(port.get(), &matrix, 0);

    FixedRect crop, onPaper;
    Rect16 clip;
    PDPageGetCropBox(page, &crop);
    FixedMatrixTransformRect(&onPaper, &matrix, &crop);
    FixedRectToEncRect16(&onPaper, &clip);
    DRWCacheClip(port.get(), &clip);

    // This must live until the drawing is done, because its destructor brings back the user's
    // settings.
    const FullDetail detail;
    WFSetBackdoorScaling(1);
    // The core polls this while it draws, and true stops it. The job travels as the plain word
    // passed along with the procedure.
    const PDPollProc cancel = [](RTWord data) -> RTBool {
        return !AddressOf<PrintJobShared>(data)->Continues();
    };
    PDPageDrawContents(page, port.get(), text.get(), kFixedOne, kDrawAnnots | kDrawPrinting, nullptr,
                       job ? cancel : nullptr, WordOf(job));
    return !DRWGetError(port.get());
}

bool PrintRasterPages(PrintJobShared& job) {
    // Pages in the job's state count from 1, those of the core from 0. If the last page is below
    // the first, the job runs backward: 5 to 3 prints 5, 4, 3 and ends with `page` at 2.
    const int32_t first = job.state.firstPage, last = job.state.lastPage, step = last < first ? -1 : 1;
    PDDocWillPrintPagesBROADCAST(job.doc, first - 1, last - 1, 0, false);
    int32_t page = first;
    const RTErrorCode error = RTTry([&] {
        // The end is tested first, so BeginPage is not called for a page beyond the range.
        for (; page != last + step && job.BeginPage(page); page += step) {
            PrintPage(job, page - 1);
            // Leaving here skips the step, so `page` does not reach the end value and the function
            // returns false, even after the last page.
            if (!DevNewFrame(job.printer)) break;
        }
    });
    // An error that ended the loop takes precedence over one that PrintPage stored. It is raised
    // again only after this announcement.
    PDDocDidPrintPagesBROADCAST(job.doc, first - 1, last - 1, error ? error : job.error);
    if (error) Raise(error);
    return page == last + step;
}

bool PrintToMetafile(PDDoc* doc, const UIDocPrintParams& params) {
    constexpr int64_t kMostBytes = 4 << 20;
    const auto& record = *static_cast<const UILPrintRecord*>(params.platformRecord);
    const auto [x1, y1, x2, y2] = params.rect;
    // The subtraction is done in 64 bits, so that distant corners cannot overflow.
    int64_t width = int64_t(x2) - x1, height = int64_t(y2) - y1;
    if (width <= 0 || height <= 0) return false;
    const int64_t pixelsPerByte = record.colors < 2 ? 8 : 1;
    // Both sides are halved together until they fit. At one byte per pixel, 3000 by 2000 needs
    // 6000000 bytes, more than the 4194304 allowed, and becomes 1500 by 1000. At eight pixels per
    // byte it stays as it is. Rounding up keeps a side from reaching 0.
    while (std::max(width, height) > INT16_MAX || width * height / pixelsPerByte > kMostBytes)
        width = (width + 1) / 2, height = (height + 1) / 2;

    PDDocReadAheadPages(doc, params.firstPage, 1);
    const PDPagePtr page(PDDocAcquirePage(doc, params.firstPage));
    const RECTL bounds = {0, 0, int32_t(width), int32_t(height)};
    const platform::OffscreenBitmap picture = PictureOf(page.get(), bounds);
    if (!picture) return false;
    const auto flipped = [&](int32_t y) { return int32_t(int64_t(record.height) - y); };
    // Flipping exchanges the lower and upper edge, so y1 and y2 change places. With a height of
    // 1000, the range 100 to 300 becomes 700 to 900.
    const RECTL target = record.height ? RECTL{x1, flipped(y2), x2, flipped(y1)} : RECTL{x1, y1, x2, y2};
    const HMF metafile = UILBitmapToMetafile(picture.Bitmap(), &bounds, &target);
    if (!metafile) return false;
    // Saving successfully also gives up the handle, so the metafile is deleted only if saving
    // fails.
    if (GpiSaveMetaFile(metafile, record.metafile)) return true;
    GpiDeleteMetaFile(metafile);
    return false;
}

} // namespace shell
