// The procedure sets that give the operators of a print job their meaning.
//
// They are the PostScript files of this folder. A program that prints links resources.txt into
// itself, and hands out the resource that a job asks for (PDPrintClient::procSet).
#pragma once

#include <cstdint>

inline constexpr int kProcSetResourceType = 22000;

namespace procset {
enum : int32_t {
    LevelCheck = 1,
    Variables = 2,
    Utilities = 3,
    Level1 = 4, // stand-ins for operators of level 2
    Graphics = 5,
    Text = 6,
    Images = 7,
    GrayImages = 8, // these three are for level 1
    ColorImages = 9,
    IndexedImages = 10,
    Level2Images = 11,
    FitToPage = 12,
    Separations = 13,
    MacRomanEncoding = 101,
    WinAnsiEncoding = 102,
};
}
