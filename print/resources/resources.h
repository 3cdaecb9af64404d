// Writes the resources of a document as PostScript values.
//
// Most resources that are indirect objects are defined in a setup, and pages refer to them by name. All
// others are written out where they are used.
//
// Later features than those of PDF 1.2 are printed with the nearest equivalent.
// Internal to print.
#pragma once

#include "content/resources/resources.h"
#include "print/output.h"

namespace print {

// --- References (resources.cpp) --------------------------------------------------------------

// Writes a reference to a resource that the setup of the document or page has defined, or else the resource
// itself. `category` is ColorSpace, Form, ExtGState, Pattern, Function, SpotFunction or HT.
void WriteReference(const PageJob& job, LumObj object, RTAtom category);
bool IsDefined(const PageJob& job, LumObj object, RTAtom category); // whether a setup has defined `object`

// --- Values ------------------------------------------------------------------------------------

// Whether a value is written in the definition of a resource or anywhere else.
//
// In a definition, a table of numbers can follow as data, after the PostScript that reads it. Anywhere else,
// this PostScript can be inside a procedure, which the printer does not execute at once. The printer would
// then take the data for a part of the procedure.
enum class Place { Definition, Anywhere };

// Decodes a color space. `space` can have the abbreviated names of inline images. Returns null if the space
// cannot be decoded.
PDRsrcRef<PDColorSpace> DecodeColorSpace(const PageJob& job, LumObj space);
void WriteColorSpace(const PageJob& job, LumObj space); // raises kContentColorSpaceFailed if damaged
// Writes an Indexed color space whose table has fewer colors than the document says. WriteColorSpace cannot
// write such a space, because DecodeColorSpace returns null for it. On the printer, the space has only the
// colors of the table. Returns false if the space cannot be written, for example if the table is empty.
bool WriteShortTable(const PageJob& job, LumObj space);
void WriteTintTransform(const PageJob& job, LumObj separation, const PDColorSpace& alternate);

// Whether WriteFunction can write `function`. It must be a name, such as Identity, or a table of samples. The
// table must have at most two inputs, and its samples must fit in a PostScript string (kLongestString).
// Unless `inputs` is 0, the table must also have `inputs` inputs and `outputs` outputs.
bool CanWriteFunction(const PageJob& job, LumObj function, int inputs = 0, int outputs = 0);
bool IsLaterFunction(LumObj function); // of a type that came after PDF 1.2
void WriteFunction(const PageJob& job, LumObj function, bool isSpotFunction, Place place);

void WriteGraphicsState(const PageJob& job, LumObj state);
bool CanWriteHalftone(const PageJob& job, LumObj halftone);
void WriteHalftone(const PageJob& job, LumObj halftone, Place place);

// Whether a form can be defined once and then called by its name. Other forms, such as those with large
// images, are written out at each use.
bool IsReusableForm(LumObj form, PDResTree* tree);
void WriteForm(const PageJob& job, LumObj form);

PDRsrcRef<PDPattern> DecodePattern(const PageJob& job, LumObj pattern); // null if it can't be printed
void WritePattern(const PageJob& job, LumObj pattern);

} // namespace print
