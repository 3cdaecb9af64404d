// TrueType font programs.
#pragma once

#include "fontengine/font_record.h"

#include <memory>
#include <span>

// Null when the tables that every font needs are not there. Codes are taken as Latin-1, in
// fonts of symbols as the font's own. The record keeps the bytes.
std::unique_ptr<FETTRec> FSParseTrueType(std::span<const uint8_t> program);
