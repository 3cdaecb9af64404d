// Explains the errors that users of pagerun can encounter, and prints messages.
#include "docmodel/errors.h"
#include "content/errors.h"
#include "filters/filters.h"
#include "fonts/cmap/cmap.h"
#include "fonts/pdfont.h"
#include "objects/errors.h"
#include "objects/files/save.h"
#include "platform/control/text/code_page.h"
#include "print/print.h"
#include "support/files/file.h"
#include "tools/pagerun/command.h"

#include <charconv>
#include <cstdio>
#include <cstring>
#include <filesystem>

namespace {

constexpr int kOwnTexts = 12; // the area of errors from RTRegisterErrorString

// Texts for single codes, which MeaningOf prefers to those for whole areas. They begin in lower
// case and have no full stop, because DescribeError and its callers put words before them and a
// detail and number behind them. A new code needs an entry here only if the text of its area is
// too vague.
constexpr struct {
    RTErrorCode code;
    const char* text;
} kErrors[] = {
    {kErrorOutOfMemory, "there is not enough memory"},
    {kErrorListFull, "the contents nest too deeply, or are too much work; the rest is left out"},
    {kErrorBadParameter, "the document does not contain this"},
    {kErrorShortWrite, "not all could be written"},
    {kErrorStreamWrite, "not all could be written"},
    {kErrorRepairFailed, "the file is damaged beyond repair"},
    {kErrorDamaged, "an object of the file is damaged, and a rewritten file would lack the rest of it"},
    {kErrorXrefStreams, "the file has only cross-reference streams; \"qpdf --decrypt "
                        "--object-streams=disable OLD.pdf NEW.pdf\" makes a copy that opens"},
    {kErrorUnknownFilter, "data is compressed with a method that this system does not have"},
    {kErrorImageCodec, "a JPEG picture is damaged"},
    {kErrorMustSaveFully, "nothing can be appended to a file that is damaged or older than version 1.2"},
    {kSyntaxNoHeader, "this is not a PDF file"},
    {kSyntaxTooShort, "this is not a PDF file"},
    {kErrorNoCatalog, "the file has no document catalog"},
    {kErrorNoPages, "the document has no pages"},
    {kErrorTooManyPages, "the document has more than 32000 pages"},
    {kErrorNotAuthorized, "the password is missing or wrong"},
    {kErrorNoPermission, "the document does not permit this"},
    {kErrorNoSuchHandler, "the file uses an unsupported encryption method"},
    {kErrorBadEncryption, "the file is encrypted in an unknown way"},
    {kErrorEncryptionVersion, "the file is encrypted with a newer method; \"qpdf --decrypt --password-file=- "
                              "--object-streams=disable OLD.pdf NEW.pdf\" makes a copy that opens; type the "
                              "password"},
    {kErrorKeyTooLong, "the file is encrypted with a key of more than 40 bits; \"qpdf --decrypt "
                       "--password-file=- --object-streams=disable OLD.pdf NEW.pdf\" makes a copy that "
                       "opens; type the password"},
    {kErrorDamagedObject, "an object of the file is damaged"},
    {kErrorLongList, "a list in the file is too long, so its end is missing"},
    {kErrorPageSize, "it is smaller than 72 or larger than 3240 points"},
    {kErrorNoAppearance, "annotations or fields whose appearance is missing from the file are left out"},
    {kErrorDrawing, "part of the page could not be drawn"},
    {kContentFewOperands, "an operator has too few operands"},
    {kContentOperandKind, "an operand is of the wrong kind"},
    {kContentUnknownOperator, "an operator is unknown"},
    {kContentManyUnknown, "several operators are unknown"},
    {kContentUnbalanced, "q and Q don't match"},
    {kContentSaveInText, "q or Q stands between BT and ET"},
    {kContentStreamFailed, "contents cannot be read to their end"},
    {kContentNoFont, "text is shown without a font"},
    {kErrorEmbeddedFont, "an embedded font cannot be used"},
    {kContentFontMissing, "a font is missing"},
    {kErrorCMap, "the character map of a font is missing or damaged"},
    {kContentXObjectMissing, "an image or form is missing"},
    {kContentBadImage, "an image is damaged"},
    {kContentImageFilter, "an image is compressed with a method that this system does not have"},
    {kContentImageShort, "an image has too little data, or is a progressive JPEG picture"},
    {kContentColorSpaceMissing, "a color space is missing"},
    {kContentColorSpaceFailed, "a color space cannot be used"},
    {kContentFunctionFailed, "a spot color is shown in black"},
    {kErrorHalftoneNeedsLevel2, "a halftone needs PostScript level 2"},
    {kContentPatternType, "a gradient is painted in one color, or left out"},
    {kContentPatternPlain, "a pattern is painted in one color"},
    {kContentTransparency, "transparent paint is drawn opaque or as an outline, or left out"},
    {kContentMaskDropped, "an image is drawn without its mask, or left out"},
    {kContentHiddenLayer, "layers that are switched off are drawn like the others"},
    {kContentNoGlyph, "no installed font has some characters of a font that is not embedded"},
};

// The texts for error codes that are not in kErrors. All such codes with the same `area` have the same text.
constexpr struct {
    // Compared with RTErrorArea of the code. Where an entry takes its area from one particular
    // error, it stands for all codes of that area, not just for that one.
    int area;
    const char* text;
} kAreas[] = {
    {kObjectArea, "an object of the file is not what it should be"},
    {kSyntaxArea, "the file is damaged"},
    {RTErrorArea(kErrorNoCatalog), "a part of the document cannot be used"},
    {RTErrorArea(kContentFewOperands), "the contents are faulty"},
    {RTErrorArea(kErrorFileData), "the file cannot be read or written"},
};

// Looks for the exact code first and for its area second. So kErrorNoCatalog gets its own text,
// while a code of the same area that is not in kErrors becomes "a part of the document cannot be
// used". The result is a constant string and never null.
const char* MeaningOf(RTErrorCode code) {
    for (const auto& each : kErrors) {
        if (each.code == code) return each.text;
    }
    for (const auto& each : kAreas) {
        if (each.area == RTErrorArea(code)) return each.text;
    }
    return "failed";
}

} // namespace

