// Measures one page of the thumbnail pane and draws it with its number.
#include "docmodel/drawing/page_contents.h"
#include "docmodel/pages/thumbnails.h"
#include "docmodel/pages/transitions.h"
#include "graphics/drawlib.h"
#include "support/files/read_mode.h"
#include "support/util.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/base/geometry.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/thumbnail_record.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

namespace viewer {
namespace {

// Turns a page number into a picture and a number label placed in the page's cell, and paints
// both. FindSource decides what the picture is made from, and Place fits it into the cell.
// Measuring and drawing both go through these two, so clicks are tested against rectangles
// computed in the same way as the painted ones. If data has yet to arrive, kErrorNotThereYet
// leaves FindSource, and the caller can try again later.
constexpr int32_t kDefaultSize = 70;
constexpr int32_t kLabelGap = 4, kLabelHeight = 13, kLabelPadding = 8;
constexpr Fixed kPlaceholderGray = 0xC0C0;

// RenderPage sets this right before it draws, and DrawThumbCancelProc compares it with the clock.
uint32_t renderDeadline = 0; // in ticks

struct PDThumbReleaser {
    void operator()(PDThumb* thumb) const { PDThumbRelease(thumb); }
};

// What the picture of a page is made from, and the size of the picture before it is reduced to fit the page's
// cell.
struct Source {
    Thumbnail::Kind kind = Thumbnail::kNoPage;
    std::unique_ptr<PDThumb, PDThumbReleaser> stored;
    PDPagePtr page;
    int32_t width = kDefaultSize, height = kDefaultSize;
    // `scale` leads from page points to picture pixels, and the frame on the current thumbnail is
    // computed with it. `drawScale` is applied while drawing; it differs for a stored picture,
    // which already consists of pixels.
    Fixed scale = ThumbnailGrid::scale, drawScale = ThumbnailGrid::scale;
};

// --- Measuring ----------------------------------------------------------------------------

void ScaledPageSize(PDPage* page, int32_t* width, int32_t* height) {
    // Rounds down: at a scale of 1/8, a page of 612 x 792 points becomes 76 x 99 pixels.
    Fixed pageWidth, pageHeight;
    PDPageGetSize(page, &pageWidth, &pageHeight);
    *width = FixedFloor(FixedMul(pageWidth, ThumbnailGrid::scale));
    *height = FixedFloor(FixedMul(pageHeight, ThumbnailGrid::scale));
}

// Returns the page that the page view shows, or null if its number is not `page`. If `page` is -1, the number
// does not matter.
PDPage* PageInPageView(UIDoc* doc, int32_t page) {
    UIPageView* pageView = UIDocGetPageView(doc);
    return pageView && (page < 0 || page == UIPageViewGetPageNum(pageView)) ? UIPageViewGetPage(pageView)
                                                                            : nullptr;
}

// Finds out what the picture of a page is made from. For a file from a server, only stored pictures are used,
// so that no page is loaded just for its thumbnail.
Source ReadSource(UIDoc* doc, int32_t page) {
    PDDoc* pdDoc = UIDocGetPDDoc(doc);
    const bool arriving = RTFileIsServed(PDDocGetFile(pdDoc));
    Source source;
    source.stored.reset(PDDocAcquireThumb(pdDoc, page));
    // The page is acquired even if there is a stored picture, because DrawThumbnail asks it
    // whether it is hidden.
    if (!arriving) source.page.reset(PDDocAcquirePage(pdDoc, page));

    if (source.stored) {
        int16_t width, height;
        PDThumbGetSize(source.stored.get(), &width, &height);
        source.kind = Thumbnail::kStored;
        source.width = width;
        source.height = height;
        source.drawScale = kFixedOne;
        // The frame needs the true ratio, but only for the page in the page view, so no other page
        // is loaded to find it. The rest keep the general scale.
        if (PDPage* shown = PageInPageView(doc, page)) {
            Fixed pageWidth, pageHeight;
            PDPageGetSize(shown, &pageWidth, &pageHeight);
            source.scale = FixedDiv(IntToFixed(width), pageWidth);
        }
    } else if (arriving) {
        source.kind = Thumbnail::kUnavailable;
    } else if (source.page) {
        source.kind = PrefFlag(kPrefDrawMissingThumbs) ? Thumbnail::kRendered : Thumbnail::kPlaceholder;
        ScaledPageSize(source.page.get(), &source.width, &source.height);
    }
    // With neither a stored picture nor a page, the kind is still kNoPage, for which DrawPicture
    // paints nothing.
    return source;
}

Source FindSource(UIThumbView* pane, int32_t page) {
    // While the page view waits for data, a thumbnail may ask for more only if its cell is in
    // sight and the pane's view is valid.
    if (PageViewIsWaitingForData(pane->doc) && !(ThumbCellIsInSight(pane, page) && UIViewIsValid(pane->view)))
        Raise(kErrorNotThereYet);
    PDDocReadAheadThumbs(UIDocGetPDDoc(pane->doc), page, 1);

    Source source;
    if (const RTErrorCode error = RTTry([&] { source = ReadSource(pane->doc, page); })) {
        // This is a delay rather than a failure: DrawCells stops at this page and starts with it
        // again next time.
        if (error == kErrorNotThereYet) Raise(error);
        // DoDraw sets `drawing`, so a failure while painting shows no alert, only the gray area.
        if (!pane->drawing) UIDocAlertError(pane->doc, kAlertContextThumbnails, error);
        source.kind = Thumbnail::kUnavailable;
    }
    if (source.kind != Thumbnail::kUnavailable) return source;

    // The page's size is not known. Assume the size of the page in the page view, because most pages of a
    // document are equally large.
    if (PDPage* shown = PageInPageView(pane->doc, -1); shown && pane->placeholderWidth == 0)
        ScaledPageSize(shown, &pane->placeholderWidth, &pane->placeholderHeight);
    // The size is kept in the pane, so unavailable pages stay equally large when the page view
    // moves on. SetDoc and UIThumbViewSetScale reset it to 0.
    if (pane->placeholderWidth > 0) {
        source.width = pane->placeholderWidth;
        source.height = pane->placeholderHeight;
    }
    return source;
}

std::string LabelText(int32_t page) {
    const int32_t number = page + 1;
    // Index 0 gives " 1 " and index 1004 gives "1,005"; the padding keeps the zeros after the
    // comma.
    return number < 1000 ? Format(" %d ", {number}) : Format("%d,%03d", {number / 1000, number % 1000});
}

// The font must be the one that DrawThumbLabel uses, or the text will not fit the box. For a
// picture from 10 to 86 and a text 20 pixels wide, the box is 28 wide and reaches from 34 to 62.
UIRect32 LabelBox(UIView* view, int32_t page, const UIRect32& picture) {
    const std::string text = LabelText(page);
    int32_t width = 0, height = 0;
    if (const ViewCanvas canvas{view}) {
        UICanvasSetSystemFont(canvas, atom::ThumbBoxText);
        UICanvasGetTextExtent(canvas, text.data(), int32_t(text.size()), &width, &height);
    }
    width += kLabelPadding;
    const int32_t left = (picture.left + picture.right) / 2 - width / 2, top = picture.bottom + kLabelGap;
    return {left, top, left + width, top + kLabelHeight};
}

// Returns the position and the scale of a page's picture. A picture that is too large for its cell is
// reduced.
Thumbnail Place(UIThumbView* pane, int32_t page, const Source& source) {
    // The factor is never above 1, so small pictures are not enlarged. At a scale of 1/8 the area
    // is 100 x 106 pixels: a source of 200 x 106 gets the factor 1/2 and becomes 100 x 53.
    const Fixed shrink = std::min({kFixedOne, FixedDivInt32(ThumbnailGrid::PictureWidth(), source.width),
                                   FixedDivInt32(ThumbnailGrid::PictureHeight(), source.height)});
    const UIRect32 picture = pane->grid.Picture(page, std::max(FixedMul(source.width, shrink), 1),
                                                std::max(FixedMul(source.height, shrink), 1));
    // Both scales shrink along with the picture. Otherwise the clip would cut the drawing off, and
    // the frame would mark the wrong part of the page.
    return {page,
            source.kind,
            FixedMul(source.scale, shrink),
            FixedMul(source.drawScale, shrink),
            picture,
            LabelBox(pane->view, page, picture)};
}

// --- Drawing ------------------------------------------------------------------------------

void Fill(UICanvas* canvas, const UIRect32& rect, Fixed gray) {
    UICanvasSetMode(canvas, kCanvasPaint);
    SetGray(canvas, gray);
    UICanvasFillRect(canvas, &rect);
}

// Everything is painted outside `rect`, so the picture or label in it stays intact. The outline
// takes the black that the last Fill has set.
void DrawOutlineAndShadow(UICanvas* canvas, const UIRect32& rect) {
    Fill(canvas, {rect.left + 2, rect.bottom + 1, rect.right + 1, rect.bottom + 2}, 0);
    Fill(canvas, {rect.right + 1, rect.top + 2, rect.right + 2, rect.bottom + 2}, 0);
    const UIRect32 outline = Inset(rect, -1);
    UICanvasFrameRect(canvas, &outline);
}

// Calls `draw` with a port whose origin is at the top left corner of `picture`. The output is clipped to
// `picture`.
template <class Draw>
void DrawThroughPort(UIView* view, UICanvas* canvas, const UIRect32& picture, Draw draw) {
    DRWPort* port = UIViewAcquireDRWPort(view);
    if (!port) return;
    // Runs even if `draw` raises an error, so the port is given back in every case.
    const AtExit release([&] {
        DRWSetPortModalUpdate(port, 0);
        UIViewModalUpdateEpilogue(view, port);
        DRWGRestoreAll(port);
        UIViewReleaseDRWPort(view, port);
        UICanvasReset(canvas);
    });
    DRWGSave(port);
    UIViewModalUpdatePrologue(view, port);
    DRWSetPortModalUpdate(port, 1);
    UICanvasPrepareDRWPort(canvas, port, &picture);
    draw(port);
}

void RenderPage(UIView* view, DRWPort* port, PDPage* page, Fixed scale) {
    FSTextServer* textServer = UIViewAcquireTextServer(view);
    const AtExit release([&] { UIViewReleaseTextServer(view, textServer); });
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page, &matrix);
    FixedMatrixPostScale(&matrix, scale, scale);
    DRWConcat(port, &matrix, 0);
    // Must be set before the drawing starts, because the cancel procedure is called with this
    // deadline in force.
    renderDeadline = RTTicks() + uint32_t(PrefNumber(kPrefThumbViewTimeout));
    PDPageDrawContents(page, port, textServer, scale, 0, nullptr, DrawThumbCancelProc, 0);
}

void DrawPicture(UIView* view, UICanvas* canvas, const Thumbnail& thumbnail, const Source& source) {
    switch (thumbnail.kind) {
    case Thumbnail::kNoPage: break;
    case Thumbnail::kPlaceholder:
    case Thumbnail::kUnavailable: Fill(canvas, thumbnail.picture, kPlaceholderGray); break;
    case Thumbnail::kStored:
        DrawThroughPort(view, canvas, thumbnail.picture, [&](DRWPort* port) {
            DRWScale(port, thumbnail.drawScale, thumbnail.drawScale);
            PDThumbDraw(source.stored.get(), port);
        });
        break;
    case Thumbnail::kRendered:
        // While a document is being printed, the print job uses the pages. So this thumbnail is drawn after
        // the job.
        if (UIAppIsPrinting()) return UIAppSetFullUpdate(true);
        // The contents of a page need not cover all of it, so white paper is painted first.
        Fill(canvas, thumbnail.picture, kFixedOne);
        DrawThroughPort(view, canvas, thumbnail.picture, [&](DRWPort* port) {
            RenderPage(view, port, source.page.get(), thumbnail.drawScale);
        });
        break;
    }
}

} // namespace

