// Reads compact font programs (CFF).
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>
#include <span>

// Reads a compact font, and returns an FET1Rec, or an FECIDRec if its glyphs have CIDs. `program` can also be
// an OpenType file that contains the compact font, or a collection of such files, from which `face` selects
// one. If the compact font data itself contains several fonts, the first one is read. Returns null if there
// are no glyphs. The record keeps the bytes in memory.
std::unique_ptr<FERec> FSParseCFF(const FEBytes& program, int face = 0);
