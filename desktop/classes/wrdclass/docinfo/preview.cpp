// Reads the preview picture of a document: its size in bytes and a device-independent bitmap, whose rows may
// be run-length encoded.
#include "desktop/classes/wrdclass/docinfo/formats.h"

namespace wrdclass {

namespace {

constexpr uint32_t kLargestSide = 4096;
// If the field `compression` of a bitmap has a value from kFirstCoded to kCodedPixels, the rows are
// run-length encoded. With kCodedPixels, a run repeats a pixel of 3 bytes. With the smaller values, it
// repeats a single byte.
constexpr uint32_t kFirstCoded = 0x8000, kCodedPixels = 0x8003;

// Decodes one row of `stride` bytes, which consists of units of `unit` bytes. The encoded row is a sequence
// of runs. A run is a count, and the unit to repeat that many times. If the count is 0, a second count comes
// next, and after it that many units to copy. The last bytes of the row may not fill a unit. They come after
// the runs, without encoding.
void DecodeRow(Reader& coded, size_t stride, size_t unit, std::string* rows) {
    const size_t end = rows->size() + stride - stride % unit;
    while (rows->size() < end) {
        uint32_t count = coded.Number(1);
        const std::string_view bytes = coded.Take(count ? unit : unit * coded.Number(1));
        if (count == 0) *rows += bytes;
        if (unit == 1 && count) rows->append(count, bytes[0]);
        for (; unit > 1 && count > 0; count--) *rows += bytes;
    }
    rows->resize(end);
    *rows += coded.Take(stride % unit);
}

} // namespace

Preview ReadPreview(std::string_view value) {
    Reader outer(value);
    Reader bitmap(outer.Take(outer.Number(4)));
    bitmap.Take(4);
    const uint32_t width = bitmap.Number(4), height = bitmap.Number(4), planes = bitmap.Number(2);
    const uint32_t bits = bitmap.Number(2), compression = bitmap.Number(4);
    bitmap.Take(20);
    if (!width || !height || width > kLargestSide || height > kLargestSide || planes != 1 ||
        (bits != 1 && bits != 4 && bits != 8 && bits != 24))
        throw Damaged();

    Preview preview = {int32_t(width), int32_t(height), int32_t(bits), {}, {}};
    for (uint32_t i = 0; bits <= 8 && i < 1u << bits; i++)
        preview.colors.push_back(bitmap.Number(4) & 0xFFFFFF);
    const size_t stride = (width * bits + 31) / 32 * 4;
    if (compression < kFirstCoded || compression > kCodedPixels)
        preview.rows = bitmap.Take(stride * height);
    else
        for (uint32_t row = 0; row < height; row++)
            DecodeRow(bitmap, stride, compression == kCodedPixels ? 3 : 1, &preview.rows);
    return preview;
}

} // namespace wrdclass
