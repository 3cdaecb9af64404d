#include "content/draw/image_cache.h"
#include "content/draw/image_source.h"
#include "content/test_page.h"
#include "objects/containers.h"

namespace {

class ImageCache : public PageTest {
protected:
    // `size` is in kilobytes, including kEntryCost.
    PDImageCache::Ref Add(int32_t number, int64_t size) {
        return cache.Add({number, {}}, size * 1024 - PDImageCache::kEntryCost);
    }
    bool Has(int32_t number) { return cache.Find({number, {}}) != nullptr; }

    PDImageCache cache{100 * 1024};
};

TEST_F(ImageCache, KeepsWhatWasUsedLast) {
    EXPECT_EQ(Add(1, 101), nullptr);
    for (int i = 1; i <= 3; i++) Add(i, 30)->complete = true;
    EXPECT_TRUE(Has(1));
    Add(4, 40)->complete = true;
    EXPECT_TRUE(Has(1) && !Has(2) && Has(3) && Has(4));

    // Images in use are not evicted. One that is being decoded cannot be found yet.
    const PDImageCache::Ref first = cache.Find({1, {}}), filling = Add(5, 10);
    EXPECT_FALSE(Has(5));
    EXPECT_EQ(Add(5, 10), nullptr);
    while (MemInvokeClientCallbacks(-1)) {
    }
    EXPECT_EQ(cache.Used(), 40 * 1024);
    EXPECT_EQ(Add(6, 61), nullptr);
    cache.Remove(filling);
    EXPECT_EQ(cache.Used(), 30 * 1024);
    EXPECT_NE(Add(6, 70), nullptr);
    cache.RemoveDocument(6);
    EXPECT_EQ(cache.Used(), 30 * 1024);
}

// Each sample of the test image is the number of its row.
TEST_F(ImageCache, BandsRepeatRows) {
    std::string rows;
    for (char row = 0; row < 25; row++) rows += std::string(4, row);
    PDImageRec image;
    image.object = Stream(rows);
    image.width = 4;
    image.height = 25;
    image.bitsPerComponent = 8;
    PDImageRecGeometry(&image);
    const struct {
        PDImageSrc::Bands bands;
        const char* rows;
    } cases[] = {
        {{40, 2, 1}, "0-9 8-17 16-24!"},
        {{40, 12, 12}, "0-23 12-24!"}, // more bytes than asked for, to make progress
        {{48, 4, 4}, "0-11 8-19 16-24!"},
        {{1, 0, 5}, "0-4 5-9 10-14 15-19 20-24!"},
        {{1000, 2, 12}, "0-24!"},
    };
    for (PDImageCache* used : {static_cast<PDImageCache*>(nullptr), &cache, &cache}) {
        for (const auto& each : cases) {
            PDImageSrc source(image, 1, each.bands, used);
            std::string text;
            for (PDImageSrc::Band band = {}; !band.isLast;) {
                band = source.Read();
                EXPECT_FALSE(band.isShort);
                const int32_t last = band.firstRow + band.rowCount - 1;
                for (int32_t row = band.firstRow; row <= last; row++)
                    EXPECT_EQ(band.data[(row - band.firstRow) * 4 + 3], row);
                text +=
                    (text.empty() ? "" : " ") + std::to_string(band.firstRow) + "-" + std::to_string(last);
            }
            EXPECT_EQ(text + "!", each.rows);
        }
    }
    EXPECT_EQ(cache.Used(), 100 + PDImageCache::kEntryCost);
}

// A plug-in can change the width and height of an image in its dictionary.
TEST_F(ImageCache, HasTheRowsOfAChangedImage) {
    PDImageRec image;
    image.object = Stream("abcdef");
    image.bitsPerComponent = 8;
    for (const auto& [width, height] : {std::pair{1, 2}, {3, 2}, {2, 3}}) {
        image.width = width;
        image.height = height;
        PDImageRecGeometry(&image);
        PDImageSrc source(image, 1, {1000, 2, 1}, &cache);
        const PDImageSrc::Band band = source.Read();
        EXPECT_EQ(band.rowCount, height);
        EXPECT_EQ(band.data[width * height - 1], "abcdef"[width * height - 1]);
    }
}

// The image has 45 bytes, too many for this cache. When it is reduced by 2, the last row and column are the
// means of the samples that remain.
TEST_F(ImageCache, KeepsReducedCopiesOfLargePhotos) {
    PDImageCache small{2 * (18 + PDImageCache::kEntryCost)};
    std::string rows;
    for (int y = 0; y < 3; y++)
        for (int x = 0; x < 5; x++) rows += {char(10 * x), char(20 * y), 7};
    PDImageRec image;
    image.object = Stream(rows);
    image.width = 5;
    image.height = 3;
    image.bitsPerComponent = 8;
    image.components = 3;
    image.family = atom::DeviceRGB;
    PDImageRecGeometry(&image);
    const std::string reduced = {5, 10, 7, 25, 10, 7, 40, 10, 7, 5, 40, 7, 25, 40, 7, 40, 40, 7};

    const auto read = [&](int samplesPerPixel) {
        PDImageSrc source(image, 1, {1000, 2, 1}, &small, samplesPerPixel);
        const PDImageSrc::Band band = source.Read();
        EXPECT_TRUE(band.isLast && band.rowCount == source.Size().height);
        return std::string(reinterpret_cast<const char*>(band.data), size_t(source.Size().Bytes()));
    };
    EXPECT_EQ(read(3), reduced);
    EXPECT_EQ(small.Used(), 18 + PDImageCache::kEntryCost);
    EXPECT_EQ(read(2), reduced); // this time from the cache
    EXPECT_EQ(read(1), rows);
}

} // namespace
