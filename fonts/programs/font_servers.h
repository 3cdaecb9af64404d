// The font servers of this library.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"

const FSFontServer* FSType1Server();    // Type 1 and multiple-master fonts, also as PFB files
const FSFontServer* FSCompactServer();  // compact fonts (CFF), also inside OpenType files
const FSFontServer* FSTrueTypeServer(); // TrueType files and collections
