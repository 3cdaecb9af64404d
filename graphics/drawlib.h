// DRAWLIB, the graphics library. It draws paths, images and masks into pixels.
//
//     DRWMemObj memory = {Allocate, Free, 0};
//     DRWPixelMap pixels = {0, 0, 800, 600, data, 3200, kDRWRGB, 32};
//     DRWRasterDevice device = {};
//     DRWInstallRasterDev(&device, "TARVO_LowResMemDevice", &memory, &pixels, nullptr);
//     DRWPort* port = DRWNewRasterPort(&memory, 0, 0, &device);
//     DRWConcat(port, &pageToDevice, 0);
//     DRWMoveTo(port, &p);  ...  DRWFill(port);
//     if (DRWGetError(port)) ...
//     DRWDeletePort(port);
//     DRWCleanupRasterDev(&device);
//
// No function raises an error. DRWGetError returns the last error of a port. After an error, DRWMask does
// nothing until DRWGetError is called.
//
// Invalid numbers never make the library read or write outside the pixels and arrays that it was given.
//
// Coordinates are in the port's user space. In a new port, they are device pixels, except on a
// high-resolution screen (see units.h). x grows to the right and y DOWNWARDS. A device box is a Rect16 whose
// `bottom` is its uppermost row on the screen and whose `top` is the first row below it. In boxes passed to
// the library, the two may be exchanged.
//
// Only one thread at a time may use a port. Null ports are ignored.
#pragma once

#include "platform/control/api.h"
#include "support/double_matrix.h"
#include "support/types.h"

struct DRWPort;
struct DRWRasterDevice;

// --- Records -----------------------------------------------------------------

// The allocator of a port or a device. If `allocate` returns null, the port gets the error kDRWErrorMemory.
// `word` is passed to both functions.
struct DRWMemObj {
    void* (*allocate)(int32_t size, RTWord word);
    void (*free)(void* block, RTWord word);
    RTWord word;
};

// The color spaces of colors, images and devices.
inline constexpr int kDRWGray = 0;
inline constexpr int kDRWRGB = 1;
inline constexpr int kDRWCMYK = 2;
inline constexpr int kDRWLab = 3;

// The pixels of a device, of an image, or of a band (consecutive rows) of an image.
struct DRWPixelMap {
    // The columns and rows in `data`, without the column `right` and the row `bottom`.
    int32_t left, top, right, bottom;
    void* data; // begins with the row `top`
    int32_t rowBytes;
    int16_t kind;
    // The number of bits in a whole pixel. The first pixel is in the highest bits of a byte, and every row
    // begins with a new byte. In an image, a pixel is an index into the palette, or consists of its color
    // components. The index and each component have 1, 2, 4 or 8 bits.
    //
    // The pixels of a device have one of the following formats, which an image can have, too:
    // - gray with 1 or 8 bits
    // - RGB with 16 bits: 5 for red, 6 for green, 5 for blue
    // - RGB with 24 bits: the bytes red, green, blue
    // - RGB with 32 bits: words 0x00RRGGBB, whose highest byte is ignored
    int16_t bitsPerPixel;
    // The values of the lowest and the highest sample of each component, as in the Decode array of a PDF
    // image. With a palette, these are indexes. If `decode` is null, the default of PDF applies.
    const Fixed* decode;
    int32_t paletteCount; // 0 without a palette
    const void* palette;  // colors of 1 byte for gray, 4 for CMYK, or {0, c1, c2, c3} for RGB and Lab
};

struct DRWColor {
    int32_t header; // always 0
    Fixed weight;   // always 1.0
    int32_t kind;
    int32_t calibrated; // for gray and RGB: whether the port's calibration applies
    Fixed components[4];
};

// The parameters of calibrated gray, RGB and Lab, as in the dictionary of a PDF color space.
struct DRWGrayCalibration {
    Fixed white[3], black[3]; // X, Y, Z of the white point and the black point
    Fixed gamma;
};
struct DRWRGBCalibration {
    Fixed white[3], black[3];
    Fixed gamma[3];
    Fixed matrix[9]; // X, Y, Z of red, then of green, then of blue
};
struct DRWLabCalibration {
    Fixed white[3], black[3];
    Fixed range[4]; // lowest and highest a, lowest and highest b
};

