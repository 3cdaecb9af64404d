// Creating canvases, setting their state, and drawing simple shapes and icons.
#include "viewer/view/canvas_record.h"

#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/view/region.h"
#include "viewer/view/view.h"

#include <algorithm>

using namespace viewer;

namespace {

using Server = UICanvasServer;
// Turns drawing calls on a canvas into calls of the shell's canvas server. Creating a canvas
// stores the registered server in it, and Call uses that one, so an existing canvas keeps drawing
// through its server when another is registered. Shapes and icons first pass through ToDevice,
// which makes their coordinates relative to the visible area or the bitmap. Color, mode and font
// are remembered in the canvas, so that repeated settings need not be sent. The server record is
// not copied and must outlive the canvases that use it.
const Server* registered;

template <class Slot, class... Arguments> auto Call(UICanvas* canvas, Slot slot, Arguments... arguments) {
    return CallSlot(canvas->server, slot, canvas, arguments...);
}

// Creates a canvas. `open` is called with the new record, and returns the server's data for it.
template <class Open> UICanvas* Create(UIView* view, decltype(UICanvas::destroySlot) destroySlot, Open open) {
    return Guarded([&] {
        auto canvas = std::make_unique<UICanvas>();
        canvas->server = registered;
        canvas->view = view;
        canvas->destroySlot = destroySlot;
        canvas->serverData = open(canvas.get());
        // The server's data has to be stored before these two calls, because they already go to
        // the server.
        SetGray(canvas.get(), 0);
        UICanvasSetMode(canvas.get(), kCanvasPaint);
        return canvas.release();
    });
}

UICanvas* CreateOnView(UIView* view, bool clipChildren) {
    return Create(view, &Server::destroy, [&](UICanvas* canvas) {
        // Set before the server is called, which can then ask for it with
        // UICanvasWillClipChildren.
        canvas->clipChildren = clipChildren;
        return Call(canvas, &Server::create, RTBool(clipChildren));
    });
}

// Compares the complete arrays, including elements that the color space may not use. A difference
// there only causes the color to be sent once more.
bool SameColor(const PDColorSpec& a, const PDColorSpec& b) {
    return a.space == b.space && std::ranges::equal(a.value, b.value);
}

void DrawRect(UICanvas* canvas, decltype(&Server::fillRect) slot, const UIRect32& rect) {
    const UIRect device = ToDevice(canvas, rect);
    Call(canvas, slot, &device);
}

void DrawPolygon(UICanvas* canvas, decltype(&Server::fillPoly) slot, const int32_t* x, const int32_t* y,
                 int32_t count) {
    if (count < 1) return;
    // An open polygon gets its first point again at the end. For 3 different points, the loop runs
    // up to i = 3, and 3 % 3 selects point 0. A polygon that is already closed is passed with its
    // own count.
    const bool closed = x[0] == x[count - 1] && y[0] == y[count - 1];
    std::vector<int16_t> deviceX, deviceY;
    for (int32_t i = 0; i < count + !closed; i++) {
        const Point16 point = ToDevice(canvas, x[i % count], y[i % count]);
        deviceX.push_back(point.h);
        deviceY.push_back(point.v);
    }
    Call(canvas, slot, deviceX.data(), deviceY.data(), int32_t(deviceX.size()));
}

} // namespace

// Subtracts the top left corner of the bitmap's area or, without a bitmap, of the visible part of
// the view. If that corner is (100, 50), the point (130, 70) becomes (30, 20). With neither bitmap
// nor view, the coordinates are only narrowed.
Point16 viewer::ToDevice(const UICanvas* canvas, int32_t x, int32_t y) {
    const UIRect32 area = canvas->offscreenArea ? *canvas->offscreenArea
                          : canvas->view        ? Aperture(canvas->view)
                                                : UIRect32{};
    // The subtraction is done in 64 bits, so that it cannot overflow if the operands are far
    // apart.
    return {Narrow(int64_t(x) - area.left), Narrow(int64_t(y) - area.top)};
}

UIRect viewer::ToDevice(const UICanvas* canvas, const UIRect32& rect) {
    const Point16 topLeft = ToDevice(canvas, rect.left, rect.top);
    const Point16 bottomRight = ToDevice(canvas, rect.right, rect.bottom);
    return {topLeft.h, topLeft.v, bottomRight.h, bottomRight.v};
}

void UICanvasRegisterServer(const UICanvasServer* server) { registered = server; }

// --- Creating a canvas ------------------------------------------------------------

