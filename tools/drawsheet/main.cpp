// drawsheet [FOLDER]: draws a test sheet with the operations of the graphics library, for visual inspection.
//
// Writes sheet.png. If built with cairo, also writes the same sheet drawn by cairo, and the difference. A
// difference should be visible only where the library aligns lines and rectangles with whole pixels.
#include "tools/drawsheet/hand.h"

#include <cstdio>
#include <cstdlib>
#include <png.h>
#include <string>

namespace {

bool Write(const std::string& path, const std::vector<uint32_t>& pixels) {
    std::vector<uint8_t> bytes;
    for (uint32_t pixel : pixels)
        for (int shift : {16, 8, 0}) bytes.push_back(uint8_t(pixel >> shift));
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = kSheetWidth;
    image.height = kSheetHeight;
    image.format = PNG_FORMAT_RGB;
    const bool written = png_image_write_to_file(&image, path.c_str(), 0, bytes.data(), 0, nullptr);
    std::printf("%s%s\n", path.c_str(), written ? "" : ": cannot be written");
    return written;
}

} // namespace

int main(int count, char** arguments) {
    const std::string folder = count > 1 ? std::string(arguments[1]) + "/" : "";
    const std::unique_ptr<Hand> library = NewLibraryHand(), cairo = NewCairoHand();
    DrawSheet(*library);
    const std::vector<uint32_t> pixels = library->Pixels();
    if (!Write(folder + "sheet.png", pixels)) return 1;
    if (!cairo) return 0;

    DrawSheet(*cairo);
    const std::vector<uint32_t> other = cairo->Pixels();
    std::vector<uint32_t> differences;
    double sum = 0;
    for (size_t i = 0; i < pixels.size(); ++i) {
        int most = 0;
        for (int shift : {16, 8, 0})
            most = std::max(most, std::abs(int(pixels[i] >> shift & 255) - int(other[i] >> shift & 255)));
        differences.push_back(0xFFFFFF - uint32_t(most) * 0x010101);
        sum += most;
    }
    std::printf("mean difference: %.2f of 255\n", sum / double(pixels.size()));
    return Write(folder + "sheet-cairo.png", other) && Write(folder + "sheet-difference.png", differences)
               ? 0
               : 1;
}
