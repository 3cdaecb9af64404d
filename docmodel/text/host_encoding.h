// Converts between the text encodings of documents and of the system.
//
// Documents have titles, notes and similar texts in PDFDocEncoding, with one byte for each character, or in
// Unicode. The system uses its code page. Characters that the code page lacks are replaced by similar ones,
// by an alias that is displayed as the character (shown_names.h), or by a space.
#pragma once

#include "docmodel/docmodel_api.h"

#include <string>
#include <string_view>

// These functions convert `length` bytes between PDFDocEncoding and the system's code page, byte for byte.
// Characters that would need several bytes become spaces. `in` and `out` may be the same.
VELX_API void PDXlateToHost(const void* in, void* out, int32_t length);
VELX_API void PDXlateToPDFDocEnc(const void* in, void* out, int32_t length);

// Converts a text of a document to the system's encoding. Writes at most `size` bytes to `out`, and returns
// the full length of the result. `encoding`, which may be null, is set to 0 if the text was in
// PDFDocEncoding, and to PDGetHostEncoding() if it was in Unicode.
VELX_API int32_t PDXlateToHostEx(const void* in, int32_t length, int32_t* encoding, void* out, int32_t size);
// Converts a text from the system's encoding to PDFDocEncoding if `encoding` is 0, otherwise to Unicode.
// Writes at most `size` bytes to `out`, and returns the full length of the result. The result is followed by
// a zero character if there is room for it.
VELX_API int32_t PDXlateToPDFDocEncEx(int32_t encoding, const void* in, int32_t length, void* out,
                                      int32_t size);
// Converts a text in PDFDocEncoding or Unicode to the system's encoding.
VELX_TYPE std::string PDTextToHost(std::string_view text);
// Converts a text in PDFDocEncoding or Unicode to at most `most` bytes in the system's encoding. A longer
// text is cut. But if it contains aliases (shown_names.h) for characters that this encoding lacks, a cut
// could destroy one of them. Such a text is replaced by a single alias for the whole text.
VELX_TYPE std::string PDTextToHost(std::string_view text, size_t most);
VELX_API const char* PDGetLanguage(const char* text); // "ucs" for Unicode, otherwise "pdf"

// Sets the number of the system's multibyte encoding, or 0 if there is none. `leadBytes` has 256 elements,
// which are not 0 for the first bytes of two-byte characters. The caller must keep this table until
// PDShutdown returns.
VELX_API void PDSetHostEncoding(int32_t encoding, const uint8_t* leadBytes);
VELX_API int32_t PDGetHostEncoding();
VELX_API int32_t PDIsFirstByte(int32_t encoding, const uint8_t* byte);
VELX_API int32_t PDIsHostFirstByte(const uint8_t* byte);