UICanvas* UICanvasCreate(UIView* view) { return CreateOnView(view, true); }
UICanvas* UICanvasCreateNoClipChildren(UIView* view) { return CreateOnView(view, false); }

UICanvas* UICanvasCreateFromPlatformData(UIView* view, RTWord platformData) {
    // Each way of creating a canvas names the server's matching procedure for destroying it, which
    // UICanvasDestroy calls later.
    return Create(view, &Server::destroyPlatformCanvas, [&](UICanvas* canvas) {
        return Call(canvas, &Server::createFromPlatformData, platformData);
    });
}

UICanvas* UICanvasCreateOffscreen(UIView* view, const UIRect32* area) {
    if (!view && !area) return nullptr;
    // The area is fixed here, and does not follow the view if it scrolls later.
    const UIRect32 rect = area ? *area : Aperture(view);
    return Create(view, &Server::destroyOffscreen, [&](UICanvas* canvas) {
        // ToDevice prefers this area to the aperture of the view, so that coordinates refer to the
        // bitmap even though the canvas has a view.
        canvas->offscreenArea = rect;
        return Call(canvas, &Server::createOffscreen, Narrow(Width(rect)), Narrow(Height(rect)));
    });
}

void UICanvasDestroy(UICanvas* canvas) {
    if (!canvas) return;
    Call(canvas, canvas->destroySlot);
    delete canvas;
}

RTWord UICanvasGetServerData(const UICanvas* canvas) { return canvas->serverData; }
UIView* UICanvasGetView(const UICanvas* canvas) { return canvas->view; }
RTBool UICanvasWillClipChildren(const UICanvas* canvas) { return canvas->clipChildren; }

RTBool UICanvasValidateOffscreen(UICanvas* canvas) {
    return CallSlotOr(true, registered, &Server::validateOffscreen, canvas);
}

// --- State ------------------------------------------------------------------------

void UICanvasSetMode(UICanvas* canvas, uint8_t mode) {
    // An equal mode is skipped only if the server has received one. After UICanvasReset, it is
    // sent again. Color and font follow the same rule.
    if (canvas->modeSent && mode == canvas->state.mode) return;
    canvas->state.mode = mode;
    Call(canvas, &Server::setMode, mode);
    canvas->modeSent = true;
}

void UICanvasSetColor(UICanvas* canvas, const PDColorSpec* color) {
    if (canvas->colorSent && SameColor(*color, canvas->state.color)) return;
    canvas->state.color = *color;
    Call(canvas, &Server::setColor, &canvas->state.color);
    canvas->colorSent = true;
}

void UICanvasSetFont(UICanvas* canvas, const char* name, int32_t size, int32_t style) {
    if (!name) return;
    // Copies the name before the stored font is replaced, so `name` may be the pointer that
    // UICanvasGetFont returned for this canvas.
    UICanvas::Font font{name, size, style};
    if (canvas->fontSent && font == canvas->state.font) return;
    canvas->state.font = std::move(font);
    Call(canvas, &Server::setFont, canvas->state.font->name.c_str(), size, style);
    canvas->fontSent = true;
}

void UICanvasSetSystemFont(UICanvas* canvas, RTAtom id, int32_t encoding) {
    const char* name;
    int32_t size, style;
    UISysGetFont(id, encoding, &name, &size, &style);
    UICanvasSetFont(canvas, name, size, style);
}

uint8_t UICanvasGetMode(const UICanvas* canvas) { return canvas->state.mode; }
void UICanvasGetColor(const UICanvas* canvas, PDColorSpec* color) { *color = canvas->state.color; }

void UICanvasGetFont(const UICanvas* canvas, const char** name, int32_t* size, int32_t* style) {
    const auto& font = canvas->state.font;
    // The string belongs to the canvas, and the pointer can become invalid when another font is
    // set or the canvas is destroyed.
    if (name) *name = font ? font->name.c_str() : nullptr;
    if (size) *size = font ? font->size : 0;
    if (style) *style = font ? font->style : 0;
}

void UICanvasSave(UICanvas* canvas) { canvas->saved.push_back(canvas->state); }

void UICanvasRestore(UICanvas* canvas) {
    if (canvas->saved.empty()) return;
    // Taken off the stack before the setters run, which send only the values that differ from the
    // current ones.
    const UICanvas::State state = std::move(canvas->saved.back());
    canvas->saved.pop_back();
    UICanvasSetColor(canvas, &state.color);
    UICanvasSetMode(canvas, state.mode);
    if (state.font) UICanvasSetFont(canvas, state.font->name.c_str(), state.font->size, state.font->style);
}

