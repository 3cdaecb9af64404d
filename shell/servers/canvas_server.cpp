// Implements the viewer's canvases with the platform's presentation spaces. A canvas draws on a view, on the
// caller's presentation space, or on a bitmap.
#include "shell/servers/canvas_server.h"

#include "fonts/glyphs/text_server.h"
#include "graphics/drawlib.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/offscreen.h"
#include "platform/windows/paint.h"
#include "platform/windows/screen.h"
#include "shell/dialogs/spaces.h"
#include "shell/frames.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/utilities.h"
#include "viewer/view/canvas.h"
#include "viewer/view/view.h"

#include <cstring>
#include <memory>
#include <span>
#include <vector>

namespace shell {

namespace {

// The state behind one canvas. Keep allocates it and stores its address as the server data of the
// canvas, and each of the three ways to destroy a canvas deletes it. Who releases `space` depends
// on how the canvas was made: Destroy does so for a space it got from a window, while a caller's
// space is left alone.
struct Surface {
    HPS space;
    HWND window = 0;    // the window of the canvas; 0 if it is a bitmap
    int32_t height = 0; // the height of the bitmap
    platform::OffscreenBitmap picture = {};
    int transitions = 0; // running page transitions, whose steps must be shown at once
};

Surface* SurfaceOf(UICanvas* canvas) { return AddressOf<Surface>(UICanvasGetServerData(canvas)); }

// Converts the coordinates of one drawing call from the canvas, whose y axis points downwards, to its
// presentation space, whose y axis points upwards.
//
// The result is correct only if the viewport of the presentation space is at the origin. A plug-in that draws
// on a page can use the same presentation space, and may have moved the viewport. So the constructor moves
// the viewport to the origin, and the destructor moves it back.
class Pen {
public:
    explicit Pen(UICanvas* canvas) : space(SurfaceOf(canvas)->space), height(HeightFor(*SurfaceOf(canvas))) {
        GpiQueryPageViewport(space, &viewport_);
        const RECTL atRest = {0, 0, viewport_.xRight, viewport_.yTop};
        if (Moved()) GpiSetPageViewport(space, &atRest);
    }
    ~Pen() {
        if (Moved()) GpiSetPageViewport(space, &viewport_);
    }
    // A copy would put the viewport back too early, while the other Pen is still drawing.
    Pen(const Pen&) = delete;
    Pen& operator=(const Pen&) = delete;

    POINTL Point(int32_t x, int32_t y) const { return Upwards(x, y, height); }
    // Works on its own copy of the rectangle, so callers may give the edges in either order and
    // their rectangle stays as it is.
    RECTL Rect(UIRect rect) const {
        UIRectStraighten(&rect);
        return Upwards(rect, height);
    }
    std::vector<POINTL> Points(const int16_t* x, const int16_t* y, int32_t count) const {
        std::vector<POINTL> points;
        for (int32_t i = 0; i < count; i++) points.push_back(Point(x[i], y[i]));
        return points;
    }

    const HPS space;
    const int32_t height;

private:
    // The height of a window is read anew for each Pen, so a canvas stays correct when its window
    // changes size.
    static int32_t HeightFor(const Surface& surface) {
        return surface.window ? WindowHeight(surface.window) : surface.height;
    }
    bool Moved() const { return viewport_.xLeft || viewport_.yBottom; }

