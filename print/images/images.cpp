// Writes images. At level 2, image data outside procedures is sent as it is stored if the printer has the
// filters. Other data is decoded, and usually encoded again.
#include "print/images/images.h"

#include "docmodel/navigation/file_spec.h"
#include "objects/streams/stream_data.h"
#include "objects/syntax/writer.h"
#include "print/encoded_data.h"
#include "print/resources/resources.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <optional>
#include <vector>

namespace print {
namespace {

// The smallest block that WriteStrings asks for, and the block size for data outside procedures.
constexpr int32_t kStringBytes = 1024, kBlockBytes = 16384;

// --- Filters -----------------------------------------------------------------------------

enum class DataKind { ToBeEncoded, Text, Binary };

// A filter as it is written for the printer. The name is the full one, and the parameters are null
// if there are none.
struct Filter {
    RTAtom name;
    LumObj parameters = {};
};

// The filters that every printer of PostScript level 2 has. `kind` says whether encoded data is text or
// binary.
//
// RunLengthDecode has no `kind`. So image data that has only this filter counts as DataKind::ToBeEncoded, and
// can be compressed once more. This is worthwhile, because run lengths save little space.
constexpr struct {
    RTAtom name, abbreviation;
    std::optional<DataKind> kind;
} kPrinterFilters[] = {
    {atom::ASCIIHexDecode, atom::AHx, DataKind::Text},   {atom::ASCII85Decode, atom::A85, DataKind::Text},
    {atom::LZWDecode, atom::LZW, DataKind::Binary},      {atom::DCTDecode, atom::DCT, DataKind::Binary},
    {atom::CCITTFaxDecode, atom::CCF, DataKind::Binary}, {atom::RunLengthDecode, atom::RL, std::nullopt},
};

// What Examine finds out about the bytes of a stream. `kind` describes them as they are stored,
// before any filter is undone.
struct StoredData {
    std::vector<Filter> filters; // empty if the data has to be decoded first
    DataKind kind = DataKind::ToBeEncoded;
};

// A single value counts as a list of one element, because Filter and DecodeParms may be given
// without an array. For a single name, index 1 gives a null object, which ends the loop in
// Examine.
LumObj ElementOf(LumObj list, int32_t index) {
    return LumObjIs(list, kLumArray) ? LumArrayGet(list, index) : index == 0 ? list : LumObj();
}

// Whether a filter uses a predictor of PNG, which PostScript has only since level 3.
bool NeedsLaterPrinter(LumObj parameters) {
    // A missing Predictor counts as 1. So 1 and 2 pass, while 12 makes Examine give up and the
    // image is sent decoded.
    constexpr int32_t kTIFFPredictor = 2;
    return !LumObjIsNull(parameters) && LumDictGetInteger(parameters, atom::Predictor, 1) > kTIFFPredictor;
}

// Collects the filters in the order in which they are undone. One unsuitable filter empties the
// whole result, since the printer could not get past it. The same goes for a stream whose data is
// in an outside file (F), because its own bytes are not the image.
StoredData Examine(LumObj stream) {
    if (LumObjIsNull(stream) || LumDictKnown(stream, atom::F)) return {};
    const LumObj names = LumDictGet(stream, atom::Filter), parameters = LumDictGet(stream, atom::DecodeParms);
    StoredData stored;
    for (int32_t i = 0; LumObjIs(ElementOf(names, i), kLumName); i++) {
        const RTAtom name = LumNameValue(ElementOf(names, i));
        const auto* filter = std::ranges::find_if(kPrinterFilters, [=](const auto& each) {
            return each.name == name || each.abbreviation == name;
        });
        const LumObj given =
            LumObjIs(ElementOf(parameters, i), kLumDict) ? ElementOf(parameters, i) : LumObj();
        if (filter == std::end(kPrinterFilters) || NeedsLaterPrinter(given)) return {};
        // The first filter with a kind decides, but only the outermost filter can make the stored
        // bytes text. So ASCII85 before DCT gives Text, while run lengths before ASCII85 give
        // Binary.
        if (stored.kind == DataKind::ToBeEncoded && filter->kind)
            stored.kind = i == 0 ? *filter->kind : DataKind::Binary;
        stored.filters.push_back({filter->name, given});
    }
    return stored;
}

// --- The image ---------------------------------------------------------------------------

class ImageWriter {
public:
    ImageWriter(const PageJob& job, const PDImageRec& image, ImageRows& rows)
        : job_(job), stm_(job.stm), image_(image), rows_(rows) {}

