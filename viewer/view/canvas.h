// Canvases: used to draw the viewer's own user interface elements (frames, buttons, texts, icons), in a
// view or in an off-screen bitmap.
//
// Callers use the view's space. The canvas turns that into the 16-bit pixels of the client area, y downwards,
// and passes it to the shell's canvas server. It sends color, mode and font only when they change.
#pragma once

#include "viewer/base/types.h"

struct FSTextServer;

enum UICanvasMode : uint8_t {
    kCanvasPaint,
    kCanvasInvert,       // drawing the same again takes it away
    kCanvasInvertDotted, // likewise, every other pixel
    kCanvasHighlight,    // inverts with the pattern that is set
};

// A rectangle of a canvas, for page transitions. The shell's record begins with this one.
struct UITransitionPort {
    UICanvas* canvas;
    UIRect32 rect;
};

struct UICanvasServer {
    RTWord (*create)(UICanvas* canvas, RTBool clipChildren); // returns the server data
    void (*destroy)(UICanvas* canvas);
    RTWord (*createFromPlatformData)(UICanvas* canvas, RTWord platformData);
    void (*destroyPlatformCanvas)(UICanvas* canvas);
    void (*setColor)(UICanvas* canvas, const PDColorSpec* color);
    void (*setMode)(UICanvas* canvas, uint8_t mode);
    void (*drawLine)(UICanvas* canvas, int16_t x1, int16_t y1, int16_t x2, int16_t y2);
    void (*fillRect)(UICanvas* canvas, const UIRect* rect);
    void (*frameRect)(UICanvas* canvas, const UIRect* rect);
    void (*fillPoly)(UICanvas* canvas, const int16_t* x, const int16_t* y, int32_t count); // closed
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
VELX_API void UICanvasRegisterServer(const UICanvasServer* server); // kept by pointer

// --- Making one -------------------------------------------------------------------

// Null on failure. The view may be null. A new canvas paints in black and has no font. To draw into a
// view, use its own canvas: see ViewCanvas in view.h.
VELX_API UICanvas* UICanvasCreate(UIView* view);
VELX_API UICanvas* UICanvasCreateNoClipChildren(UIView* view);
VELX_API UICanvas* UICanvasCreateFromPlatformData(UIView* view, RTWord platformData);
// A bitmap for a rectangle of the view's space; null means the aperture.
VELX_API UICanvas* UICanvasCreateOffscreen(UIView* view, const UIRect32* area = nullptr);
VELX_API void UICanvasDestroy(UICanvas* canvas); // null is ignored

VELX_API RTWord UICanvasGetServerData(const UICanvas* canvas);
VELX_API UIView* UICanvasGetView(const UICanvas* canvas);
VELX_API RTBool UICanvasWillClipChildren(const UICanvas* canvas);
VELX_API RTBool UICanvasValidateOffscreen(UICanvas* canvas); // whether the bitmap is still there

// --- State ------------------------------------------------------------------------

VELX_API void UICanvasSetMode(UICanvas* canvas, uint8_t mode);
VELX_API uint8_t UICanvasGetMode(const UICanvas* canvas);
VELX_API void UICanvasSetColor(UICanvas* canvas, const PDColorSpec* color);
VELX_API void UICanvasGetColor(const UICanvas* canvas, PDColorSpec* color);
VELX_API void UICanvasSetFont(UICanvas* canvas, const char* name, int32_t size, int32_t style);
VELX_API void UICanvasSetSystemFont(UICanvas* canvas, RTAtom id, int32_t encoding = -1); // see UISysGetFont
// The outputs may be null. The name is null while there is no font.
VELX_API void UICanvasGetFont(const UICanvas* canvas, const char** name, int32_t* size, int32_t* style);
VELX_API void UICanvasGetFontMetrics(UICanvas* canvas, int32_t* lineSpacing, int32_t* height,
                                     int32_t* ascent);

// Color, mode and font, on a stack.
VELX_API void UICanvasSave(UICanvas* canvas);
VELX_API void UICanvasRestore(UICanvas* canvas);
// Call this after other code has drawn on the same surface: the next settings are sent even when they are the
// same.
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

// Text needs a font. The point is its top left corner.
VELX_API void UICanvasDrawText(UICanvas* canvas, const char* text, int32_t length, int32_t x, int32_t y);
VELX_API void UICanvasGetTextExtent(UICanvas* canvas, const char* text, int32_t length, int32_t* width,
                                    int32_t* height);

// Breaks lines at carriage returns, blanks and double-byte characters, and inside words that are too
// wide. Both return the y below the last line; the second draws nothing and knows no bottom.
VELX_API int32_t UICanvasDrawTextInRect(UICanvas* canvas, const char* text, int32_t length,
                                        const UIRect32* rect);
VELX_API int32_t UICanvasGetHeightOfTextInRect(UICanvas* canvas, const char* text, int32_t length,
                                               const UIRect32* rect);

// Draws a form, turned by 0, 90, 180 or 270 degrees and scaled to fill the rectangle.
VELX_API void UICanvasDrawLumObj(UICanvas* canvas, const UIRect32* rect, LumObj form, int32_t rotation,
                                 Fixed zoom);

// --- The graphics library on a canvas ---------------------------------------------

// Created at the first acquisition and destroyed at the last release. Null if it can't be created.
VELX_API DRWPort* UICanvasAcquireDRWPort(UICanvas* canvas);
VELX_API void UICanvasReleaseDRWPort(UICanvas* canvas, DRWPort* port);
VELX_API FSTextServer* UICanvasAcquireTextServer(UICanvas* canvas);
VELX_API void UICanvasReleaseTextServer(UICanvas* canvas, FSTextServer* textServer);
VELX_API UITransitionPort* UICanvasAcquireTransitionPort(UICanvas* canvas, const UIRect32* rect);
VELX_API void UICanvasReleaseTransitionPort(UICanvas* canvas, UITransitionPort* port);

// Moves the port's origin to the top left corner of the rectangle, and clips to it.
VELX_API void UICanvasPrepareDRWPort(UICanvas* canvas, DRWPort* port, const UIRect32* rect);
VELX_API void UIViewPrepareDRWPort(UIView* view, DRWPort* port, const UIRect32* rect);

namespace viewer {

// Shorthands that set one of the system colors (UISysColor) first.
void FillRect(UICanvas* canvas, const UIRect32& rect, uint8_t color);
void FrameRect(UICanvas* canvas, const UIRect32& rect, uint8_t color);
// The left and the top side in one color, then the right and the bottom side in the other.
void DrawBevel(UICanvas* canvas, const UIRect32& rect, uint8_t topLeft, uint8_t bottomRight);

void SetGray(UICanvas* canvas, Fixed level); // 0 is black, kFixedOne white

} // namespace viewer
