/*
 * Checks ReadIcon and FittingIcon on icons that are built in memory. Bitmap makes a 2 by 2 picture
 * in one of three color depths, IconOf puts pictures behind a table of their positions, and
 * PixelsOf turns a result into a vector to compare, which is empty if there is no image. One test
 * covers pixels, sizes and the byte limit, the other cut and damaged files.
 */
#include "platform/windows/drawing/icon_file.h"

#include "platform/control/bytes.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Returns a bitmap with a red and a blue pixel above a green and a transparent one.
std::string Bitmap(uint32_t bits) {
    // The height is 4 for two rows of pixels, because it also counts the rows of the mask.
    const auto header = [&](uint32_t colors) {
        return Bytes({40, 2, 4}) + Bytes(1, 2) + Bytes(bits, 2) + Bytes({0, 0, 0, 0, colors, 0});
    };
    // Rows are stored from the bottom up, so 0x40 hides the second pixel of the lower row.
    const std::string mask = Bytes({0x40, 0});
    switch (bits) {
    case 4: return header(3) + Bytes({0xFF0000, 0x00FF00, 0x0000FF}) + Bytes({0x10, 0x02}) + mask;
    case 24:
        return header(0) + std::string("\0\xFF\0\0\0\0\0\0", 8) + std::string("\0\0\xFF\xFF\0\0\0\0", 8) +
               mask;
    default: return header(0) + Bytes({0xFF00FF00, 0, 0xFFFF0000, 0xFF0000FF});
    }
}

std::string IconOf(const std::vector<std::pair<int, std::string>>& pictures) {
    std::string table = Bytes(0x10000, 4) + Bytes(pictures.size(), 2), data;
    for (const auto& [side, bytes] : pictures) {
        // With two pictures, the first begins at 6 + 16 * 2 + 0 = 38.
        table += Bytes(side, 1) + Bytes(side, 1) + Bytes(0, 2) + Bytes(1, 2) + Bytes(32, 2) +
                 Bytes(bytes.size(), 4) + Bytes(6 + 16 * pictures.size() + data.size(), 4);
        data += bytes;
    }
    return table + data;
}

std::vector<uint32_t> PixelsOf(const std::optional<Image>& image) {
    return image ? std::vector(image->pixels->data.get(), image->pixels->End()) : std::vector<uint32_t>();
}

TEST(IconFiles, AreReadInTheFormatsThatProgramsWriteToday) {
    const std::vector<uint32_t> pixels = {0xFFFF0000, 0xFF0000FF, 0xFF00FF00, 0};
    for (uint32_t bits : {4, 24, 32})
        EXPECT_EQ(PixelsOf(ReadIcon(IconOf({{2, Bitmap(bits)}}))), pixels) << bits;

    Pixmap larger(16, 16);
    larger.Fill(0xFFFFFFFF);
    const std::string png = EncodePng(larger);
    const std::string both = IconOf({{16, png}, {2, Bitmap(32)}});
    const std::optional<Image> image = ReadIcon(both);
    EXPECT_EQ(PixelsOf(image), pixels);
    ASSERT_TRUE(image && image->pixels->finer);
    EXPECT_EQ(image->pixels->finer->width, 16);
    EXPECT_EQ(ReadIcon(png)->pixels->width, 16);

    EXPECT_EQ(FittingIcon(both, both.size()), both);
    EXPECT_EQ(FittingIcon(both, both.size() - 1), IconOf({{2, Bitmap(32)}}));
    // The smaller picture has 56 bytes, but an icon with it has 6 + 16 + 56 = 78.
    EXPECT_EQ(FittingIcon(both, 60), "");
}

TEST(IconFiles, ThatAreCutOrDamagedAreNone) {
    const std::string icon = IconOf({{2, Bitmap(24)}});
    // The last 8 bytes are the mask. The loop stops before cuts that affect only them.
    for (size_t size = 0; size + 8 < icon.size(); size++)
        EXPECT_FALSE(ReadIcon(icon.substr(0, size))) << size;
    for (size_t at = 0; at < icon.size(); at++) {
        std::string damaged = icon;
        damaged[at] = char(~damaged[at]);
        ReadIcon(damaged); // must not read outside the file
    }
}

} // namespace
