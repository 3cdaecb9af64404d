#include "fonts/masters/instances.h"

#include "fontengine/instance.h"
#include "fonts/programs/type1_program.h"
#include "support/atom.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace {

// The kinds of instances of a multiple-master font. The key of an instance in the engine's caches begins with
// its kind, so that instances of different kinds never have the same key.
enum KeyKind { kBaseKey, kDesignKey, kImitationKey };

FEKey KeyOf(KeyKind kind, const FERec& rec) { return {FEKey::kClient, kFEType1, {kind, rec.serial}}; }

const FSNamedProgram* WithMasters(const FSProgramPtr& program) {
    const auto* named = dynamic_cast<const FSNamedProgram*>(program.get());
    return named && named->Kind() == atom::MMType1 ? named : nullptr;
}

// An instance of a multiple-master font. Either all glyphs have the same design, or the instance imitates
// another font and has a design for each glyph.
class InstanceProgram final : public FSNamedProgram {
public:
    explicit InstanceProgram(const FSProgramPtr& base)
        : FSNamedProgram(*WithMasters(base)), base_(base), instance_(KeyOf(kBaseKey, Font()), kNoAtom) {}

    bool SetDesign(std::span<const Fixed> design) {
        FEKey key = KeyOf(kDesignKey, Font());
        key.values.insert(key.values.end(), design.begin(), design.end());
        return instance_.SetDesign(Font(), design, FEHeldID(key));
    }

    void Imitate(RTAtom name, std::span<const char* const> glyphNames, const FESubstitution& wanted) {
        FindMasterWidths();
        instance_.SetEncoding(Font(), glyphNames, {});
        FEKey key = KeyOf(kImitationKey, Font());
        key.values.push_back(wanted.stem);
        key.values.insert(key.values.end(), instance_.GlyphMap().begin(), instance_.GlyphMap().end());
        key.values.insert(key.values.end(), wanted.widths.begin(), wanted.widths.end());
        instance_.SelectRec(Font(), FEHeldID(key), name, wanted);
    }

    int32_t CacheKey() const override { return instance_.CurrentID(); }

    // If the font imitates another one, each glyph has its own mixture of the masters. The hints depend on
    // this mixture, so they must be prepared again for each glyph.
    FEGlyph Prepare(FEMatrixEntry& at, int glyph, const FixedMatrix& matrix) const override {
        const std::optional<FEGlyphFit> fit = instance_.GetGlyphMetrics(Font(), glyph);
        const bool anew = instance_.state() == FEInst::kSubstitution;
        FEBuildCharPrepare(at, Engine(), &Font(), 0, matrix, 1, fit ? fit->weights.data() : nullptr, anew);
        return Glyph(glyph);
    }

private:
    const FSProgramPtr base_;
    FEInst instance_;
};

// Returns the width of the stems in a missing font. If the descriptor has no width, or one that does not fit
// `bold`, returns a typical width.
Fixed StemOf(const PDFontMetrics& metrics, bool bold) {
    constexpr int kThinnest = 20, kUsual = 80, kThinnestBold = 110, kUsualBold = 140;
    if (bold) return IntToFixed(metrics.stemV >= kThinnestBold ? metrics.stemV : kUsualBold);
    return IntToFixed(metrics.stemV >= kThinnest && metrics.stemV <= kThinnestBold ? metrics.stemV : kUsual);
}

} // namespace

FSInstanceName FSReadInstanceName(const PDFont& font) {
    std::string_view name = RTAtomGetString(font.name);
    if (PDFontIsSubset(&font)) name.remove_prefix(name.find('+') + 1);
    size_t gap = name.find_first_of("_ ");
    FSInstanceName result = {std::string(name.substr(0, gap)), {}};
    for (; gap != name.npos; gap = name.find_first_of("_ ", gap + 1)) {
        double number = 0;
        const auto read = std::from_chars(name.data() + gap + 1, name.data() + name.size(), number);
        if (read.ec == std::errc() && std::abs(number) <= INT16_MAX)
            result.design.push_back(Fixed(number * kFixedOne));
    }
    return result;
}

FSProgramPtr FSNewDesign(const FSProgramPtr& program, std::span<const Fixed> design) {
    if (!WithMasters(program)) return nullptr;
    const auto instance = std::make_shared<InstanceProgram>(program);
    return instance->SetDesign(design) ? instance : nullptr;
}

FSProgramPtr FSAtNamedDesign(const FSProgramPtr& program, const PDFont& font) {
    const bool isInstance = program->Rec().name.find('_') != std::string::npos;
    if (!WithMasters(program) || isInstance) return program;
    const FSProgramPtr instance = FSNewDesign(program, FSReadInstanceName(font).design);
    return instance ? instance : program;
}

FSProgramPtr FSNewImitation(const FSProgramPtr& program, PDFont& font, bool bold) {
    if (!WithMasters(program)) return nullptr;
    const char* const* names = PDFontGetGlyphNames(&font);
    FESubstitution wanted;
    // If the dictionary has no widths, PDFontGetWidths would need the font program that is created here.
    if (!LumObjIsNull(PDFontWidthList(font))) PDFontGetWidths(&font, wanted.widths.data());
    for (size_t code = 0; code < wanted.widths.size(); code++)
        if (!names[code]) wanted.widths[code] = 0;
    PDFontMetrics metrics;
    PDFontGetMetrics(&font, &metrics);
    wanted.stem = StemOf(metrics, bold);
    wanted.bbox = {IntToFixed(metrics.left), IntToFixed(metrics.bottom), IntToFixed(metrics.right),
                   IntToFixed(metrics.top)};
    const auto instance = std::make_shared<InstanceProgram>(program);
    instance->Imitate(font.name, {names, wanted.widths.size()}, wanted);
    return instance;
}
