// The fourteen standard fonts, and font dictionaries for a form.
#pragma once

#include "objects/object.h"

struct PDDoc;

namespace forms {

bool FormsIsStandardFont(RTAtom font);
RTAtom FormsShortFontName(RTAtom font);     // Helv for Helvetica; other fonts keep their names
RTAtom FormsBaseFontName(RTAtom shortName); // kNoAtom if it is none of the fourteen
int StandardFontResource(RTAtom font);      // the number of its table of widths, or 0

// One that the form or a field has under the short name; otherwise a new one if it is a standard font, or
// null.
LumObj FormsGetFontDict(PDDoc* doc, RTAtom font);
// Values are in PDFDocEncoding. A standard text font with the built-in encoding or MacRomanEncoding would
// drop or change their accented letters, so a font that shows them is returned instead. Other fonts are
// returned unchanged.
LumObj FontForValues(LumObj fontDict);
RTAtom FontResourceName(LumObj fontDict); // its Name, else the short name of its BaseFont
LumObj FontInResources(LumObj resources, RTAtom resourceName); // null unless it is a dictionary

} // namespace forms
