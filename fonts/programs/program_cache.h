// Opens font programs through the engine's cache of font records.
//
// A program that is in use or was used recently is not read again, and its glyphs are still cached, even if
// another document embeds the same program. FSLoadEmbedded and FSLoadInstalled return null if a program
// cannot be used. The font services must be running.
//
// Embedded programs can be large. When a document is closed, the programs that no other document uses are
// removed from the cache.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"

// Opens a font program that is embedded in a document. The cache identifies it by its bytes. A name or
// UniqueID would not be sufficient, because different subsets of a font have the same one.
FSProgramPtr FSLoadEmbedded(const FEBytes& bytes);

// Removes embedded font programs from the cache, unless they are in use.
void FSForgetUnusedEmbedded();

// Opens the font program of an installed font. The cache identifies it by the address at which its file is
// mapped into memory.
FSProgramPtr FSLoadInstalled(const FEBytes& file, int face);
