// Writes sampled functions as PostScript procedures, which interpolate between the samples in a string.
//
// PostScript in a function is never used, because no code from a document may run on the printer.
#include "print/encoded_data.h"
#include "print/resources/resources.h"

#include <charconv>
#include <cmath>

namespace print {
namespace {

using Range = PDFunction::Range;

constexpr int kMostInputs = 2;

// The names of variables in the PostScript procedure: for each input its value, its position among the
// samples, the samples before and after that position, and the sample that is being read.
constexpr struct {
    const char *input, *place, *low, *high, *at;
} kAxes[kMostInputs] = {{"_x", "_i", "xmin", "xmax", "xat"}, {"_y", "_j", "ymin", "ymax", "yat"}};

bool IsWhole(double number) { return number == std::floor(number); }

std::string Text(double number) {
    char text[64];
    const int decimals = IsWhole(number) ? 0 : 6;
    return {text, std::to_chars(text, std::end(text), number + 0.0, std::chars_format::fixed, decimals).ptr};
}

std::string Adding(double number) {
    return number == 0 ? "" : Text(std::abs(number)) + (number > 0 ? " add " : " sub ");
}

std::string Scaling(double from, double to) {
    if (from == to) return "";
    if (IsWhole(to / from)) return Text(to / from) + " mul ";
    if (IsWhole(from / to)) return Text(from / to) + " div ";
    return Text(to) + " " + Text(from) + " div mul ";
}

class ProcedureWriter {
public:
    ProcedureWriter(RTStm* stm, const PDFunction& function)
        : stm_(stm), function_(function), levels_(std::ldexp(1.0, function.bitsPerSample)) {}

    // Writes PostScript that creates a procedure for the sampled function. This PostScript takes the string
    // of samples from the operand stack.
    void Write(bool isSpotFunction, Place place) {
        PSPrintf(stm_, "%d dict begin\n/local-dict currentdict def\n/Sample exch def\n",
                 5 * function_.inputs + 10);
        // The procedure must contain the dictionary of its variables, `local-dict`. There are two cases:
        // - In the definition of a resource, the dictionary exists before the printer reads the procedure. So
        //   //local-dict inserts it.
        // - Anywhere else, this code can be inside an outer procedure. The printer reads the whole outer
        //   procedure before the dictionary exists. So the inner procedure is built with [ and ] when the
        //   code is executed.
        PSPrintf(stm_,
                 place == Place::Definition ? "{\t//local-dict begin\n\t" : "[ local-dict {\tbegin\n\t");
        for (int i = function_.inputs; i-- > 0;) {
            // The values of a spot function determine the order of the pixels in a halftone cell. Shift x a
            // little, because a symmetric function would otherwise have the same value for several pixels.
            if (isSpotFunction && i == 0)
                PSPrintf(stm_, "1 %s div add dup 1 gt {pop 1} if ", Text(2 * levels_).c_str());
            PSPrintf(stm_, "/%s exch def\n\t", kAxes[i].input);
        }
        for (int i = 0; i < function_.inputs; i++) WritePlace(i);
        WriteFetch();
        for (int i = 0; i < function_.inputs; i++) WriteInterpolation(i);
        WriteOutputs();
        PSPrintf(stm_, "end\n} bind %send\n", place == Place::Definition ? "" : "/exec load ] cvx ");
    }

private:
    void WriteMapping(double a, double b, double c, double d) {
        PSPrintf(
            stm_,
            "\n\tdup %s ge {pop %s}\n\t\t{dup %s le {pop %s}\n\t\t\t{%s\n\t\t\t} ifelse\n\t\t} ifelse\n\t",
            Text(b).c_str(), Text(d).c_str(), Text(a).c_str(), Text(c).c_str(),
            (Adding(-a) + Scaling(b - a, d - c) + Adding(c)).c_str());
    }

    void WritePlace(int input) {
        const auto& axis = kAxes[input];
        const Range domain = function_.domain[size_t(input)], encode = function_.encode[size_t(input)];
        PSWriteCString(stm_, axis.input);
        WriteMapping(domain.low, domain.high, encode.low, encode.high);
        PSPrintf(stm_, "dup /%s exch def dup cvi /%s exch def ceiling cvi /%s exch def\n\t", axis.place,
                 axis.low, axis.high);
    }

