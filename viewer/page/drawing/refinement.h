// Completes a page of a file that is still arriving.
//
// The page was first drawn without its images, and with substitutes for missing embedded fonts. When the data
// of an image or a font arrives, its part of the page or its text is drawn again off-screen, and copied to
// the screen in one piece.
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

    // `placement` and `content` must outlive this object.
    Refinement(const PagePlacement& placement, PDContent* content)
        : placement_(placement), content_(content) {}

    // Draws the images that have arrived, and the text whose fonts have arrived, until the time slice is over
    // or more data is needed. The origin of `port` must be the top left corner of the page.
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
    std::optional<std::vector<PDFont*>> fonts_; // fonts whose text must still be drawn again
    std::vector<FixedRect> textBoxes_;          // text of the font that has just arrived, still to be drawn
};

} // namespace viewer
