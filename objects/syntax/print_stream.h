// Writers of text onto a stream, for PostScript and for PDF files.
//
// All raise kErrorStreamWrite if the stream accepts only part of the data, so that callers need
// not check results. A line ends with a carriage return, or with CR LF where it says so.
#pragma once

#include "platform/control/api.h"
#include "support/files/stream.h"
#include "support/fixed.h"

// --- Bytes and numbers -----------------------------------------------------

VELX_API void PSPutChar(RTStm* stm, uint8_t byte);
inline void PSPutCR(RTStm* stm) { PSPutChar(stm, '\r'); }
inline void PSPutSpace(RTStm* stm) { PSPutChar(stm, ' '); }
VELX_API void PSWriteCRLF(RTStm* stm);
VELX_API void PSWriteBytes(RTStm* stm, const void* bytes, int32_t length);
VELX_API void PSWriteCString(RTStm* stm, const char* text);

VELX_API void PSWriteInt(RTStm* stm, int32_t value);
VELX_API void PSWriteIntSpace(RTStm* stm, int32_t value);
VELX_API void PSWriteFixed(RTStm* stm, Fixed value); // at most four digits after the point
VELX_API void PSWriteFixedSpace(RTStm* stm, Fixed value);
VELX_API void PSWriteDouble(RTStm* stm, double value); // the same for a number that 16.16 can't hold
VELX_API void PSWriteDoubleSpace(RTStm* stm, double value);

VELX_API void PSWriteHexBytes(RTStm* stm, const void* bytes, int32_t length);  // 0a1b
VELX_API void PSWriteHexString(RTStm* stm, const void* bytes, int32_t length); // <0a1b>
VELX_API void PSWriteOctalEscape(RTStm* stm, uint8_t byte);                    // \012

// --- Strings and names -----------------------------------------------------

// A string literal in parentheses. `raw` lets control characters and bytes from 128 on
// through, except CR and LF. A line is continued when `width` columns are filled.
VELX_API void WritePSString(RTStm* stm, const void* bytes, int32_t length, RTBool raw, int32_t width);
VELX_API void WritePSStr(RTStm* stm, const void* bytes, int32_t length, RTBool raw); // width 72

// The text as it is: never for a text that a document has chosen.
VELX_API void PSWriteAtomString(RTStm* stm, RTAtom atom);

// Whether a text can stand after a slash in PostScript.
VELX_API RTBool PSIsPlainName(const char* text);
// A name and a blank: with a slash, or as a string that is converted when it isn't plain.
// As the key of a dictionary the string is left unconverted.
VELX_API void PSWriteName(RTStm* stm, RTAtom name, RTBool raw, RTBool asKey);
// The characters of a PDF name, with # escapes, without the slash.
VELX_API void PSWriteNameChars(RTStm* stm, RTAtom name);

// --- Formatted text --------------------------------------------------------

// Directives: %s text, %S text as a string literal, %d int32_t, %f Fixed, %a RTAtom's text,
// %% a percent sign. A line feed becomes CR LF. Returns 0, or -1 at any other directive.
VELX_API int32_t PSPrintf(RTStm* stm, const char* format, ...);
