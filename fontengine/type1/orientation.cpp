#include "fontengine/type1/orientation.h"

#include <algorithm>

void FEOrientation::operator()(const FEGlyphBitmap& from, FEGlyphBitmap* to) const {
    // Pixel n covers the coordinates from n to n + 1, so its mirror image is pixel -n - 1. This is why the
    // new origin is width - xOrigin, and not width - 1 - xOrigin.
    to->xOrigin = mirrorX ? from.width - from.xOrigin : from.xOrigin;
    to->yOrigin = mirrorY ? from.height - from.yOrigin : from.yOrigin;
    to->width = swap ? from.height : from.width;
    to->height = swap ? from.width : from.height;
    if (swap) std::swap(to->xOrigin, to->yOrigin);
    to->rowBytes = (to->width + 7) / 8;
    to->bits.assign(size_t(to->rowBytes) * size_t(to->height), 0);
    for (int y = 0; y < from.height; y++) {
        const uint8_t* row = from.bits.data() + size_t(y) * size_t(from.rowBytes);
        int toY = mirrorY ? from.height - 1 - y : y;
        if (!swap && !mirrorX) {
            std::copy_n(row, to->rowBytes, to->bits.data() + size_t(toY) * size_t(to->rowBytes));
            continue;
        }
        for (int x = 0; x < from.width; x++) {
            if (!(row[x / 8] >> (7 - x % 8) & 1)) continue;
            int column = mirrorX ? from.width - 1 - x : x, line = toY;
            if (swap) std::swap(column, line);
            to->bits[size_t(line) * size_t(to->rowBytes) + size_t(column / 8)] |= uint8_t(0x80 >> column % 8);
        }
    }
}
