/*
 * Converts between PNG files in memory and pixmaps. ReadPng calls ReadOne for each of the files
 * that follow one another in a resource, and links the larger pictures to the first one through
 * `finer`. ReadOne drives a Reader in a fixed order: ReadInfo, ReadRows, ReadEnd. The Reader's
 * position then tells where the next file begins. EncodePng uses the simplified interface of
 * libpng instead, and WritePng saves its result.
 */
#include "platform/windows/drawing/png_file.h"

#include "platform/windows/drawing/late_png.h"

#include <csetjmp>
#include <cstdio>
#include <cstring>
#include <fstream>
#include <span>

namespace platform {

namespace {

// libpng reports errors with longjmp, which skips destructors. So no object with a destructor may be created
// between setjmp and the calls of the library.
struct Reader {
    const uint8_t* at;
    size_t left;
    png_structp png = nullptr;
    png_infop info = nullptr;
    // Also runs when creating one of the structures failed; libpng accepts the null pointers.
    ~Reader() { png_destroy_read_struct(&png, &info, nullptr); }

    static void Read(png_structp png, png_bytep target, size_t count) {
        Reader* reader = static_cast<Reader*>(png_get_io_ptr(png));
        // libpng expects exactly `count` bytes. png_error does not return: it calls Fail, which
        // jumps to the latest setjmp.
        if (count > reader->left) png_error(png, "cut off");
        std::memcpy(target, reader->at, count);
        reader->at += count;
        reader->left -= count;
    }
    static void Warn(png_structp, png_const_charp) {}
    static void Fail(png_structp png, png_const_charp) { png_longjmp(png, 1); }

    bool ReadInfo() {
        // Each method that reads calls setjmp itself, because a jump into a function that has
        // already returned is undefined.
        if (setjmp(png_jmpbuf(png))) return false;
        // Must precede png_read_info, which checks the size. It also limits the pixmap in ReadOne
        // to 4096 * 4096 * 4 bytes, which is 64 MiB.
        png_set_user_limits(png, 4096, 4096);
        png_set_read_fn(png, this, Read);
        png_read_info(png, info);
        return true;
    }
    bool ReadRows(png_bytepp rows) {
        if (setjmp(png_jmpbuf(png))) return false;
        png_set_expand(png);
        png_set_strip_16(png);
        png_set_gray_to_rgb(png);
        // Gives opaque pixels to files without transparency. Together with the order blue, green,
        // red, alpha in memory, this makes each pixel 0xAARRGGBB as a little-endian number.
        png_set_add_alpha(png, 0xFF, PNG_FILLER_AFTER);
        png_set_bgr(png);
        png_set_interlace_handling(png);
        png_read_update_info(png, info);
        // The rows point into a pixmap with 4 bytes per pixel, so a longer row would be written
        // past its end.
        if (png_get_rowbytes(png, info) != size_t(png_get_image_width(png, info)) * 4) return false;
        png_read_image(png, rows);
        return true;
    }
    bool ReadEnd() {
        if (setjmp(png_jmpbuf(png))) return false;
        png_read_end(png, nullptr);
        return true;
    }
};

} // namespace

// Reads the PNG file at the beginning of `rest`. Afterwards, `rest` is what follows this file.
static std::optional<Image> ReadOne(std::span<const uint8_t>& rest) {
    Reader reader = {rest.data(), rest.size()};
    reader.png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, Reader::Fail, Reader::Warn);
    if (reader.png) reader.info = png_create_info_struct(reader.png);
    if (!reader.info || !reader.ReadInfo()) return std::nullopt;

    Image image;
    int32_t width = int32_t(png_get_image_width(reader.png, reader.info));
    int32_t height = int32_t(png_get_image_height(reader.png, reader.info));
    png_colorp colors = nullptr;
    int count = 0;
    if (png_get_PLTE(reader.png, reader.info, &colors, &count)) {
        // Has to be read before ReadRows, which changes `info` to describe the converted rows.
        int depth = png_get_bit_depth(reader.png, reader.info);
        // Image has no depth of 2, so such a file gets a table of 16 colors. With 3 colors in the
        // file, the other 13 entries stay 0.
        image.bits = depth == 2 ? 4 : depth;
        image.colors.resize(size_t(1) << image.bits);
        for (int i = 0; i < count && i < int(image.colors.size()); i++)
            image.colors[size_t(i)] = uint32_t(colors[i].red << 16 | colors[i].green << 8 | colors[i].blue);
    }
    png_int_32 x = 0, y = 0;
    int unit = 0;
    if (png_get_oFFs(reader.png, reader.info, &x, &y, &unit) && unit == PNG_OFFSET_PIXEL)
        image.xHot = x, image.yHot = y;

    image.pixels = std::make_shared<Pixmap>(width, height);
    std::vector<png_bytep> rows;
    for (int32_t row = 0; row < height; row++)
        rows.push_back(reinterpret_cast<png_bytep>(image.pixels->Row(row)));
    if (!reader.ReadRows(rows.data())) return std::nullopt;
    // If the end of the file is damaged, the picture is still used, but nothing after it is read.
    rest = reader.ReadEnd() ? std::span(reader.at, reader.left) : std::span<const uint8_t>();
    return image;
}

std::optional<Image> ReadPng(const void* data, size_t size) {
    constexpr int kFinerPictures = 2;
    if (!libpng.Load()) return std::nullopt;
    std::span rest(static_cast<const uint8_t*>(data), size);
    std::optional<Image> image = ReadOne(rest);
    Pixmap* last = image ? image->pixels.get() : nullptr;
    for (int i = 0; last && i < kFinerPictures && !rest.empty(); i++) {
        const std::optional<Image> finer = ReadOne(rest);
        // Widths of 32, 48 and 64 are all linked. With 32, 32 and 64, reading stops at the second
        // picture.
        if (!finer || finer->pixels->width <= last->width) break;
        last = (last->finer = finer->pixels).get();
    }
    return image;
}

std::string EncodePng(const Pixmap& pixels) {
    if (!libpng.Load()) return "";
    png_image image = {};
    image.version = PNG_IMAGE_VERSION;
    image.width = unsigned(pixels.width);
    image.height = unsigned(pixels.height);
    image.format = PNG_FORMAT_RGB;
    std::vector<uint8_t> rgb;
    rgb.reserve(size_t(pixels.width) * size_t(pixels.height) * 3);
    // Drops the alpha byte: 0xFF112233 becomes the bytes 0x11, 0x22, 0x33.
    for (size_t i = 0; i < size_t(pixels.width) * size_t(pixels.height); i++)
        for (int shift : {16, 8, 0}) rgb.push_back(uint8_t(pixels.data[i] >> shift));
    // An upper limit for the size of the file. Writing replaces it with the real size, to which
    // the string is then cut.
    png_alloc_size_t size = PNG_IMAGE_PNG_SIZE_MAX(image);
    std::string png(size, '\0');
    if (!png_image_write_to_memory(&image, png.data(), &size, 0, rgb.data(), 0, nullptr)) return "";
    png.resize(size);
    return png;
}

bool WritePng(const std::string& hostPath, const Pixmap& pixels) {
    const std::string png = EncodePng(pixels);
    return !png.empty() && std::ofstream(hostPath, std::ios::binary).write(png.data(), ptrdiff_t(png.size()));
}

} // namespace platform
