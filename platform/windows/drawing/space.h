// Presentation spaces: attributes, a clip region, and pixels that belong to a window or to
// a bitmap. Everything here is guarded by the desk's lock.
//
// Callers count in units, upwards from the lower left corner; the canvas has device pixels. A space turns
// the one into the other, and nothing else does.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/raster.h"
#include "platform/windows/drawing/surface.h"
#include "platform/windows/drawing/text.h"

#include <array>
#include <optional>

namespace platform {

class Font;
class OutputDevice;

struct Region {
    Area area;      // in the callers' coordinates: the smaller y is the lower edge
    int clipOf = 0; // presentation spaces that it clips
};

struct Bitmap {
    BITMAPINFOHEADER2 header = {};
    std::vector<uint32_t> colors; // up to 8 bits
    std::shared_ptr<Pixmap> pixels;
    std::shared_ptr<Pixmap> loaded; // 0xAARRGGBB, as its file had them
    bool isForScreen = false;       // its pixels have the scale of the screen
    HPS selectedIn = 0;
};

// A picture with its place, in pixels of the space that it was recorded on.
struct Picture {
    RECTL place;
    int32_t rop;
    std::shared_ptr<Pixmap> pixels;
};
using Recording = std::vector<Picture>;
std::string EncodeRecording(const Recording& recording); // as a metafile
bool DecodeRecording(const std::string& data, Recording& recording);

struct Device {
    DeviceKind kind = OD_MEMORY;
    HWND window = 0; // draws on this one
    HPS space = 0;
    Recording recording;
    std::shared_ptr<OutputDevice> output;
    std::shared_ptr<Bitmap> page; // of the output device
};

struct LogFont {
    std::string face;
    uint16_t selection;
};

class Space : public Surface, public std::enable_shared_from_this<Space> {
public:
    explicit Space(HPS ps) : handle(ps) {}

    // For the graphics library, without the lock.
    Pixels Map() override;
    void Changed(const Box& box) override;

    // With it.
    void Refresh(); // brings what is derived from window, bitmap and clip region up to date
    Canvas ToDraw() { return {origin, stride, &clip, {}}; }
    void Drawn(const Box& box); // shows what was changed
    // Units from the upper left corner, downwards.
    Point UnitAt(POINTL at) const { return {at.x + viewport.xLeft, height - 1 - at.y - viewport.yBottom}; }
    Box UnitBox(const RECTL& r) const {
        return {r.xLeft + viewport.xLeft, height - r.yTop - viewport.yBottom, r.xRight + viewport.xLeft,
                height - r.yBottom - viewport.yBottom};
    }
    // Device pixels, of the same corner.
    Point DevicePoint(POINTL at) const { return grid.Pixel(UnitAt(at)); }
    Box DeviceBox(const RECTL& r) const { return grid.Pixels(UnitBox(r)); }
    int32_t PenWidth() const { return grid.scale().Thickness(1); } // of a line one unit thick
    // The upper left corner of the pen. It covers the end of a unit that is larger than itself.
    Point PenPoint(POINTL at) const {
        const Point unit = UnitAt(at), next = grid.Pixel({unit.x + 1, unit.y + 1});
        return {next.x - PenWidth(), next.y - PenWidth()};
    }
    Box LineBox(const RECTL& r) const {
        Box box = DeviceBox(r);
        const int32_t across = r.xRight - r.xLeft, down = r.yTop - r.yBottom;
        if (across < down) box.right = box.left + grid.scale().Thickness(across);
        if (down < across) box.bottom = box.top + grid.scale().Thickness(down);
        return box;
    }
    uint32_t Color(int32_t color) const; // 0xRRGGBB of a color as the space understands it
    Ink LineInk() const { return {Color(color), mix == FM_NOTXORSRC}; }
    Ink AreaInk() const;

    const HPS handle;
    // What it draws on.
    HWND window = 0;
    bool overChildren = false;
    std::optional<Area> limit; // the part that is being painted, in the window's coordinates
    HDC device = 0;
    std::shared_ptr<Bitmap> bitmap;
    int32_t cx = 0, cy = 0; // as created
    bool closed = false;

