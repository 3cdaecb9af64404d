// The cross-reference data of a file. It consists of sections. The trailer of each section leads to the next
// older section.
//
// The oldest section usually lists most of the objects, and is read page by page when it is needed
// (xref_entries.h). All others are read when the file is opened.
// Internal to objects.
#pragma once

#include "objects/object.h"

struct RTStm;

// Returns the position of the newest cross-reference section, or raises kErrorDamaged.
int32_t LumFindXref(RTStm* stm, int32_t fileLength, int32_t headerOffset);

// Returns the highest object number that is plausible in a file of this length.
int32_t LumHighestNumber(int32_t fileLength);

// Reads the cross-reference sections and the trailer of a file into a new document. `newest` is the position
// of the newest section in the stream. The lines of the oldest section are usually only read when their
// objects are needed. `lazyPosition` is the position of these lines, or 0 to find them through the trailers.
void LumDocReadXref(LumDoc* doc, int32_t newest, int32_t lazyPosition);

// Takes Root, Info, Encrypt and ID from the trailer dictionary at `position`.
void LumDocReadTrailer(LumDoc* doc, int32_t position);