// Errors of the host and texts registered by GiveUp are complete messages, so they return early,
// without detail or number. All others get the code in hexadecimal, which distinguishes errors
// that share a text.
std::string DescribeError(RTErrorCode code, const char* detail) {
    // The low 16 bits hold the errno value that strerror expects.
    if (RTErrorArea(code) == RTErrorArea(kErrorHost)) return strerror(int(code & 0xFFFF));
    if (RTErrorArea(code) == kOwnTexts) return RTGetRegisteredErrorString(code);
    // The text takes 17 characters and the final zero, since the code always fills 8 digits.
    char number[24];
    snprintf(number, sizeof number, " (error %08X)", code);
    // A detail of "F1" with kContentFontMissing gives "a font is missing: F1", followed by the
    // number. A null or empty detail is left out together with its colon.
    return MeaningOf(code) + (detail && *detail ? ": " + platform::ToUtf8(detail) : "") + number;
}

// Returns kFailed so that a command can report and set its exit code in one expression. Using the
// standard error output keeps messages out of listings that are redirected to a file.
int Complain(const std::string& text) {
    fprintf(stderr, "pagerun: %s\n", text.c_str());
    return kFailed;
}

// Pages are counted from 0 inside the program but from 1 for the user: index 4 is reported as
// "page 5".
int ComplainOfPage(int32_t index, RTErrorCode code) {
    return Complain("page " + std::to_string(index + 1) + ": " + DescribeError(code));
}

// An error code cannot carry a text, so the text is registered and the code that stands for it is
// raised. DescribeError later gets the text back from that code. Nothing after a call of this
// function runs.
void GiveUp(const std::string& text) { Raise(RTRegisterErrorString(kSeverityError, text.c_str())); }

// Has to be called before the output is opened for writing, as that could already empty the
// document.
void KeepDocument(const std::string& path, const std::string& output) {
    std::error_code error;
    // Compares the files and not their names, so "a.pdf" and "./a.pdf" match, and so does a link
    // to the document. With an error code as argument the function returns false instead of
    // throwing when the output does not exist yet, so a new name passes.
    if (std::filesystem::equivalent(path, output, error))
        GiveUp(output + " is the document itself; choose another name");
}

int32_t ReadNumber(const std::string& word) {
    int32_t number = 0;
    const char* end = word.data() + word.size();
    // Both tests are needed. "12a" stops before the end, and so does "+5", because from_chars
    // accepts no plus sign. An empty word and "99999999999" do reach the end, but leave `number`
    // at 0, which the second test refuses along with "-3".
    if (std::from_chars(word.data(), end, number).ptr != end || number < 1) {
        Complain("\"" + word + "\" is not a number from 1 on");
        // The message is already printed, so this code only carries the exit code kCalledWrongly
        // up to main.
        Raise(kErrorCalledWrongly);
    }
    return number;
}