// The remembered values stay, so the Get functions and UICanvasSave still work. Nothing is sent
// until a value is set again.
void UICanvasReset(UICanvas* canvas) { canvas->colorSent = canvas->modeSent = canvas->fontSent = false; }

// The clip is passed on each time. It is not among the values that UICanvasSave keeps or
// UICanvasReset forgets.
void UICanvasSetClip(UICanvas* canvas, UIRegion* region) {
    UIRegionSync(region);
    Call(canvas, &Server::setClip, region);
}

void UICanvasGetClip(UICanvas* canvas, UIRegion* region) {
    Call(canvas, &Server::getClip, region);
    NoteRegionPlaced(region);
}

// --- Shapes -----------------------------------------------------------------------

void UICanvasDrawLine(UICanvas* canvas, int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
    const Point16 from = ToDevice(canvas, x1, y1), to = ToDevice(canvas, x2, y2);
    Call(canvas, &Server::drawLine, from.h, from.v, to.h, to.v);
}

void UICanvasFillRect(UICanvas* canvas, const UIRect32* rect) { DrawRect(canvas, &Server::fillRect, *rect); }
void UICanvasFrameRect(UICanvas* canvas, const UIRect32* rect) {
    DrawRect(canvas, &Server::frameRect, *rect);
}

void UICanvasFillPoly(UICanvas* canvas, const int32_t* x, const int32_t* y, int32_t count) {
    DrawPolygon(canvas, &Server::fillPoly, x, y, count);
}

void UICanvasFramePoly(UICanvas* canvas, const int32_t* x, const int32_t* y, int32_t count) {
    DrawPolygon(canvas, &Server::framePoly, x, y, count);
}

void UICanvasFillRegion(UICanvas* canvas, UIRegion* region) {
    UIRegionSync(region);
    Call(canvas, &Server::fillRegion, region);
}

void UICanvasDrawIcon(UICanvas* canvas, UIIcon icon, int32_t x, int32_t y, RTBool enabled) {
    const Point16 corner = ToDevice(canvas, x, y);
    Call(canvas, &Server::drawIcon, icon, corner.h, corner.v, enabled);
}

void UICanvasGetIconSize(UICanvas* canvas, UIIcon icon, int32_t* width, int32_t* height) {
    // Starts at zero, so the size is 0 by 0 if the server writes nothing.
    Point16 size{};
    Call(canvas, &Server::getIconSize, icon, &size.h, &size.v);
    if (width) *width = size.h;
    if (height) *height = size.v;
}

void UICanvasCopyBits(UICanvas* source, const UIRect32* from, UICanvas* destination, const UIRect32* to) {
    // Each rectangle is converted with its own canvas, because the two can have different origins.
    // The server of the source does the copying.
    const UIRect deviceFrom = ToDevice(source, *from), deviceTo = ToDevice(destination, *to);
    Call(source, &Server::copyBits, &deviceFrom, destination, &deviceTo);
}

// --- In the colors of the interface ------------------------------------------------

void viewer::FillRect(UICanvas* canvas, const UIRect32& rect, uint8_t color) {
    UICanvasSetColor(canvas, UISysGetColor(color));
    UICanvasFillRect(canvas, &rect);
}

void viewer::FrameRect(UICanvas* canvas, const UIRect32& rect, uint8_t color) {
    UICanvasSetColor(canvas, UISysGetColor(color));
    UICanvasFrameRect(canvas, &rect);
}

// The sides in `bottomRight` are drawn last, so that color wins at the two corners where the
// colors meet, if the server draws the end points of lines.
void viewer::DrawBevel(UICanvas* canvas, const UIRect32& rect, uint8_t topLeft, uint8_t bottomRight) {
    UICanvasSetColor(canvas, UISysGetColor(topLeft));
    UICanvasDrawLine(canvas, rect.left, rect.bottom, rect.left, rect.top);
    UICanvasDrawLine(canvas, rect.left, rect.top, rect.right, rect.top);
    UICanvasSetColor(canvas, UISysGetColor(bottomRight));
    UICanvasDrawLine(canvas, rect.right, rect.top, rect.right, rect.bottom);
    UICanvasDrawLine(canvas, rect.right, rect.bottom, rect.left, rect.bottom);
}

void viewer::SetGray(UICanvas* canvas, Fixed level) {
    const PDColorSpec gray = {kSpaceRGB, {level, level, level}};
    UICanvasSetColor(canvas, &gray);
}
