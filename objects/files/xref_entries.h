// The cross-reference section that is read on demand.
//
// The oldest section of a file usually lists most of its objects, in lines of 20 bytes. The lines for a page
// of the object table (storage/entries.h) are read when the page is first used.
// Internal to objects.
#pragma once

#include "objects/object.h"

// The length of a cross-reference line: "0000000016 00000 n" and a line end of two bytes.
inline constexpr int kXrefLineSize = 20;

// Reads the cross-reference lines of all objects on a page of the object table, unless this was done before.
// `word` identifies one of these objects (LumObj::word). If the line of this object is damaged, raises
// kSyntaxXrefEntry, or searches the file for the object if the document has a LumDamageProc. Other damaged
// lines are ignored until their objects are needed.
void LumDocFillEntries(LumDoc* doc, uint32_t word);

// Fills the table entry of the object `number`, unless it has been filled before. If the object is not in
// use, `position` is the next free number.
void LumDocFillEntry(LumDoc* doc, int32_t number, int32_t position, int32_t generation, bool inUse);