    // Writes the entries of the image dictionary up to ID, then the data and EI. Each of the three
    // data writers supplies its own data source or filters as well as ID.
    void Write(bool inProcedure) {
        PSPrintf(stm_, "BI\n\t/Width %d\n\t/Height %d\n\t/BitsPerComponent %d\n", image_.width, image_.height,
                 image_.bitsPerComponent);
        WriteColorSpace();
        // This has to come before the data, because at level 1 it can change the samples that
        // rows_ delivers.
        WriteDecode();
        if (image_.interpolate) PSPrintf(stm_, "\t/Interpolate true\n");
        if (image_.intent) {
            PSWriteCString(stm_, "\t/Intent ");
            PSWriteName(stm_, image_.intent, false, false);
            PSWriteCRLF(stm_);
        }
        // A procedure runs when the printer has already read past its text, so its image data must
        // be inside it as strings. Elsewhere the data follows ID in the print file.
        inProcedure ? WriteStrings() : job_.IsLevel1() ? WriteHex() : WriteEncoded();
        PSPrintf(stm_, "EI \n");
    }

private:
    void WriteColorSpace() {
        if (image_.imageMask) return void(PSPrintf(stm_, "\t/ImageMask true\n"));
        PSWriteCString(stm_, "\t/ColorSpace ");
        const LumObj space =
            LumObjIsNull(image_.colorSpace) ? LumDirectName(atom::DeviceGray) : image_.colorSpace;
        WriteReference(job_, space, atom::ColorSpace);
        PSWriteCRLF(stm_);
    }

    void WriteDecode() {
        const bool isLab =
            !image_.imageMask && image_.family == atom::Lab && image_.samplesAre == PDImageRec::Plain;
        if (!isLab && PDImageDecodeIsIdentity(&image_)) return;
        // At level 1 the array is applied to the samples instead of being written. Masks still get
        // their array.
        if (!isLab && !image_.imageMask && job_.IsLevel1()) return rows_.ApplyDecodeArray();
        PSWriteCString(stm_, "\t/Decode [");
        if (image_.imageMask) {
            PSWriteCString(stm_, image_.decode[0] > image_.decode[1] ? "1 0" : "0 1");
        } else if (image_.hasDecode) {
            WriteNumbers(stm_, image_.decode, 2 * image_.samplesPerPixel);
        } else if (const PDRsrcRef<PDColorSpace> space = DecodeColorSpace(job_, image_.colorSpace)) {
            // A Lab image without an array of its own gets the natural range of its space: L from
            // 0 to 100, then the limits of a and b. With limits of -100 and 100 this is [0 100
            // -100 100 -100 100].
            PSWriteCString(stm_, "0 100 ");
            WriteNumbers(stm_, space->lab.range, 4);
        }
        PSPrintf(stm_, "]\n");
    }

    void WriteStrings() {
        // Limit the number of strings. All of them are on the printer's small operand stack while it reads
        // the procedure.
        constexpr int32_t kManyStrings = 400;
        // An image of 100,000 bytes would need only 250 bytes in each string, which is raised to
        // 1024. With rows of 100 bytes, Next then returns 1100 bytes and 91 strings result. The
        // upper bound leaves room for the extra row that Next adds, and lets very large images
        // exceed kManyStrings.
        const auto bytes =
            int32_t(std::clamp<int64_t>(image_.totalBytes / kManyStrings, kStringBytes, kLongestString / 2));
        int32_t count = 0;
        PSWriteCString(stm_, "\t/DataSource {{");
        for (std::span<uint8_t> block; !(block = rows_.Next(bytes)).empty();) {
            // A very long row can make a block larger than one string may be, so the block is
            // split. `count` therefore counts strings, not blocks.
            for (size_t at = 0; at < block.size(); at += kLongestString, count++) {
                WriteDataString(job_, block.data() + at,
                                int32_t(std::min<size_t>(block.size() - at, kLongestString)));
                PSWriteCRLF(stm_);
            }
        }
        // Each call of the data source takes the string at _i and moves on. With 3 strings the
        // index runs 0, 1, 2 and back to 0. A single string needs no index.
        PSPrintf(stm_, count > 1 ? "} _i get /_i _i 1 add %d mod def}\n\t/_i 0\nID " : "} 0 get}\nID ",
                 count);
    }

