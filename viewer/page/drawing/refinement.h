// Completing a page of a file that is still arriving.
//
// Its first drawing has left the images out, and has shown other fonts for the embedded ones that were
// missing. As the data comes, the place of each image and then the text of each such font is drawn again
// out of sight, and copied to the screen in one piece.
// Internal to viewer.
#pragma once

#include "docmodel/drawing/bitmap_section.h"
#include "viewer/page/drawing/page_drawing.h"

#include <optional>
#include <vector>

namespace viewer {

class Refinement {
public:
    enum Status { Working, Waiting, Done, ImagesFailed };

    // Both stay the caller's.
    Refinement(const PagePlacement& placement, PDContent* content)
        : placement_(placement), content_(content) {}

    // Works until the slice is over or data is missing. The port's origin is the corner of the page.
    Status Step(DRWPort* port, TimeSlice& slice);

private:
    struct DestroySection {
        void operator()(PDBitmapSection* section) const { PDBitmapSectionDestroy(section); }
    };

    Status StepImages(DRWPort* port, TimeSlice& slice);
    Status StepFonts(DRWPort* port, TimeSlice& slice);
    void CollectFonts();
    void TakeNextFont();
    bool BeginSection(const FixedRect& box);
    bool UpdateSection(DRWPort* port, TimeSlice& slice, int32_t image);

    const PagePlacement& placement_;
    PDContent* const content_;
    std::unique_ptr<PDBitmapSection, DestroySection> section_;

    std::optional<int32_t> imageCount_;
    int32_t image_ = 0;
    std::optional<std::vector<PDFont*>> fonts_; // that are still to be done
    std::vector<FixedRect> textBoxes_;          // likewise, of the font that has just come
};

} // namespace viewer
