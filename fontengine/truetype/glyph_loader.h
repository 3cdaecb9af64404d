// Glyphs as outlines in device space.
//
// A glyph has contours of its own, or it is composed of other glyphs, which are hinted
// separately, positioned, and may then be hinted again as a whole.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/outline.h"
#include "fontengine/truetype/size.h"

class TTSReader;

class TTSGlyphLoader {
public:
    // Raises an FEError when there is no such glyph or its data are invalid. A glyph whose
    // programs fail is drawn without them.
    void Load(TTSSize& size, int glyph, bool hinted, TTSOutline* outline);

private:
    // A glyph that is being loaded: its points and contours in the vectors below. The phantom points
    // follow; the next component takes their place.
    struct Part {
        int firstPoint, pointCount;
        size_t firstContour;
    };
    struct Component;

    Part Read(int glyph, int depth);
    void AddPoints(Part* part, int count);
    std::span<const uint8_t> ReadSimple(TTSReader& reader, int contours, Part* part);
    void ReadComponent(const Component& component, const Part& whole, int depth);
    void Fit(const Part& part, const TTSFont::Metrics& metrics, int leftEnd, bool composite,
             std::span<const uint8_t> instructions);
    void RunProgram(const Part& part, bool composite, std::span<const uint8_t> instructions);
    void TurnComponent(const Part& part);
    TTSPoint* Points(const Part& part) { return points_.data() + part.firstPoint; }

    TTSSize* size_ = nullptr;
    bool hinted_ = false;   // glyphs start and end on whole pixels
    bool programs_ = false; // and their programs run
    int componentsLeft_ = 0;
    uint32_t scanControl_ = 0;
    TTSFont::Metrics metrics_ = {};

    TTSTransform transform_; // with the scales of the components around
    TTSMatrix component_;    // these scales alone

    std::vector<TTSPoint, RTAllocator<TTSPoint>> points_;
    std::vector<uint16_t, RTAllocator<uint16_t>> ends_; // counted from the part's first point
    FETTWork work_;
};
