// The cross-reference section that is read on demand.
//
// The oldest section of a file lists all its objects in lines of 20 bytes. Only the lines
// of those table pages that are used are read.
// Internal to objects.
#pragma once

#include "objects/object.h"

// One line: "0000000016 00000 n" and two bytes of line end.
inline constexpr int kXrefLineSize = 20;

// Fills all unread entries of the table page that holds the given entry. Raises
// kSyntaxXrefEntry when that entry's own line is broken; others wait until they are asked for.
void LumDocFillEntries(LumDoc* doc, uint32_t word);

// Fills the entry of an object, unless it is known already, from a line read elsewhere.
// `position` is the next free number for an object that is not in use.
void LumDocFillEntry(LumDoc* doc, int32_t number, int32_t position, int32_t generation, bool inUse);