    RECTL viewport_ = {};
};

// --- Life ----------------------------------------------------------------------------------

RTWord Keep(Surface surface) {
    // Makes the space take colors as RGB values, which is the form that setColor passes. Without
    // this they would be read as indexes into a color table.
    GpiCreateLogColorTable(surface.space, LCOL_RESET, LCOLF_RGB);
    return WordOf(new Surface(std::move(surface)));
}

RTWord Create(UICanvas* canvas, RTBool clipChildren) {
    const HWND window = UICanvasGetView(canvas) ? WindowOf(UICanvasGetView(canvas)) : HWND_DESKTOP;
    const intptr_t style = WinQueryWindowULong(window, QWL_STYLE);
    // The style of the window decides whether the new space leaves out the child windows. It is
    // changed only while the space is fetched and then put back, so other painting of the window
    // still spares its children.
    if (!clipChildren) WinSetWindowULong(window, QWL_STYLE, style & ~intptr_t(WS_CLIPCHILDREN));
    const HPS space = WinGetPS(window);
    if (!clipChildren) WinSetWindowULong(window, QWL_STYLE, style);
    return Keep({.space = space, .window = window});
}

void Destroy(UICanvas* canvas) {
    const std::unique_ptr<Surface> surface(SurfaceOf(canvas));
    ReleaseSpace(surface->space);
}

// The space remains the caller's. That is why destroyPlatformCanvas deletes only the Surface and
// does not release the space. Keep still switches the color table of the space to RGB.
RTWord CreateOnSpace(UICanvas* canvas, RTWord space) {
    return Keep({.space = HPS(space), .window = WindowOf(UICanvasGetView(canvas))});
}

RTWord CreateOffscreen(UICanvas*, int16_t width, int16_t height) {
    // A width or height below 1 becomes 1, because a bitmap needs at least one pixel.
    platform::OffscreenBitmap picture(std::max<int32_t>(width, 1), std::max<int32_t>(height, 1));
    if (!picture) Raise(kErrorOutOfMemory);
    // The initializers run in the order written, so the space is read from `picture` before
    // `picture` is moved away.
    return Keep({.space = picture.Space(), .height = height, .picture = std::move(picture)});
}

void DestroyOffscreen(UICanvas* canvas) {
    const std::unique_ptr<Surface> surface(SurfaceOf(canvas));
    // Takes the clip region off the space and destroys it, because a region is an object of its
    // own. This must come before the Surface, and the bitmap with it, goes away at the end of the
    // function.
    HRGN clip = 0;
    GpiSetClipRegion(surface->space, 0, &clip);
    if (clip) GpiDestroyRegion(clip);
}

// --- Lines and areas -------------------------------------------------------------------------

// Moves the fill pattern together with the contents of the view. Otherwise, inverting pixels again after
// scrolling would not restore them.
void AnchorPattern(UICanvas* canvas) {
    int32_t x = 0, y = 0;
    UIViewGetOrigin(UICanvasGetView(canvas), &x, &y);
    const Pen pen(canvas);
    // This is where the start of the contents lies after scrolling. With an origin of (10, 30) the
    // anchor is the canvas point (-10, -30).
    const POINTL anchor = pen.Point(-x, -y);
    GpiSetPatternRefPoint(pen.space, &anchor);
}

void SetMode(UICanvas* canvas, uint8_t mode) {
    // An unknown mode leaves the previous one in force.
    if (mode > kCanvasHighlight) return;
    if (mode == kCanvasInvertDotted) AnchorPattern(canvas);
    // FM_NOTXORSRC undoes itself when the same shape is drawn twice. Where the color has a 0 bit,
    // a pixel bit of 1 becomes 0 and then 1 again; where it has a 1 bit, the pixel bit stays.
    GpiSetMix(SpaceOf(canvas), mode == kCanvasPaint ? FM_OVERPAINT : FM_NOTXORSRC);
    // Highlighting keeps the pattern that was set before.
    if (mode != kCanvasHighlight)
        GpiSetPattern(SpaceOf(canvas), mode == kCanvasInvertDotted ? PATSYM_HALFTONE : PATSYM_SOLID);
}

void DrawLine(UICanvas* canvas, int16_t x1, int16_t y1, int16_t x2, int16_t y2) {
    const Pen pen(canvas);
    const POINTL from = pen.Point(x1, y1), to = pen.Point(x2, y2);
    GpiMove(pen.space, &from);
    GpiLine(pen.space, &to);
}

void FillRect(UICanvas* canvas, const UIRect* rect) {
    const Pen pen(canvas);
    const RECTL area = pen.Rect(*rect);
    // Without this, an empty rectangle would still leave a mark: for a width of 0 at x = 10 the
    // corners below would be 10 and 9, and the box includes both.
    if (area.xLeft == area.xRight || area.yBottom == area.yTop) return;
    // GpiBox also draws the last corner, while the right and top edges of a RECTL lie outside it.
    // A rectangle from 10 to 30 thus goes from pixel 10 to pixel 29.
    const POINTL first = {area.xLeft, area.yBottom}, last = {area.xRight - 1, area.yTop - 1};
    GpiMove(pen.space, &first);
    GpiBox(pen.space, DRO_FILL, &last);
}

void FrameRect(UICanvas* canvas, const UIRect* rect) {
    const Pen pen(canvas);
    const RECTL area = pen.Rect(*rect);
    // One unit (logical pixel) of the canvas can cover several device pixels. The line must cover all of
    // them. Otherwise there would be a gap between the line and the view next to it.
    WinDrawBorder(pen.space, &area, 1, 1, 0, DB_AREAATTRS | DB_AREAMIXMODE | DB_WHOLEUNITS);
}

void FillPoly(UICanvas* canvas, const int16_t* x, const int16_t* y, int32_t count) {
    const Pen pen(canvas);
    const std::vector<POINTL> points = pen.Points(x, y, count);
    const POLYGON polygon = {count, points.data()};
    // The boundary is drawn too, so the pixels on the edges belong to the shape. With the winding
    // rule, parts that overlap in the same direction stay filled.
    GpiPolygons(pen.space, 1, &polygon, POLYGON_BOUNDARY | POLYGON_WINDING);
}

void FramePoly(UICanvas* canvas, const int16_t* x, const int16_t* y, int32_t count) {
    // Without a point there is nothing to move to, and `points.data() + 1` would be invalid.
    if (count < 1) return;
    const Pen pen(canvas);
    const std::vector<POINTL> points = pen.Points(x, y, count);
    GpiMove(pen.space, points.data());
    // Joins the points in their order and does not return to the first one. A closed outline needs
    // the first point again at the end.
    GpiPolyLine(pen.space, count - 1, points.data() + 1);
}

// --- Regions -------------------------------------------------------------------------------

void FillRegion(UICanvas* canvas, UIRegion* region) {
    const Pen pen(canvas);
    const HRGN area = PlacedRegion(region, pen.height), clip = GpiQueryClipRegion(pen.space);
    // Asking with no buffer gives the number of rectangles, so this detects a clip region that is
    // set but empty. Such a clip is taken off while the region is painted and then put back, so it
    // does not suppress the painting.
    const bool unclip = clip && GpiQueryRegionRects(clip, nullptr, 0) == 0;
    if (unclip) GpiSetClipRegion(pen.space, 0, nullptr);
    GpiPaintRegion(pen.space, area);
    if (unclip) GpiSetClipRegion(pen.space, clip, nullptr);
    GpiDestroyRegion(area);
}

void SetClip(UICanvas* canvas, UIRegion* region) {
    const Pen pen(canvas);
    HRGN before = 0;
    // The space keeps using the new region, so it must not be destroyed here. The region it
    // replaces comes back in `before` and has no other user.
    GpiSetClipRegion(pen.space, PlacedRegion(region, pen.height), &before);
    if (before) GpiDestroyRegion(before);
}

void GetClip(UICanvas* canvas, UIRegion* region) {
    const Pen pen(canvas);
    // This region is still in use by the space and is not destroyed. If none is set, the box
    // around the visible area serves as the clip, in a temporary region that is destroyed below.
    if (const HRGN clip = GpiQueryClipRegion(pen.space)) return SetRegion(region, clip, pen.height);
    RECTL box = {};
    GpiQueryClipBox(pen.space, &box);
    const HRGN all = GpiCreateRegion(1, &box);
    SetRegion(region, all, pen.height);
    GpiDestroyRegion(all);
}

// --- Text ----------------------------------------------------------------------------------

// SetFont adds this number to the size of a font. The size is in points, but the character box is in pixels,
// which are a little smaller.
constexpr int32_t kExtraPixels = 2;

void SetFont(UICanvas* canvas, const char* face, int32_t size, int32_t) {
    constexpr int32_t kFontId = 1;
    const HPS space = SpaceOf(canvas);
    const std::optional<FATTRS> font = FindFont(space, face, size);
    // If no font fits or it cannot be created, the canvas keeps its previous font and character
    // box.
    if (!font || GpiCreateLogFont(space, nullptr, kFontId, &*font) == FONT_ERROR) return;
    GpiSetCharBox(space, size + kExtraPixels, size + kExtraPixels);
    GpiSetCharSet(space, kFontId);
}

void DrawText(UICanvas* canvas, const char* text, int32_t length, int16_t x, int16_t y) {
    const Pen pen(canvas);
    POINTL box[TXTBOX_COUNT] = {};
    GpiQueryTextBox(pen.space, length, text, TXTBOX_COUNT, box);
    // `y` is the top of the text, but the platform starts at the baseline. The text box is
    // relative to that start, so its top is the distance between the two. With a height of 100, y
    // = 30 and a top of 18, the baseline is at 52.
    const POINTL start = {x, pen.height - y - box[TXTBOX_TOPLEFT].y};
    GpiCharStringAt(pen.space, &start, length, text);
}

void GetTextExtent(UICanvas* canvas, const char* text, int32_t length, int16_t* width, int16_t* height) {
    POINTL box[TXTBOX_COUNT] = {};
    // Only differences between corners are used, so no Pen is needed here. The height leaves out
    // the pixels that SetFont added to the character box.
    GpiQueryTextBox(SpaceOf(canvas), length, text, TXTBOX_COUNT, box);
    *width = viewer::Narrow(box[TXTBOX_BOTTOMRIGHT].x - box[TXTBOX_BOTTOMLEFT].x);
    *height = viewer::Narrow(box[TXTBOX_TOPLEFT].y - box[TXTBOX_BOTTOMLEFT].y - kExtraPixels);
}

// --- Bitmaps -------------------------------------------------------------------------------

void GetIconSize(UICanvas*, UIIcon icon, int16_t* width, int16_t* height) {
    BITMAPINFOHEADER2 header = {};
    GpiQueryBitmapInfoHeader(HBITMAP(icon), &header);
    *width = int16_t(header.cx), *height = int16_t(header.cy);
}

void DrawIcon(UICanvas* canvas, UIIcon icon, int16_t x, int16_t y, RTBool enabled) {
    const Pen pen(canvas);
    int16_t width, height;
    GetIconSize(canvas, icon, &width, &height);
    // A bitmap is placed by its lower left corner, so its own height is subtracted too: with a
    // canvas of 100, y = 10 and an icon of 16, the corner is at 74.
    const POINTL corner = {x, pen.height - y - height};
    GpiDrawIconBitmap(pen.space, HBITMAP(icon), &corner, enabled);
}

void CopyBits(UICanvas* source, const UIRect* from, UICanvas* destination, const UIRect* to) {
    // Both canvases may share one space. Then `writer` finds the viewport already at the origin
    // and leaves it alone, and `reader`, destroyed last, puts it back.
    const Pen reader(source), writer(destination);
    const RECTL read = reader.Rect(*from), written = writer.Rect(*to);
    // GpiBitBlt expects the two corners of the target first, then those of the source.
    const POINTL corners[] = {{written.xLeft, written.yBottom},
                              {written.xRight, written.yTop},
                              {read.xLeft, read.yBottom},
                              {read.xRight, read.yTop}};
    const bool sameSize =
        viewer::Width(*from) == viewer::Width(*to) && viewer::Height(*from) == viewer::Height(*to);
    // With three points the bits are copied as they are. The fourth point gives the source a size
    // of its own, so the bits are stretched to fit the target.
    GpiBitBlt(writer.space, reader.space, sameSize ? 3 : 4, corners, ROP_SRCCOPY, BBO_IGNORE);
    if (SurfaceOf(destination)->transitions) platform::ShowScreenNow();
}

struct TransitionPort : UITransitionPort {
    HPS space;
    RECTL area;
};

UITransitionPort* AcquireTransitionPort(UICanvas* canvas, const UIRect* rect) {
    const Pen pen(canvas);
    // A count and not a flag, so that several ports can be open at once. Each port must be
    // released, or CopyBits would go on showing the screen after each copy.
    SurfaceOf(canvas)->transitions++;
    return new TransitionPort{{}, pen.space, pen.Rect(*rect)};
}

void ReleaseTransitionPort(UICanvas* canvas, UITransitionPort* port) {
    SurfaceOf(canvas)->transitions--;
    // The port is deleted as the type that AcquireTransitionPort created.
    delete static_cast<TransitionPort*>(port);
}

constexpr UICanvasServer kServer = {
    .create = Create,
    .destroy = Destroy,
    .createFromPlatformData = CreateOnSpace,
    .destroyPlatformCanvas = [](UICanvas* canvas) { delete SurfaceOf(canvas); },
    .setColor = [](UICanvas* canvas,
                   const PDColorSpec* color) { GpiSetColor(SpaceOf(canvas), int32_t(UILColorToRGB(color))); },
    .setMode = SetMode,
    .drawLine = DrawLine,
    .fillRect = FillRect,
    .frameRect = FrameRect,
    .fillPoly = FillPoly,
    .framePoly = FramePoly,
    .setFont = SetFont,
    .drawText = DrawText,
    .getTextExtent = GetTextExtent,
    .fillRegion = FillRegion,
    .setClip = SetClip,
    .getClip = GetClip,
    .drawIcon = DrawIcon,
    .getIconSize = GetIconSize,
    .createOffscreen = CreateOffscreen,
    .destroyOffscreen = DestroyOffscreen,
    .copyBits = CopyBits,
    .acquireDRWPort = [](UICanvas* canvas) { return DRWNewBitmapPort(SpaceOf(canvas), &portMemory, 0); },
    .releaseDRWPort = [](UICanvas*, DRWPort* port) { DRWDeletePort(port); },
    .acquireTextServer = [](UICanvas* canvas) { return FSTextServerCreateRaster(SpaceOf(canvas)); },
    .releaseTextServer = [](UICanvas*, FSTextServer* server) { FSTextServerDestroy(server); },
    .acquireTransitionPort = AcquireTransitionPort,
    .releaseTransitionPort = ReleaseTransitionPort,
};

} // namespace

HPS SpaceOf(UICanvas* canvas) { return canvas ? SurfaceOf(canvas)->space : 0; }

std::optional<FATTRS> FindFont(HPS space, const char* face, int32_t size) {
    FONTMETRICS fonts[8];
    // The platform may report more fonts than the array holds, or a negative number on failure. A
    // result of 12 means that 8 are searched, and -1 that none are.
    const int count = std::min(GpiQueryFonts(space, face, fonts, std::size(fonts)), int(std::size(fonts)));
    for (const FONTMETRICS& font : std::span(fonts, size_t(std::max(count, 0)))) {
        // Outline fonts can be scaled to any size, but a bitmap font is usable only if its own
        // height is the size asked for. The first font that passes is taken.
        if (!(font.fsDefn & FM_DEFN_OUTLINE) && font.lEmHeight != size) continue;
        FATTRS attributes = {.lMaxBaselineExt = size, .fsSelection = font.fsSelection, .usCodePage = 850};
        std::strcpy(attributes.szFacename, font.szFacename);
        return attributes;
    }
    return std::nullopt;
}

void RegisterCanvasServer() { UICanvasRegisterServer(&kServer); }

} // namespace shell
