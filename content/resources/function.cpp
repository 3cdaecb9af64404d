// Functions, such as the tint transforms of Separation spaces. A function is the identity, or a table of
// samples between which values are interpolated.
#include "content/machine.h"
#include "content/resources/resource_kinds.h"
#include "content/resources/resources.h"
#include "objects/containers.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <cmath>

namespace {

using Range = PDFunction::Range;

// The limit for one table, 67,108,864 bytes. It also keeps the byte count within an int32_t.
constexpr int64_t kMostSampleBytes = 64 << 20;

// While a function is built, the resource cache catches the error and yields null. While samples
// are loaded, PDFunctionHasSamples catches it.
void Require(bool condition) {
    if (!condition) Raise(kContentFunctionFailed);
}

// Reads pairs of numbers and returns how many pairs there are. An odd count, or more pairs than
// `room`, raises before anything is written. A pair may run downward, such as [1 0], which lets
// Encode or Decode reverse a direction.
template <size_t room> int ReadRanges(LumObj array, std::array<Range, room>* ranges) {
    const int32_t numbers = LumArrayLength(array);
    Require(numbers % 2 == 0 && numbers <= int32_t(2 * room));
    for (int32_t i = 0; i < numbers / 2; i++)
        (*ranges)[size_t(i)] = {FixedToFloat(LumFixedValue(LumArrayGet(array, 2 * i))),
                                FixedToFloat(LumFixedValue(LumArrayGet(array, 2 * i + 1)))};
    return numbers / 2;
}

// Used for Domain and Range, which need at least one pair, each with its low end strictly below
// its high end. So [0 0] raises.
template <size_t room> int ReadOrderedRanges(LumObj array, std::array<Range, room>* ranges) {
    const int count = ReadRanges(array, ranges);
    Require(count > 0 && std::all_of(ranges->begin(), ranges->begin() + count,
                                     [](const Range& range) { return range.low < range.high; }));
    return count;
}

void ReadSizes(PDFunction* function, LumObj size) {
    // A function with one input may give Size as a plain integer instead of an array.
    const bool single = LumObjIs(size, kLumInteger);
    Require(single ? function->inputs == 1 : LumArrayLength(size) == function->inputs);
    int64_t bits = int64_t(function->bitsPerSample) * function->outputs;
    for (int i = 0; i < function->inputs; i++) {
        const int32_t count = LumIntegerValue(single ? size : LumArrayGet(size, i));
        Require(count >= 1);
        bits *= count;
        // Checked after every factor, so the product cannot overflow: it is at most 2^29 before it
        // is multiplied by a count below 2^31. For example, 32 x 32 x 32 points with 4 outputs of
        // 8 bits take 131,072 bytes.
        Require(bits <= kMostSampleBytes * 8);
        function->size[size_t(i)] = count;
    }
    // Rounds up to whole bytes: 3 samples of 12 bits are 36 bits, or 5 bytes.
    function->sampleBytes = int32_t((bits + 7) / 8);
}

void ReadSampled(PDFunction* function, LumObj stream) {
    Require(LumObjIs(stream, kLumStream) && LumDictGetInteger(stream, atom::FunctionType, -1) == 0);
    function->inputs = ReadOrderedRanges(LumDictGet(stream, atom::Domain), &function->domain);
    function->outputs = ReadOrderedRanges(LumDictGet(stream, atom::Range), &function->range);
    function->bitsPerSample = LumDictGetInteger(stream, atom::BitsPerSample, 0);
    constexpr int kDepths[] = {1, 2, 4, 8, 12, 16, 24, 32};
    Require(std::find(std::begin(kDepths), std::end(kDepths), function->bitsPerSample) != std::end(kDepths));
    // Needs the inputs, outputs and depth read above.
    ReadSizes(function, LumDictGet(stream, atom::Size));

    // By default, the domain covers the whole grid: a size of 5 gives the coordinates 0 to 4.
    for (size_t i = 0; i < size_t(function->inputs); i++)
        function->encode[i] = {0, float(function->size[i] - 1)};
    if (LumDictKnown(stream, atom::Encode))
        Require(ReadRanges(LumDictGet(stream, atom::Encode), &function->encode) == function->inputs);
    function->decode = function->range;
    if (LumDictKnown(stream, atom::Decode))
        Require(ReadRanges(LumDictGet(stream, atom::Decode), &function->decode) == function->outputs);
    function->procIsString = LumObjIs(LumDictGet(stream, atom::Proc), kLumString);
}

// Reads the samples piece by piece, because a function can claim to have more samples than its data contains.
void LoadSamples(PDFunction* function) {
    PDBytes samples;
    const RTStmPtr data(LumStreamOpenToKeep(function->object));
    for (size_t left = size_t(function->sampleBytes); left > 0;
         left = size_t(function->sampleBytes) - samples.size()) {
        const size_t piece = std::min(size_t(RTStmAvailable(data.get())), left);
        // Nothing available means that the data ended before the claimed size was reached.
        Require(piece > 0);
        samples.insert(samples.end(), data->current, data->current + piece);
        data->current += piece;
        data->count -= int32_t(piece);
    }
    // Stored only when complete. After a failure, `samples` is still empty, not partly filled.
    function->samples = std::move(samples);
}

// Returns a sample. Samples are stored without gaps, with the highest bit first.
uint32_t SampleAt(const PDFunction& function, int64_t index) {
    const int bits = function.bitsPerSample;
    const int64_t first = index * bits;
    const uint8_t* byte = function.samples.data() + first / 8;
    const int offset = int(first % 8);
    uint64_t value = 0;
    // Reads just the bytes that the sample touches, so the last sample does not read past the
    // table. With 12 bits, index 1 starts at bit 12: byte 1, offset 4. Two bytes are read, the
    // shift is 0, and the mask drops the upper 4 bits. Index 0 also reads two bytes, but shifts
    // out the 4 bits of its neighbor.
    for (int read = 0; read < offset + bits; read += 8) value = value << 8 | *byte++;
    value >>= (8 - (offset + bits) % 8) % 8;
    return uint32_t(value & ((uint64_t(1) << bits) - 1));
}

using Outputs = std::array<float, PDFunction::kMaxOutputs>;

// Returns the outputs at `place`, interpolated between the samples around it. Each call handles one input,
// and calls this function again for the next input.
//
// The samples form a grid with one dimension for each input. `point` is the part of the index into the grid
// that results from the inputs before `input`. `step` is the difference between the indexes of two neighbors
// along `input`.
Outputs Interpolate(const PDFunction& function, const float* place, int input, int64_t point, int64_t step) {
    Outputs outputs{};
    if (input == function.inputs) {
        // All inputs are settled, so `point` is a full grid index. The outputs of a point lie side
        // by side: with 3 outputs, point 3 has samples 9 to 11.
        for (int i = 0; i < function.outputs; i++)
            outputs[size_t(i)] = float(SampleAt(function, point * function.outputs + i));
        return outputs;
    }
    const int32_t size = function.size[size_t(input)];
    const float low = std::floor(place[input]), high = std::ceil(place[input]);
    auto at = [&](float coordinate) {
        // Encode can lead outside the grid, so the coordinate is clamped to it. With a size of 4,
        // coordinate 6 uses index 3.
        const int64_t index = int64_t(std::clamp(coordinate, 0.0f, float(size - 1)));
        // The first input varies fastest. In a grid of 4 by 3, the point (2, 1) has index 2 + 1 *
        // 4 = 6.
        return Interpolate(function, place, input + 1, point + index * step, step * size);
    };
    outputs = at(low);
    // A whole coordinate needs no second neighbor. This saves much work, because each fractional
    // input doubles the number of points read.
    if (low == high) return outputs;
    const Outputs above = at(high);
    for (size_t i = 0; i < size_t(function.outputs); i++)
        outputs[i] = PDFunctionInterpolate(place[input], low, high, outputs[i], above[i]);
    return outputs;
}

} // namespace

