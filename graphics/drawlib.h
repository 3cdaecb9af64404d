// DRAWLIB, the graphics library: paths, colors, images and masks onto pixels.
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
// A port never raises errors. An error is stored in the port, and drawing continues as far as
// possible. Nothing is read or written outside the pixels and arrays that are handed in,
// whatever the numbers in them are.
//
// Coordinates are 16.16 values in the port's user space. A new port's user space is its
// device space: pixels, x to the right, y DOWNWARDS. Device boxes are Rect16 with the
// smaller y in `bottom`, as everywhere: `bottom` is the uppermost row on the screen and
// `top` the first row below the box. Boxes handed in may also stand the other way up.
//
// A port may be used by one thread at a time. Null ports are ignored.
#pragma once

#include "platform/control/api.h"
#include "support/double_matrix.h"
#include "support/types.h"

struct DRWPort;
struct DRWRasterDevice;

// --- Records -----------------------------------------------------------------

// The allocator of a port or device: for paths, clips and pixels. An allocation that returns
// null becomes the port's error kDRWErrorMemory.
struct DRWMemObj {
    void* (*allocate)(int32_t size, RTWord word);
    void (*free)(void* block, RTWord word);
    RTWord word;
};

// The kinds of colors, of images and of devices.
inline constexpr int kDRWGray = 0;
inline constexpr int kDRWRGB = 1;
inline constexpr int kDRWCMYK = 2;
inline constexpr int kDRWLab = 3;

// Rows of pixels: the memory of a device, or an image, or a band of rows of one.
struct DRWPixelMap {
    int32_t left, top, right, bottom; // of the whole picture: the rows top to bottom are here
    void* data;                       // the row `top`
    int32_t rowBytes;
    int16_t kind;
    // Images: 1, 2, 4 or 8 bits for each component, or for the index with a palette. Bytes
    // are filled from the highest bit; every row begins with a new byte.
    // Pixels of a device, which can be drawn as an image too: gray 1 and 8; RGB 16 (5-6-5),
    // 24 (bytes red, green, blue) and 32 (0x00RRGGBB words, their highest byte means nothing).
    int16_t bitsPerPixel;
    const Fixed* decode;  // a pair for each component (0..1; Lab: its ranges; palette: index), or null
    int32_t paletteCount; // 0 for none
    const void* palette;  // RGB and Lab: 4 bytes {0, c1, c2, c3}; CMYK: 4 bytes; gray: 1 byte
};

struct DRWColor {
    int32_t header; // 0
    Fixed weight;   // 1.0
    int32_t kind;
    int32_t calibrated; // by the port's calibration for that kind
    Fixed components[4];
};

// The parameters of a calibrated color space, as in its dictionary.
struct DRWGrayCalibration {
    Fixed white[3], black[3]; // X, Y, Z
    Fixed gamma;
};
struct DRWRGBCalibration {
    Fixed white[3], black[3];
    Fixed gamma[3];
    Fixed matrix[9]; // X, Y, Z of red, of green, of blue
};
struct DRWLabCalibration {
    Fixed white[3], black[3];
    Fixed range[4]; // a from, to; b from, to
};

// How a device displays its component values.
struct DRWGrayDeviceCalibration {
    Fixed white[3], black[3];
    Fixed invGamma;
};
struct DRWRGBDeviceCalibration {
    Fixed white[3], black[3];
    Fixed invGamma[3];
    Fixed toRGB[9]; // (X, Y, Z) times this gives linear red, green, blue
};

// --- Start ---------------------------------------------------------------------

VELX_API uint8_t DRWInit();    // 0 when it can't start; calls nest
VELX_API void DRWCleanup();    // undoes one DRWInit
VELX_API int32_t DRWVersion(); // major number in the bits 16-30, minor in the low 16

// --- Raster devices --------------------------------------------------------------

// Messages to a device's procedure, which returns 0 for a failure.
inline constexpr int kDRWDeviceInstall = 0;
inline constexpr int kDRWDeviceReset = 1;
inline constexpr int kDRWDeviceLightReset = 2;
inline constexpr int kDRWDeviceCleanup = 3;
using DRWDeviceProc = int32_t (*)(DRWRasterDevice* device, int32_t message, const DRWPixelMap* pixels);
using DRWDeviceCleanupProc = void (*)(DRWRasterDevice* device);

struct DRWDeviceColors; // the library's own

