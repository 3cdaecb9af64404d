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
    // Whether the content is a form or a glyph that must be split into short procedures, because PostScript
    // level 1 limits their length.
    enum class Split { None, Form, Glyph };

    struct Settings {
        // Whether the content is written into a PostScript procedure, where images cannot have raw data.
        bool inProcedure = false;
        Split split = Split::None;
        float glyphWidth = 0; // in the coordinates of the glyph
        bool isGlyph = false;
    };

    ContentWriter(const PageJob& job, const Settings& settings) : job_(job), settings_(settings) {}

    void Write(); // writes the content of the job's `machine`

private:
    static constexpr int kBudget = 400;

    void Instruction(PDContentMachine* machine, PDOperator code) override;
    void Spend(int elements);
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
    int budget_ = kBudget, nextBudget_ = kBudget;
    bool needsGlyphMetrics_ = settings_.isGlyph;
    // The number of q operators that are still open where the content is cut off, because the next operator
    // would exceed the limit for nested graphics states. Empty if the content is not cut off.
    std::optional<int> openAtCut_;
};

} // namespace print
