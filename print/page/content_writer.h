// Writes a compiled content stream into a print job, with the operators of PDF, which the procedure sets
// define.
//
// Resources that the job has defined are referenced if possible. All others, and images, are written where
// they are used. Even in damaged content, each operator gets the right operands, and each q its Q.
// Internal to print.
#pragma once

#include "content/replay.h"
#include "print/output.h"

#include <optional>

namespace print {

class ContentWriter final : PDReplayer {
public:
    struct Settings {
        // Whether the content is written into a PostScript procedure: that of a form, a pattern or a glyph.
        // Images cannot have raw data there.
        bool inProcedure = false;
        float glyphWidth = 0; // in the coordinates of the glyph
        bool isGlyph = false;
    };

    ContentWriter(const PageJob& job, const Settings& settings) : job_(job), settings_(settings) {}

    // Writes the content of the job's `machine`. Inside a procedure, the content is written as groups of
    // short procedures, because printers limit the length of each procedure: at level 1 to about 500
    // elements, at level 2 to 65,535.
    void Write();

private:
    // The approximate number of elements in a short procedure, and in a group of short procedures.
    static constexpr int kProcedure = 300, kGroup = 50 * kProcedure;

    void WriteContent();
    void Instruction(PDContentMachine* machine, PDOperator code) override;
    void Count(int elements); // begins a new short procedure if the current one is full
    void RequireStates(int count);
    void WriteOperator(PDOperator code); // writes the operator and ends the line
    void WritePlain(PDOperator code);    // for operators whose operands need no conversion
    void WriteAndExecute(PDOperator code);
    void WriteDash();
    void WriteGlyphMetrics(PDOperator code);

    void WritePath();
    void WriteSegments(const PDPathRec* path);
    void WritePainted(const PDPathRec* path, uint16_t flags);
    void WriteHairline(const PDPathRec* path, const DRWColor& color, bool closed);

    // colors.cpp
    void WriteSpace(PDOperator code);
    void WriteColor(PDOperator code);
    bool WritePatternColor(RTAtom name, LumObj space, std::span<const Fixed> components, bool strokes);
    void WriteStandIn(const DRWColor& color, bool strokes);
    void WriteShading();

    // text.cpp
    void WriteFont(); // writes the operator that selects the current font
    void WriteText(PDOperator code);

    // xobjects.cpp
    void WriteXObject(PDOperator code);
    void CallForm(LumObj stream);

    const PageJob job_;
    const Settings settings_;
    int64_t elements_ = 0; // the number of elements written so far, if `inProcedure` is set
    bool needsGlyphMetrics_ = settings_.isGlyph;
    // The number of q operators that are still open where the content is cut off, because the next operator
    // would exceed the limit for nested graphics states. Empty if the content is not cut off.
    std::optional<int> openAtCut_;
};

} // namespace print