// The calibration of a device: how it displays the component values of its pixels.
struct DRWGrayDeviceCalibration {
    Fixed white[3], black[3];
    Fixed invGamma;
};
struct DRWRGBDeviceCalibration {
    Fixed white[3], black[3];
    Fixed invGamma[3];
    Fixed toRGB[9]; // the row vector (X, Y, Z) times this matrix is linear red, green and blue
};

// --- Start ---------------------------------------------------------------------

// Starts the library. Returns 0 if that fails. Each successful call needs one call of DRWCleanup.
VELX_API uint8_t DRWInit();
VELX_API void DRWCleanup();
VELX_API int32_t DRWVersion(); // bits 16 to 30: major version; bits 0 to 15: minor version

// --- Raster devices --------------------------------------------------------------

// The messages that the library sends to the procedure of a device. The procedure returns 0 if it fails.
inline constexpr int kDRWDeviceInstall = 0;
inline constexpr int kDRWDeviceReset = 1;
inline constexpr int kDRWDeviceLightReset = 2;
inline constexpr int kDRWDeviceCleanup = 3;
using DRWDeviceProc = int32_t (*)(DRWRasterDevice* device, int32_t message, const DRWPixelMap* pixels);
using DRWDeviceCleanupProc = void (*)(DRWRasterDevice* device);

struct DRWDeviceColors; // private to the library

// A raster device. The caller owns the record, fills it with zeros and passes it to DRWInstallRasterDev.
struct DRWRasterDevice {
    DRWDeviceProc procedure;
    DRWDeviceCleanupProc cleanup;
    DRWPixelMap* data; // clients may read the color space, depth and bounds of any device here
    DRWMemObj memory;
    int32_t installed;
    DRWDeviceColors* colors; // the device's calibration; if null, the screen's applies
};

// Installs the device called `name`. The only one is "TARVO_LowResMemDevice", which draws into the memory
// that `data` describes. Both `data` and that memory must outlive the device. Returns 0 if the name is
// unknown or the library can't draw on such pixels. DRWCleanupRasterDev calls `cleanup`.
VELX_API int32_t DRWInstallRasterDev(DRWRasterDevice* device, const char* name, const DRWMemObj* memory,
                                     DRWPixelMap* data, DRWDeviceCleanupProc cleanup);
// Gives the device, and the ports on it, new bounds and new memory.
VELX_API int32_t DRWResetRasterDevLite(DRWRasterDevice* device, const Rect16* bounds, void* data,
                                       int32_t rowBytes);
VELX_API void DRWCleanupRasterDev(DRWRasterDevice* device);

// An iterator over the screens. There are none before DRWInit and after the last DRWCleanup.
struct DRWGlobalRasDevIter;
VELX_API DRWGlobalRasDevIter* DRWNewGlobalRasDevIter();                       // null if memory runs out
VELX_API DRWRasterDevice* DRWNextGlobalRasDev(DRWGlobalRasDevIter* iterator); // null at the end
VELX_API void DRWDeleteGlobalRasDevIter(DRWGlobalRasDevIter* iterator);

// Sets the calibration of a device. The calibration of the screen also applies to windows, bitmaps, and
// devices that have no calibration of their own. Returns 0 if the device has another color space, if the Y of
// the white point is not 1.0, or if memory runs out.
VELX_API int32_t DRWCalibrateGrayDev(DRWRasterDevice* device, const DRWGrayDeviceCalibration* calibration);
VELX_API int32_t DRWCalibrateRGBDev(DRWRasterDevice* device, const DRWRGBDeviceCalibration* calibration);

// --- Ports -----------------------------------------------------------------------

// Creates a port that draws on a raster device. Returns null if the device can't be drawn on or memory runs
// out. The reserved parameters must be 0.
VELX_API DRWPort* DRWNewRasterPort(const DRWMemObj* memory, int32_t reserved1, int32_t reserved2,
                                   DRWRasterDevice* device);
// Creates a port that draws on the bitmap of a presentation space. Returns null if there is no such bitmap or
// memory runs out.
VELX_API DRWPort* DRWNewBitmapPort(RTWord presentationSpace, const DRWMemObj* memory, int32_t reserved);
// Creates a port that draws on a window. It draws nothing until DRWSetWinDCProc sets the procedure that
// supplies the pixels.
VELX_API DRWPort* DRWNewWindowPort(RTWord window, const DRWMemObj* memory, int32_t reserved);
VELX_API void DRWDeletePort(DRWPort* port);

