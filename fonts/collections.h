// The characters of Asian fonts. A collection such as "Adobe-Japan1" gives each of its characters a number,
// the CID.
// Internal to fonts.
#pragma once

#include "support/types.h"

#include <cstdint>

bool FSIsKnownCollection(RTAtom collection);

// Returns the Unicode value of a character in a collection, or 0 if it is unknown. Without a known
// collection, the CID is taken for a glyph number of a TrueType file. Most such files begin with the same
// glyphs, so English letters are found.
uint32_t FSUnicodeOfCID(RTAtom collection, uint32_t cid);
