// The fourteen standard fonts, and font dictionaries for a form.
#pragma once

#include "objects/object.h"

struct PDDoc;

namespace forms {

bool FormsIsStandardFont(RTAtom font);
RTAtom FormsShortFontName(RTAtom font);     // Helv for Helvetica; other fonts keep their names
RTAtom FormsBaseFontName(RTAtom shortName); // kNoAtom if this is no standard font
int StandardFontResource(RTAtom font);      // the number of the resource with the font's widths, or 0

// Returns the dictionary of a font. If the resources of the form or of a field list the font under its short
// name, such as Helv for Helvetica, returns that dictionary. Otherwise returns a new one for a standard font,
// and null for any other.
LumObj FormsGetFontDict(PDDoc* doc, RTAtom font);
// Returns a font that can show the values of fields, which are in PDFDocEncoding. With its built-in encoding
// or MacRomanEncoding, a standard text font would drop or change accented letters, so a font with another
// encoding is returned in its place. Other fonts are returned unchanged.
LumObj FontForValues(LumObj fontDict);
RTAtom FontResourceName(LumObj fontDict); // its Name, or else the short name of its BaseFont
LumObj FontInResources(LumObj resources, RTAtom resourceName); // null if there is no such dictionary

} // namespace forms
