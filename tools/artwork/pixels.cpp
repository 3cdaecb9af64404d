// Draws a picture as pixels. The distance between a pixel's center and the edge of a shape determines how
// much the shape covers. So lines on half coordinates are sharp.
#include "tools/artwork/picture.h"

#include <png.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace artwork {

namespace {

constexpr double kHaloThickness = 1.2;
constexpr Color kWhite = {255, 255, 255, 255};

struct Place {
    double distance = HUGE_VAL; // to the nearest line of the shape
    bool inside = false;
};

double SquaredDistance(Point at, Point from, Point to) {
    double dx = to.x - from.x, dy = to.y - from.y, x = at.x - from.x, y = at.y - from.y;
    double along = std::clamp((x * dx + y * dy) / std::max(dx * dx + dy * dy, 1e-12), 0.0, 1.0);
    x -= along * dx, y -= along * dy;
    return x * x + y * y;
}

bool CrossesToTheRight(Point at, Point from, Point to) {
    return (from.y > at.y) != (to.y > at.y) &&
           at.x < from.x + (at.y - from.y) * (to.x - from.x) / (to.y - from.y);
}

Place Locate(Point at, const Shape& shape) {
    Place place;
    for (const std::vector<Point>& figure : shape.figures) {
        for (size_t i = 1; i < figure.size(); i++) {
            place.distance = std::min(place.distance, SquaredDistance(at, figure[i - 1], figure[i]));
            place.inside ^= CrossesToTheRight(at, figure[i - 1], figure[i]);
        }
        place.inside ^= CrossesToTheRight(at, figure.back(), figure.front());
    }
    place.distance = std::sqrt(place.distance);
    return place;
}

// Mixes a color into a pixel at the edge of a painted area. `outside` is the distance from the area to the
// pixel's center, in pixels, and negative inside the area.
void Paint(Color& pixel, Color color, double outside) {
    double alpha = std::clamp(0.5 - outside, 0.0, 1.0) * color.alpha / 255;
    if (alpha == 0) return;
    double under = pixel.alpha / 255.0 * (1 - alpha), total = alpha + under;
    auto mix = [&](uint8_t top, uint8_t below) {
        return uint8_t(std::lround((top * alpha + below * under) / total));
    };
    pixel = {mix(color.red, pixel.red), mix(color.green, pixel.green), mix(color.blue, pixel.blue),
             uint8_t(std::lround(255 * total))};
}

Color PixelAt(const Picture& picture, Point at, int scale) {
    Color pixel;
    if (picture.halo)
        for (const Shape& shape : picture.shapes)
            Paint(pixel, kWhite, scale * (Locate(at, shape).distance - shape.thickness / 2 - kHaloThickness));
    for (const Shape& shape : picture.shapes) {
        Place place = Locate(at, shape);
        Paint(pixel, shape.fill, scale * (place.inside ? -place.distance : place.distance));
        Paint(pixel, shape.line, scale * (place.distance - shape.thickness / 2));
    }
    return pixel;
}

void WriteScaled(const Picture& picture, int scale, FILE* file) {
    const int width = picture.width * scale, height = picture.height * scale;
    // Without an error handler, libpng prints a message and ends the program if an error occurs. That is
    // right for a tool of the build.
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, nullptr, nullptr);
    png_infop info = png_create_info_struct(png);
    png_init_io(png, file);
    png_set_IHDR(png, info, png_uint_32(width), png_uint_32(height), 8, PNG_COLOR_TYPE_RGBA,
                 PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_set_oFFs(png, info, picture.hotX * scale, picture.hotY * scale, PNG_OFFSET_PIXEL);
    png_write_info(png, info);
    for (int y = 0; y < height; y++) {
        std::vector<png_byte> row;
        for (int x = 0; x < width; x++) {
            Color pixel = PixelAt(picture, {(x + 0.5) / scale, (y + 0.5) / scale}, scale);
            row.insert(row.end(), {pixel.red, pixel.green, pixel.blue, pixel.alpha});
        }
        png_write_row(png, row.data());
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
}

} // namespace

// Writes a picture to a PNG file. For high-resolution screens, the file of an icon also contains the picture
// in two and three times the size. The larger pictures are complete PNG files behind the first one. Other
// programs ignore them.
void WritePng(const Picture& picture, const std::string& path) {
    constexpr int kLargestIcon = 64, kFinestScale = 3;
    FILE* file = fopen(path.c_str(), "wb");
    if (!file) throw std::runtime_error(path + " cannot be written");
    for (int scale = 1; scale <= (picture.height <= kLargestIcon ? kFinestScale : 1); scale++)
        WriteScaled(picture, scale, file);
    if (fclose(file) != 0) throw std::runtime_error(path + " cannot be written");
}

} // namespace artwork
