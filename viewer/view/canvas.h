// Canvases, on which the viewer draws its own user interface elements. A canvas draws into a view or into an
// off-screen bitmap.
//
// Callers pass coordinates in the view's own space, which stay the same when the view scrolls. The canvas
// converts them to 16-bit pixels of the client area or of the bitmap, with y downwards, for the shell's
// canvas server. Color, mode and font are sent to the server only when they change.
#pragma once

#include "viewer/base/types.h"

struct FSTextServer;

enum UICanvasMode : uint8_t {
    kCanvasPaint,
    kCanvasInvert,       // drawing the same shape twice restores the pixels
    kCanvasInvertDotted, // like kCanvasInvert, but only every other pixel
    kCanvasHighlight,    // like kCanvasInvert, but keeps the fill pattern that was set before
};

// A rectangle of a canvas in which a page transition is shown. The shell allocates a larger record, which
// begins with this one.
struct UITransitionPort {
    UICanvas* canvas;
    UIRect32 rect;
};

struct UICanvasServer {
    RTWord (*create)(UICanvas* canvas, RTBool clipChildren); // returns the server's own data for the canvas
    void (*destroy)(UICanvas* canvas);
    RTWord (*createFromPlatformData)(UICanvas* canvas, RTWord platformData);
    void (*destroyPlatformCanvas)(UICanvas* canvas);
    void (*setColor)(UICanvas* canvas, const PDColorSpec* color);
    void (*setMode)(UICanvas* canvas, uint8_t mode);
    void (*drawLine)(UICanvas* canvas, int16_t x1, int16_t y1, int16_t x2, int16_t y2);
    void (*fillRect)(UICanvas* canvas, const UIRect* rect);
    void (*frameRect)(UICanvas* canvas, const UIRect* rect);
    // Fills a polygon whose last point equals the first.
    void (*fillPoly)(UICanvas* canvas, const int16_t* x, const int16_t* y, int32_t count);
    void (*framePoly)(UICanvas* canvas, const int16_t* x, const int16_t* y, int32_t count);
    void (*setFont)(UICanvas* canvas, const char* name, int32_t size, int32_t style);
    void (*drawText)(UICanvas* canvas, const char* text, int32_t length, int16_t x, int16_t y);
    void (*getTextExtent)(UICanvas* canvas, const char* text, int32_t length, int16_t* width,
                          int16_t* height);
    void (*fillRegion)(UICanvas* canvas, UIRegion* region);
    void (*setClip)(UICanvas* canvas, UIRegion* region);
    void (*getClip)(UICanvas* canvas, UIRegion* region);
    void (*drawIcon)(UICanvas* canvas, UIIcon icon, int16_t x, int16_t y, RTBool enabled);
    void (*getIconSize)(UICanvas* canvas, UIIcon icon, int16_t* width, int16_t* height);
    RTWord (*createOffscreen)(UICanvas* canvas, int16_t width, int16_t height);
    void (*destroyOffscreen)(UICanvas* canvas);
    void (*copyBits)(UICanvas* source, const UIRect* from, UICanvas* destination, const UIRect* to);
    DRWPort* (*acquireDRWPort)(UICanvas* canvas);
    void (*releaseDRWPort)(UICanvas* canvas, DRWPort* port);
    FSTextServer* (*acquireTextServer)(UICanvas* canvas);
    void (*releaseTextServer)(UICanvas* canvas, FSTextServer* textServer);
    void (*getFontMetrics)(UICanvas* canvas, int32_t* lineSpacing, int32_t* height, int32_t* ascent);
    UITransitionPort* (*acquireTransitionPort)(UICanvas* canvas, const UIRect* rect);
    void (*releaseTransitionPort)(UICanvas* canvas, UITransitionPort* port);
    RTBool (*validateOffscreen)(UICanvas* canvas);
};
VELX_API void UICanvasRegisterServer(const UICanvasServer* server); // does not copy `server`

// --- Creating a canvas ------------------------------------------------------------

// These functions create a canvas that draws into `view`, or return null on failure.
// UICanvasCreateFromPlatformData draws through `platformData`, a drawing context of the platform. The other
// two functions draw on the whole screen if `view` is null. A new canvas paints in black and has no font. To
// draw a view, use the canvas that the view has (ViewCanvas in view.h) instead.
VELX_API UICanvas* UICanvasCreate(UIView* view);
VELX_API UICanvas* UICanvasCreateNoClipChildren(UIView* view);
VELX_API UICanvas* UICanvasCreateFromPlatformData(UIView* view, RTWord platformData);
// Creates a canvas that draws into a new off-screen bitmap. The bitmap stands for `area` in the view's space,
// or for the visible part of the view if `area` is null.
VELX_API UICanvas* UICanvasCreateOffscreen(UIView* view, const UIRect32* area = nullptr);
VELX_API void UICanvasDestroy(UICanvas* canvas); // null is ignored

VELX_API RTWord UICanvasGetServerData(const UICanvas* canvas);
VELX_API UIView* UICanvasGetView(const UICanvas* canvas);
VELX_API RTBool UICanvasWillClipChildren(const UICanvas* canvas);
VELX_API RTBool UICanvasValidateOffscreen(UICanvas* canvas); // whether the off-screen bitmap still exists

// --- State ------------------------------------------------------------------------

