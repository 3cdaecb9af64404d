// Writes objects as text: in PDF syntax and as PostScript.
//
// All raise kErrorStreamWrite when the stream accepts less than it is given.
#pragma once

#include "objects/object.h"

struct RTStm;

// In PDF syntax; an indirect object whole, from "7 0 obj" to "endobj". Strings and stream
// data are encrypted when the document has a key for this output.
VELX_API void LumObjWrite(LumObj obj, RTStm* stm);

// The same, but an indirect object as a reference: "7 0 R ".
VELX_API void LumObjWriteRef(LumObj obj, RTStm* stm);

// The data of a stream object as it stands between "stream" and "endstream".
void LumStreamWriteData(LumObj stream, RTStm* output);

// As PostScript data, indirect objects written out in full. Stream data is hexadecimal,
// or ASCII85 from language level 2 on. With `raw`, strings keep the bytes that would
// otherwise be escaped.
VELX_API void LumObjWritePS(LumObj obj, RTStm* stm, int32_t level, RTBool raw);

// A name for the object in PostScript that no other object of the document has: N and the
// number for an indirect one, D and the number for a direct one.
inline constexpr int kPSNameSize = 16;
VELX_API void LumObjGetPSName(LumObj obj, char buffer[kPSNameSize], RTBool withSlash);