// The data that a window port and its procedure (DRWWinDCProc) exchange. The procedure acquires and releases
// the pixels of the window: once for a whole modal update (see DRWSetPortModalUpdate), otherwise for each
// operation.
struct DRWWindowDC {
    RTWord presentationSpace; // set by the procedure at kDRWAcquireDC; 0 if the window can't be seen
    Rect16 visible; // box around the window's visible part, set by the port at kDRWPauseDC and kDRWResumeDC
};
inline constexpr int kDRWAcquireDC = 0;
inline constexpr int kDRWReleaseDC = 1;
inline constexpr int kDRWPauseDC = 2;
inline constexpr int kDRWResumeDC = 3;
using DRWWinDCProc = void (*)(int32_t operation, DRWPort* port, DRWWindowDC* dc, RTWord clientData);
VELX_API void DRWSetWinDCProc(DRWPort* port, DRWWinDCProc procedure, RTWord clientData);

// The modes of DRWSetPortModalUpdate.
enum : int32_t {
    kDRWUpdateEnd = 0,
    kDRWUpdateBegin = 1, // updates can be nested
    kDRWUpdatePause = 2, // releases the pixels of the window, so that others can draw on them
    kDRWUpdateResume = 3,
};
// Begins, ends, pauses or resumes a modal update. During a modal update, a window port does not acquire and
// release the pixels of its window for each operation, but keeps access to them. Returns 0 only if `mode` is
// kDRWUpdateResume and no part of the window is visible.
VELX_API int32_t DRWSetPortModalUpdate(DRWPort* port, int32_t mode);

// Returns whether to cancel the current drawing operation. The port calls this procedure for every
// kDRWWorkBetweenCalls nanoseconds of drawing. The time is estimated, so that it is the same on every
// machine. The procedure must not draw on the pixels of the port.
using DRWCancelProc = RTBool (*)(RTWord clientData);
inline constexpr int64_t kDRWWorkBetweenCalls = 250'000;
// Sets the procedure that can cancel drawing operations. `procedure` may be null.
VELX_API void DRWSetCancelProc(DRWPort* port, DRWCancelProc procedure, RTWord clientData);

// Switches anti-aliasing on or, with 0, off. `text` is for masks, with which most text is drawn, and
// `graphics` is for everything else. In a new port, both are on.
VELX_API void DRWSetAntiAliasPolicy(DRWPort* port, int32_t text, int32_t graphics);

VELX_API int32_t DRWPortType(const DRWPort* port); // always 0, which means that the port draws pixels

// The errors that DRWGetError returns.
inline constexpr int kDRWErrorMemory = 1;
inline constexpr int kDRWErrorArgument = 2; // an invalid image, record or number
inline constexpr int kDRWErrorTarget = 3;   // the window or device can't be drawn on
// Returns the last error of the port since the previous call, or 0 if there was none.
VELX_API uint8_t DRWGetError(DRWPort* port);

// --- Graphics state ---------------------------------------------------------------

VELX_API void DRWGSave(DRWPort* port);
VELX_API void DRWGRestore(DRWPort* port);                    // does nothing if no state is saved
VELX_API void DRWGRestoreAll(DRWPort* port);                 // restores the state that was saved first
VELX_API int32_t DRWCurrentGStateLevel(const DRWPort* port); // the number of saved states

// Changes the current matrix so that it converts points with `matrix` first, and then as before.
VELX_API void DRWConcat(DRWPort* port, const FixedMatrix* matrix, int32_t reserved);
VELX_API void DRWConcatDouble(DRWPort* port, const DoubleMatrix* matrix);
VELX_API void DRWTranslate(DRWPort* port, Fixed x, Fixed y);
VELX_API void DRWScale(DRWPort* port, Fixed x, Fixed y);
VELX_API void DRWSetMatrix(DRWPort* port, const FixedMatrix* matrix);
// Stores the current matrix in `fixed` and `floats`, and returns 1. If 16.16 numbers can't express it well,
// stores it only in `floats` and returns 2.
VELX_API int32_t DRWCurrentMatrix(const DRWPort* port, FixedMatrix* fixed, FloatMatrix* floats);
VELX_API void DRWCurrentDoubleMatrix(const DRWPort* port, DoubleMatrix* matrix);

