// The procedure sets of a print job: PostScript that defines the operators of the job.
//
// They are the .ps files in this folder. A program that prints must include the resources in resources.txt,
// and write the one that a job asks for in PDPrintClient::procSet.
//
// Their comments are short, because they are sent to the printer with each job. "a b name -> c" means that
// `name` replaces a and b on the operand stack by c.
#pragma once

#include <cstdint>

inline constexpr int kProcSetResourceType = 22000;

namespace procset {
enum : int32_t {
    LevelCheck = 1,
    Variables = 2,
    Utilities = 3,
    Level1 = 4, // replaces operators of level 2
    Graphics = 5,
    Text = 6,
    Images = 7,
    // GrayImages, ColorImages and IndexedImages are needed only at PostScript level 1.
    GrayImages = 8,
    ColorImages = 9,
    IndexedImages = 10,
    Level2Images = 11,
    FitToPage = 12,
    Separations = 13,
    MacRomanEncoding = 101,
    WinAnsiEncoding = 102,
};
}
