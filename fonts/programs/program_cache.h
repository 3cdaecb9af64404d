// Opens font programs through the engine's cache of font records.
//
// A program that was used recently is not read again, and its glyphs are still cached, even in another
// document. FSLoadEmbedded and FSLoadInstalled return null if a program cannot be used. The font services
// must be running.
//
// When a document is closed, embedded programs that no other document uses are removed from the cache.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"

// Opens a font program that is embedded in a document. The cache identifies it by its bytes, because
// different subsets of a font have the same name and UniqueID.
FSProgramPtr FSLoadEmbedded(const FEBytes& bytes);

void FSForgetUnusedEmbedded();

// Opens the font program of an installed font. The cache identifies a file by the address of its bytes in
// memory, so a file that is mapped twice is also read twice.
FSProgramPtr FSLoadInstalled(const FEBytes& file, int face);
