// Type 1 font programs, multiple masters among them.
// Internal to fonts.
#pragma once

#include "fontengine/font_record.h"

#include <memory>
#include <span>

// Reads a whole program: plain or in segments (PFB), its encrypted part binary or in
// hexadecimal, with or without the lengths that a file gives for its parts. Null when there
// are no glyphs in it. The record keeps what it needs of the bytes.
std::unique_ptr<FET1Rec> FSParseType1(std::span<const uint8_t> program);
