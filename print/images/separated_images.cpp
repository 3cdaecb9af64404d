// Writes images for color separation: each row as one or several lines of hexadecimal digits.
#include "print/encoded_data.h"
#include "print/images/images.h"
#include "print/resources/resources.h"

#include <algorithm>
#include <vector>

namespace print {
namespace {

constexpr int kInks = 4;

bool IsCMYK(RTAtom family) { return family == atom::DeviceCMYK || family == atom::CalCMYK; }

// Samples are packed from the high bit on and must not cross a byte, so `bits` is 1, 2, 4 or 8.
// Sample 3 of 4 bits is the low half of byte 1. The 64-bit index keeps the product from
// overflowing in wide rows.
int SampleAt(std::span<const uint8_t> row, int64_t index, int bits) {
    return row[size_t(index * bits / 8)] >> (8 - bits - index * bits % 8) & ((1 << bits) - 1);
}

// Returns the gray value of a CMYK color. All values are between 0 and `most`.
int GrayOf(const int (&inks)[kInks], int most) {
    // Black is added to each of the other inks, and a sum above `most` leaves no light.
    const auto light = [&](int ink) { return most - std::min(most, inks[ink] + inks[3]); };
    // The weights add up to 100, so white stays exactly `most`. Adding 99 rounds up. Otherwise,
    // with 1 bit, a light of 1 in a single component would become 0, which is black.
    return (30 * light(0) + 59 * light(1) + 11 * light(2) + 99) / 100;
}

// Each of the public Write methods opens a dictionary, defines the row strings in it and leaves
// the geometry on the stack. WriteData then writes the painting operator, the rows and the `end`
// that closes the dictionary. The data must follow the operator directly, because it is read from
// the job itself.
class SeparatedWriter {
public:
    SeparatedWriter(const PageJob& job, const PDImageRec& image, ImageRows& rows)
        : job_(job), stm_(job.stm), image_(image), rows_(rows),
          bits_(image.samplesAre == PDImageRec::Indexes ? 8 : image.bitsPerComponent),
          lineBytes_((image.width * bits_ + 7) / 8) {}

    // A row is read into one PostScript string, so a longer row cannot be written this way.
    bool FitsStrings() const { return lineBytes_ <= kLongestString; }

    void WriteGray() {
        WriteOneString(2, "graystr");
        WriteData("image", 1, [&](std::span<uint8_t> row) { WriteLine(row); });
    }

    void WriteProcessInks() {
        PSPrintf(stm_, "6 dict begin\n");
        // Each row follows as five lines in this order: the four inks, then their gray value.
        for (const char* name : {"cyanstr", "magentastr", "yellowstr", "blackstr", "graystr"})
            PSPrintf(stm_, "/%s %d string def\n", name, lineBytes_);
        WriteGeometry();
        WriteData("paintimage", kInks + 1, [&](std::span<uint8_t> row) { WriteInkLines(row); });
    }

    void WriteTints(RTAtom colorant, const PDColorSpace& alternate) {
        WriteOneString(1, "tempstr");
        // The braces make the printer read the whole line before it paints. Otherwise the final
        // `end` would still be unread when the operator begins to take its data from the job.
        const char* painter = "{ /separationimage where pop begin separationimage end } exec";
        if (colorant != atom::All) {
            WriteTintTransform(job_, image_.colorSpace, alternate);
            // Runs the tint transform with 1, so that the custom color is defined by the inks of
            // its full tint.
            PSPrintf(stm_, "1 exch exec %S\nfindcmykcustomcolor\n", RTAtomGetString(colorant));
            painter = "{ /customcolorimage where pop begin customcolorimage end } exec";
        }
        WriteData(painter, 1, [&](std::span<uint8_t> row) {
            // A tint of 255 is full ink, but in the written data 0 is darkest: 0x88 goes out as
            // 77.
            for (uint8_t& byte : row) byte = uint8_t(~byte);
            WriteLine(row);
        });
    }

private:
    void WriteGeometry() {
        PSPrintf(stm_, "%d %d %d [%d 0 0 %d 0 %d]\n", image_.width, image_.height, bits_, image_.width,
                 -image_.height, image_.height);
    }

    void WriteOneString(int room, const char* name) {
        PSPrintf(stm_, "%d dict begin\n/%s %d string def\n", room, name, lineBytes_);
        WriteGeometry();
        PSPrintf(stm_, "{currentfile %s readhexstring pop}\n", name);
    }

