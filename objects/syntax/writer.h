// Writes objects as text, in PDF syntax or as PostScript.
//
// All functions raise kErrorStreamWrite if the stream does not accept all data.
#pragma once

#include "objects/object.h"

struct RTStm;

// Writes an object in PDF syntax. An indirect object is written completely, from "7 0 obj" to "endobj".
// Strings and stream data are encrypted if `stm` writes to an encrypted file: the output of a save, or the
// temporary file of the document.
VELX_API void LumObjWrite(LumObj obj, RTStm* stm);

// Writes a direct object in PDF syntax, or a reference to an indirect object, such as "7 0 R ".
VELX_API void LumObjWriteRef(LumObj obj, RTStm* stm);

// Writes the data of a stream object, as it is in a file between "stream" and "endstream".
void LumStreamWriteData(LumObj stream, RTStm* output);

// Writes an object as PostScript data. Indirect objects are written out wherever they are referred to, but an
// object inside itself is written as null. Stream data is hexadecimal, or ASCII85 from the language level 2
// on. If `raw` is set, strings contain bytes that would otherwise be escaped.
VELX_API void LumObjWritePS(LumObj obj, RTStm* stm, int32_t level, RTBool raw);

// Returns a PostScript name in `buffer` that is unique in the document: N and the object number for an
// indirect object, or D and an internal number for a direct one.
inline constexpr int kPSNameSize = 16;
VELX_API void LumObjGetPSName(LumObj obj, char buffer[kPSNameSize], RTBool withSlash);
