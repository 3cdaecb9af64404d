// Clips an image to the opaque part of its mask. This part is written as rectangles, because PostScript has
// no masks for images before level 3, and never has gray ones.
#include "objects/streams/stream_data.h"
#include "objects/syntax/writer.h"
#include "print/images/images.h"

#include <algorithm>
#include <array>
#include <utility>
#include <vector>

namespace print {
namespace {

// The part of a mask that is at least half opaque, as rectangles.
class OpaquePart {
public:
    // Combines each block of `step` x `step` samples, so that there are fewer rectangles. A block is as
    // opaque as its most opaque sample. Otherwise thin lines would get lost.
    OpaquePart(const PDImageRec& mask, int32_t step)
        : mask_(mask), step_(step), blocks_(size_t((mask.width - 1) / step + 1)) {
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
            PDImageDecodeSamples(&mask_, row.data(), mask_.bytesPerRow);
            AddSamples(row.data());
            if ((y + 1) % step_ == 0 || y + 1 == mask_.height) AddBlocks(y / step_);
        }
        return rectangles_.size() <= most;
    }

    bool IsEmpty() const { return rectangles_.empty(); }
    bool IsMostlyFaint() const { return faint_ > opaque_; } // whether the clip omits most visible blocks

    // Returns an image mask that paints the transparent samples. It has no data if each block is a single
    // sample, because the clip then contains no transparent ones.
    PDImageRec TakeHidden() {
        PDImageRec hidden;
        hidden.width = mask_.width;
        hidden.height = mask_.height;
        hidden.imageMask = true;
        hidden.samples = std::move(hidden_);
        PDImageRecGeometry(&hidden);
        return hidden;
    }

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
    // Adds a row of samples to the current row of blocks.
    void AddSamples(const uint8_t* row) {
        const int bits = mask_.bitsPerComponent;
        const size_t start = hidden_.size();
        if (step_ > 1) hidden_.resize(start + size_t(mask_.width + 7) / 8);
        for (int32_t x = 0; x < mask_.width; x++) {
            const int64_t at = int64_t(x) * bits;
            const uint8_t opacity = opacities_[row[at / 8] >> (8 - bits - at % 8) & ((1 << bits) - 1)];
            uint8_t& block = blocks_[size_t(x / step_)];
            block = std::max(block, opacity);
            if (step_ > 1 && opacity >= 128) hidden_[start + size_t(x / 8)] |= uint8_t(0x80 >> x % 8);
        }
    }

    // Adds the opaque blocks of the current row, which is row `y`, and begins the next row. Each run of them
    // extends the rectangle above if that has the same columns, and otherwise begins a new one.
    void AddBlocks(int32_t y) {
        const auto end = int32_t(blocks_.size());
        lastFrom_.resize(size_t(end));
        for (int32_t x = 0, begin = 0; x <= end; x++) {
            const int opacity = x < end ? std::exchange(blocks_[size_t(x)], uint8_t(0)) : 0;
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
    PDBytes blocks_;                                 // the opacities of the current row of blocks
    PDBytes hidden_;                                 // a bit for each sample, 0 if it is transparent
    std::array<uint8_t, 256> opacities_ = {};        // for each value of a sample
    std::vector<std::array<int32_t, 4>> rectangles_; // left, top, width, height
    std::vector<size_t> lastFrom_; // for each column, the index of the last rectangle that begins there
    int64_t opaque_ = 0;           // the number of blocks in the clip
    int64_t faint_ = 0;            // the number of visible blocks that the clip omits
};

} // namespace

bool ClipToMask(const PageJob& job, const PDImageRec& image, PDImageRec* hidden) {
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
            // With a step above 2, the clip is so coarse that the image covers too much of the page.
            isPoor = part.IsMostlyFaint() || step > 2;
            if (isVisible) part.WriteClip(job.stm);
            *hidden = part.TakeHidden();
            return;
        }
    });
    if (error || isPoor) PDContentReportSimplified(job.machine, kContentMaskDropped);
    return isVisible;
}

} // namespace print
