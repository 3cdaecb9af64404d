// The cross-reference data of a file: sections, each with a trailer that leads to the next older
// one.
//
// All sections but the oldest are read at once. The oldest one lists every object of the
// original file; its lines are read page by page when they are needed (xref_entries.h).
// Internal to objects.
#pragma once

#include "objects/object.h"

struct RTStm;

// The position of the newest section, as it stands between "startxref" and "%%EOF" at the end of a
// file. Raises kErrorDamaged when there is no such thing.
int32_t LumFindXref(RTStm* stm, int32_t fileLength, int32_t headerOffset);

// The highest object number that is plausible in a file of this length.
int32_t LumHighestNumber(int32_t fileLength);

// Reads the sections and the trailer into a new document. `newest` is a position in the stream. A
// lazy position above 0 is that of the lines to be read when they are needed, below 0 there
// are none.
void LumDocReadXref(LumDoc* doc, int32_t newest, int32_t lazyPosition);

// Takes Root, Info, Encrypt and ID from the trailer dictionary at a position.
void LumDocReadTrailer(LumDoc* doc, int32_t position);
