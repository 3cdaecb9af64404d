// The fourteen standard fonts, and font dictionaries for a form.
#pragma once

#include "objects/object.h"

struct PDDoc;

namespace forms {

bool FormsIsStandardFont(RTAtom font);
RTAtom FormsShortFontName(RTAtom font);     // Helv for Helvetica; other fonts keep their names
RTAtom FormsBaseFontName(RTAtom shortName); // kNoAtom if this is no standard font
int StandardFontResource(RTAtom font);      // the number of the resource with the font's widths, or 0

// Returns a dictionary for a font. Uses one that the resources of the form, or of one of the first 100
// fields, contain under the font's short name, such as Helv for Helvetica. If there is none, a standard font
// gets a new dictionary, which the whole document shares. Returns null for any other font.
LumObj FormsGetFontDict(PDDoc* doc, RTAtom font);
// Returns a font that can show the values of fields, which are in PDFDocEncoding. With its built-in encoding
// or MacRomanEncoding, a standard text font would drop or change accented letters, so a font with another
// encoding is returned in its place. Other fonts are returned unchanged.
LumObj FontForValues(LumObj fontDict);
RTAtom FontResourceName(LumObj fontDict); // its Name, or else the short name of its BaseFont
LumObj FontInResources(LumObj resources, RTAtom resourceName); // null if there is no such dictionary

} // namespace forms
