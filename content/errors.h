// The errors and problems of page content (area 7 of the error codes). A problem is either raised, which ends
// the run of the content, or passed to the machine's error procedure (PDContentReport).
#pragma once

#include "support/error.h"

inline constexpr RTErrorCode kContentFewOperands = 0x20070001;
inline constexpr RTErrorCode kContentOperandKind = 0x20070002;
inline constexpr RTErrorCode kContentOperandBound = 0x20070003; // an integer above its limit
inline constexpr RTErrorCode kContentBadContents = 0x20070004;  // neither a stream nor a non-empty array
inline constexpr RTErrorCode kContentBadImage = 0x20070008;
inline constexpr RTErrorCode kContentLoneEX = 0x2007000A;
inline constexpr RTErrorCode kContentUnbalanced = 0x2007000B; // a q without its Q, or a Q without its q
inline constexpr RTErrorCode kContentNoFont = 0x2007000C;     // text is shown before a font is set
inline constexpr RTErrorCode kContentStreamFailed = 0x2007000F;
inline constexpr RTErrorCode kContentBadType3Font = 0x20070010;
inline constexpr RTErrorCode kContentDashElement = 0x20070012;
inline constexpr RTErrorCode kContentLongDash = 0x20070013;
inline constexpr RTErrorCode kContentRange = 0x20070014;        // a number outside its range
inline constexpr RTErrorCode kContentClipPending = 0x20070016;  // a text clip has not ended
inline constexpr RTErrorCode kContentManyUnknown = 0x20070018;  // more than one unknown operator
inline constexpr RTErrorCode kContentResourceType = 0x20070019; // a resource is not of the required type
inline constexpr RTErrorCode kContentFontMissing = 0x2007001A;
inline constexpr RTErrorCode kContentXObjectMissing = 0x2007001B;
inline constexpr RTErrorCode kContentFormUndecoded = 0x2007001C;
inline constexpr RTErrorCode kContentXObjectSubtype = 0x2007001D;
inline constexpr RTErrorCode kContentImageShort = 0x2007001E;
inline constexpr RTErrorCode kContentUnknownOperator = 0x2007001F; // first unknown operator, with its name
inline constexpr RTErrorCode kContentManyComponents = 0x20070022;
inline constexpr RTErrorCode kContentNoEI = 0x20070025;
inline constexpr RTErrorCode kContentImageFilter = 0x20070026;
inline constexpr RTErrorCode kContentLongDecode = 0x20070027;
inline constexpr RTErrorCode kContentSaveInText = 0x20070029; // q or Q between BT and ET
inline constexpr RTErrorCode kContentColorCount = 0x2007002B;
inline constexpr RTErrorCode kContentColorSpaceMissing = 0x2007002D;
inline constexpr RTErrorCode kContentFormFailed = 0x2007002E;
inline constexpr RTErrorCode kContentOutsideText = 0x2007002F;
inline constexpr RTErrorCode kContentFormType = 0x20070030;
inline constexpr RTErrorCode kContentReentered = 0x20070032; // a form or glyph that draws itself
inline constexpr RTErrorCode kContentBadMask = 0x20070033;
inline constexpr RTErrorCode kContentPatternFailed = 0x20070034;
inline constexpr RTErrorCode kContentPatternType = 0x20070035; // also a gradient that is painted in one color
inline constexpr RTErrorCode kContentPatternMissing = 0x20070036;
inline constexpr RTErrorCode kContentColorSpaceFailed = 0x20070037;
inline constexpr RTErrorCode kContentExtGStateMissing = 0x2007003A;
inline constexpr RTErrorCode kContentExtGStateFailed = 0x2007003B;
inline constexpr RTErrorCode kContentFunctionFailed = 0x2007003C;
inline constexpr RTErrorCode kContentTransparency = 0x2007003D; // painted solid, as an outline, or not at all
inline constexpr RTErrorCode kContentMaskDropped = 0x2007003E;  // a mask that cannot be applied exactly
inline constexpr RTErrorCode kContentNoGlyph = 0x2007003F;      // a character that no font has; with its font
inline constexpr RTErrorCode kContentHiddenLayer = 0x20070041;  // a layer that should be hidden is drawn
inline constexpr RTErrorCode kContentPatternPlain = 0x20070042; // a tiling pattern is painted in one color

// Raised after the client has canceled a machine, by functions that would otherwise return an incomplete
// result. PDContentMachineRun catches this error, and returns normally.
inline constexpr RTErrorCode kContentCanceled = 0x300700FF;
// Raised while a stream is being read, if the machine has decoded too much data. PDContentMachineRun then
// raises kErrorListFull instead of this error.
inline constexpr RTErrorCode kContentTooMuchData = 0x300700FE;
