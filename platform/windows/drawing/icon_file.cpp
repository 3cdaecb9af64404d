// The format of an icon file. All numbers are little-endian.
//
// The file begins with three numbers of 2 bytes: 0, 1 for an icon, and the number of pictures. Then each
// picture has 16 bytes: width and height (0 means 256), the number of colors and 0, with 1 byte each; the
// planes and the bits per pixel, with 2 bytes each; the length and the offset of the data, with 4 bytes each.
//
// The data of a picture is a PNG file or a bitmap. A bitmap has a header of 40 bytes, the colors, the rows of
// pixels from the bottom to the top, and the rows of a mask. A bit of the mask is 1 where the icon is
// transparent. Each row is padded to a multiple of 4 bytes.
#include "platform/windows/drawing/icon_file.h"

#include "platform/control/bytes.h"

#include <map>

namespace platform {

namespace {

constexpr uint32_t kStart = 0x10000;
constexpr int32_t kMaxSide = 256;

uint32_t BitsAt(std::string_view row, size_t pixel, uint32_t bits) { // `bits` is 1, 4 or 8
    const size_t bit = pixel * bits;
    return uint8_t(row[bit / 8]) >> (8 - bits - bit % 8) & ((1u << bits) - 1);
}

struct Bitmap {
    int32_t width = 0, height = 0;
    uint32_t bits = 0;
    std::vector<uint32_t> colors;
    std::string_view pixels, mask;

    static size_t RowSize(int32_t width, uint32_t bits) { return (size_t(width) * bits + 31) / 32 * 4; }

