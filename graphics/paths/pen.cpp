#include "graphics/paths/pen.h"

#include <numbers>

namespace graphics {

// Every matrix is a rotation, followed by a scaling along the axes and another rotation. The first rotation
// does not change a circle, the scaling makes an ellipse of it, and the second rotation turns the ellipse by
// `angle`.
Pen::Pen(const Matrix& m, double lineWidth, double thinnest) {
    const double sumA = (m.a + m.d) / 2, differenceA = (m.a - m.d) / 2;
    const double sumB = (m.b + m.c) / 2, differenceB = (m.b - m.c) / 2;
    const double large = std::hypot(sumA, differenceB), small = std::hypot(differenceA, sumB);
    width = std::max(thinnest, (large + small) * lineWidth);
    height = std::max(thinnest, std::abs(large - small) * lineWidth);
    angle = (std::atan2(sumB, differenceA) + std::atan2(differenceB, sumA)) / 2;
}

bool Pen::IsUpright(double* across, double* down) const {
    const double quarters = angle / (std::numbers::pi / 2), nearest = std::round(quarters);
    if (!IsRound() && std::abs(quarters - nearest) > 1e-4) return false;
    const bool turned = int(nearest) & 1;
    *across = turned ? height : width;
    *down = turned ? width : height;
    return true;
}

Matrix Pen::ToDevice() const {
    const double cosine = std::cos(angle), sine = std::sin(angle);
    return {cosine * width, sine * width, -sine * height, cosine * height, 0, 0};
}

} // namespace graphics
