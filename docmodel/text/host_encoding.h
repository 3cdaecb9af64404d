// Converts between the text encodings of documents and of the system.
//
// Documents keep titles, notes and the like in PDFDocEncoding, with one byte for a character, or in
// Unicode, which is recognized by its first two bytes. The system has its code page. A character that it
// lacks becomes others that look like it, an alias that is shown as the character (shown_names.h), or a
// space.
#pragma once

#include "docmodel/docmodel_api.h"

#include <string>
#include <string_view>

// PDFDocEncoding byte for byte, so that a ligature becomes a space; `in` and `out` may be the same.
VELX_API void PDXlateToHost(const void* in, void* out, int32_t length);
VELX_API void PDXlateToPDFDocEnc(const void* in, void* out, int32_t length);

// Texts of both kinds. At most `size` bytes are written; the result is the full length. The encoding
// is 0 for PDFDocEncoding, otherwise the text is, or becomes, Unicode in the document.
VELX_API int32_t PDXlateToHostEx(const void* in, int32_t length, int32_t* encoding, void* out, int32_t size);
VELX_API int32_t PDXlateToPDFDocEncEx(int32_t encoding, const void* in, int32_t length, void* out,
                                      int32_t size);
VELX_TYPE std::string PDTextToHost(std::string_view text); // as a whole
// The same in at most so many bytes. Aliases are not cut.
VELX_TYPE std::string PDTextToHost(std::string_view text, size_t most);
VELX_API const char* PDGetLanguage(const char* text); // "ucs" for Unicode, else "pdf"

// The multibyte encoding of the system, 0 for none. In the table, which stays the caller's, lead
// bytes are not 0.
VELX_API void PDSetHostEncoding(int32_t encoding, const uint8_t* leadBytes);
VELX_API int32_t PDGetHostEncoding();
VELX_API int32_t PDIsFirstByte(int32_t encoding, const uint8_t* byte);
VELX_API int32_t PDIsHostFirstByte(const uint8_t* byte);
