#include "content/draw/inline_image.h"

#include "filters/filters.h"
#include "objects/containers.h"
#include "objects/streams/filter_chain.h"
#include "objects/syntax/parser.h"
#include "objects/syntax/scanner.h"

#include <algorithm>
#include <optional>
#include <string_view>

namespace {

constexpr int64_t kSpareData = 1 << 20; // data after the last row that may be decoded to find its end

bool IsEndNext(RTStm* stm) {
    LumToken token;
    const RTErrorCode error = RTTryRead([&] { LumScanToken(stm, true, nullptr, 0, &token); });
    return !error && token.kind == kTokenWord && std::string_view(token.text) == "EI";
}

// Passes up to `length` bytes of the decoded data to `take`. Then `stm` is just behind the encoded data.
template <class Take> void PDInlineImageData(RTStm* stm, LumObj dict, int64_t length, Take&& take) {
    RTStm* data = LumStreamOpenDecodeChain(dict, {}, true, stm);
    LimitDecoders(data, stm, 2 * length + kSpareData);
    const RTErrorCode error = RTTry([&] {
        for (int64_t left = length; left > 0;) {
            const int32_t piece = int32_t(std::min<int64_t>(RTStmAvailable(data), left));
            if (piece == 0) break;
            take(data->current, piece);
            data->current += piece;
            data->count -= piece;
            left -= piece;
        }
    });
    const RTErrorCode atEnd = data == stm ? 0 : RTStmDetach(data, stm);
    if (error) Raise(error);
    if (RTIsTransient(atEnd)) Raise(atEnd);
}

// Reads the operator EI. One other token may be before it.
void ReadEnd(RTStm* stm) {
    if (!IsEndNext(stm) && !IsEndNext(stm)) Raise(kContentNoEI);
}

// The operator EI between two blanks, which stand for any white space.
constexpr uint32_t kEnd = ' ' << 24 | 'E' << 16 | 'I' << 8 | ' ';
uint32_t WithNext(uint32_t last, int byte) {
    return last << 8 | uint32_t(LumCharClass(byte) & kCharSpace ? ' ' : byte);
}

bool SkipToEnd(RTStm* stm) {
    int byte = 0;
    uint32_t last = 0;
    for (; last != kEnd && byte >= 0; last = WithNext(last, byte)) byte = RTStmGetc(stm);
    return last == kEnd;
}

// Removes the operator EI and everything after it from the samples. Returns whether the samples contained EI.
// They contain it if unencoded data is too short, because the content after the data was then read as
// samples, too.
bool CutAtEnd(PDBytes* samples) {
    uint32_t last = 0;
    for (size_t i = 0; i < samples->size(); i++) {
        last = WithNext(last, (*samples)[i]);
        if (last != kEnd) continue;
        samples->resize(i - 3);
        return true;
    }
    return false;
}

// Destroys the dictionary of an image, except the color space, which the image's record still uses.
void DestroyDict(LumObj dict) {
    RTTryInCleanUp([&] {
        for (const RTAtom key : {atom::CS, atom::ColorSpace})
            if (LumDictKnown(dict, key)) LumDictRemove(dict, key);
        LumObjDestroyTree(dict);
    });
}

void PDInlineImageRead(PDContentMachine* machine, PDImageRec* image, RTAtom* colorSpace,
                       std::optional<PDContents::Place>* behindData) {
    RTStm* stm = machine->compiler.contents.Stream();
    const LumObj dict = LumReadImageDict(machine->lumDoc, stm);
    const AtExit destroy([&] { DestroyDict(dict); });
    for (const RTAtom key : {atom::CS, atom::ColorSpace})
        if (LumObjIs(LumDictGet(dict, key), kLumName)) *colorSpace = LumDictGetName(dict, key);
    if (*colorSpace != kNoAtom)
        for (const RTAtom name : {*colorSpace, RTAtom(atom::DefaultGray), RTAtom(atom::DefaultRGB)})
            machine->compiledWith[{atom::ColorSpace, name}] =
                PDContentMachineGetResource(machine, atom::ColorSpace, name);
    PDImageReadDict(image, dict, true, machine->resources.Dict(), machine);
    RTStmGetc(stm); // the blank behind ID
    PDInlineImageData(stm, dict, image->totalBytes, [&](const uint8_t* bytes, int32_t length) {
        machine->tools->work.Spend(PDWorkLimit::OfContent(length) / 2);
        image->samples.insert(image->samples.end(), bytes, bytes + length);
    });
    *behindData = machine->compiler.contents.Where();
    ReadEnd(stm);
}

} // namespace

