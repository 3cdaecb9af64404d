// From PDF syntax to objects.
#pragma once

#include "objects/object.h"
#include "objects/syntax/scanner.h"

// --- Tokens with atoms -----------------------------------------------------
//
// Names and keywords also as atoms: of a name without its slash. Any other token gives
// kNoAtom. All return what LumScanToken returns.

// Tokens outside objects: of a long string only the end is kept. Comments are skipped.
VELX_API int32_t LumStmGetPlainToken(RTStm* stm, LumToken* token, RTAtom* name);

// The same, but broken syntax reads as the end of the data.
int32_t LumStmGetTokenTolerant(RTStm* stm, RTBool skipComments, LumToken* token, RTAtom* name);

// Skips up to the start of the next line that isn't empty; false at the end of the data.
bool LumStmSkipLine(RTStm* stm);

// The atom for a name in a document. One document must not use up all atoms: it gets new names as long as it
// has made no more than three times as many as are left. Then this raises kErrorContainer.
RTAtom LumNameAtom(LumDoc* doc, const char* text);

// --- Objects ---------------------------------------------------------------
//
// After an error the document is as it was, and the stream stands where the error was.

// The dictionary of an inline image: its entries up to and including the keyword ID.
// Abbreviated keys stay as they are.
VELX_API LumObj LumReadImageDict(LumDoc* doc, RTStm* stm);

// The indirect object whose header ("7 0 obj") is at this position of the document's file.
LumObj LumDocParseObjectAt(LumDoc* doc, int32_t position, LumType expected);
