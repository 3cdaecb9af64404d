// Compact font programs (CFF).
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>
#include <span>

// Reads the first font of a set: an FET1Rec, or an FECIDRec when its glyphs are numbered by
// CID. An OpenType file that contains such a font will do as well, or a collection of them, from
// which `face` chooses. Null when there are no glyphs in it. The record keeps the bytes.
std::unique_ptr<FERec> FSParseCFF(const FEBytes& program, int face = 0);
