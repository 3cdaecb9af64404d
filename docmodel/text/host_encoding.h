// Converts between the text encodings of documents and of the system.
//
// Documents have their titles, notes and similar texts in PDFDocEncoding, with one byte for each character,
// or in Unicode, which is recognized by its first two bytes. The system uses its code page. A character that
// the code page lacks is replaced by similar characters, by an alias that is displayed as the original
// character (shown_names.h), or by a space.
#pragma once

#include "docmodel/docmodel_api.h"

#include <string>
#include <string_view>

// These functions convert `length` bytes between PDFDocEncoding and the system's code page, byte for byte. A
// character that would need several bytes, such as a ligature, becomes a space. `in` and `out` may be the
// same.
VELX_API void PDXlateToHost(const void* in, void* out, int32_t length);
VELX_API void PDXlateToPDFDocEnc(const void* in, void* out, int32_t length);

// PDXlateToHostEx converts a text of a document to the system's encoding, and PDXlateToPDFDocEncEx does the
// reverse. They write at most `size` bytes to `out`, and return the full length of the converted text.
// PDXlateToHostEx sets `encoding` to PDGetHostEncoding() if the document has the text in Unicode, and to 0 if
// it is in PDFDocEncoding. PDXlateToPDFDocEncEx converts the text to PDFDocEncoding if `encoding` is 0, and
// to Unicode otherwise.
VELX_API int32_t PDXlateToHostEx(const void* in, int32_t length, int32_t* encoding, void* out, int32_t size);
VELX_API int32_t PDXlateToPDFDocEncEx(int32_t encoding, const void* in, int32_t length, void* out,
                                      int32_t size);
// Converts a text in PDFDocEncoding or Unicode to the system's encoding.
VELX_TYPE std::string PDTextToHost(std::string_view text);
// Converts a text in PDFDocEncoding or Unicode to at most `most` bytes in the system's encoding. An alias,
// which represents a character that this encoding lacks, is not cut in the middle.
VELX_TYPE std::string PDTextToHost(std::string_view text, size_t most);
VELX_API const char* PDGetLanguage(const char* text); // "ucs" for Unicode, otherwise "pdf"

// Sets the number of the system's multibyte encoding, or 0 if there is none. `leadBytes` has 256 elements.
// Those for the first bytes of two-byte characters are not 0. The table still belongs to the caller, who must
// keep it.
VELX_API void PDSetHostEncoding(int32_t encoding, const uint8_t* leadBytes);
VELX_API int32_t PDGetHostEncoding();
VELX_API int32_t PDIsFirstByte(int32_t encoding, const uint8_t* byte);
VELX_API int32_t PDIsHostFirstByte(const uint8_t* byte);
