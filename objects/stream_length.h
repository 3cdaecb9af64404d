// Where the data of a stream ends in a file that had to be repaired.
#pragma once

#include "objects/object.h"

struct RTStm;

// Finds "endstream" behind data that begins at `start` and corrects the dictionary's Length
// if it says something else. Raises kSyntaxStreamEnds when there is none.
void LumCorrectLength(LumObj dict, RTStm* stm, int32_t start);
