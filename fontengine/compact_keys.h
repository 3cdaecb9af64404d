// Keys in the dictionaries of a compact font. A key of two bytes is written as 0x0C00 plus the second one.
#pragma once

namespace compact {

enum Key {
    kFontBBox = 5,
    kBlueValues = 6,
    kStdHW = 10,
    kStdVW = 11,
    kUniqueID = 13,
    kCharset = 15,
    kEncoding = 16,
    kCharStrings = 17,
    kPrivate = 18,
    kSubrs = 19,
    kDefaultWidthX = 20,
    kNominalWidthX = 21,
    kItalicAngle = 0x0C02,
    kUnderlinePosition = 0x0C03,
    kUnderlineThickness = 0x0C04,
    kPaintType = 0x0C05,
    kCharstringType = 0x0C06,
    kFontMatrix = 0x0C07,
    kStrokeWidth = 0x0C08,
    kStemSnapH = 0x0C0C,
    kForceBold = 0x0C0E,
    kLanguageGroup = 0x0C11,
    kExpansionFactor = 0x0C12,
    kInitialRandomSeed = 0x0C13,
    kROS = 0x0C1E,
    kFDArray = 0x0C24,
    kFDSelect = 0x0C25,
};

} // namespace compact
