// The resources of a document as PostScript values.
//
// One that is an object of its own is defined once, in a setup, under the name of that object; the
// contents refer to it. Any other is written out where it is used.
//
// Features that came after PDF 1.2 are printed as on the screen: with the nearest equivalent of PDF 1.2.
// Internal to print.
#pragma once

#include "content/resources/resources.h"
#include "print/output.h"

namespace print {

// --- References (resources.cpp) --------------------------------------------------------------

// The category is ColorSpace, Form, ExtGState, Pattern, Function, SpotFunction or HT.
void WriteReference(const PageJob& job, LumObj object, RTAtom category);
bool IsDefined(const PageJob& job, LumObj object, RTAtom category); // by a setup

// --- Values ------------------------------------------------------------------------------------

// A value that stands inside a procedure, or may, can't read data from the job.
enum class Place { Definition, Anywhere };

// Null when it can't be decoded. Names may be abbreviated as in inline images.
PDRsrcRef<PDColorSpace> DecodeColorSpace(const PageJob& job, LumObj space);
void WriteColorSpace(const PageJob& job, LumObj space); // raises kContentColorSpaceFailed
// Writes an Indexed space that can't be decoded because it claims more colors than its table has. False if
// there are none.
bool WriteShortTable(const PageJob& job, LumObj space);
void WriteTintTransform(const PageJob& job, LumObj separation, const PDColorSpace& alternate);

// Whether it is a name, or a table of samples that a procedure can hold; of that shape, unless 0.
bool CanWriteFunction(const PageJob& job, LumObj function, int inputs = 0, int outputs = 0);
bool IsLaterFunction(LumObj function);
void WriteFunction(const PageJob& job, LumObj function, bool isSpotFunction, Place place);

void WriteGraphicsState(const PageJob& job, LumObj state);
bool CanWriteHalftone(const PageJob& job, LumObj halftone);
void WriteHalftone(const PageJob& job, LumObj halftone, Place place);

// Whether a form is worth a definition; otherwise it is written out each time.
bool IsSmallForm(LumObj form, PDResTree* tree);
void WriteForm(const PageJob& job, LumObj form);

PDRsrcRef<PDPattern> DecodePattern(const PageJob& job, LumObj pattern); // null if it can't be printed
void WritePattern(const PageJob& job, LumObj pattern);

} // namespace print
