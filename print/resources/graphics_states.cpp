// Writes dictionaries of graphics states, and the halftones that they refer to.
#include "print/encoded_data.h"
#include "print/resources/resources.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <optional>

namespace print {
namespace {

enum HalftoneType { kSpots = 1, kForEachColorant = 5, kThresholds = 6, kAngledThresholds = 10 };

bool IsCurve(const PageJob& job, LumObj function) {
    return !LumObjIsNull(function) && CanWriteFunction(job, function, 1, 1);
}

void AddCurve(const PageJob& job, DictWriter& entries, LumObj dict, RTAtom key) {
    const LumObj function = LumDictGet(dict, key);
    if (IsCurve(job, function)) entries.Entry(key, [&] { WriteReference(job, function, atom::Function); });
}

void AddTransfer(const PageJob& job, DictWriter& entries, const PDExtGState& state) {
    if (!std::ranges::all_of(state.transfer, [&](LumObj function) { return IsCurve(job, function); })) return;
    entries.Entry(atom::TR, [&] {
        if (state.singleTransfer) return WriteReference(job, state.transfer[0], atom::Function);
        PSPutChar(job.stm, '[');
        for (const LumObj function : state.transfer) WriteReference(job, function, atom::Function);
        PSWriteCString(job.stm, "] ");
    });
}

void AddOpacity(const PageJob& job, DictWriter& entries, RTAtom key, std::optional<Fixed> opacity) {
    if (opacity) entries.Entry(key, [&] { PSWriteFixedSpace(job.stm, *opacity); });
}

// --- Halftones ---------------------------------------------------------------------------

int32_t IntegerOf(LumObj halftone, RTAtom key) {
    if (!LumObjIs(halftone, kLumDict) && !LumObjIs(halftone, kLumStream)) return 0;
    const LumObj number = LumDictGetOfType(halftone, key, kLumInteger);
    return LumObjIsNull(number) ? 0 : LumIntegerValue(number);
}

// Returns the number of thresholds in a halftone, or 0 if its size is invalid.
int64_t CountThresholds(LumObj halftone) {
    constexpr int64_t kLongestSide = 4096;
    const bool isAngled = IntegerOf(halftone, atom::HalftoneType) == kAngledThresholds;
    const int64_t x = IntegerOf(halftone, isAngled ? atom::Xsquare : atom::Width);
    const int64_t y = IntegerOf(halftone, isAngled ? atom::Ysquare : atom::Height);
    if (!LumObjIs(halftone, kLumStream) || std::min(x, y) < 1 || std::max(x, y) > kLongestSide) return 0;
    return isAngled ? x * x + y * y : x * y;
}

bool CanWriteScreen(const PageJob& job, LumObj halftone) {
    switch (IntegerOf(halftone, atom::HalftoneType)) {
    case kSpots: {
        const LumObj spots = LumDictGet(halftone, atom::SpotFunction);
        return !LumObjIsNull(spots) && CanWriteFunction(job, spots, 2, 1);
    }
    case kThresholds:
    case kAngledThresholds: return CountThresholds(halftone) > 0;
    default: return false;
    }
}

void WriteSpots(const PageJob& job, LumObj halftone) {
    DictWriter entries(job, 7);
    for (RTAtom key :
         {atom::HalftoneType, atom::HalftoneName, atom::Frequency, atom::Angle, atom::AccurateScreens})
        entries.Copy(halftone, key);
    entries.Entry(atom::SpotFunction,
                  [&] { WriteReference(job, LumDictGet(halftone, atom::SpotFunction), atom::SpotFunction); });
    AddCurve(job, entries, halftone, atom::TransferFunction);
    entries.End();
}

void WriteForEachColorant(const PageJob& job, LumObj halftone) {
    int room = 10;
    LumForEach(halftone, [&, count = 0](LumObj, LumObj) mutable { room = std::max(room, ++count); });
    DictWriter entries(job, room);
    entries.Copy(halftone, atom::HalftoneType);
    entries.Copy(halftone, atom::HalftoneName);
    LumForEach(halftone, [&](LumObj colorant, LumObj screen) {
        if (CanWriteScreen(job, screen))
            entries.Entry(LumNameValue(colorant), [&] { WriteReference(job, screen, atom::HT); });
    });
    entries.End();
}

// Writes a halftone whose thresholds fit in a PostScript string. A halftone of type 10 could also read them
// from a file, but some interpreters then hang.
void WriteSmallThresholds(const PageJob& job, LumObj halftone, int32_t count, Place place) {
    constexpr int32_t kWorthASection = 400;
    DictWriter entries(job, 7);
    const bool isAngled = IntegerOf(halftone, atom::HalftoneType) == kAngledThresholds;
    entries.Entry(atom::HalftoneType, [&] { PSWriteCString(job.stm, isAngled ? "10 " : "3 "); });
    entries.Copy(halftone, atom::HalftoneName);
    entries.Copy(halftone, isAngled ? atom::Xsquare : atom::Width);
    entries.Copy(halftone, isAngled ? atom::Ysquare : atom::Height);
    AddCurve(job, entries, halftone, atom::TransferFunction);
    entries.Entry(atom::Thresholds, [&] {
        const bool inSection = count >= kWorthASection && place == Place::Definition;
        (inSection ? WriteStringFromSection : WriteStreamAsString)(job, halftone, count);
    });
    entries.End();
}

// Writes a halftone with too many thresholds for a PostScript string. These thresholds follow the PostScript
// as data. The printer reads this data only when the halftone is set. So the PostScript has three steps:
// 1. It sets the halftone, which makes the printer read the thresholds.
// 2. It gets the halftone, now with its thresholds, by calling currenthalftone.
// 3. It sets the previous halftone again.
//
// This works only in the definition of a resource. Anywhere else, the printer cannot read data from the job.
// The PostScript then uses the current halftone instead, so that nothing changes.
void WriteLargeThresholds(const PageJob& job, LumObj halftone, int64_t count, Place place) {
    PSPrintf(job.stm, "currenthalftone\n");
    if (place != Place::Definition) return;
    DictWriter entries(job, 7);
    for (RTAtom key :
         {atom::HalftoneType, atom::HalftoneName, atom::Width, atom::Height, atom::Xsquare, atom::Ysquare})
        entries.Copy(halftone, key);
    AddCurve(job, entries, halftone, atom::TransferFunction);
    PSPrintf(job.stm, "/Thresholds currentfile /ASCII85Decode filter\n");
    entries.End();
    WriteDataSection(job, halftone, count, "readHalftone");
    PSPrintf(job.stm, "currenthalftone exch sethalftone\n");
}

} // namespace

// Writes the dictionary of a graphics state. It is empty if the state cannot be decoded.
void WriteGraphicsState(const PageJob& job, LumObj dict) {
    DictWriter entries(job, 10);
    if (const PDRsrcRef<PDExtGState> state = PDAcquire<PDExtGState>(dict, job.machine)) {
        entries.Copy(dict, atom::SA);
        entries.Copy(dict, atom::OP);
        AddCurve(job, entries, dict, atom::BG);
        AddCurve(job, entries, dict, atom::UCR);
        entries.Copy(dict, atom::HTP);
        if (job.params.halftones && CanWriteHalftone(job, state->halftone))
            entries.Entry(atom::HT, [&] { WriteReference(job, state->halftone, atom::HT); });
        if (state->hasTransfer) AddTransfer(job, entries, *state);
        AddOpacity(job, entries, atom::ca, state->seeThrough.fill);
        AddOpacity(job, entries, atom::CA, state->seeThrough.stroke);
    }
    entries.End();
}

bool CanWriteHalftone(const PageJob& job, LumObj halftone) {
    if (IntegerOf(halftone, atom::HalftoneType) != kForEachColorant) return CanWriteScreen(job, halftone);
    return LumObjIs(halftone, kLumDict);
}

void WriteHalftone(const PageJob& job, LumObj halftone, Place place) {
    const int32_t type = IntegerOf(halftone, atom::HalftoneType);
    if (type == kSpots) return WriteSpots(job, halftone);
    if (type == kForEachColorant) return WriteForEachColorant(job, halftone);
    const int64_t count = CountThresholds(halftone);
    const bool isSmall = count < kLongestString;
    if (job.IsLevel1() && (type == kAngledThresholds || !isSmall)) Raise(kErrorHalftoneNeedsLevel2);
    if (isSmall) return WriteSmallThresholds(job, halftone, int32_t(count), place);
    WriteLargeThresholds(job, halftone, count, place);
}

} // namespace print
