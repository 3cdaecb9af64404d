// Texts of documents and texts of the system.
//
// Documents keep titles, notes and the like in PDFDocEncoding; the system has its code page. Both
// have one byte for a character, and a character that the other side lacks becomes a space. A
// text that begins with the bytes FF FE is in the multibyte encoding of the system that wrote it.
#pragma once

#include "docmodel/docmodel_api.h"

// `in` and `out` may be the same.
VELX_API void PDXlateToHost(const void* in, void* out, int32_t length);
VELX_API void PDXlateToPDFDocEnc(const void* in, void* out, int32_t length);

// The same for texts of both kinds. They answer the length of the whole result, of which at most
// `size` bytes are written. The encoding is 0 for single bytes. Multibyte texts are not converted:
// nothing is written for them.
VELX_API int32_t PDXlateToHostEx(const void* in, int32_t length, int32_t* encoding, void* out, int32_t size);
VELX_API int32_t PDXlateToPDFDocEncEx(int32_t encoding, const void* in, int32_t length, void* out,
                                      int32_t size);

// The multibyte encoding of the system, 0 for none. In the table, which stays the caller's, lead
// bytes are not 0.
VELX_API void PDSetHostEncoding(int32_t encoding, const uint8_t* leadBytes);
VELX_API int32_t PDGetHostEncoding();
VELX_API int32_t PDIsFirstByte(int32_t encoding, const uint8_t* byte);
VELX_API int32_t PDIsHostFirstByte(const uint8_t* byte);

VELX_API const char* PDGetLanguage(const char* text); // "ucs" for one that begins with FF FE, else "pdf"

// An encoding of the library's own (support/resources.h): 256 glyph names, null for codes without
// one, freed with RTfree. Null when there is no such resource.
VELX_API const char** PDEncodeLoadEnc(int32_t resource);
