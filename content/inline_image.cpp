// Passes over inline images, so that contents with some can be compiled where nobody draws them.
#include "content/inline_image.h"

#include "content/machine.h"
#include "content/resources.h"
#include "objects/containers.h"
#include "objects/filter_chain.h"
#include "objects/parser.h"
#include "objects/scanner.h"

#include <algorithm>

namespace {

// The full key wins. The abbreviation is looked up only if the full key gives null.
LumObj Entry(LumObj dict, RTAtom key, RTAtom abbreviation) {
    const LumObj value = LumDictGet(dict, key);
    return LumObjIsNull(value) ? LumDictGet(dict, abbreviation) : value;
}

int32_t Number(LumObj dict, RTAtom key, RTAtom abbreviation, int32_t missing) {
    const LumObj value = Entry(dict, key, abbreviation);
    return LumObjIsNull(value) ? missing : LumIntegerValue(value);
}

// Tries the color space as it stands first. Only a name that cannot be decoded that way is looked
// up in the machine's resources. If that fails too, the image counts as having one component.
int Components(PDContentMachine* machine, LumObj dict) {
    const LumObj space = Entry(dict, atom::ColorSpace, atom::CS);
    PDRsrcRef<PDColorSpace> decoded = PDAcquire<PDColorSpace>(space, machine, atom::CS);
    if (!decoded && LumObjIs(space, kLumName)) {
        const LumObj named = PDContentMachineGetResource(machine, atom::ColorSpace, LumNameValue(space));
        decoded = PDAcquire<PDColorSpace>(named, machine);
    }
    return decoded ? decoded->components : 1;
}

// Rows are padded to whole bytes. With 10 pixels of 3 components at 1 bit, a row has 30 bits, so
// (30 + 7) / 8 gives 4 bytes, and 5 rows take 20. The cast comes first so that the product is
// calculated in 64 bits.
int64_t DataLength(PDContentMachine* machine, LumObj dict) {
    const int64_t bits = int64_t(Number(dict, atom::BitsPerComponent, atom::BPC, 1)) *
                         Components(machine, dict) * Number(dict, atom::Width, atom::W, 0);
    return (bits + 7) / 8 * Number(dict, atom::Height, atom::H, 0);
}

// Advances through the stream's buffer piece by piece. It ends early when no bytes are available,
// so a length beyond the end of the content cannot loop forever.
void Skip(RTStm* stm, int64_t length) {
    for (int64_t left = length; left > 0;) {
        const int32_t piece = int32_t(std::min<int64_t>(RTStmAvailable(stm), left));
        if (piece == 0) break;
        stm->current += piece;
        stm->count -= piece;
        left -= piece;
    }
}

bool IsNextEnd(RTStm* stm) {
    LumToken token;
    LumScanToken(stm, true, nullptr, 0, &token);
    return token.kind == kTokenWord && std::string_view(token.text) == "EI";
}

void ReadToEnd(PDContentMachine* machine, RTStm* stm) {
    const LumObj dict = LumReadImageDict(machine->lumDoc, stm);
    // The dictionary is destroyed on every way out, also when an error is raised below.
    const AtExit destroy([&] { RTTryInCleanUp([&] { LumObjDestroyTree(dict); }); });
    const int64_t length = DataLength(machine, dict);
    RTStmGetc(stm); // the blank behind ID
    RTStm* data = LumStreamOpenDecodeChain(dict, {}, true, stm);
    // Getting the same stream back means that there is nothing to decode, so the calculated length
    // says where the data ends. Otherwise detaching the decoder ends the data, and its error is
    // raised here.
    if (data == stm) {
        Skip(stm, length);
    } else if (const RTErrorCode error = RTStmDetach(data, stm)) {
        Raise(error);
    }
    // The second call runs only if the first token was not EI, so one stray token between the data
    // and EI is tolerated.
    if (!IsNextEnd(stm) && !IsNextEnd(stm)) Raise(kContentNoEI);
}

// Past the next EI between blanks, or to the end of the content.
void LookForEnd(RTStm* stm) {
    constexpr uint32_t kEnd = ' ' << 24 | 'E' << 16 | 'I' << 8 | ' ';
    for (uint32_t last = 0; last != kEnd;) {
        const int byte = RTStmGetc(stm);
        if (byte < 0) return;
        last = last << 8 | uint32_t(LumCharClass(byte) & kCharSpace ? ' ' : byte);
    }
}

} // namespace

void CheckSkippedImage(PDContentMachine* machine, const PDOperatorRow&) {
    PDContents& contents = machine->compiler.contents;
    const PDContents::Place start = contents.Where();
    if (const RTErrorCode error = RTTry([&] { ReadToEnd(machine, contents.Stream()); })) {
        // Passing errors go on to the caller unreported. After other errors, if the report
        // returns, the search for EI starts again from the saved place, because the failed attempt
        // has already consumed an unknown part of the data.
        if (PDIsPassingError(error)) Raise(error);
        PDContentReport(machine, error);
        contents.GoTo(start);
        LookForEnd(contents.Stream());
    }
    // The instruction gets a record even though nothing was decoded, also after a reported error.
    // Only its kind is set here.
    auto image = std::make_unique<PDXObjectRec>();
    image->kind = atom::Image;
    PDPutInlineImage(machine, std::move(image));
}