    uint32_t ColorAt(std::string_view row, size_t x) const {
        if (bits <= 8) return colors[BitsAt(row, x, bits)] | 0xFF000000;
        const uint32_t color = ByteReader(row.substr(x * bits / 8)).Number(bits / 8);
        return bits == 32 ? color : color | 0xFF000000;
    }
};

std::optional<Bitmap> ReadHeader(std::string_view data) {
    constexpr uint32_t kHeaderSize = 40;
    ByteReader reader(data);
    if (reader.Number(4) != kHeaderSize) return std::nullopt;
    Bitmap bitmap = {int32_t(reader.Number(4)), int32_t(reader.Number(4)) / 2}; // height with the mask
    reader.Take(2);
    bitmap.bits = reader.Number(2);
    const uint32_t compression = reader.Number(4);
    reader.Take(12);
    const uint32_t colors = reader.Number(4);
    reader.Take(4);
    const bool isKnown =
        bitmap.bits == 1 || bitmap.bits == 4 || bitmap.bits == 8 || bitmap.bits == 24 || bitmap.bits == 32;
    if (!reader || !isKnown || compression || bitmap.width < 1 || bitmap.width > kMaxSide ||
        bitmap.height < 1 || bitmap.height > kMaxSide)
        return std::nullopt;
    if (bitmap.bits <= 8) {
        const uint32_t all = 1u << bitmap.bits;
        bitmap.colors = Numbers(reader.Take((colors && colors < all ? colors : all) * 4));
        bitmap.colors.resize(all);
    }
    bitmap.pixels = reader.Take(Bitmap::RowSize(bitmap.width, bitmap.bits) * size_t(bitmap.height));
    if (!reader) return std::nullopt;
    bitmap.mask = reader.Take(Bitmap::RowSize(bitmap.width, 1) * size_t(bitmap.height)); // can be missing
    return bitmap;
}

std::shared_ptr<Pixmap> ReadBitmap(std::string_view data) {
    const std::optional<Bitmap> bitmap = ReadHeader(data);
    if (!bitmap) return nullptr;
    auto image = std::make_shared<Pixmap>(bitmap->width, bitmap->height);
    const size_t rowSize = Bitmap::RowSize(bitmap->width, bitmap->bits),
                 maskSize = Bitmap::RowSize(bitmap->width, 1);
    uint32_t anyAlpha = 0;
    for (int32_t y = 0; y < image->height; y++)
        for (int32_t x = 0; x < image->width; x++) {
            const size_t row = size_t(image->height - 1 - y);
            uint32_t& pixel = image->Row(y)[x];
            pixel = bitmap->ColorAt(bitmap->pixels.substr(row * rowSize, rowSize), size_t(x));
            anyAlpha |= pixel >> 24;
        }
    // Old programs leave the alpha of all pixels at 0. Then only the mask says what is transparent.
    for (int32_t y = 0; y < image->height && (bitmap->bits < 32 || !anyAlpha); y++)
        for (int32_t x = 0; x < image->width; x++) {
            const size_t row = size_t(image->height - 1 - y);
            const bool isClear =
                !bitmap->mask.empty() && BitsAt(bitmap->mask.substr(row * maskSize, maskSize), size_t(x), 1);
            image->Row(y)[x] = isClear ? 0 : image->Row(y)[x] | 0xFF000000;
        }
    return image;
}

std::shared_ptr<Pixmap> ReadPicture(std::string_view data) {
    if (!data.starts_with("\x89PNG")) return ReadBitmap(data);
    const std::optional<Image> image = ReadPng(data.data(), data.size());
    return image ? image->pixels : nullptr;
}

// An entry in an icon file's table of pictures: its first 8 bytes, and the data to which it points.
struct Picture {
    uint32_t bits = 0;
    std::string_view start, data;
};

// Returns the best picture of each width, or nothing if the file is not an icon file.
std::map<uint32_t, Picture> PicturesIn(std::string_view file) {
    constexpr uint32_t kMaxPictures = 64;
    std::map<uint32_t, Picture> pictures;
    ByteReader reader(file);
    if (reader.Number(4) != kStart) return pictures;
    for (uint32_t left = std::min(reader.Number(2), kMaxPictures); left > 0; left--) {
        const std::string_view start = reader.Take(8);
        const uint32_t size = reader.Number(4), offset = reader.Number(4);
        if (!reader || offset >= file.size()) continue;
        ByteReader row(start);
        const uint32_t width = (row.Number(1) + kMaxSide - 1) % kMaxSide + 1;
        row.Take(5);
        Picture& known = pictures[width];
        if (const uint32_t bits = row.Number(2); known.data.empty() || known.bits < bits)
            known = {bits, start, file.substr(offset, size)};
    }
    return pictures;
}

} // namespace

std::optional<Image> ReadIcon(std::string_view file) {
    if (ByteReader(file).Number(4) != kStart) return ReadPng(file.data(), file.size());
    Image image;
    Pixmap* last = nullptr;
    for (const auto& [width, picture] : PicturesIn(file)) {
        std::shared_ptr<Pixmap> pixels = ReadPicture(picture.data);
        if (!pixels || (last && pixels->width <= last->width)) continue;
        Pixmap* next = pixels.get();
        (last ? last->finer : image.pixels) = std::move(pixels);
        last = next;
    }
    return last ? std::optional(std::move(image)) : std::nullopt;
}

std::string FittingIcon(const std::string& file, size_t most) {
    if (file.size() <= most) return ReadIcon(file) ? file : "";
    constexpr size_t kHead = 6, kRow = 16;
    const std::map<uint32_t, Picture> all = PicturesIn(file);
    std::vector<const Picture*> kept;
    size_t size = kHead;
    for (const auto& [width, picture] : all)
        if (size + kRow + picture.data.size() <= most)
            size += kRow + picture.data.size(), kept.push_back(&picture);
    std::string table = Bytes(kStart, 4) + Bytes(kept.size(), 2), data;
    for (const Picture* picture : kept) {
        table += std::string(picture->start) + Bytes(picture->data.size(), 4) +
                 Bytes(kHead + kRow * kept.size() + data.size(), 4);
        data += picture->data;
    }
    return ReadIcon(table + data) ? table + data : "";
}

} // namespace platform