// Owned by the caller, who fills it with zeros and hands it to DRWInstallRasterDev.
struct DRWRasterDevice {
    DRWDeviceProc procedure;
    DRWDeviceCleanupProc cleanup;
    DRWPixelMap* data; // its pixels: kind, depth and bounds of every device can be read here
    DRWMemObj memory;
    int32_t installed;
    DRWDeviceColors* colors; // made by a calibration; null: as the screen's
};

// The device "TARVO_LowResMemDevice" draws into the memory that `data` describes; both must
// outlive it. False for an unknown name or pixels of a form that no device has.
VELX_API int32_t DRWInstallRasterDev(DRWRasterDevice* device, const char* name, const DRWMemObj* memory,
                                     DRWPixelMap* data, DRWDeviceCleanupProc cleanup);
// From now on the device covers that box over that memory; ports on it follow.
VELX_API int32_t DRWResetRasterDevLite(DRWRasterDevice* device, const Rect16* bounds, void* data,
                                       int32_t rowBytes);
VELX_API void DRWCleanupRasterDev(DRWRasterDevice* device);

// The screens, while the library is started. Their pixels can't be reached this way.
struct DRWGlobalRasDevIter;
VELX_API DRWGlobalRasDevIter* DRWNewGlobalRasDevIter();                       // null when memory is short
VELX_API DRWRasterDevice* DRWNextGlobalRasDev(DRWGlobalRasDevIter* iterator); // null at the end
VELX_API void DRWDeleteGlobalRasDevIter(DRWGlobalRasDevIter* iterator);

// Calibrated colors are converted for such a device from now on. What holds for the screen
// holds for windows, bitmaps and devices that have no calibration of their own. False for a
// device of another kind, a white point whose Y is not 1.0, or without memory.
VELX_API int32_t DRWCalibrateGrayDev(DRWRasterDevice* device, const DRWGrayDeviceCalibration* calibration);
VELX_API int32_t DRWCalibrateRGBDev(DRWRasterDevice* device, const DRWRGBDeviceCalibration* calibration);

// --- Ports -----------------------------------------------------------------------

// Null when the target can't be drawn on or memory is short. The zeros are reserved.
VELX_API DRWPort* DRWNewRasterPort(const DRWMemObj* memory, int32_t reserved1, int32_t reserved2,
                                   DRWRasterDevice* device);
VELX_API DRWPort* DRWNewBitmapPort(RTWord presentationSpace, const DRWMemObj* memory, int32_t reserved);
// Draws nothing before DRWSetWinDCProc tells where.
VELX_API DRWPort* DRWNewWindowPort(RTWord window, const DRWMemObj* memory, int32_t reserved);
VELX_API void DRWDeletePort(DRWPort* port);

// How a window port accesses its pixels. It asks for them at the beginning of a modal update,
// else around each operation.
struct DRWWindowDC {
    RTWord presentationSpace; // filled in by kDRWAcquireDC
    Rect16 visible;           // box of the visible part, at kDRWPauseDC and kDRWResumeDC
};
inline constexpr int kDRWAcquireDC = 0;
inline constexpr int kDRWReleaseDC = 1;
inline constexpr int kDRWPauseDC = 2;
inline constexpr int kDRWResumeDC = 3;
using DRWWinDCProc = void (*)(int32_t operation, DRWPort* port, DRWWindowDC* dc, RTWord clientData);
VELX_API void DRWSetWinDCProc(DRWPort* port, DRWWinDCProc procedure, RTWord clientData);

// A modal update is a longer piece of drawing. Returns false only for kDRWUpdateResume, when nothing of the
// port is visible.
enum : int32_t {
    kDRWUpdateEnd = 0,
    kDRWUpdateBegin = 1, // updates nest
    kDRWUpdatePause = 2, // so that others can draw
    kDRWUpdateResume = 3,
};
VELX_API int32_t DRWSetPortModalUpdate(DRWPort* port, int32_t mode);

// Called once for every kDRWWorkBetweenCalls nanoseconds that the port's operations take; returns whether to
// cancel. It must not draw on the same pixels. Without a procedure (null), operations always finish. The time
// is not measured, but estimated from lines and pixels, so that it is the same on every machine.
using DRWCancelProc = RTBool (*)(RTWord clientData);
inline constexpr int64_t kDRWWorkBetweenCalls = 250'000;
VELX_API void DRWSetCancelProc(DRWPort* port, DRWCancelProc procedure, RTWord clientData);

// 0 switches anti-aliasing off, for text and for everything else. A new port has both on.
VELX_API void DRWSetAntiAliasPolicy(DRWPort* port, int32_t text, int32_t graphics);

VELX_API int32_t DRWPortType(const DRWPort* port); // 0 if it draws onto pixels. All ports here do