    // Writes the code that replaces the bit position of a sample on the operand stack by the sample's value.
    void WriteSampleReader() {
        const int bits = function_.bitsPerSample;
        if (bits < 8) {
            PSPrintf(stm_, "Sample 1 index 8 idiv get exch 8 mod %d sub bitshift %d and", 8 - bits,
                     (1 << bits) - 1);
        } else if (bits == 12) {
            PSWriteCString(stm_, "Sample 1 index 8 idiv 2 getinterval {} forall exch 256 mul add "
                                 "exch 8 mod 4 sub bitshift 4095 and");
        } else {
            PSPrintf(stm_, "0 Sample 3 -1 roll 8 idiv %d getinterval {exch 256.0 mul add} forall", bits / 8);
        }
    }

    // Writes the PostScript procedure f0, which reads the function's outputs at one sample point.
    void WriteFetch() {
        const int bits = function_.bitsPerSample, pointBits = function_.outputs * bits;
        PSPrintf(stm_, "/f0 {[ xat 0 %d //limit exec ", function_.size[0] - 1);
        if (function_.inputs > 1)
            PSPrintf(stm_, "yat 0 %d //limit exec %d mul add ", function_.size[1] - 1, function_.size[0]);
        PSPrintf(stm_, "%d mul %d 1 index %d add\n\t\t{", pointBits, bits, pointBits - 1);
        WriteSampleReader();
        PSPrintf(stm_, "} for ]} def\n\t");
    }

    // Writes the PostScript procedure f1 or f2, which interpolates the function's outputs between two sample
    // points. f1 interpolates along the first input, between results of f0. f2 interpolates along the second
    // input, between results of f1.
    void WriteInterpolation(int input) {
        const auto& [name, place, low, high, at] = kAxes[input];
        PSPrintf(stm_, "/f%d {/%s %s def f%d %s %s ne {/%s %s def f%d\n\t\t", input + 1, at, low, input, low,
                 high, at, high, input);
        PSPrintf(stm_, "0 1 %d {2 index 1 index 2 copy get 4 index 2 index get\n\t\t\t",
                 function_.outputs - 1);
        PSPrintf(stm_, "%s %s %s 5 3 roll //int exec put pop} for pop} if} def\n\t", place, low, high);
    }

    void WriteOutputs() {
        const std::string levels = Text(levels_);
        PSPrintf(stm_, "/rnd { %s mul 0.5 add floor %s div } def\n\tf%d aload pop", levels.c_str(),
                 levels.c_str(), function_.inputs);
        for (int i = function_.outputs; i-- > 0;) {
            const Range decode = function_.decode[size_t(i)];
            WriteMapping(0, levels_ - 1, decode.low, decode.high);
            PSWriteCString(stm_, "rnd ");
            if (function_.outputs > 1) PSPrintf(stm_, "%d 1 roll ", function_.outputs);
        }
    }

    RTStm* const stm_;
    const PDFunction& function_;
    const double levels_; // the number of values that a sample can have
};

} // namespace

bool IsLaterFunction(LumObj function) {
    if (!LumObjIs(function, kLumDict) && !LumObjIs(function, kLumStream)) return false;
    const LumObj type = LumDictGetOfType(function, atom::FunctionType, kLumInteger);
    return !LumObjIsNull(type) && LumIntegerValue(type) > 0;
}

bool CanWriteFunction(const PageJob& job, LumObj object, int inputs, int outputs) {
    if (LumObjIs(object, kLumName)) return true;
    if (IsLaterFunction(object)) return false;
    const PDRsrcRef<PDFunction> function = PDAcquire<PDFunction>(object, job.machine);
    if (!function || function->inputs > kMostInputs || function->sampleBytes > kLongestString) return false;
    if (!PDFunctionHasSamples(job.machine, &*function)) return false;
    return inputs == 0 || (function->inputs == inputs && function->outputs == outputs);
}

void WriteFunction(const PageJob& job, LumObj object, bool isSpotFunction, Place place) {
    const PDRsrcRef<PDFunction> function = PDAcquire<PDFunction>(object, job.machine);
    if (!function) Raise(kContentFunctionFailed);
    if (function->name == atom::Identity) return PSWriteCString(job.stm, "{}");
    if (LumObjIs(object, kLumName)) {
        PSWriteName(job.stm, function->name, false, false);
        return PSWriteCString(job.stm, "/Function findRes ");
    }
    if (place == Place::Definition) {
        WriteStringFromSection(job, object, function->sampleBytes);
    } else {
        WriteStreamAsString(job, object, function->sampleBytes);
    }
    ProcedureWriter(job.stm, *function).Write(isSpotFunction, place);
}

} // namespace print