    void WriteRows(RTStm* to) {
        for (std::span<uint8_t> block; !(block = rows_.Next(kBlockBytes)).empty();)
            PSWriteBytes(to, block.data(), int32_t(block.size()));
    }

    void WriteHex() {
        // The printer reads one row at a time, or less if a row is longer than a string may be.
        const int32_t buffer = std::min(image_.bytesPerRow, kLongestString);
        PSPrintf(stm_,
                 "\t/CIBuffer %d string\n\t/DataSource { currentfile CIBuffer readhexstring pop } bind\nID\n",
                 buffer);
        Encoders encoders(stm_);
        encoders.Push(Encoders::Hex);
        WriteRows(encoders.Top());
        // readhexstring reads on until its string is full. Without these zeros, the last call
        // would run into the text after the data. For example, 250 bytes and a buffer of 100 need
        // 50 zeros.
        for (int64_t length = image_.totalBytes; length % buffer != 0; length++) PSPutChar(encoders.Top(), 0);
        encoders.Close();
        PSWriteCRLF(stm_);
    }

    // Combines the stored filters with those needed for this job. Decoded data gets ASCII85 and
    // LZW, unless binary data is allowed or compression is off. Stored DCT data gets only ASCII85,
    // and only if binary data is not allowed.
    void WriteEncoded() {
        const StoredData stored = Examine(image_.object);
        const bool isStored = !stored.filters.empty();
        std::vector<Filter> filters;
        if (stored.kind != DataKind::Text && !job_.params.binaryData)
            filters.push_back({atom::ASCII85Decode});
        if (stored.kind == DataKind::ToBeEncoded && !job_.params.noCompression)
            filters.push_back({atom::LZWDecode});
        // Only these filters are run here. The stored ones are merely named for the printer, as
        // their encoding is already in the data.
        const std::vector<Filter> added = filters;
        // The printer undoes filters from first to last, so the added ones, which are outermost,
        // must come first.
        filters.insert(filters.end(), stored.filters.begin(), stored.filters.end());
        if (filters.empty() && WriteOutsideFile()) return;

        WriteFilters(filters, added.size());
        // Data from a document may lack an end mark, so the printer is told its length.
        const int64_t length = isStored ? LumStreamLength(image_.object) : image_.totalBytes;
        if (added.empty()) PSPrintf(stm_, "\t/Length %s\n", std::to_string(length).c_str());
        PSPrintf(stm_, "ID\n");
        // Pushed in the order of the list, so data written to the top passes through LZW first and
        // ASCII85 last.
        Encoders encoders(stm_);
        for (const Filter& filter : added)
            encoders.Push(filter.name == atom::LZWDecode ? Encoders::LZW : Encoders::ASCII85);
        // Stored data bypasses ImageRows::Next, which counts the work for other data, so it is
        // counted here.
        if (isStored) job_.machine->tools->work.Spend(PDWorkLimit::OfPrintedBytes(length));
        isStored ? CopyStream(image_.object, kDataDeciphered, length, encoders.Top())
                 : WriteRows(encoders.Top());
        encoders.Close();
        PSWriteCRLF(stm_);
    }