VELX_API void DRWSetLineWidth(DRWPort* port, Fixed width); // lines are at least a pixel wide
VELX_API void DRWSetLineDash(DRWPort* port, Fixed phase, int32_t count, const Fixed* lengths);
VELX_API void DRWSetLineJoin(DRWPort* port, int32_t join); // 0 miter, 1 round, 2 bevel
VELX_API void DRWSetLineCap(DRWPort* port, int32_t cap);   // 0 butt, 1 round, 2 projecting square
VELX_API void DRWSetMiterLimit(DRWPort* port, Fixed limit);
// Switches stroke adjustment on or off. Stroke adjustment moves horizontal and vertical lines to whole
// pixels. In a new port, it is on.
VELX_API void DRWSetStrokeAdjust(DRWPort* port, int32_t on);
// Does nothing, because pixels have no separate inks.
VELX_API void DRWSetOverPrint(DRWPort* port, int32_t on);

VELX_API void DRWSetColor(DRWPort* port, const DRWColor* color);
VELX_API void DRWSetGray(DRWPort* port, Fixed gray); // 1.0 is white
VELX_API void DRWSetRGBColor(DRWPort* port, Fixed red, Fixed green, Fixed blue);
VELX_API void DRWSetCalCMYKColor(DRWPort* port, Fixed cyan, Fixed magenta, Fixed yellow, Fixed black);
// Sets the parameters of a calibrated color space, which are part of the graphics state.
VELX_API void DRWSetGrayCalibration(DRWPort* port, const DRWGrayCalibration* calibration);
VELX_API void DRWSetRGBCalibration(DRWPort* port, const DRWRGBCalibration* calibration);
VELX_API void DRWSetLabCalibration(DRWPort* port, const DRWLabCalibration* calibration);

// --- Paths --------------------------------------------------------------------------

VELX_API void DRWNewPath(DRWPort* port);
// These functions add to the current path. Points are converted with the current matrix at once, so later
// changes of the matrix don't move them. If there is no current point, DRWLineTo only moves to `point`, and a
// curve begins at its first control point.
VELX_API void DRWMoveTo(DRWPort* port, DoublePoint point);
VELX_API void DRWLineTo(DRWPort* port, DoublePoint point);
VELX_API void DRWCurveTo(DRWPort* port, DoublePoint p1, DoublePoint p2, DoublePoint p3);
VELX_API void DRWCurveToV(DRWPort* port, DoublePoint p2, DoublePoint p3); // p1 is the current point
VELX_API void DRWClosePath(DRWPort* port);

inline void DRWMoveTo(DRWPort* port, const FixedPoint* point) { DRWMoveTo(port, DoublePoint(*point)); }
inline void DRWLineTo(DRWPort* port, const FixedPoint* point) { DRWLineTo(port, DoublePoint(*point)); }
inline void DRWCurveTo(DRWPort* port, const FixedPoint* p1, const FixedPoint* p2, const FixedPoint* p3) {
    DRWCurveTo(port, DoublePoint(*p1), DoublePoint(*p2), DoublePoint(*p3));
}
inline void DRWCurveToV(DRWPort* port, const FixedPoint* p2, const FixedPoint* p3) {
    DRWCurveToV(port, DoublePoint(*p2), DoublePoint(*p3));
}

// These functions fill the current path, stroke it, or intersect the clip with it. Then they clear the path.
// Functions with EO in their name use the even-odd rule, DRWFill and DRWClip the non-zero rule.
VELX_API void DRWFill(DRWPort* port);
VELX_API void DRWEOFill(DRWPort* port);
// These functions fill the path like DRWFill and DRWEOFill, but do not round rectangles to whole pixels. On
// ports without anti-aliasing, thin rectangles could vanish, so they are rounded there.
VELX_API void DRWFillFine(DRWPort* port);
VELX_API void DRWEOFillFine(DRWPort* port);
VELX_API void DRWStroke(DRWPort* port);
// Strokes the path like DRWStroke, but draws thin lines with their own width instead of a whole pixel, so
// that they look paler. The width is at least `thinnest` pixels. On ports without anti-aliasing, such lines
// could vanish, so this function does the same as DRWStroke there.
VELX_API void DRWStrokeFine(DRWPort* port, Fixed thinnest);
VELX_API void DRWClip(DRWPort* port);
VELX_API void DRWEOClip(DRWPort* port);

// --- Boxes on the device --------------------------------------------------------------

// Intersects the clip with a rectangle in units (see units.h). Only the first call in a graphics state has an
// effect. After DRWGSave, the new state allows another one.
VELX_API void DRWCacheClip(DRWPort* port, const Rect16* clip);

