// Presentation spaces: attributes, a clip region, and the pixels of a window or a bitmap. The desk's lock
// protects all of this.
//
// Programs count in units (logical pixels), upwards from the lower left corner. Space converts them to the
// device pixels of the canvas.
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
    Area area;      // in the program's coordinates: the smaller y is the lower edge
    int clipOf = 0; // the number of presentation spaces that it clips
};

struct Bitmap {
    BITMAPINFOHEADER2 header = {};
    std::vector<uint32_t> colors; // the table of colors, for up to 8 bits per pixel
    std::shared_ptr<Pixmap> pixels;
    std::shared_ptr<Pixmap> loaded; // as in its PNG file: 0xAARRGGBB
    bool isForScreen = false;       // its pixels have the scale of the screen
    HPS selectedIn = 0;
};

// A recorded picture, and its position on the presentation space that recorded it.
struct Picture {
    RECTL place;
    int32_t rop;
    std::shared_ptr<Pixmap> pixels;
};
using Recording = std::vector<Picture>;
std::string EncodeRecording(const Recording& recording); // returns the contents of a metafile
bool DecodeRecording(const std::string& data, Recording& recording);

struct Device {
    DeviceKind kind = OD_MEMORY;
    HWND window = 0; // the window that it draws on, or 0
    HPS space = 0;
    Recording recording;
    std::shared_ptr<OutputDevice> output;
    std::shared_ptr<Bitmap> page; // the page of an output device
};

struct LogFont {
    std::string face;
    uint16_t selection;
};

class Space : public Surface, public std::enable_shared_from_this<Space> {
public:
    explicit Space(HPS ps) : handle(ps) {}

    // The graphics library calls Map and Changed, without the desk's lock. So these functions take the lock
    // themselves.
    Pixels Map() override;
    void Changed(const Box& box) override;

    // Call the following functions with the desk's lock.
    void Refresh(); // updates everything that depends on window, bitmap and clip region
    Canvas ToDraw() { return {origin, stride, &clip, {}}; }
    void Drawn(const Box& box); // has changed pixels shown on the screen
    // These functions convert the program's coordinates, which grow upwards, to units (logical pixels)
    // counted from the upper left corner.
    Point UnitAt(POINTL at) const { return {at.x + viewport.xLeft, height - 1 - at.y - viewport.yBottom}; }
    Box UnitBox(const RECTL& r) const {
        return {r.xLeft + viewport.xLeft, height - r.yTop - viewport.yBottom, r.xRight + viewport.xLeft,
                height - r.yBottom - viewport.yBottom};
    }
    // These functions convert the program's coordinates to device pixels, counted from the upper left corner.
    Point DevicePoint(POINTL at) const { return grid.Pixel(UnitAt(at)); }
    Box DeviceBox(const RECTL& r) const { return grid.Pixels(UnitBox(r)); }
    int32_t PenWidth() const { return grid.scale().Thickness(1); } // of a line one unit thick
    // Returns the upper left device pixel of the pen when it draws the point `at`, which covers one unit
    // (logical pixel). At a fractional scale, a unit can be one device pixel wider or higher than the pen.
    // The pen is then at the lower right corner of the unit.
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
    // Returns a color as 0xRRGGBB. `color` is a CLR_ number (drawing.h), a SYSCLR_ number (screen.h) or,
    // after GpiCreateLogColorTable with LCOLF_RGB, a value 0xRRGGBB.
    uint32_t Color(int32_t color) const;
    Ink LineInk() const { return {Color(color), mix == FM_NOTXORSRC}; }
    Ink AreaInk() const;

    const HPS handle;
    // The window or bitmap that this presentation space draws on, and the part of it that can be drawn on.
    HWND window = 0;
    bool overChildren = false;
    std::optional<Area> limit; // the part that is being painted, in the window's coordinates
    HDC device = 0;
    std::shared_ptr<Bitmap> bitmap;
    int32_t cx = 0, cy = 0; // the size from GpiCreatePS
    bool closed = false;

    // The state that programs change with functions such as GpiSetColor and GpiMove.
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
    int32_t charWidth = 0, charHeight = 0; // 0: the size of the window's font

    // The values that Refresh computes.
    std::shared_ptr<Pixmap> pixels;
    uint32_t* origin = nullptr; // the pixel (0, 0), which can be outside of `pixels`
    ptrdiff_t stride = 0;
    int32_t width = 0, height = 0; // in units
    Grid grid;                     // the position of these units in the surface
    POINTL inTop = {};             // the position of the window in its surface, in units
    Area shown;                    // the part that can be drawn on, in units
    Area clip;                     // the part that can be drawn on, in device pixels
    // The value of Desk::layout when Refresh last updated this presentation space. 0 forces an update.
    std::atomic<uint64_t> seen{0};
};

// All objects for drawing, by handle.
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

// Holds the desk's lock during a function that queries a presentation space or draws on it:
//   Drawing on(ps);
//   if (!on) return false;
//   on.canvas.Fill(...);
class Drawing {
public:
    // kPixels prepares everything for drawing, which can allocate pixels for the whole screen.
    // kAttributesOnly is enough for measuring text.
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
    // Fills a shape with smooth edges. `units` is the box around the shape. `distance` gets a point, and
    // returns how far it is outside of the shape. All values are in units (logical pixels), counted from the
    // upper left corner of the presentation space.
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

// Turns an area upside down, to convert between the coordinates of programs, which grow upwards, and those of
// a device with this height, which grow downwards.
Area Flipped(const Area& area, int32_t height);
RegionKind KindOf(const Area& area);
RECTL ToRect(const Box& box, int32_t height); // `height` is that of the device

void DrawPicture(Drawing& on, const Picture& picture, const RECTL& place);

HPS NewWindowSpace(Window* window); // called with the desk's lock
void EndSpace(HPS ps);

uint32_t SystemColorOf(int32_t color);

void RescaleScreenBitmaps();

// These functions return the size of a row of bits, and convert bits to pixels. PixelsOf returns null if the
// format is not supported.
size_t BitmapRowBytes(int32_t width, int depth);
std::shared_ptr<Pixmap> PixelsOf(const void* bits, const BITMAPINFO2& info);

} // namespace platform
