// Reads compact font programs (CFF).
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>
#include <span>

// Reads a compact font, and returns an FET1Rec, or an FECIDRec if its glyphs have CIDs. If the data has
// several compact fonts, the first one is read. It can be inside an OpenType file, or in a collection of such
// files, from which `face` selects one. Returns null if there are no glyphs. The record keeps the bytes in
// memory.
std::unique_ptr<FERec> FSParseCFF(const FEBytes& program, int face = 0);
