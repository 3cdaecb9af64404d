/*
 * Draws the test sheet with the graphics library, on a TestPort of the sheet's size. Paths and
 * colors go through the helpers of the port, the other operations straight to the DRW functions,
 * with numbers converted to Fixed where these expect it. Errors are not checked call by call but
 * once, when Pixels reads the result.
 */
#include "graphics/test_port.h"
#include "tools/drawsheet/hand.h"

#include <cstdio>

namespace {

class LibraryHand : public Hand {
public:
    LibraryHand() : page_(kSheetWidth, kSheetHeight) {}

    void Move(double x, double y) override { page_.Move(x, y); }
    void Line(double x, double y) override { page_.Line(x, y); }
    void Curve(double x1, double y1, double x2, double y2, double x3, double y3) override {
        page_.Curve(x1, y1, x2, y2, x3, y3);
    }
    void Close() override { DRWClosePath(page_.port); }
    void Fill(bool evenOdd) override { (evenOdd ? DRWEOFill : DRWFill)(page_.port); }
    void Stroke() override { DRWStroke(page_.port); }
    void Clip(bool evenOdd) override { (evenOdd ? DRWEOClip : DRWClip)(page_.port); }
    void Save() override { DRWGSave(page_.port); }
    void Restore() override { DRWGRestore(page_.port); }
    void Concat(double a, double b, double c, double d, double h, double v) override {
        // The six numbers keep the order of Hand::Concat: four for scaling and rotation, then the
        // shift.
        const FixedMatrix matrix = {DoubleToFixed(a), DoubleToFixed(b), DoubleToFixed(c),
                                    DoubleToFixed(d), DoubleToFixed(h), DoubleToFixed(v)};
        DRWConcat(page_.port, &matrix, 0);
    }
    void Color(double red, double green, double blue) override { page_.Color(red, green, blue); }
    void Width(double width) override { DRWSetLineWidth(page_.port, DoubleToFixed(width)); }
    void Join(int join) override { DRWSetLineJoin(page_.port, join); }
    void Cap(int cap) override { DRWSetLineCap(page_.port, cap); }
    void Dash(const std::vector<double>& lengths, double phase) override {
        std::vector<Fixed> fixed;
        for (double length : lengths) fixed.push_back(DoubleToFixed(length));
        DRWSetLineDash(page_.port, DoubleToFixed(phase), int32_t(fixed.size()), fixed.data());
    }
    void Image(const Photo& photo) override {
        // The samples are described as they lie in the photo: rows of width * 3 bytes without
        // padding, 24 bits for each pixel. The cast is needed because the structure takes a
        // pointer to writable data.
        const DRWPixelMap image = {0,
                                   0,
                                   photo.width,
                                   photo.height,
                                   const_cast<uint8_t*>(photo.samples.data()),
                                   photo.width * 3,
                                   kDRWRGB,
                                   24};
        // Maps the photo to the unit square, as the interface demands: 16 by 12 pixels are scaled
        // by 1/16 and 1/12.
        const FloatMatrix unit = {1.0f / float(photo.width), 0, 0, 1.0f / float(photo.height), 0, 0};
        DRWImage(page_.port, &image, &unit, 1);
    }
    std::vector<uint32_t> Pixels() override {
        // An error is only printed. The pixels are returned all the same, so that the sheet can
        // still be looked at.
        if (int error = DRWGetError(page_.port)) std::printf("The port reports error %d\n", error);
        std::vector<uint32_t> pixels;
        // Row by row from y = 0, the same order as in the cairo version, because main compares
        // both by index.
        for (int y = 0; y < kSheetHeight; ++y)
            for (int x = 0; x < kSheetWidth; ++x) pixels.push_back(page_.At(x, y));
        return pixels;
    }

private:
    TestPort page_;
};

} // namespace

std::unique_ptr<Hand> NewLibraryHand() { return std::make_unique<LibraryHand>(); }