// The error since the last call of this function; 0 for nothing.
inline constexpr int kDRWErrorMemory = 1;
inline constexpr int kDRWErrorArgument = 2; // an image, record or number that is invalid
inline constexpr int kDRWErrorTarget = 3;   // the window or bitmap can't be drawn on
VELX_API uint8_t DRWGetError(DRWPort* port);

// --- Graphics state ---------------------------------------------------------------

VELX_API void DRWGSave(DRWPort* port);
VELX_API void DRWGRestore(DRWPort* port);                    // nothing at the bottom level
VELX_API void DRWGRestoreAll(DRWPort* port);                 // to the bottom level
VELX_API int32_t DRWCurrentGStateLevel(const DRWPort* port); // saved states

VELX_API void DRWConcat(DRWPort* port, const FixedMatrix* matrix,
                        int32_t reserved); // applied before the current one
VELX_API void DRWConcatDouble(DRWPort* port, const DoubleMatrix* matrix);
VELX_API void DRWTranslate(DRWPort* port, Fixed x, Fixed y);
VELX_API void DRWScale(DRWPort* port, Fixed x, Fixed y);
VELX_API void DRWSetMatrix(DRWPort* port, const FixedMatrix* matrix);
// 1: the matrix is in both; 2: it doesn't fit into `fixed` and is only in `floats`.
VELX_API int32_t DRWCurrentMatrix(const DRWPort* port, FixedMatrix* fixed, FloatMatrix* floats);
VELX_API void DRWCurrentDoubleMatrix(const DRWPort* port, DoubleMatrix* matrix);

VELX_API void DRWSetLineWidth(DRWPort* port, Fixed width); // no line is thinner than a pixel
VELX_API void DRWSetLineDash(DRWPort* port, Fixed phase, int32_t count, const Fixed* lengths);
VELX_API void DRWSetLineJoin(DRWPort* port, int32_t join); // 0 miter, 1 round, 2 bevel
VELX_API void DRWSetLineCap(DRWPort* port, int32_t cap);   // 0 butt, 1 round, 2 projecting square
VELX_API void DRWSetMiterLimit(DRWPort* port, Fixed limit);
VELX_API void DRWSetStrokeAdjust(DRWPort* port,
                                 int32_t on); // lines along the axes on whole pixels; on initially
// Means nothing for pixels, where all inks are one color.
VELX_API void DRWSetOverPrint(DRWPort* port, int32_t on);

VELX_API void DRWSetColor(DRWPort* port, const DRWColor* color);
VELX_API void DRWSetGray(DRWPort* port, Fixed gray); // 1.0 is white
VELX_API void DRWSetRGBColor(DRWPort* port, Fixed red, Fixed green, Fixed blue);
VELX_API void DRWSetCalCMYKColor(DRWPort* port, Fixed cyan, Fixed magenta, Fixed yellow, Fixed black);
// For the calibrated colors and images that follow, in this graphics state.
VELX_API void DRWSetGrayCalibration(DRWPort* port, const DRWGrayCalibration* calibration);
VELX_API void DRWSetRGBCalibration(DRWPort* port, const DRWRGBCalibration* calibration);
VELX_API void DRWSetLabCalibration(DRWPort* port, const DRWLabCalibration* calibration);

// --- Paths --------------------------------------------------------------------------

// Points go through the matrix that is current now. A line or curve without a current point
// begins where it would go to.
VELX_API void DRWNewPath(DRWPort* port);
VELX_API void DRWMoveTo(DRWPort* port, DoublePoint point);
VELX_API void DRWLineTo(DRWPort* port, DoublePoint point);
VELX_API void DRWCurveTo(DRWPort* port, DoublePoint p1, DoublePoint p2, DoublePoint p3);
VELX_API void DRWCurveToV(DRWPort* port, DoublePoint p2, DoublePoint p3); // p1: the current point
VELX_API void DRWClosePath(DRWPort* port);

inline void DRWMoveTo(DRWPort* port, const FixedPoint* point) { DRWMoveTo(port, DoublePoint(*point)); }
inline void DRWLineTo(DRWPort* port, const FixedPoint* point) { DRWLineTo(port, DoublePoint(*point)); }
inline void DRWCurveTo(DRWPort* port, const FixedPoint* p1, const FixedPoint* p2, const FixedPoint* p3) {
    DRWCurveTo(port, DoublePoint(*p1), DoublePoint(*p2), DoublePoint(*p3));
}
inline void DRWCurveToV(DRWPort* port, const FixedPoint* p2, const FixedPoint* p3) {
    DRWCurveToV(port, DoublePoint(*p2), DoublePoint(*p3));
}

