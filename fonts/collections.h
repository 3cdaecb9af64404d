// The characters of Asian fonts, which have numbers in collections such as "Adobe-Japan1".
// Internal to fonts.
#pragma once

#include "support/types.h"

#include <cstdint>

bool FSIsKnownCollection(RTAtom collection);

// 0 when it is not known. In fonts without a known collection the numbers are mostly those of
// the glyphs in a TrueType file, whose first ones are usually the same.
uint32_t FSUnicodeOfCID(RTAtom collection, uint32_t cid);
