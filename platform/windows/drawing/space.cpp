// Creates presentation spaces and devices, and updates presentation spaces when their windows change.
#include "platform/windows/drawing/space.h"

#include "platform/windows/drawing/output_device.h"
#include "platform/windows/layout.h"
#include "platform/windows/paint.h"
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/tree.h"

#include <algorithm>

namespace platform {

// The maps have no lock of their own, so callers hold the desk's lock for as long as they use a
// pointer or reference into them. The container is created on first use and never deleted.
DrawingObjects& Objects() {
    RequireLock();
    static DrawingObjects* objects = new DrawingObjects;
    return *objects;
}

// Mirrors each box at the given height. The edges swap roles: at height 100, a box from y 10 to 30
// becomes one from 70 to 90. Edges need no correction by 1, unlike the points in UnitAt, because
// the end of a box is not included. Flipping twice gives the original area.
Area Flipped(const Area& area, int32_t height) {
    std::vector<Box> boxes(area.Boxes().begin(), area.Boxes().end());
    for (Box& box : boxes) box = {box.left, height - box.bottom, box.right, height - box.top};
    return Area(std::span<const Box>(boxes));
}

RECTL ToRect(const Box& box, int32_t height) {
    return {box.left, height - box.bottom, box.right, height - box.top};
}

RegionKind KindOf(const Area& area) {
    return area.Empty() ? RGN_NULL : area.Boxes().size() == 1 ? RGN_RECT : RGN_COMPLEX;
}

// Clears the old results first, so each path that finds nothing to draw on leaves `clip` empty and
// `origin` null. A bitmap takes precedence over a window.
void Space::Refresh() {
    Desk& desk = TheDesk();
    uint64_t layout = desk.layout;
    if (seen == layout) return;
    pixels.reset();
    origin = nullptr;
    shown = {};
    grid = {};
    if (bitmap) {
        pixels = bitmap->pixels;
        width = bitmap->header.cx, height = bitmap->header.cy;
        // `stride` counts device pixels, while the header's size is in units. The two differ if
        // the bitmap has the scale of the screen.
        stride = pixels->width;
        origin = pixels->data.get();
        grid = Grid(pixels->scale, 0, 0);
        shown = Box{0, 0, width, height};
    } else if (Window* at = desk.Find(window); at && !closed && !at->process) {
        width = at->cx, height = at->cy;
        inTop = OffsetInTop(at);
        grid = Grid(desk.scale, inTop.x, inTop.y);
        Window* top = SurfaceWindow(at);
        // The pixels of the screen are allocated only when something first draws on them.
        if (top == desk.screen && !top->pixels) {
            top->pixels = std::make_shared<Pixmap>(top->cx, top->cy, desk.scale);
            top->pixels->Fill(SystemColorOf(SYSCLR_SCREEN));
        }
        bool off = false;
        // The loop does not stop at the first match, because each window with updates off must
        // note that it missed some drawing.
        for (Window* parent = at; parent; parent = parent->parent)
            if (parent->updatesOff) off = parent->missed = true;
        if (!off && top && top->pixels && OnScreen(at)) {
            pixels = top->pixels;
            stride = pixels->width;
            // A window that begins left of or above its surface has a negative corner. `origin`
            // then lies before the pixels, and `clip` keeps drawing inside them.
            origin = pixels->data.get() + grid.corner().y * stride + grid.corner().x;
            shown = OwnedBy(at, overChildren);
            if (limit) shown &= *limit;
        }
    } else
        width = cx, height = cy;
    // This needs the final `height`, because the region counts upwards from the lower edge and
    // `shown` counts downwards from the upper one.
    if (clipRegion) {
        auto found = Objects().regions.find(clipRegion);
        if (found != Objects().regions.end()) shown &= Flipped(found->second.area, height);
    }
    clip = grid.Pixels(shown);
    seen = layout;
}

// Compares `seen` before taking the lock, so calls between layout changes stay fast. Refresh
// compares again under the lock. The returned boxes belong to `clip` and last only until the next
// Refresh.
Pixels Space::Map() {
    if (seen != TheDesk().layout) {
        Lock lock(TheDesk().mutex);
        Refresh();
    }
    std::span<const Box> visible = clip.Boxes();
    // The size in device pixels depends on the position. At scale 1.25, a width of 10 units gives
    // 13 pixels if the window begins at unit 0, but 25 - 13 = 12 if it begins at unit 10.
    const Box all = grid.Pixels(Box{0, 0, width, height});
    return {reinterpret_cast<uint8_t*>(origin),
            int32_t(stride * 4),
            all.right,
            all.bottom,
            PixelFormat::Rgb32,
            visible.data(),
            int32_t(visible.size()),
            grid.scale().Factor(),
            grid.OriginX(),
            grid.OriginY()};
}

void Space::Changed(const Box& box) {
    Lock lock(TheDesk().mutex);
    Drawn(box);
}

// Widens the box to whole units, cuts it to the window and moves it to the coordinates of the
// surface. At scale 1.25 and origin 0, pixels 3 to 5 become units 2 to 4. Drawing on a bitmap
// shows nothing.
void Space::Drawn(const Box& box) {
    Desk& desk = TheDesk();
    Window* at = bitmap ? nullptr : desk.Find(window);
    if (Window* top = at ? SurfaceWindow(at) : nullptr)
        PixelsChanged(top, Moved(Common(grid.Units(box), at->Extent()), inTop.x, inTop.y));
}

// Enters the space in two tables: Objects() for the functions here, and SetSurface for SurfaceOf,
// which works without the desk's lock. EndSpace must remove it from both.
HPS NewWindowSpace(Window* window) {
    HPS handle = NewHandle();
    auto space = std::make_shared<Space>(handle);
    space->window = window->handle;
    space->overChildren = !(window->style & WS_CLIPCHILDREN);
    Objects().spaces[handle] = space;
    SetSurface(handle, space);
    return handle;
}

namespace {

// Lowers the region's count. At 0, programs can change or destroy the region again.
void TakeOutClip(Space& space) {
    auto region = Objects().regions.find(space.clipRegion);
    if (region != Objects().regions.end()) region->second.clipOf--;
    space.clipRegion = 0;
}

} // namespace

// The handle must be valid, because the result of the search is not checked. The local shared_ptr
// keeps the space alive after it is erased from the table.
void EndSpace(HPS ps) {
    auto found = Objects().spaces.find(ps);
    std::shared_ptr<Space> space = found->second;
    TakeOutClip(*space);
    if (space->bitmap) space->bitmap->selectedIn = 0;
    space->bitmap.reset();
    // The device stays open, but DevCloseDC accepts it only once it has no space.
    if (auto device = Objects().devices.find(space->device); device != Objects().devices.end())
        device->second.space = 0;
    space->closed = true; // a caller of SurfaceOf may still use it
    // Makes the next Map call Refresh, which sees `closed` and leaves nothing to draw on.
    space->seen = 0;
    Objects().spaces.erase(found);
    SetSurface(ps, nullptr);
}

HDC OpenOutputDevice(DeviceKind kind, std::shared_ptr<OutputDevice> output, bool hasPage) {
    Device device = {.kind = kind, .output = output};
    if (hasPage) {
        const int32_t width = output->Capability(CAPS_WIDTH), height = output->Capability(CAPS_HEIGHT);
        device.page = std::make_shared<Bitmap>();
        device.page->header = {width, height, 1, 24};
        device.page->pixels = std::make_shared<Pixmap>(width, height);
        // The output device gets a plain address into the pixmap. `device.page` owns these pixels,
        // and moving `device` into the table does not move them.
        output->page = {reinterpret_cast<uint8_t*>(device.page->pixels->data.get()), width * 4, width,
                        height};
    }
    Lock lock(TheDesk().mutex);
    const HDC handle = NewHandle();
    Objects().devices[handle] = std::move(device);
    return handle;
}

// Returns a shared pointer, so the output device stays alive if the handle is closed after the
// lock is released.
std::shared_ptr<OutputDevice> FindOutputDevice(HDC handle) {
    Lock lock(TheDesk().mutex);
    const Device* device = FindObject(Objects().devices, handle);
    return device ? device->output : nullptr;
}

} // namespace platform

