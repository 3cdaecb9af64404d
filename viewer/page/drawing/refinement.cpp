#include "viewer/page/drawing/refinement.h"

#include "fonts/pdfont.h"
#include "support/files/read_mode.h"
#include "viewer/page/internals.h"

#include <array>

using namespace viewer;

namespace {

constexpr int32_t kNoImage = -1;
constexpr int32_t kMostTextBoxes = 4; // if there are more, drawing the whole area again is faster

RTBool NoteIfSubstituted(PDFont* font, void*, RTWord fonts) {
    if (PDFontIsEmbedded(font) && PDFontHaveRef(font) && PDFontWasFauxed(font))
        FromWord<std::vector<PDFont*>*>(fonts)->push_back(font);
    return true;
}

std::array<int16_t, 256> WidthsOf(PDFont* font) {
    std::array<int16_t, 256> widths = {};
    PDFontGetWidths(font, widths.data());
    return widths;
}

} // namespace

Refinement::Status Refinement::Step(DRWPort* port, TimeSlice& slice) {
    const RTReadMode mode(PDDocGetFile(PDPageGetDoc(placement_.page)), RTReadMode::RaiseNotThereYet);
    Status status = Working;
    do {
        const bool isAtImages = !imageCount_ || image_ < *imageCount_;
        const RTErrorCode error =
            RTTry([&] { status = isAtImages ? StepImages(port, slice) : StepFonts(port, slice); });
        if (error == kErrorNotThereYet) return Waiting;
        if (error) return isAtImages ? ImagesFailed : Done;
    } while (status == Working && !slice.IsOver());
    return status;
}

Refinement::Status Refinement::StepImages(DRWPort* port, TimeSlice& slice) {
    if (!imageCount_) {
        imageCount_ = PDContentGetNumXObjects(content_);
    } else if (section_) {
        if (!UpdateSection(port, slice, image_)) return Waiting;
        image_++;
    } else {
        FixedRect box;
        PDContentGetXObjectRect(content_, image_, &box);
        if (!BeginSection(box)) image_++;
    }
    return Working;
}

Refinement::Status Refinement::StepFonts(DRWPort* port, TimeSlice& slice) {
    if (section_) return UpdateSection(port, slice, kNoImage) ? Working : Waiting;
    if (!textBoxes_.empty()) {
        BeginSection(textBoxes_.back());
        textBoxes_.pop_back();
    } else if (!fonts_) {
        CollectFonts();
    } else if (!fonts_->empty()) {
        TakeNextFont();
    } else {
        return Done;
    }
    return Working;
}

void Refinement::CollectFonts() {
    std::vector<PDFont*> fonts;
    PDPageEnumFonts(placement_.page, NoteIfSubstituted, ToWord(&fonts));
    fonts_.emplace(fonts.rbegin(), fonts.rend());
}

// Replaces the substitute for a font by the embedded font. Stores the areas of the text in this font in
// `textBoxes_`, so that the text is drawn again. If the font has not arrived yet, a later call replaces the
// substitute. If the font is damaged, the substitute stays.
void Refinement::TakeNextFont() {
    PDFont* font = fonts_->back();
    RTTryRead([&] {
        PDFontExtractEmbeddedFont(font, 0, nullptr, 0);
        const auto substituteWidths = WidthsOf(font);
        PDFontClearRef(font);
        PDFontGetRef(font);
        // If the document does not contain the widths of the characters, the widths change when the font
        // replaces its substitute. Then the text that follows on the same line moves.
        const bool movesText = WidthsOf(font) != substituteWidths;
        const int32_t count = PDContentGetTextRectsForFont(content_, nullptr, font);
        std::vector<FixedRect> boxes(size_t(count), FixedRect{});
        if (movesText || count > kMostTextBoxes)
            boxes = {AreaOnPage(placement_, DeviceArea(placement_))};
        else if (count > 0)
            PDContentGetTextRectsForFont(content_, boxes.data(), font);
        textBoxes_ = std::move(boxes);
    });
    fonts_->pop_back();
}

// Begins to draw a section of the page off-screen. Returns false if no part of `box` has to be drawn.
bool Refinement::BeginSection(const FixedRect& box) {
    // Smooth edges and the letters of a substitute font can extend this many pixels beyond `box`.
    constexpr int32_t kOverhang = 2;
    if (FixedRectEmpty(&box)) return false;
    FixedRect inside = AreaOnPage(placement_, DeviceArea(placement_));
    if (!FixedRectIntersect(&inside, &inside, &box)) return false;
    FixedMatrixTransformRect(&inside, &placement_.pageToDevice, &inside);
    Rect16 pixels;
    FixedRectToEncRect16(&inside, &pixels);
    const UIRect rect =
        Narrow(Common(Inset(Widen(ToUIRect(pixels)), -kOverhang), Widen(DeviceArea(placement_))));
    if (IsEmpty(rect)) return false;
    pixels = ToRect16(rect);
    const FixedRect area = AreaOnPage(placement_, rect);
    section_.reset(PDBitmapSectionCreateFromContent(content_, &placement_.pageToDevice, &pixels, &area,
                                                    placement_.zoom, 0, nullptr, 0));
    return true;
}

// Continues to draw the section of the page that BeginSection has created, and copies it to `port`. Returns
// whether the section is complete.
bool Refinement::UpdateSection(DRWPort* port, TimeSlice& slice, int32_t image) {
    RTBool isReached = false, isDrawn = false;
    if (!PDBitmapSectionUpdate(section_.get(), slice.Budget(), image, &isReached, &isDrawn)) return false;
    PDBitmapSectionDrawToPort(section_.get(), port, 0, 0);
    if (isReached && !isDrawn) return false;
    section_.reset();
    return true;
}
