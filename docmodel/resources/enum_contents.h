// Enumerates what a page draws, element by element.
//
//     PDContentEnumProcs procs;
//     procs.path = [](PDPath* path, RTWord) -> RTBool { ... PDPathGetPaintOp(path) ... return true; };
//     PDPageEnumContents(page, &procs, 0);
//
// An element is valid only during the call of its procedure. Asking for a property that only other kinds of
// elements have raises kErrorNotAvailable. A buffer that is too small raises kErrorBadParameter.
//
// A form is a single element. enum_resources.h has functions for its contents, and for fonts and images.
#pragma once

#include "docmodel/docmodel_api.h"

struct PDGraphic;
using PDText = PDGraphic;        // the operators Tj, ', " and TJ
using PDPath = PDGraphic;        // a path that is painted, used as a clip, or neither
using PDInlineImage = PDGraphic; // the operators BI to EI

// The procedures for the elements of a content stream. Each may be null. If one returns false, the
// enumeration ends.
struct PDContentEnumProcs {
    int32_t size = sizeof(PDContentEnumProcs); // tells whether `beforeXObject` is there
    RTBool (*text)(PDText* text, RTWord clientData) = nullptr;
    RTBool (*path)(PDPath* path, RTWord clientData) = nullptr;
    RTBool (*image)(PDInlineImage* image, RTWord clientData) = nullptr;
    RTBool (*xobject)(const char* name, const FixedRect* box, RTWord clientData) = nullptr;
    RTBool (*save)(RTWord clientData) = nullptr;
    RTBool (*restore)(RTWord clientData) = nullptr;
    RTBool (*glyphWidth)(RTWord clientData, FixedPoint width) = nullptr;      // the operator d0
    RTBool (*glyphBox)(const Fixed* sixNumbers, RTWord clientData) = nullptr; // the operator d1
    RTBool (*beforeXObject)(FixedMatrix* currentMatrix, RTWord clientData) = nullptr;
};

// Calls the procedures in `procs` for the elements of the page's contents, without the annotations.
VELX_API void PDPageEnumContents(PDPage* page, const PDContentEnumProcs* procs, RTWord clientData);

// --- All elements --------------------------------------------------------------------------

// Returns the box around an element, in whole units of the page's user space. For the elements of a form or a
// glyph, the box is in the form's or glyph's own space. For a path that is neither painted nor a clip, it is
// the whole plane.
VELX_API void PDGraphicGetBBox(PDGraphic* graphic, FixedRect* box);
VELX_API void PDGraphicGetCurrentMatrix(PDGraphic* graphic, FixedMatrix* matrix);

struct PDGraphicStateRec {
    FixedMatrix ctm;
    Fixed fillColor[4], strokeColor[4]; // for Indexed and Separation: in the base or alternate space
    RTAtom fillSpace, strokeSpace;      // the families of the color spaces
    Fixed flatness;
    int32_t lineCap;
    Fixed dashPhase;
    int32_t dashCount; // can be greater than the size of `dashes`
    Fixed dashes[10];
    int32_t lineJoin;
    Fixed lineWidth;
    Fixed miterLimit;
};
static_assert(sizeof(PDGraphicStateRec) == 128);
VELX_API void PDGraphicGetState(PDGraphic* graphic, PDGraphicStateRec* state, int32_t size);

// --- Text ----------------------------------------------------------------------------------

struct PDTextStateRec {
    PDFont* font;
    Fixed charSpacing, wordSpacing;
    Fixed horizontalScale; // 1.0 is 100 %
    Fixed leading, rise;
    Fixed fontSize;
    int32_t renderMode;
    FixedMatrix textMatrix; // at the start of the line; may be missing in a smaller record
};
VELX_API void PDTextGetState(PDText* text, PDTextStateRec* state, int32_t size);

// Calls `procedure` for each string of a text element. `adjustment` is the distance, in ems, by which the
// last number before the string moves the text (operator TJ). Ends and returns false if the procedure returns
// false.
using PDStringEnumProc = RTBool (*)(PDFont* font, const char* bytes, int32_t length, Fixed adjustment,
                                    RTWord clientData);
VELX_API RTBool PDTextEnum(PDText* text, PDStringEnumProc procedure, RTWord clientData);

// --- Paths ---------------------------------------------------------------------------------

// The procedures for the segments of a path, which get the operands as they are in the content. If one
// returns false, the enumeration of the whole content ends.
struct PDPathEnumProcs {
    using Point = const FixedPoint*;

    int32_t size = sizeof(PDPathEnumProcs);
    RTBool (*moveTo)(Point point, RTWord clientData) = nullptr;
    RTBool (*lineTo)(Point point, RTWord clientData) = nullptr;
    RTBool (*curveTo)(Point first, Point second, Point end, RTWord clientData) = nullptr;
    RTBool (*vCurveTo)(Point second, Point end, RTWord clientData) = nullptr;
    RTBool (*yCurveTo)(Point first, Point end, RTWord clientData) = nullptr;
    RTBool (*rectangle)(Point corner, Point size, RTWord clientData) = nullptr;
    RTBool (*closePath)(RTWord clientData) = nullptr;
};
VELX_API void PDPathEnum(PDPath* path, const PDPathEnumProcs* procs, RTWord clientData);

inline constexpr int32_t kPaintClose = 0x01; // closes the path before it is painted
inline constexpr int32_t kPaintStroke = 0x02;
inline constexpr int32_t kPaintFill = 0x04;
inline constexpr int32_t kPaintEOFill = 0x08;
inline constexpr int32_t kPaintClip = 0x10;
inline constexpr int32_t kPaintEOClip = 0x20;
VELX_API int32_t PDPathGetPaintOp(PDPath* path);

// --- Images --------------------------------------------------------------------------------

struct PDImageAttrsRec {
    int32_t width, height, bitsPerComponent;
    RTBool imageMask, interpolate, hasDecode;
    Fixed decode[8];
    RTAtom family; // the family of the color space; for an indexed inline image, that of its table
    RTBool indexed;
    int32_t hival;
    LumObj colorSpace;  // null for an inline image
    int32_t dataLength; // the length of the decoded data in bytes; 0 if unknown
};
static_assert(sizeof(PDImageAttrsRec) == 72);
VELX_API void PDInlineImageGetAttrs(PDInlineImage* image, PDImageAttrsRec* attrs, int32_t size);
VELX_API void PDInlineImageGetData(PDInlineImage* image, void* buffer, int32_t size);
// Copies the color table of an indexed image to `buffer`: PDImageAttrsRec::hival + 1 colors. Raises
// kErrorBadParameter for other images.
VELX_API void PDInlineImageColorSpaceGetIndexLookup(PDInlineImage* image, void* buffer, int32_t size);
