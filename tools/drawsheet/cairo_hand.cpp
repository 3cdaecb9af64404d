/*
 * Draws the test sheet with cairo into an image in memory, as the reference for the library's own
 * drawing. Calls build up a path and a graphics state in one cairo context, and Pixels finally
 * reads the image behind it. Without HAVE_CAIRO only a factory that returns null remains.
 */
#include "tools/drawsheet/hand.h"

#ifdef HAVE_CAIRO
#include <cairo.h>

namespace {

class CairoHand : public Hand {
public:
    // A new image of this format is black, so it is painted white first. Black then becomes the
    // color for drawing.
    CairoHand() {
        cairo_set_source_rgb(page_, 1, 1, 1);
        cairo_paint(page_);
        cairo_set_source_rgb(page_, 0, 0, 0);
    }
    ~CairoHand() override {
        cairo_destroy(page_);
        cairo_surface_destroy(surface_);
    }

    void Move(double x, double y) override { cairo_move_to(page_, x, y); }
    void Line(double x, double y) override { cairo_line_to(page_, x, y); }
    void Curve(double x1, double y1, double x2, double y2, double x3, double y3) override {
        cairo_curve_to(page_, x1, y1, x2, y2, x3, y3);
    }
    void Close() override { cairo_close_path(page_); }
    // The rule stays in the cairo state, so it is set before each fill and clip. Otherwise an
    // earlier even-odd call would affect later ones.
    void Fill(bool evenOdd) override { Rule(evenOdd), cairo_fill(page_); }
    void Stroke() override { cairo_stroke(page_); }
    void Clip(bool evenOdd) override { Rule(evenOdd), cairo_clip(page_); }
    void Save() override { cairo_save(page_); }
    void Restore() override { cairo_restore(page_); }
    // The fields of cairo_matrix_t have the same order, so x becomes a*x + c*y + h. The new matrix
    // applies before the current one.
    void Concat(double a, double b, double c, double d, double h, double v) override {
        const cairo_matrix_t matrix = {a, b, c, d, h, v};
        cairo_transform(page_, &matrix);
    }
    void Color(double red, double green, double blue) override {
        cairo_set_source_rgb(page_, red, green, blue);
    }
    void Width(double width) override { cairo_set_line_width(page_, width); }
    // The numbers of Hand equal the values of cairo's enumerations, here and in Cap, so a cast is
    // enough.
    void Join(int join) override { cairo_set_line_join(page_, cairo_line_join_t(join)); }
    void Cap(int cap) override { cairo_set_line_cap(page_, cairo_line_cap_t(cap)); }
    void Dash(const std::vector<double>& lengths, double phase) override {
        cairo_set_dash(page_, lengths.data(), int(lengths.size()), phase);
    }
    void Image(const Photo& photo) override {
        std::vector<uint32_t> pixels;
        for (size_t i = 0; i < photo.samples.size(); i += 3)
            pixels.push_back(
                uint32_t(photo.samples[i] << 16 | photo.samples[i + 1] << 8 | photo.samples[i + 2]));
        // Cairo does not copy the pixels, so the vector must outlive the surface and the source
        // pattern that refers to it.
        cairo_surface_t* image =
            cairo_image_surface_create_for_data(reinterpret_cast<uint8_t*>(pixels.data()), CAIRO_FORMAT_RGB24,
                                                photo.width, photo.height, photo.width * 4);
        cairo_save(page_);
        // Scales a rectangle of width by height photo pixels down to the unit square.
        cairo_scale(page_, 1.0 / photo.width, 1.0 / photo.height);
        cairo_set_source_surface(page_, image, 0, 0);
        // Repeats the border pixels outward. Otherwise smoothing would blend the edges with
        // transparency.
        cairo_pattern_set_extend(cairo_get_source(page_), CAIRO_EXTEND_PAD);
        cairo_rectangle(page_, 0, 0, photo.width, photo.height);
        cairo_fill(page_);
        cairo_restore(page_);
        cairo_surface_destroy(image);
    }
    std::vector<uint32_t> Pixels() override {
        cairo_surface_flush(surface_);
        const uint32_t* pixels = reinterpret_cast<uint32_t*>(cairo_image_surface_get_data(surface_));
        std::vector<uint32_t> copy(pixels, pixels + kSheetWidth * kSheetHeight);
        // The top byte is undefined in this format.
        for (uint32_t& pixel : copy) pixel &= 0xFFFFFF;
        return copy;
    }

private:
    void Rule(bool evenOdd) {
        cairo_set_fill_rule(page_, evenOdd ? CAIRO_FILL_RULE_EVEN_ODD : CAIRO_FILL_RULE_WINDING);
    }

    // Must be declared before page_, which is created from it.
    cairo_surface_t* surface_ = cairo_image_surface_create(CAIRO_FORMAT_RGB24, kSheetWidth, kSheetHeight);
    cairo_t* page_ = cairo_create(surface_);
};

} // namespace

std::unique_ptr<Hand> NewCairoHand() { return std::make_unique<CairoHand>(); }
#else
std::unique_ptr<Hand> NewCairoHand() { return nullptr; }
#endif
