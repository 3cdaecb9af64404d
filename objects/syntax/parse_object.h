// The parser for the rest of the object layer.
// Internal to objects.
#pragma once

#include "objects/storage/entries.h"

struct RTStm;

// Reads an object from its text in `stm`, and stores it in its table entry. `root` identifies the object
// (LumObj::word). The text of an indirect object begins with its header, such as "7 0 obj". If an error is
// raised, the entries of the object and of all objects inside it are unchanged. If `isDamaged` is set,
// everything that makes sense is read. Damage then raises an error only if the text belongs to another object
// or has no readable header.
void LumParseRoot(LumDoc* doc, RTStm* stm, uint32_t root, bool isDamaged);

// Reads one object without an object header such as "7 0 obj", for example a trailer dictionary.
LumObj LumParseObject(LumDoc* doc, RTStm* stm);