// The source, and with it the page, is released before this returns; the result holds only numbers
// and rectangles.
Thumbnail MeasureThumbnail(UIThumbView* pane, int32_t page) {
    return Place(pane, page, FindSource(pane, page));
}

// Paints the whole label anew, so a call with `highlighted` false also removes an earlier
// highlight.
void DrawThumbLabel(UIThumbView* pane, const Thumbnail& thumbnail, bool highlighted) {
    const ViewCanvas canvas(pane->view);
    if (!canvas) return;
    const UIRect32& box = thumbnail.label;
    Fill(canvas, box, kFixedOne);
    DrawOutlineAndShadow(canvas, box);

    const std::string text = LabelText(thumbnail.page);
    int32_t width = 0, height = 0;
    UICanvasSetSystemFont(canvas, atom::ThumbBoxText);
    UICanvasGetTextExtent(canvas, text.data(), int32_t(text.size()), &width, &height);
    UICanvasDrawText(canvas, text.data(), int32_t(text.size()), (box.left + box.right - width) / 2,
                     (box.top + box.bottom - height) / 2);
    if (!highlighted) return;
    UICanvasSetMode(canvas, kCanvasHighlight);
    FillRect(canvas, box, kColorBlack);
    UICanvasSetMode(canvas, kCanvasPaint);
}

