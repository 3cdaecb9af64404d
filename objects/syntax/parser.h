// The parser: it reads PDF syntax and creates objects.
#pragma once

#include "objects/object.h"
#include "objects/syntax/scanner.h"

// --- Tokens with atoms -----------------------------------------------------
//
// The functions that read a token return the number of bytes that were skipped before it. In `name`, which
// can be null, they return the atom of a name (without the slash) or known keyword, otherwise kNoAtom.

// Reads a token, and skips comments before it. Only the last part of a string with more than 511 bytes is
// returned, so do not use this for the contents of objects.
VELX_API int32_t LumStmGetPlainToken(RTStm* stm, LumToken* token, RTAtom* name);

// Reads a token like LumStmGetPlainToken. But if there is a syntax error, sets `token` to kTokenEnd instead
// of raising the error.
int32_t LumStmGetTokenTolerant(RTStm* stm, RTBool skipComments, LumToken* token, RTAtom* name);

// Skips the rest of the line and all empty lines after it. Returns false if the stream was already at its
// end.
bool LumStmSkipLine(RTStm* stm);

// Returns the atom for a name in a document, and creates it if necessary. A single document must not use up
// all atoms of the program. So if it has created more than three times as many atoms as are still free, a new
// name raises kErrorContainer.
RTAtom LumNameAtom(LumDoc* doc, const char* text);

// --- Objects ---------------------------------------------------------------

// Reads the dictionary of an inline image, up to and including the keyword ID. Abbreviated keys stay as they
// are. If an error is raised, the document has no new objects, and the position of `stm` is where the error
// occurred.
VELX_API LumObj LumReadImageDict(LumDoc* doc, RTStm* stm);

// Returns the indirect object whose header, such as "7 0 obj", is at `position` in the document's file.
// Raises an error if there is none, or if it does not have the type `expected`.
LumObj LumDocParseObjectAt(LumDoc* doc, int32_t position, LumType expected);
