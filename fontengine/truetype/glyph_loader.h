// Loads the outlines of glyphs in device space.
//
// The components of a composite glyph are hinted separately and then positioned. The composite may be hinted
// again as a whole.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/outline.h"
#include "fontengine/truetype/size.h"

class TTSReader;

class TTSGlyphLoader {
public:
    // Loads a glyph. Raises an FEError if there is no such glyph or if its data is damaged. If the programs
    // of a glyph fail, the glyph is loaded without them.
    void Load(TTSSize& size, int glyph, bool hinted, TTSOutline* outline);

private:
    // A glyph or component that is being loaded. In `points_`, its own points are followed by the phantom
    // points, which the next component overwrites.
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
    bool hinted_ = false;   // origin and advance are rounded to whole pixels
    bool programs_ = false; // the programs of glyphs are run
    int componentsLeft_ = 0;
    uint32_t scanControl_ = 0;
    TTSFont::Metrics metrics_ = {};

    TTSTransform transform_; // of the size and of all enclosing components
    TTSMatrix component_;    // only of the enclosing components

    std::vector<TTSPoint, RTAllocator<TTSPoint>> points_;
    // The last point of each contour, counted from the first point of its glyph or component.
    std::vector<uint16_t, RTAllocator<uint16_t>> ends_;
    FETTWork work_;
};