VELX_API void UICanvasSetMode(UICanvas* canvas, uint8_t mode);
VELX_API uint8_t UICanvasGetMode(const UICanvas* canvas);
VELX_API void UICanvasSetColor(UICanvas* canvas, const PDColorSpec* color);
VELX_API void UICanvasGetColor(const UICanvas* canvas, PDColorSpec* color);
VELX_API void UICanvasSetFont(UICanvas* canvas, const char* name, int32_t size, int32_t style);
VELX_API void UICanvasSetSystemFont(UICanvas* canvas, RTAtom id, int32_t encoding = -1); // see UISysGetFont
// Returns the current font in `name`, `size` and `style`, each of which may be null. `*name` becomes null if
// no font has been set.
VELX_API void UICanvasGetFont(const UICanvas* canvas, const char** name, int32_t* size, int32_t* style);
VELX_API void UICanvasGetFontMetrics(UICanvas* canvas, int32_t* lineSpacing, int32_t* height,
                                     int32_t* ascent);

// These functions push the color, mode and font of the canvas onto a stack, and pop them.
VELX_API void UICanvasSave(UICanvas* canvas);
VELX_API void UICanvasRestore(UICanvas* canvas);
// Forgets the color, mode and font that the canvas server has received. When they are set again, they are
// sent to the server even if they have not changed. Call this after other code has drawn on the same surface.
VELX_API void UICanvasReset(UICanvas* canvas);

VELX_API void UICanvasSetClip(UICanvas* canvas, UIRegion* region);
VELX_API void UICanvasGetClip(UICanvas* canvas, UIRegion* region);

// --- Drawing ----------------------------------------------------------------------

VELX_API void UICanvasDrawLine(UICanvas* canvas, int32_t x1, int32_t y1, int32_t x2, int32_t y2);
VELX_API void UICanvasFillRect(UICanvas* canvas, const UIRect32* rect);
VELX_API void UICanvasFrameRect(UICanvas* canvas, const UIRect32* rect);
VELX_API void UICanvasFillPoly(UICanvas* canvas, const int32_t* x, const int32_t* y, int32_t count);
VELX_API void UICanvasFramePoly(UICanvas* canvas, const int32_t* x, const int32_t* y, int32_t count);
VELX_API void UICanvasFillRegion(UICanvas* canvas, UIRegion* region);
VELX_API void UICanvasDrawIcon(UICanvas* canvas, UIIcon icon, int32_t x, int32_t y, RTBool enabled);
VELX_API void UICanvasGetIconSize(UICanvas* canvas, UIIcon icon, int32_t* width, int32_t* height);
VELX_API void UICanvasCopyBits(UICanvas* source, const UIRect32* from, UICanvas* destination,
                               const UIRect32* to);

// UICanvasDrawText draws a text with its top left corner at (x, y). UICanvasGetTextExtent returns the size of
// a text. If no font has been set, nothing is drawn, and the size is 0.
VELX_API void UICanvasDrawText(UICanvas* canvas, const char* text, int32_t length, int32_t x, int32_t y);
VELX_API void UICanvasGetTextExtent(UICanvas* canvas, const char* text, int32_t length, int32_t* width,
                                    int32_t* height);

// These functions break a text into lines that fit the width of `rect`: at line ends, blanks and double-byte
// characters, and inside words that are too wide. They return the y coordinate below the last line, or 0 if
// no font has been set. UICanvasDrawTextInRect draws only the lines that fit the height of `rect`.
// UICanvasGetHeightOfTextInRect draws nothing, and ignores that height.
VELX_API int32_t UICanvasDrawTextInRect(UICanvas* canvas, const char* text, int32_t length,
                                        const UIRect32* rect);
VELX_API int32_t UICanvasGetHeightOfTextInRect(UICanvas* canvas, const char* text, int32_t length,
                                               const UIRect32* rect);

// Draws a form XObject of a PDF file, rotated by 0, 90, 180 or 270 degrees and scaled to fill `rect`. Text
// that is too small to be read at `zoom`, the zoom of the page, is drawn as bars.
VELX_API void UICanvasDrawLumObj(UICanvas* canvas, const UIRect32* rect, LumObj form, int32_t rotation,
                                 Fixed zoom);

// --- The graphics library on a canvas ---------------------------------------------

// The Acquire functions return an object for drawing on the canvas, or null on failure. The object is
// destroyed when it has been released as often as it was acquired.
VELX_API DRWPort* UICanvasAcquireDRWPort(UICanvas* canvas);
VELX_API void UICanvasReleaseDRWPort(UICanvas* canvas, DRWPort* port);
VELX_API FSTextServer* UICanvasAcquireTextServer(UICanvas* canvas);
VELX_API void UICanvasReleaseTextServer(UICanvas* canvas, FSTextServer* textServer);
VELX_API UITransitionPort* UICanvasAcquireTransitionPort(UICanvas* canvas, const UIRect32* rect);
VELX_API void UICanvasReleaseTransitionPort(UICanvas* canvas, UITransitionPort* port);

// These functions move the origin of `port` to the top left corner of `rect`, and clip its output to `rect`.
VELX_API void UICanvasPrepareDRWPort(UICanvas* canvas, DRWPort* port, const UIRect32* rect);
VELX_API void UIViewPrepareDRWPort(UIView* view, DRWPort* port, const UIRect32* rect);

namespace viewer {

// These functions fill or frame `rect` in one of the system colors (UISysColor).
void FillRect(UICanvas* canvas, const UIRect32& rect, uint8_t color);
void FrameRect(UICanvas* canvas, const UIRect32& rect, uint8_t color);
// Draws the left and top sides of `rect` in the system color `topLeft`, and the others in `bottomRight`, so
// that `rect` looks raised or sunken.
void DrawBevel(UICanvas* canvas, const UIRect32& rect, uint8_t topLeft, uint8_t bottomRight);

void SetGray(UICanvas* canvas, Fixed level); // 0 is black, kFixedOne white

} // namespace viewer
