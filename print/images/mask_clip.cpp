// Clips an image to the opaque part of its mask. This part is written as rectangles, because PostScript has
// no masks for images before level 3, and never has gray ones.
#include "objects/streams/stream_data.h"
#include "objects/syntax/writer.h"
#include "print/images/images.h"

#include <algorithm>
#include <array>
#include <vector>

namespace print {
namespace {

// The part of a mask that is at least half opaque, as rectangles.
class OpaquePart {
public:
    // Uses only every `step`th sample of every `step`th row, so that there are fewer rectangles.
    OpaquePart(const PDImageRec& mask, int32_t step) : mask_(mask), step_(step) {
        if (mask.samplesPerPixel != 1 || mask.components != 1) Raise(kContentBadMask);
        const int white = (1 << mask.bitsPerComponent) - 1;
        for (int i = 0; i <= white; i++)
            opacities_[size_t(i)] = mask.samplesAre == PDImageRec::Plain
                                        ? uint8_t((mask.imageMask ? white - i : i) * 255 / white)
                                        : mask.lookup[size_t(std::min(i, mask.hival))];
    }

    // Returns false if there are more than `most` rectangles. Missing rows are reported, and are opaque.
    bool Read(size_t most, PDContentMachine* machine) {
        const RTStmPtr data(LumStreamOpenStm(mask_.object, kDataDecoded));
        PDBytes row(size_t(mask_.bytesPerRow));
        for (int32_t y = 0; y < mask_.height && rectangles_.size() <= most; y++) {
            if (RTStmRead(row.data(), 1, mask_.bytesPerRow, data.get()) < mask_.bytesPerRow) {
                PDContentReport(machine, kContentImageShort);
                rectangles_.push_back({0, y / step_, mask_.width, mask_.height});
                break;
            }
            machine->tools->work.Spend(PDWorkLimit::OfEncodedSamples(mask_.width));
            if (y % step_ > 0) continue;
            PDImageDecodeSamples(&mask_, row.data(), mask_.bytesPerRow);
            AddRow(y / step_, row.data());
        }
        return rectangles_.size() <= most;
    }

    bool IsEmpty() const { return rectangles_.empty(); }
    bool IsMostlyFaint() const { return faint_ > opaque_; } // whether the clip omits most visible samples

    // Clips to the rectangles. They are written as strings, because a procedure must not have too many
    // elements.
    void WriteClip(RTStm* stm) const {
        constexpr size_t kInString = 1000;
        const double width = double(step_) / mask_.width, height = double(step_) / mask_.height;
        PSPrintf(stm, "matrix currentmatrix ");
        WriteConcat(stm, {width, 0, 0, -height, 0, 1});
        for (size_t i = 0; i < rectangles_.size(); i++) {
            const auto& [left, top, across, down] = rectangles_[i];
            if (i % kInString == 0) PSPrintf(stm, i == 0 ? "(" : ") cvx exec (");
            PSPrintf(stm, "%d %d %d %d re\n", left, top, across, down);
        }
        PSPrintf(stm, ") cvx exec clip newpath setmatrix\n");
    }

private:
    // Adds the opaque samples of a row. Each run of them extends the rectangle above if that has the same
    // columns, and otherwise begins a new one.
    void AddRow(int32_t y, const uint8_t* row) {
        const int bits = mask_.bitsPerComponent;
        const int32_t end = (mask_.width - 1) / step_ + 1;
        lastFrom_.resize(size_t(end));
        for (int32_t x = 0, begin = 0; x <= end; x++) {
            const int64_t at = int64_t(x) * step_ * bits;
            const int opacity =
                x < end ? opacities_[row[at / 8] >> (8 - bits - at % 8) & ((1 << bits) - 1)] : 0;
            if (opacity >= 128) {
                opaque_++;
                continue;
            }
            faint_ += opacity > 0;
            if (begin < x) {
                const auto isAbove = [&](const std::array<int32_t, 4>& each) {
                    return each[0] == begin && each[1] + each[3] == y && each[2] == x - begin;
                };
                size_t& last = lastFrom_[size_t(begin)];
                if (last >= rectangles_.size() || !isAbove(rectangles_[last])) {
                    last = rectangles_.size();
                    rectangles_.push_back({begin, y, x - begin, 0});
                }
                rectangles_[last][3]++;
            }
            begin = x + 1;
        }
    }

    const PDImageRec& mask_;
    const int32_t step_;
    std::array<uint8_t, 256> opacities_ = {};        // for each value of a sample
    std::vector<std::array<int32_t, 4>> rectangles_; // left, top, width, height
    std::vector<size_t> lastFrom_; // for each column, the index of the last rectangle that begins there
    int64_t opaque_ = 0;           // the number of samples in the clip
    int64_t faint_ = 0;            // the number of visible samples that the clip omits
};

} // namespace

bool ClipToMask(const PageJob& job, const PDImageRec& image) {
    // The largest number of rectangles. At level 2, it is enough for a scanned page of small text. Printers
    // of level 1 have room for only 1500 points, and each rectangle needs 10: 5 in the path and 5 in the
    // clip.
    const size_t most = job.IsLevel1() ? 125 : 200'000;
    bool isVisible = true, isPoor = false;
    const RTErrorCode error = RTTryRead([&] {
        PDImageRec mask;
        PDImageReadMask(&mask, image);
        for (int32_t step = 1;; step *= 2) {
            OpaquePart part(mask, step);
            if (!part.Read(most, job.machine)) continue;
            isVisible = !part.IsEmpty();
            isPoor = part.IsMostlyFaint() || step > 2; // with a larger step, thin lines get lost
            if (isVisible) part.WriteClip(job.stm);
            return;
        }
    });
    if (error || isPoor) PDContentReportSimplified(job.machine, kContentMaskDropped);
    return isVisible;
}

} // namespace print
