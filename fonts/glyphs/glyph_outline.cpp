/*
 * Finds the glyph for a character code in a PDF font, and sends its outline to the caller's path
 * in the caller's coordinates. The code goes through the decoder of the font's encoding, and the
 * result selects a glyph and the font program that contains it. That program draws into a Placed,
 * which transforms each point and hands it on at once, so no outline is stored. If there is no
 * font, code or glyph, the function returns false before the path gets a call.
 */
#include "fonts/cmap/code_decoder.h"
#include "fonts/document_font.h"
#include "fonts/font_ref.h"
#include "fonts/glyphs/text_server.h"

namespace {

// Transforms an outline to the caller's coordinates, and passes it on. `matrix` maps ems to these
// coordinates, and an em has `units` units of the outline.
class Placed final : public FEPathProcs {
public:
    // Keeps a copy of the matrix but only a reference to the path, which must live longer than
    // this object.
    Placed(const FixedMatrix& matrix, int units, FEPathProcs& path)
        : matrix_(matrix), units_(units), path_(path) {}

    void Begin() override { path_.Begin(); }
    void MoveTo(FixedPoint to) override { path_.MoveTo(Place(to)); }
    void LineTo(FixedPoint to) override { path_.LineTo(Place(to)); }
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override {
        path_.CurveTo(Place(from), Place(control1), Place(control2), Place(to));
    }
    void Close() override { path_.Close(); }
    void End() override { path_.End(); }

private:
    FixedPoint Place(FixedPoint p) const {
        // Dividing by the units turns them into ems, and dividing by kFixedOne removes the second
        // fixed-point scale of the product. With 1000 units, a scale of 12 and x = 500, the result
        // is 6. `moved` is added afterwards because it is already in the caller's coordinates.
        auto sum = [&](int64_t a, Fixed x, int64_t b, Fixed y, Fixed moved) {
            return fixed_detail::Saturate((a * x + b * y) / (int64_t(units_) * kFixedOne) + moved);
        };
        return {sum(matrix_.a, p.h, matrix_.c, p.v, matrix_.h),
                sum(matrix_.b, p.h, matrix_.d, p.v, matrix_.v)};
    }

    const FixedMatrix matrix_;
    const int units_;
    FEPathProcs& path_;
};

} // namespace

bool FSGlyphOutline(PDFont* font, const uint8_t* codes, int32_t length, const FixedMatrix& matrix,
                    FEPathProcs& path) {
    // Held until the function returns, because `program` below is a reference obtained through it.
    const std::shared_ptr<const FSFontRef> ref = PDFontHoldRef(*font);
    if (!ref || length <= 0) return false;
    const FSFontRef::Glyph glyph = ref->Find(PDFontGetEncoding(font).decoder->Decode(codes, length));
    if (glyph.number == FSFontRef::Glyph::kNone) return false;
    const FSFontProgram& program = ref->Program(glyph);
    Placed placed(ref->MatrixFor(glyph, matrix), program.Units(), path);
    return program.Outline(glyph.number, placed);
}
