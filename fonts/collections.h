// The characters of Asian fonts. A collection such as "Adobe-Japan1" gives each of its characters a number,
// the CID.
// Internal to fonts.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "support/types.h"

#include <cstdint>

bool FSIsKnownCollection(RTAtom collection);

// Returns the text of a character in a collection, in the same form as an entry of a ToUnicode map. Its kind
// is kNotdef if the text is unknown. If the collection is unknown, the CID is taken for a glyph number of a
// TrueType font. Most of these fonts begin with the same glyphs, so English letters are found.
PDCode FSTextOfCID(RTAtom collection, uint32_t cid);
