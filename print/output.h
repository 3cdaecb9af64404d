// What all writers of a job share: where they write, and the forms in which the names, texts and
// numbers of a document may appear there.
// Internal to print.
#pragma once

#include "objects/containers.h"
#include "objects/syntax/print_stream.h"
#include "print/print.h"

#include <string>
#include <string_view>

namespace print {

// For one page or one definition.
struct PageJob {
    RTStm* stm;
    const PDPrintParams& params;
    PDResTree* tree;
    PDContentMachine* machine; // that is being replayed, or that of a page which uses the resource

    bool IsLevel1() const { return params.languageLevel < 2; }
    PageJob With(PDContentMachine* inner) const { return {stm, params, tree, inner}; }
};

void Flush(RTStm* stm); // raises kErrorStreamWrite

// --- Names and texts ---------------------------------------------------------------------

// Any text as a name, and a blank unless it can do without.
void WriteName(RTStm* stm, std::string_view name);

// The name under which the job knows an object, without a slash.
std::string NameOf(LumObj object);
void WriteNameOf(RTStm* stm, LumObj object); // with a slash and a blank

// For comments, which a text must not leave: without its control characters; as a string; and as it
// is if that is one word, else as a string.
void WriteCommentText(RTStm* stm, std::string_view text);
void WriteCommentString(RTStm* stm, std::string_view text);
void WriteCommentWord(RTStm* stm, const std::string& text);

// --- Numbers -------------------------------------------------------------------------------

// Each number is followed by a blank. The scales of a matrix get all the digits that they had in the
// document: four behind the point would turn 1 / 2048 into 0.0005.
void WriteNumbers(RTStm* stm, const Fixed* numbers, int count);
void WriteMatrix(RTStm* stm, const FloatMatrix& matrix);
void WriteMatrix(RTStm* stm, const DoubleMatrix& matrix);
void WriteConcat(RTStm* stm, const DoubleMatrix& matrix); // a line with cm, unless it is the identity

// --- Dictionaries ----------------------------------------------------------------------------

// In the syntax of the job's level.
class DictWriter {
public:
    DictWriter(const PageJob& job, int room);

    template <class WriteValue> void Entry(RTAtom key, WriteValue writeValue) {
        PSWriteName(job_.stm, key, false, false);
        writeValue();
        PSPrintf(job_.stm, job_.IsLevel1() ? "def\n" : "\n");
    }
    // The entry of a dictionary, if it is a number, a truth value, a name, a string or an array of numbers.
    void Copy(LumObj dict, RTAtom key);
    void Box(RTAtom key, const DoubleBox& box);
    void End();

private:
    const PageJob& job_;
};

} // namespace print