using namespace platform;

HPS WinGetPS(HWND handle) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    return window ? NewWindowSpace(window) : 0;
}

bool WinReleasePS(HPS ps) {
    Lock lock(TheDesk().mutex);
    if (!FindObject(Objects().spaces, ps)) return false;
    EndSpace(ps);
    return true;
}

HDC DevOpenDC(DeviceKind kind) {
    Lock lock(TheDesk().mutex);
    HDC handle = NewHandle();
    Objects().devices[handle].kind = kind;
    return handle;
}

HDC WinOpenWindowDC(HWND window) {
    Lock lock(TheDesk().mutex);
    if (!FindOrFail(window)) return 0;
    HDC handle = NewHandle();
    Objects().devices[handle].window = window;
    return handle;
}

// Fails while a presentation space is associated. Only a metafile yields a handle, so for other
// kinds the result is 0 even on success.
HMF DevCloseDC(HDC handle) {
    Lock lock(TheDesk().mutex);
    Device* device = FindObject(Objects().devices, handle);
    if (!device) return 0;
    if (device->space) return Fail(PMERR_INVALID_HANDLE);
    HMF recording = 0;
    if (device->kind == OD_METAFILE) {
        recording = NewHandle();
        Objects().recordings[recording] = std::move(device->recording);
    }
    Objects().devices.erase(handle);
    return recording;
}

