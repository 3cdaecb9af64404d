// Font programs by way of the engine's cache of font records.
//
// A program that is in use or was used recently is not parsed again, and its glyphs are still
// cached, even if another document embeds it. Both functions return null for a program that cannot
// be used, and need the font services to be running.
//
// Embedded programs can be large: when a document is closed, those that no other one uses are forgotten.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"

// Known by its bytes. Names and UniqueIDs would not do: different subsets of a font have the same.
FSProgramPtr FSLoadEmbedded(const FEBytes& bytes);

void FSForgetUnusedEmbedded();

// Known by the place where its file is mapped.
FSProgramPtr FSLoadInstalled(const FEBytes& file, int face);