void PDCheckInlineImage(PDContentMachine* machine, const PDOperatorRow&) {
    PDContents& contents = machine->compiler.contents;
    const PDContents::Place start = contents.Where();
    machine->tools->work.Spend(PDWorkLimit::kInlineImage);
    auto image = std::make_unique<PDImageRec>();
    RTAtom colorSpace = kNoAtom;
    std::optional<PDContents::Place> behindData;
    RTErrorCode error = RTTryRead([&] { PDInlineImageRead(machine, image.get(), &colorSpace, &behindData); });
    if (error) {
        contents.GoTo(start);
        if (!SkipToEnd(contents.Stream()) && behindData) contents.GoTo(*behindData);
    }
    if (error == kContentNoEI && CutAtEnd(&image->samples)) error = kContentImageShort;
    if (error == kErrorUnknownFilter) error = kContentImageFilter;
    if (!error && int64_t(image->samples.size()) < image->totalBytes) error = kContentImageShort;
    const bool isNamed = error == kContentColorSpaceFailed && colorSpace != kNoAtom;
    if (error) PDContentReport(machine, error, isNamed ? RTAtomGetString(colorSpace) : nullptr);
    if (!image->samples.empty()) PDPutInlineImage(machine, std::move(image));
}

int64_t PDInlineImageCountBytes(PDContentMachine* machine, LumObj stream) {
    int64_t work;
    RTTryRead([&] { PDContentMachineCompileAll(machine, stream, &work); });
    int64_t bytes = 0;
    for (int segment = 0; segment <= machine->list.End().segment; segment++) {
        // The content was compiled, but not run. Until it is run, `xobjects` contains only inline images, and
        // their records are of the type PDImageRec.
        for (const auto& image : machine->list.Segment(uint16_t(segment))->xobjects)
            bytes += int64_t(static_cast<const PDImageRec&>(*image).samples.size());
    }
    return bytes;
}

int32_t PDPageStmGetInlineImage(RTStm* stm, LumDoc* doc, LumObj resources, PDInlineDataProc data,
                                RTWord clientData, PDInlineImageInfo* info) {
    constexpr int32_t kPiece = 512;
    const int32_t start = RTStmTell(stm);
    const LumObj dict = LumReadImageDict(doc, stm);
    const RTErrorCode error = RTTry([&] {
        PDImageRec image;
        PDImageReadDict(&image, dict, true, resources, nullptr);
        RTStmGetc(stm);
        info->start = RTStmTell(stm);
        int64_t left = image.totalBytes;
        bool isWanted = data != nullptr;
        PDInlineImageData(stm, dict, left, [&](const uint8_t* bytes, int32_t length) {
            left -= length;
            for (int32_t at = 0; at < length && isWanted; at += kPiece)
                isWanted = data(bytes + at, std::min(kPiece, length - at), clientData);
        });
        info->behind = RTStmTell(stm);
        ReadEnd(stm);
        if (left > 0) Raise(kContentImageShort);
    });
    if (error) {
        DestroyDict(dict);
        Raise(error == kErrorUnknownFilter ? kContentImageFilter : error);
    }
    info->dict = dict;
    return RTStmTell(stm) - start;
}