// Each of these consumes the path: the next one starts empty. EO means the even-odd rule.
VELX_API void DRWFill(DRWPort* port);
VELX_API void DRWEOFill(DRWPort* port);
VELX_API void DRWStroke(DRWPort* port);
VELX_API void DRWClip(DRWPort* port);
VELX_API void DRWEOClip(DRWPort* port);

// --- Boxes on the device --------------------------------------------------------------

// A rectangular clip in units (units.h), besides all others. A graphics state takes one; while
// it has it, further calls do nothing. Saved states inside it can take another.
VELX_API void DRWCacheClip(DRWPort* port, const Rect16* clip);

// -1: the box lies outside the clip, 1: inside it, 0: partly.
VELX_API int32_t DRWClipClassDev(DRWPort* port, const Rect16* box);

// Fills a device box with the current color: {0, 0x8000, 0x8000, 2, left, top, right, bottom, 16}.
struct DRWFillRecord {
    int32_t selector; // nothing is filled when it is above 255
    uint16_t reserved1, reserved2;
    int32_t reserved3;
    int16_t left, top, right, bottom;
    int32_t reserved4;
};
VELX_API void DRWCacheFill(DRWPort* port, const DRWFillRecord* record);

// --- Images ------------------------------------------------------------------------------

inline constexpr uint32_t kDRWImageFloatMatrix = 1; // set by page drawing; the type tells already
inline constexpr uint32_t kDRWImageMask = 2;        // 1 bit: the current color where a sample decodes to 0
inline constexpr uint32_t kDRWImageCalibrated = 4;
inline constexpr uint32_t kDRWImageBlocks = 8; // samples that become much larger than pixels keep their edges

// Draws the picture's rows top to bottom. The matrix maps columns and rows to user space, so
// for a picture in the unit square it is {1 / width, 0, 0, -1 / height, 0, 1}.
//
// A large picture can be drawn in bands, from the first row on: each band is a map with its
// own top, bottom and data. The bands may repeat some rows of the one before, and should (two
// are enough) when the picture is enlarged; they join as if it had been drawn at once.
VELX_API void DRWImage(DRWPort* port, const DRWPixelMap* image, const FloatMatrix* matrix, uint32_t flags);

inline void DRWImage(DRWPort* port, const DRWPixelMap* image, const FixedMatrix* matrix, uint32_t flags) {
    const FloatMatrix floats = {FixedToFloat(matrix->a), FixedToFloat(matrix->b), FixedToFloat(matrix->c),
                                FixedToFloat(matrix->d), FixedToFloat(matrix->h), FixedToFloat(matrix->v)};
    DRWImage(port, image, &floats, flags);
}

// --- Masks: how text arrives ----------------------------------------------------------------

inline constexpr uint32_t kDRWMaskSmooth = 0x20000000;    // the mask may have gray levels
inline constexpr uint32_t kDRWMaskPlainClip = 0x40000000; // the clip is only the rectangle passed
inline constexpr uint32_t kDRWMaskPlainColor =
    0x80000000; // the current color is black: it can be drawn as gray 0

// Procedures supplied by the client. They must not throw. `matrix` is the port's current one,
// `clip` a device box around what can be seen.
struct DRWMaskProcs {
    // Draws directly, by other means. Returns 0 if it can't; then a mask is made.
    int32_t (*direct)(const DRWMaskProcs* procs, void* clientData, uint32_t flags, DRWPort* port,
                      const Rect16* clip, const FixedMatrix* matrix);
    // The device box of the mask (at most 32767 pixels wide and high) and whether it has 8 bits
    // for a pixel (255 is full color) or 1 (the first pixel in the highest bit).
    void (*bounds)(const DRWMaskProcs* procs, void* clientData, uint32_t flags, const FixedMatrix* matrix,
                   const Rect16* clip, Rect16* box, int16_t* gray);
    // Fills the cleared buffer, whose first row is box->bottom. Rows are multiples of 4 bytes.
    void (*fill)(const DRWMaskProcs* procs, void* clientData, const FixedMatrix* matrix, int16_t gray,
                 uint8_t* buffer, const Rect16* box, int32_t rowBytes);
};

inline constexpr int kDRWMaskClip = 1;  // the clip becomes what lies under the mask too
inline constexpr int kDRWMaskPaint = 2; // the current color through the mask

// Does nothing on a port with an error.
VELX_API void DRWMask(DRWPort* port, const DRWMaskProcs* procs, void* clientData, int32_t kind);
