// The font servers that are always there.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"

const FSFontServer* FSType1Server();    // Type 1 and multiple masters, plain or in segments
const FSFontServer* FSCompactServer();  // compact fonts, bare or in OpenType files
const FSFontServer* FSTrueTypeServer(); // TrueType files and collections
