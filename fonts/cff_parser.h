// Compact font programs (CFF).
#pragma once

#include "fontengine/font_record.h"

#include <memory>
#include <span>

// Reads the first font of a set: an FET1Rec, or an FECIDRec when its glyphs are numbered by
// CID. An OpenType file that contains such a font will do as well. Null when there are no
// glyphs in it. The record keeps the bytes.
std::unique_ptr<FERec> FSParseCFF(std::span<const uint8_t> program);