std::unique_ptr<PDRsrc> PDFunctionBuild(LumObj object, RTAtom, PDContentMachine*) {
    auto function = std::make_unique<PDFunction>();
    if (LumObjIs(object, kLumName)) {
        // A name is stored without samples. PDFunctionEvaluate then copies its first input to its
        // first output.
        function->name = LumNameValue(object);
    } else {
        ReadSampled(function.get(), object);
    }
    return function;
}

float PDFunctionInterpolate(float x, float x0, float x1, float y0, float y1) {
    // Input outside x0 to x1 gives the nearer end's value. Written with `!`, the test also sends
    // NaN to y0. If x0 equals x1, one of these two returns is taken, so the division below never
    // has a zero divisor.
    if (!(x > x0)) return y0;
    if (x >= x1) return y1;
    const float slope = (y1 - y0) / (x1 - x0);
    return x * slope + (y0 - x0 * slope);
}

// The samples must be loaded first, see PDFunctionHasSamples. For example, with domain 0 to 1,
// size 5 and 8 bits, input 0.3 becomes place 1.2. Between samples 50 and 100 this gives 60, and 60
// of 255 with decode 0 to 1 gives about 0.235.
void PDFunctionEvaluate(const PDFunction& function, const float* inputs, float* outputs) {
    if (function.name) {
        outputs[0] = inputs[0];
        return;
    }
    float place[PDFunction::kMaxInputs];
    for (size_t i = 0; i < size_t(function.inputs); i++) {
        const Range domain = function.domain[i], encode = function.encode[i];
        place[i] = PDFunctionInterpolate(inputs[i], domain.low, domain.high, encode.low, encode.high);
    }
    const Outputs samples = Interpolate(function, place, 0, 0, 1);
    const float highest = float((uint64_t(1) << function.bitsPerSample) - 1);
    for (size_t i = 0; i < size_t(function.outputs); i++)
        outputs[i] =
            PDFunctionInterpolate(samples[i], 0, highest, function.decode[i].low, function.decode[i].high);
}

bool PDFunctionHasSamples(PDContentMachine* machine, PDFunction* function) {
    // Samples are loaded at the first use. A failure is remembered in `isShort`, so the data is
    // not read and reported again at each call.
    if (function->samples.empty() && !function->isShort && RTTryRead([=] { LoadSamples(function); })) {
        function->isShort = true;
        PDContentReport(machine, kContentFunctionFailed);
    }
    return !function->isShort;
}

bool PDSampledFunctionRead(PDContentMachine* machine, Fixed input, Fixed outputs[4], LumObj object) {
    const PDRsrcRef<PDFunction> function = PDAcquire<PDFunction>(object, machine);
    if (function && function->name == atom::Identity) {
        outputs[0] = input;
        return true;
    }
    const bool fits = function && !function->name && function->inputs == 1;
    // Only a function that was built but has the wrong form is reported here. The cache reports
    // errors of building.
    if (function && !fits) PDContentReport(machine, kContentFunctionFailed);
    if (!fits || !PDFunctionHasSamples(machine, &*function)) {
        // Without a usable function, the input itself serves as all four outputs.
        std::fill_n(outputs, 4, input);
        return false;
    }
    const float x = FixedToFloat(input);
    float values[PDFunction::kMaxOutputs];
    PDFunctionEvaluate(*function, &x, values);
    for (int i = 0; i < function->outputs; i++) outputs[i] = FloatToFixed(values[i]);
    return true;
}
