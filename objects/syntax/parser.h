// The parser: it reads PDF syntax and creates objects.
#pragma once

#include "objects/object.h"
#include "objects/syntax/scanner.h"

// --- Tokens with atoms -----------------------------------------------------
//
// The functions that read a token return the number of bytes that were skipped before it. In `name`, which
// can be null, they also return the atom of a name (without the slash) or keyword. For any other token, and
// for an unknown keyword, this atom is kNoAtom.

// Reads a token, and skips comments before it. Do not use this function for the contents of objects: if a
// string has more than 511 bytes, only its last part is returned.
VELX_API int32_t LumStmGetPlainToken(RTStm* stm, LumToken* token, RTAtom* name);

// Reads a token like LumStmGetPlainToken. If the syntax is damaged, returns the token for the end of the data
// instead of raising an error.
int32_t LumStmGetTokenTolerant(RTStm* stm, RTBool skipComments, LumToken* token, RTAtom* name);

// Skips the rest of the line and all empty lines after it. Returns false if the stream was already at its
// end.
bool LumStmSkipLine(RTStm* stm);

// Returns the atom for a name in a document, and creates it if necessary. The number of atoms in the program
// is limited, and a single document must not use up all of them. So if the document has created more than
// three times as many atoms as are still free, a new name raises kErrorContainer.
RTAtom LumNameAtom(LumDoc* doc, const char* text);

// --- Objects ---------------------------------------------------------------

// Reads the dictionary of an inline image, up to and including the keyword ID. Abbreviated keys are not
// replaced by the full ones. If an error is raised, the document has no new objects, and the position of
// `stm` is where the error occurred.
VELX_API LumObj LumReadImageDict(LumDoc* doc, RTStm* stm);

// Returns the indirect object whose header, such as "7 0 obj", is at `position` in the document's file.
// Raises an error if there is no object, or if it does not have the type `expected`.
LumObj LumDocParseObjectAt(LumDoc* doc, int32_t position, LumType expected);
