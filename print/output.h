// Writes names, texts, numbers and dictionaries of a document into a print job.
// Internal to print.
#pragma once

#include "objects/containers.h"
#include "objects/syntax/print_stream.h"
#include "print/print.h"

#include <string>
#include <string_view>

namespace print {

// The stream and the parameters with which a page, or the definition of one resource, is written as
// PostScript.
struct PageJob {
    RTStm* stm;
    const PDPrintParams& params;
    PDResTree* tree;
    // The interpreter of the content stream that is being written. While a resource is being defined, this is
    // the interpreter of a page that uses the resource.
    PDContentMachine* machine;

    bool IsLevel1() const { return params.languageLevel < 2; }
    PageJob With(PDContentMachine* inner) const { return {stm, params, tree, inner}; }
};

void Flush(RTStm* stm); // raises kErrorStreamWrite if this fails

// --- Names and texts ---------------------------------------------------------------------

// Writes any `name` as a PostScript name, without a space after it.
void WriteName(RTStm* stm, std::string_view name);

// Returns the name that an object of the document has in the print job, such as "N5", without a slash.
std::string NameOf(LumObj object);
void WriteNameOf(RTStm* stm, LumObj object); // writes "/N5 ", for example

// These functions write text of a document into a PostScript comment: WriteCommentText without control
// characters, WriteCommentString as a PostScript string, and WriteCommentWord as a single word if possible.
void WriteCommentText(RTStm* stm, std::string_view text);
void WriteCommentString(RTStm* stm, std::string_view text);
void WriteCommentWord(RTStm* stm, const std::string& text);

// --- Numbers -------------------------------------------------------------------------------

// These functions write numbers, each followed by a blank. The first four numbers of a matrix have all digits
// of a float, because with four decimals, 1 / 2048 would become 0.0005.
void WriteNumbers(RTStm* stm, const Fixed* numbers, int count);
void WriteMatrix(RTStm* stm, const FloatMatrix& matrix);
void WriteMatrix(RTStm* stm, const DoubleMatrix& matrix);
// Writes the matrix and the operator cm, or nothing if the matrix is the identity.
void WriteConcat(RTStm* stm, const DoubleMatrix& matrix);

// --- Dictionaries ----------------------------------------------------------------------------

// Writes a PostScript dictionary. At PostScript level 1, a dictionary is created with a fixed size. So pass
// the largest number of entries to the constructor, as `room`.
class DictWriter {
public:
    DictWriter(const PageJob& job, int room);

    template <class WriteValue> void Entry(RTAtom key, WriteValue writeValue) {
        PSWriteName(job_.stm, key, false, false);
        writeValue();
        PSPrintf(job_.stm, job_.IsLevel1() ? "def\n" : "\n");
    }
    // Copies the entry `key` of `dict` if its value is a number, a Boolean, a name, a string or an array of
    // numbers.
    void Copy(LumObj dict, RTAtom key);
    void Box(RTAtom key, const DoubleBox& box);
    void End();

private:
    const PageJob& job_;
};

} // namespace print