void DrawThumbnail(UIThumbView* pane, int32_t page) {
    const ViewCanvas canvas(pane->view);
    if (!canvas) return;
    // Kept until the end of the function, because DrawPicture and the test for hidden pages still
    // use the stored picture and the page.
    const Source source = FindSource(pane, page);
    const Thumbnail thumbnail = Place(pane, page, source);
    const bool isCurrent = page == pane->current.page;

    DrawThumbLabel(pane, thumbnail, isCurrent);
    RTTryRead([&] { DrawPicture(pane->view, canvas, thumbnail, source); });
    DrawOutlineAndShadow(canvas, thumbnail.picture);
    if (source.page && PrefFlag(kPrefHonorHiddenPages) && PDPageGetHidden(source.page.get()))
        UIViewDrawCrossRect32(pane->view, &thumbnail.picture);
    // The frame is drawn by inverting, and the new picture has just covered it. Without this call,
    // the next EraseThumbFrame would make a frame appear instead of removing it.
    if (isCurrent && pane->frameShown) InvertThumbFrame(pane);
}

} // namespace viewer

RTBool DrawThumbCancelProc(RTWord) {
    RTWord data = 0;
    const UICancelProc cancel = UIAppGetCancelProc(&data);
    // The signed difference stays right when the tick counter wraps around: with a deadline of 10
    // and a clock at 0xFFFFFFF0 it is -26, so time is left.
    return (cancel && cancel(data)) || int32_t(RTTicks() - viewer::renderDeadline) > 0;
}