    // Attributes.
    bool rgb = false;
    int32_t color = CLR_NEUTRAL, backColor = CLR_BACKGROUND;
    int32_t areaColor = CLR_NEUTRAL, areaBack = CLR_BACKGROUND;
    int32_t imageColor = CLR_NEUTRAL, imageBack = CLR_BACKGROUND;
    Mix mix = FM_OVERPAINT;
    BackMix backMix = BM_LEAVEALONE;
    Pattern pattern = PATSYM_SOLID;
    int32_t patternPhase = 0;
    POINTL position = {};
    RECTL viewport = {};
    HRGN clipRegion = 0;
    bool inPath = false;
    std::vector<std::vector<POINTL>> path;
    std::map<int32_t, LogFont> fonts;
    int32_t charSet = 0;
    int32_t charWidth = 0, charHeight = 0; // 0: as the font of the window

    // Derived.
    std::shared_ptr<Pixmap> pixels;
    uint32_t* origin = nullptr; // of the pixel (0, 0), which need not be inside
    ptrdiff_t stride = 0;
    int32_t width = 0, height = 0; // units
    Grid grid;                     // where they lie in the surface
    POINTL inTop = {};             // where the window lies in its top level window
    Area shown;                    // what can be drawn on, in units
    Area clip;                     // the same in device pixels
    std::atomic<uint64_t> seen{0}; // the layout that all this belongs to; 0: look again
};

// The handles of everything that is drawn with.
struct DrawingObjects {
    std::unordered_map<HPS, std::shared_ptr<Space>> spaces;
    std::unordered_map<HDC, Device> devices;
    std::unordered_map<HRGN, Region> regions;
    std::unordered_map<HBITMAP, std::shared_ptr<Bitmap>> bitmaps;
    std::unordered_map<HMF, Recording> recordings;
};
DrawingObjects& Objects();

template <class Map> auto* FindObject(Map& map, uint32_t handle) {
    auto found = map.find(handle);
    if (found == map.end()) Fail(PMERR_INVALID_HANDLE);
    return found == map.end() ? nullptr : &found->second;
}

// One call that looks at or draws on a presentation space:
//   Drawing on(ps);
//   if (!on) return false;
//   on.canvas.Fill(...);
class Drawing {
public:
    // The screen's pixels are allocated only when needed; measuring text does not need them.
    enum Use { kPixels, kAttributesOnly };

    explicit Drawing(HPS ps, Use use = kPixels) : lock_(TheDesk().mutex) {
        if (auto* found = FindObject(Objects().spaces, ps)) {
            space_ = found->get();
            if (use == kAttributesOnly) return;
            space_->Refresh();
            canvas = space_->ToDraw();
        }
    }
    ~Drawing() {
        if (space_ && !platform::Empty(canvas.changed)) space_->Drawn(canvas.changed);
    }
    Drawing(const Drawing&) = delete;
    // Fills a shape inside a box. Both are in units from the upper left corner; `distance` returns how far a
    // point is outside of the shape.
    template <class Distance> void Cover(const Box& units, const Ink& ink, Distance distance) {
        const Box box = space_->grid.Pixels(units);
        const int32_t width = box.right - box.left, height = box.bottom - box.top;
        if (Empty(box)) return;
        const double factor = space_->grid.scale().Factor();
        std::vector<uint8_t> coverage(size_t(width) * size_t(height));
        for (int32_t y = 0; y < height; y++)
            for (int32_t x = 0; x < width; x++)
                coverage[size_t(y * width + x)] = Coverage(
                    factor * distance(units.left + (x + 0.5) / factor, units.top + (y + 0.5) / factor));
        canvas.Mask(box.left, box.top, width, height, coverage.data(), width, ink);
    }

    explicit operator bool() const { return space_; }
    Space* operator->() const { return space_; }
    Space& operator*() const { return *space_; }

    Canvas canvas;

private:
    Lock lock_;
    Space* space_ = nullptr;
};

// A region in the callers' coordinates, and on a device of that height; both ways.
Area Flipped(const Area& area, int32_t height);
RegionKind KindOf(const Area& area);
RECTL ToRect(const Box& box, int32_t height); // from a device of that height

void DrawPicture(Drawing& on, const Picture& picture, const RECTL& place);

HPS NewWindowSpace(Window* window); // with the lock
void EndSpace(HPS ps);

uint32_t SystemColorOf(int32_t color);

void RescaleScreenBitmaps();

// Bits of a bitmap, as the callers hand them over; null for a format that there is not.
size_t BitmapRowBytes(int32_t width, int depth);
std::shared_ptr<Pixmap> PixelsOf(const void* bits, const BITMAPINFO2& info);

} // namespace platform