    // `added` is the number of filters at the start of the list that this job applies itself.
    // Brackets are written only for two or more filters.
    void WriteFilters(const std::vector<Filter>& filters, size_t added) {
        const auto writeList = [&](RTAtom key, auto writeElement) {
            PSPrintf(stm_, filters.size() > 1 ? "\t/%a [" : "\t/%a ", key);
            for (size_t i = 0; i < filters.size(); i++) writeElement(filters[i], i < added);
            PSPrintf(stm_, filters.size() > 1 ? "]\n" : "\n");
        };
        // The two lists are matched by position. So once one filter has parameters, every filter
        // gets an entry, even an empty one.
        if (std::ranges::any_of(filters,
                                [](const Filter& filter) { return !LumObjIsNull(filter.parameters); })) {
            writeList(atom::DecodeParms, [&](const Filter& filter, bool isAdded) {
                if (isAdded && filter.name == atom::LZWDecode) return PSWriteCString(stm_, "nulldict ");
                LumObjWritePS(filter.parameters, stm_, job_.params.languageLevel, false);
            });
        }
        if (!filters.empty())
            writeList(atom::Filter, [&](const Filter& filter, bool) { PSPrintf(stm_, "/%a ", filter.name); });
    }

    // Lets the printer read unencoded data directly from the file that F names. F must be a
    // string, and a file with filters of its own is declined, because no filter is written for it.
    // If the result is false, nothing has been written and the caller can go on.
    bool WriteOutsideFile() {
        if (!job_.params.externalImageData || LumObjIsNull(image_.object)) return false;
        const LumObj spec = LumDictGetOfType(image_.object, atom::F, kLumString);
        if (LumObjIsNull(spec) || LumDictKnown(image_.object, atom::FFilter)) return false;
        const RTFileSys* fileSys = nullptr;
        RTPathName path = nullptr;
        PDFileSysAndPathFromLumObj(spec, &fileSys, &path);
        if (!path) return false;
        // Owns the path from here on, so that it is released on either result.
        const RTPathPtr held(path, {fileSys});
        const RTBlock<char> text(RTFileSysDIPathFromPath(fileSys, path, nullptr));
        if (text) PSPrintf(stm_, "\t/DataSource %S (r) file\nID ", text.get());
        return text != nullptr;
    }

    const PageJob& job_;
    RTStm* const stm_;
    const PDImageRec& image_;
    ImageRows& rows_;
};

// Writes a gray area in place of an image or, if `isSolid` is false, a gray outline, which hides nothing.
void WritePlaceholder(RTStm* stm, bool isSolid) {
    // An image fills the unit square of the current matrix, so this covers the same place.
    PSPrintf(stm, isSolid ? "q [0.5] fc 0 0 1 1 re f Q\n" : "q hairline [0.5] FC 0 0 1 1 re S Q\n");
}

// Rows can be read only once. WriteSeparatedImage must therefore leave them unread when it returns
// false, because ImageWriter then starts from the same `rows`.
void WriteWithoutMask(const PageJob& job, const PDImageRec& image, bool inProcedure) {
    ImageRows rows(job, image);
    if (!rows.HasData()) return WritePlaceholder(job.stm, PDImageIsSolid(image));
    if (job.params.separations && !image.imageMask && !inProcedure && WriteSeparatedImage(job, image, rows))
        return;
    ImageWriter(job, image, rows).Write(inProcedure);
}

} // namespace

void WriteImage(const PageJob& job, const PDImageRec& image, bool inProcedure) {
    const PDDrawState& state = job.machine->State();
    // A glyph that serves as a mask has no colors of its own, so only image masks may appear in
    // it.
    if (state.glyphIsMask && !image.imageMask) return;
    const PDSeeThrough::Paint paint = state.seeThrough.Images();
    // Hairline leaves just the outline, and Solid goes on to the image. With any other value
    // nothing is written.
    if (paint == PDSeeThrough::Paint::Hairline) WritePlaceholder(job.stm, false);
    if (paint != PDSeeThrough::Paint::Solid) return;
    if (!image.hasMask) return WriteWithoutMask(job, image, inProcedure);
    // Keeps the clip and the fill color set below from affecting later content. The matching Q is
    // written even if ClipToMask returns false.
    PSPrintf(job.stm, "q\n");
    PDImageRec hidden;
    if (ClipToMask(job, image, &hidden)) {
        WriteWithoutMask(job, image, inProcedure);
        // These samples are painted after the image so that they lie on top of it, within the same
        // clip.
        if (!hidden.samples.empty()) {
            PSPrintf(job.stm, "[1] fc\n");
            WriteWithoutMask(job, hidden, inProcedure);
        }
    }
    PSPrintf(job.stm, "Q\n");
}

} // namespace print
