// What a page draws, element by element, without drawing it.
//
//     PDContentEnumProcs procs;
//     procs.path = [](PDPath* path, RTWord) -> RTBool { ... PDPathGetPaintOp(path) ... return true; };
//     PDPageEnumContents(page, &procs, 0);
//
// An element is valid only during its procedure. Asking it for a property of another kind of element
// raises kErrorNotAvailable. A buffer that is too small raises kErrorBadParameter.
//
// A form is one element; what it draws, and what is behind other names: enum_resources.h.
#pragma once

#include "docmodel/docmodel_api.h"

struct PDGraphic;
using PDText = PDGraphic;        // Tj ' " TJ
using PDPath = PDGraphic;        // painted, clipping, or neither
using PDInlineImage = PDGraphic; // BI ... EI

// Each returns whether to continue. Null ones are skipped.
struct PDContentEnumProcs {
    int32_t size = sizeof(PDContentEnumProcs); // tells whether the last one is there
    RTBool (*text)(PDText* text, RTWord clientData) = nullptr;
    RTBool (*path)(PDPath* path, RTWord clientData) = nullptr;
    RTBool (*image)(PDInlineImage* image, RTWord clientData) = nullptr;
    RTBool (*xobject)(const char* name, const FixedRect* box, RTWord clientData) = nullptr;
    RTBool (*save)(RTWord clientData) = nullptr;
    RTBool (*restore)(RTWord clientData) = nullptr;
    RTBool (*glyphWidth)(RTWord clientData, FixedPoint width) = nullptr;      // d0
    RTBool (*glyphBox)(const Fixed* sixNumbers, RTWord clientData) = nullptr; // d1
    RTBool (*beforeXObject)(FixedMatrix* currentMatrix, RTWord clientData) = nullptr;
};

// Without the annotations.
VELX_API void PDPageEnumContents(PDPage* page, const PDContentEnumProcs* procs, RTWord clientData);

// --- All elements --------------------------------------------------------------------------

// Around the element, in whole units of the space in which the content began. That of a path which
// neither paints nor clips is the whole plane.
VELX_API void PDGraphicGetBBox(PDGraphic* graphic, FixedRect* box);
VELX_API void PDGraphicGetCurrentMatrix(PDGraphic* graphic, FixedMatrix* matrix);

struct PDGraphicStateRec {
    FixedMatrix ctm;
    Fixed fillColor[4], strokeColor[4]; // of an Indexed or Separation space: in the one behind it
    RTAtom fillSpace, strokeSpace;      // their families
    Fixed flatness;
    int32_t lineCap;
    Fixed dashPhase;
    int32_t dashCount; // can be more than there is room for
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
    FixedMatrix textMatrix; // at the start of the line; a smaller record may leave it out
};
VELX_API void PDTextGetState(PDText* text, PDTextStateRec* state, int32_t size);

// Each string, with how far the last number before it moves the text on, in ems. Returns false if
// the procedure ended the enumeration.
using PDStringEnumProc = RTBool (*)(PDFont* font, const char* bytes, int32_t length, Fixed adjustment,
                                    RTWord clientData);
VELX_API RTBool PDTextEnum(PDText* text, PDStringEnumProc procedure, RTWord clientData);

// --- Paths ---------------------------------------------------------------------------------

// The operands as the content has them. Returning false ends the enumeration of the content too.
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

inline constexpr int32_t kPaintClose = 0x01; // before the rest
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
    RTAtom family; // of the color space; for an indexed inline image, of the colors in its table
    RTBool indexed;
    int32_t hival;
    LumObj colorSpace;  // null for an inline image
    int32_t dataLength; // in bytes, decoded; 0: it cannot be determined
};
static_assert(sizeof(PDImageAttrsRec) == 72);
VELX_API void PDInlineImageGetAttrs(PDInlineImage* image, PDImageAttrsRec* attrs, int32_t size);
VELX_API void PDInlineImageGetData(PDInlineImage* image, void* buffer, int32_t size);
// hival + 1 colors. An image that is not indexed raises kErrorBadParameter.
VELX_API void PDInlineImageColorSpaceGetIndexLookup(PDInlineImage* image, void* buffer, int32_t size);
