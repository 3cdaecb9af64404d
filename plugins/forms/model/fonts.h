// The fourteen standard fonts, and font dictionaries for a form.
#pragma once

#include "objects/object.h"

struct PDDoc;

namespace forms {

bool FormsIsStandardFont(RTAtom font);
RTAtom FormsShortFontName(RTAtom font);     // Helv for Helvetica; other fonts keep their names
RTAtom FormsBaseFontName(RTAtom shortName); // kNoAtom if this is no standard font
int StandardFontResource(RTAtom font);      // the number of the resource with the font's widths, or 0

// Returns the font dictionary of `font`, or null if there is none. Searches the resources of the form and of
// the first 100 fields for the font's short name, such as Helv for Helvetica. If a standard font is missing
// there, creates a dictionary, which later calls for the same document return, too.
LumObj FormsGetFontDict(PDDoc* doc, RTAtom font);
// Returns a font that can show accented letters in the values of fields. A standard text font with its
// built-in encoding or MacRomanEncoding is replaced by one with PDFDocEncoding. Another text font that is
// neither embedded nor has an encoding gets WinAnsiEncoding.
LumObj FontForValues(LumObj fontDict);
RTAtom FontResourceName(LumObj fontDict); // its Name, or else the short name of its BaseFont
LumObj FontInResources(LumObj resources, RTAtom resourceName); // null if there is no such dictionary

} // namespace forms