int32_t DevQueryCaps(HDC handle, DeviceCapability capability) {
    Lock lock(TheDesk().mutex);
    const Device* device = FindObject(Objects().devices, handle);
    if (!device) return 0;
    // An output device answers for itself. All other kinds, including memory devices, report the
    // values of the screen.
    if (device->output) return device->output->Capability(capability);
    switch (capability) {
    case CAPS_TECHNOLOGY: return CAPS_TECH_RASTER_DISPLAY;
    case CAPS_WIDTH: return MeasuredDesk().screen->cx;
    case CAPS_HEIGHT: return MeasuredDesk().screen->cy;
    case CAPS_HORIZONTAL_RESOLUTION:
    // The value is in pixels per metre: 96 / 0.0254 is about 3780.
    case CAPS_VERTICAL_RESOLUTION: return 3780; // 96 pixels per inch
    case CAPS_COLOR_PLANES: return 1;
    case CAPS_COLOR_BITCOUNT: return 24;
    case CAPS_COLORS: return 1 << 24;
    }
    return 0;
}

HPS GpiCreatePS(HDC device, int32_t cx, int32_t cy) {
    HPS handle = NewHandle();
    {
        Lock lock(TheDesk().mutex);
        if (cx < 0 || cy < 0) return Fail(PMERR_INVALID_PARAMETER);
        auto space = std::make_shared<Space>(handle);
        space->cx = cx, space->cy = cy;
        Objects().spaces[handle] = space;
        SetSurface(handle, space);
    }
    // The lock has been released here, because both functions take it themselves. If the
    // association fails, the new space is destroyed, so no handle is left behind.
    if (device && !GpiAssociate(handle, device)) {
        GpiDestroyPS(handle);
        return 0;
    }
    return handle;
}

bool GpiAssociate(HPS ps, HDC handle) {
    Drawing on(ps);
    if (!on) return false;
    Device* device = handle ? FindObject(Objects().devices, handle) : nullptr;
    if (handle && !device) return false;
    if (device && device->space && device->space != ps) return Fail(PMERR_INVALID_HANDLE);
    // Releases the old device before the new one is set. If both are the same, its `space` is
    // cleared here and set again below. Only the page of an output device is taken away; another
    // bitmap stays selected.
    if (auto old = Objects().devices.find(on->device); old != Objects().devices.end()) {
        old->second.space = 0;
        if (old->second.page) on->bitmap.reset();
    }
    if (device && device->page) on->bitmap = device->page;
    on->device = handle;
    on->window = device ? device->window : 0;
    on->seen = 0;
    if (device) device->space = ps;
    return true;
}

bool GpiDestroyPS(HPS ps) { return WinReleasePS(ps); }

HDC GpiQueryDevice(HPS ps) {
    Drawing on(ps);
    if (!on) return 0;
    if (on->device || !on->window) return on->device;
    static HDC screen = 0; // for the presentation spaces of windows
    // All spaces of windows without a device share this one. It is created on the first query, and
    // again if a program has closed it.
    if (!Objects().devices.contains(screen)) Objects().devices[screen = NewHandle()].kind = OD_INFO;
    return screen;
}

// Each dimension is chosen separately: a size of 0 from GpiCreatePS means that of the window or
// bitmap.
bool GpiQueryPS(HPS ps, int32_t* cx, int32_t* cy) {
    Drawing on(ps);
    if (!on) return false;
    *cx = on->cx ? on->cx : on->width;
    *cy = on->cy ? on->cy : on->height;
    return true;
}

int32_t HeightOf(HPS ps) {
    int32_t width = 0, height = 0;
    GpiQueryPS(ps, &width, &height);
    return height;
}

// Needs only the stored handle, so it skips Refresh and allocates no pixels.
HWND HPS2HWND(HPS ps) {
    Drawing on(ps, Drawing::kAttributesOnly);
    return on ? on->window : 0;
}

bool GpiQueryPageViewport(HPS ps, RECTL* viewport) {
    Drawing on(ps);
    if (!on) return false;
    *viewport = on->viewport;
    // An empty viewport, which is the initial state, is reported as the full size.
    if (viewport->xLeft == viewport->xRight && viewport->yBottom == viewport->yTop)
        *viewport = {0, 0, on->width, on->height};
    return true;
}

// No update is needed, because the conversions read the viewport on each call and `clip` does not
// depend on it.
bool GpiSetPageViewport(HPS ps, const RECTL* viewport) {
    Drawing on(ps);
    if (!on) return false;
    on->viewport = *viewport;
    return true;
}

RegionKind GpiSetClipRegion(HPS ps, HRGN handle, HRGN* old) {
    Drawing on(ps);
    if (!on) return RGN_ERROR;
    Region* region = handle ? FindObject(Objects().regions, handle) : nullptr;
    if (handle && !region) return RGN_ERROR;
    if (old) *old = on->clipRegion;
    // The old region is released before the new one is counted, so setting the same region again
    // goes from 1 to 0 and back to 1. `old` must be stored before this, because TakeOutClip clears
    // the handle.
    TakeOutClip(*on);
    on->clipRegion = handle;
    if (region) region->clipOf++;
    on->seen = 0;
    // Updates at once, because the result describes what remains visible, not the region itself. A
    // hidden window gives RGN_NULL.
    on->Refresh();
    return KindOf(on->shown);
}

HRGN GpiQueryClipRegion(HPS ps) {
    Drawing on(ps);
    return on ? on->clipRegion : 0;
}