    template <class WriteRow> void WriteData(const char* painter, int linesInRow, WriteRow writeRow) {
        // Counts the painter's line too: 20 rows of 5 lines make 101. The product is 64-bit
        // because it can exceed an int32_t.
        const std::string lines = std::to_string(int64_t(linesInRow) * image_.height + 1);
        PSPrintf(stm_, "%%%%BeginData: %s Hex Lines\n%s\n", lines.c_str(), painter);
        rows_.ApplyDecodeArray();
        // Asking for more than 0 bytes yields one row at a time, which the row writers rely on.
        for (std::span<uint8_t> row; !(row = rows_.Next(0)).empty();) writeRow(row);
        PSPrintf(stm_, "%%%%EndData\nend\n");
    }

    void WriteLine(std::span<const uint8_t> bytes) {
        constexpr char kDigits[] = "0123456789ABCDEF";
        for (const uint8_t byte : bytes) {
            PSPutChar(stm_, uint8_t(kDigits[byte >> 4]));
            PSPutChar(stm_, uint8_t(kDigits[byte & 15]));
        }
        PSWriteCRLF(stm_);
    }

    void ReadPixel(std::span<const uint8_t> row, int32_t x, int (&inks)[kInks]) const {
        const int bits = image_.bitsPerComponent;
        if (image_.samplesAre == PDImageRec::Indexes) {
            // A sample above the last palette entry takes that entry, so the lookup stays within
            // the table. The entries are whole bytes, hence the 8 written bits.
            std::copy_n(image_.lookup.begin() + kInks * std::min(SampleAt(row, x, bits), image_.hival), kInks,
                        inks);
        } else {
            for (int ink = 0; ink < kInks; ink++) inks[ink] = SampleAt(row, kInks * x + ink, bits);
        }
    }

    void WriteInkLines(std::span<const uint8_t> row) {
        // The lines are reused for each row and must be cleared, because samples are merged into
        // them with OR.
        for (std::vector<uint8_t>& line : lines_) line.assign(size_t(lineBytes_), 0);
        for (int32_t x = 0; x < image_.width; x++) {
            const auto put = [&](int line, int sample) {
                lines_[line][size_t(x * bits_ / 8)] |= uint8_t(sample << (8 - bits_ - x * bits_ % 8));
            };
            int inks[kInks];
            ReadPixel(row, x, inks);
            for (int ink = 0; ink < kInks; ink++) put(ink, inks[ink]);
            put(kInks, GrayOf(inks, (1 << bits_) - 1));
        }
        for (const std::vector<uint8_t>& line : lines_) WriteLine(line);
    }

    const PageJob& job_;
    RTStm* const stm_;
    const PDImageRec& image_;
    ImageRows& rows_;
    // The bits of each written sample: 8 for indexed colors, otherwise as in the image.
    const int bits_;
    // Must stay below bits_, because members are initialized in this order and this one is
    // computed from it. 21 samples of 4 bits need 11 bytes.
    const int32_t lineBytes_;
    std::vector<uint8_t> lines_[kInks + 1];
};

} // namespace

bool WriteSeparatedImage(const PageJob& job, const PDImageRec& image, ImageRows& rows) {
    SeparatedWriter writer(job, image, rows);
    // This and the other refusals come before the first output, so the caller can still write the
    // image differently.
    if (!writer.FitsStrings()) return false;
    if (image.samplesAre == PDImageRec::Tints) {
        const PDRsrcRef<PDColorSpace> space = DecodeColorSpace(job, image.colorSpace);
        const PDRsrcRef<PDColorSpace> alternate = DecodeColorSpace(job, image.baseSpace);
        if (!space || !alternate) Raise(kContentColorSpaceFailed);
        // findcmykcustomcolor takes four inks, so the tint transform must yield CMYK. The colorant
        // All needs no such color.
        if (space->colorant != atom::All && alternate->family != atom::DeviceCMYK) return false;
        writer.WriteTints(space->colorant, *alternate);
    } else if (IsCMYK(image.family)) {
        writer.WriteProcessInks();
    } else if (image.samplesAre == PDImageRec::Plain && image.components == 1) {
        writer.WriteGray();
    } else {
        return false;
    }
    return true;
}

} // namespace print
