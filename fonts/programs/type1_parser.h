// Reads Type 1 font programs, including multiple-master fonts.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>
#include <span>

// Reads a Type 1 program, which can be plain or in segments (PFB). Returns null if there are no glyphs. The
// record does not refer to `program`.
std::unique_ptr<FET1Rec> FSParseType1(std::span<const uint8_t> program);
