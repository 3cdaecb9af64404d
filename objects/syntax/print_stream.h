// Functions that write text to a stream, for PostScript and for PDF files.
//
// They raise kErrorStreamWrite if the stream does not accept all data. But the last bytes may still be in its
// buffer, so check the result when you close the stream. Lines end with a carriage return, except where CR LF
// is mentioned.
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
VELX_API void PSWriteDouble(RTStm* stm, double value); // also for numbers beyond 16.16
VELX_API void PSWriteDoubleSpace(RTStm* stm, double value);

VELX_API void PSWriteHexBytes(RTStm* stm, const void* bytes, int32_t length);  // 0a1b
VELX_API void PSWriteHexString(RTStm* stm, const void* bytes, int32_t length); // <0a1b>
VELX_API void PSWriteOctalEscape(RTStm* stm, uint8_t byte);                    // \012

// --- Strings and names -----------------------------------------------------

// Writes a string literal in parentheses. If `raw` is set, control characters other than CR and LF, and bytes
// from 128 on, are written without escapes. Lines are broken after `width` columns.
VELX_API void WritePSString(RTStm* stm, const void* bytes, int32_t length, RTBool raw, int32_t width);
VELX_API void WritePSStr(RTStm* stm, const void* bytes, int32_t length, RTBool raw); // with a width of 72

// Writes the text of an atom without escapes. Never use this for a name from a document, which could contain
// PostScript code.
VELX_API void PSWriteAtomString(RTStm* stm, RTAtom atom);

// Returns whether `text` can follow a slash as a PostScript name.
VELX_API RTBool PSIsPlainName(const char* text);
// Writes a PostScript name and a space. If the name cannot follow a slash, it is written as a string, with
// operators that convert it into a name. `asKey` leaves these operators out, because PostScript converts the
// keys of a dictionary by itself. If `raw` is set, control characters other than CR and LF, and bytes from
// 128 on, have no escapes in this string.
VELX_API void PSWriteName(RTStm* stm, RTAtom name, RTBool raw, RTBool asKey);
// Writes the characters of a PDF name, with # escapes but without the slash.
VELX_API void PSWriteNameChars(RTStm* stm, RTAtom name);

// --- Formatted text --------------------------------------------------------

// Writes a formatted text. The directives are: %s text, %S text as a string literal, %d int32_t, %f Fixed, %a
// the text of an RTAtom, %% a percent sign. A line feed in `format` is written as CR LF. Returns 0, or -1 if
// it stops at an unknown directive.
VELX_API int32_t PSPrintf(RTStm* stm, const char* format, ...);
