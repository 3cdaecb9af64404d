// The interface through which the test sheet is drawn: by the graphics library, and by cairo for comparison.
#pragma once

#include <cstdint>
#include <memory>
#include <vector>

inline constexpr int kSheetWidth = 800, kSheetHeight = 420;

struct Photo {
    int width, height;
    std::vector<uint8_t> samples; // three bytes for each pixel: red, green, blue
};

class Hand {
public:
    virtual ~Hand() = default;

    virtual void Move(double x, double y) = 0;
    virtual void Line(double x, double y) = 0;
    virtual void Curve(double x1, double y1, double x2, double y2, double x3, double y3) = 0;
    virtual void Close() = 0;
    virtual void Fill(bool evenOdd = false) = 0;
    virtual void Stroke() = 0;
    virtual void Clip(bool evenOdd = false) = 0;

    virtual void Save() = 0;
    virtual void Restore() = 0;
    virtual void Concat(double a, double b, double c, double d, double h, double v) = 0;
    virtual void Color(double red, double green, double blue) = 0;
    virtual void Width(double width) = 0;
    virtual void Join(int join) = 0; // 0 miter, 1 round, 2 bevel
    virtual void Cap(int cap) = 0;   // 0 butt, 1 round, 2 square
    virtual void Dash(const std::vector<double>& lengths, double phase) = 0;
    virtual void Image(const Photo& photo) = 0; // fills the unit square

    virtual std::vector<uint32_t> Pixels() = 0; // 0xRRGGBB

    void Rect(double x, double y, double width, double height) {
        Move(x, y), Line(x + width, y), Line(x + width, y + height), Line(x, y + height), Close();
    }
    void Circle(double x, double y, double radius) {
        const double k = 0.5523 * radius;
        Move(x + radius, y);
        Curve(x + radius, y + k, x + k, y + radius, x, y + radius);
        Curve(x - k, y + radius, x - radius, y + k, x - radius, y);
        Curve(x - radius, y - k, x - k, y - radius, x, y - radius);
        Curve(x + k, y - radius, x + radius, y - k, x + radius, y);
        Close();
    }
};

std::unique_ptr<Hand> NewLibraryHand();
std::unique_ptr<Hand> NewCairoHand(); // null when there is no cairo

void DrawSheet(Hand& hand);
