// Writes a compiled content out again, in the operators of PDF, which the procedure sets define.
//
// Names become references to resources; images, and forms that are not defined, are written where they
// are used. However damaged the content is, each operator is written with the right operands, and each
// q with its Q.
// Internal to print.
#pragma once

#include "content/replay.h"
#include "print/output.h"

namespace print {

class ContentWriter final : PDReplayer {
public:
    // Procedures of level 1 can't be long, so they are cut into a chain of short ones.
    enum class Split { None, Form, Glyph };

    struct Settings {
        bool inProcedure = false; // then data can't be read from the job
        Split split = Split::None;
        float glyphWidth = 0; // in the units of the glyph, if this is one
        bool isGlyph = false;
    };

    ContentWriter(const PageJob& job, const Settings& settings) : job_(job), settings_(settings) {}

    void Write(); // the content of the job's machine

private:
    static constexpr int kBudget = 400;

    void Instruction(PDContentMachine* machine, PDOperator code) override;
    void Spend(int elements);
    void WriteOperator(PDOperator code); // and the end of the line
    void WritePlain(PDOperator code);    // its operands are numbers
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
    void WriteFont();
    void WriteText(PDOperator code);

    // xobjects.cpp
    void WriteXObject(PDOperator code);
    void CallForm(LumObj stream);

    const PageJob job_;
    const Settings settings_;
    int budget_ = kBudget, nextBudget_ = kBudget;
    bool needsGlyphMetrics_ = settings_.isGlyph;
    int deepest_ = 0; // how many q are open where no more are possible, and the content ends
};

} // namespace print