// Returns 1 if the whole device box `box` can be drawn on, -1 if no part of it can, and 0 otherwise. If other
// windows cover a part of the port's window, the result can be 0 for any box.
VELX_API int32_t DRWClipClassDev(DRWPort* port, const Rect16* box);

// The parameter of DRWCacheFill. `left`, `top`, `right` and `bottom` are the sides of the device box to fill.
// The reserved members have no effect. By convention, they are 0x8000, 0x8000, 2 and 16.
struct DRWFillRecord {
    int32_t selector; // usually 0; if it is above 255, nothing is filled
    uint16_t reserved1, reserved2;
    int32_t reserved3;
    int16_t left, top, right, bottom;
    int32_t reserved4;
};
// Fills the device box in `record` with the current color.
VELX_API void DRWCacheFill(DRWPort* port, const DRWFillRecord* record);

// --- Images ------------------------------------------------------------------------------

// A flag of DRWImage that has no effect.
inline constexpr uint32_t kDRWImageFloatMatrix = 1;
// A flag of DRWImage: paints the current color where samples decode to 0, and nothing elsewhere. The image
// must have 1 bit for each pixel.
inline constexpr uint32_t kDRWImageMask = 2;
inline constexpr uint32_t kDRWImageCalibrated = 4;
// A flag of DRWImage: keeps the edges of samples sharp if they become much larger than device pixels.
inline constexpr uint32_t kDRWImageBlocks = 8;

// Draws the rows of `image`. `matrix` maps its columns and rows to user space. To fill the unit square, it
// must be {1 / width, 0, 0, -1 / height, 0, 1}.
//
// A large image that fills the unit square can be drawn in bands of consecutive rows, from the first row on.
// All bands have the same matrix, but each has its own top, bottom and data. If the image is enlarged, each
// band should repeat two rows of the previous one, so that no seam can be seen.
VELX_API void DRWImage(DRWPort* port, const DRWPixelMap* image, const FloatMatrix* matrix, uint32_t flags);

inline void DRWImage(DRWPort* port, const DRWPixelMap* image, const FixedMatrix* matrix, uint32_t flags) {
    const FloatMatrix floats = {FixedToFloat(matrix->a), FixedToFloat(matrix->b), FixedToFloat(matrix->c),
                                FixedToFloat(matrix->d), FixedToFloat(matrix->h), FixedToFloat(matrix->v)};
    DRWImage(port, image, &floats, flags);
}

// --- Masks: how text arrives ----------------------------------------------------------------

inline constexpr uint32_t kDRWMaskSmooth = 0x20000000;     // the mask may have gray levels
inline constexpr uint32_t kDRWMaskPlainClip = 0x40000000;  // the clip is exactly the box `clip`
inline constexpr uint32_t kDRWMaskPlainColor = 0x80000000; // the current color is black

// The procedures with which a client draws a mask. They must not throw exceptions. `matrix` is the port's
// current matrix, `clip` a device box around everything that can be seen.
struct DRWMaskProcs {
    // Draws without a mask. If this returns 0, `bounds` and `fill` are called.
    int32_t (*direct)(const DRWMaskProcs* procs, void* clientData, uint32_t flags, DRWPort* port,
                      const Rect16* clip, const FixedMatrix* matrix);
    // Sets `box` to the device box of the mask, which is at most 32767 pixels wide and high. Sets `gray` to 1
    // if the mask has 8 bits for each pixel (255 is full color), or to 0 if it has 1 bit (the first pixel is
    // in the highest bit).
    void (*bounds)(const DRWMaskProcs* procs, void* clientData, uint32_t flags, const FixedMatrix* matrix,
                   const Rect16* clip, Rect16* box, int16_t* gray);
    // Draws the mask into `buffer`, which is filled with zeros. The first row in the buffer is the uppermost
    // row of `box` on the screen. `rowBytes`, the length of a row, is a multiple of 4.
    void (*fill)(const DRWMaskProcs* procs, void* clientData, const FixedMatrix* matrix, int16_t gray,
                 uint8_t* buffer, const Rect16* box, int32_t rowBytes);
};

inline constexpr int kDRWMaskClip = 1;  // intersects the clip with the mask
inline constexpr int kDRWMaskPaint = 2; // paints the current color through the mask

// Gets a mask from the client, and intersects the clip with it or paints through it, as `kind` says. Does
// nothing if the port has an error.
VELX_API void DRWMask(DRWPort* port, const DRWMaskProcs* procs, void* clientData, int32_t kind);
