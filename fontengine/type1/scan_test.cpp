#include "fontengine/type1/scan.h"

#include <gtest/gtest.h>

namespace {

using Contour = std::vector<std::pair<double, double>>;

// Returns the position of the glyph's first pixel, and its pixels as rows of text.
std::string Pixels(const std::vector<Contour>& contours, FEScanConverter::Options options = {}) {
    FEScanConverter scan;
    scan.Start(options);
    for (const Contour& contour : contours) {
        auto at = [&](size_t i) {
            return FixedPoint{FEFixedFrom(contour[i].first), FEFixedFrom(contour[i].second)};
        };
        scan.MoveTo(at(0));
        for (size_t i = 1; i < contour.size(); i++) scan.LineTo(at(i));
        scan.Close();
    }
    FERunShape shape;
    scan.Finish(&shape);
    std::string text = std::to_string(shape.xmin) + "," + std::to_string(shape.ymin);
    FEGlyphBitmap bitmap;
    FEShapePaint(shape, &bitmap, 1);
    for (int y = 0; y < bitmap.height; y++) {
        text += " ";
        for (int x = 0; x < bitmap.width; x++)
            text += bitmap.bits[size_t(y * bitmap.rowBytes + x / 8)] >> (7 - x % 8) & 1 ? '#' : '.';
    }
    return text;
}

Contour Box(double left, double top, double right, double bottom) {
    return {{left, top}, {right, top}, {right, bottom}, {left, bottom}};
}

TEST(ScanConverter, SetsPixelsByTheirCenters) {
    EXPECT_EQ(Pixels({Box(2, 3, 5, 5)}), "2,3 ### ###");
    EXPECT_EQ(Pixels({Box(1.6, 3, 4.4, 5)}), "2,3 ## ##");
    // Overlapping strokes do not make a hole, but a contour in the opposite direction does.
    EXPECT_EQ(Pixels({Box(0, 0, 3, 3), Box(1, 1, 2, 2)}), "0,0 ### ### ###");
    EXPECT_EQ(Pixels({Box(0, 0, 3, 3), {{1, 1}, {1, 2}, {2, 2}, {2, 1}}}), "0,0 ### #.# ###");
    EXPECT_EQ(Pixels({}), "0,0");
}

TEST(ScanConverter, LosesNoHairline) {
    EXPECT_EQ(Pixels({Box(0, 1.6, 4, 1.9)}), "0,1 ####");
    EXPECT_EQ(Pixels({Box(1.6, 0, 1.9, 4)}), "1,0 # # # #");
    // Slanted hairlines have no gaps: every row and column between their ends has a pixel.
    EXPECT_EQ(Pixels({{{0, 0}, {0.3, 0}, {6.3, 2.7}, {6, 2.7}}}), "0,0 ##.... ..###. .....#");
    EXPECT_EQ(Pixels({{{0, 0}, {0, 0.3}, {2.7, 6.3}, {2.7, 6}}}), "0,0 #.. #.. .#. .#. .#. ..#");
}

TEST(ScanConverter, TurnsAndMirrorsPixels) {
    const std::vector<Contour> corner = {Box(0, 0, 3, 1), Box(0, 1, 1, 3)};
    struct Case {
        FEOrientation orient;
        const char* pixels;
    };
    for (auto [orient, pixels] : std::initializer_list<Case>{{{false, false, false}, "0,0 ### #.. #.."},
                                                             {{true, false, false}, "-3,0 ### ..# ..#"},
                                                             {{false, true, false}, "0,-3 #.. #.. ###"},
                                                             {{true, false, true}, "0,-3 #.. #.. ###"}}) {
        FEScanConverter::Options options;
        options.orient = orient;
        EXPECT_EQ(Pixels(corner, options), pixels);
    }
}

TEST(ScanConverter, KeepsThinStrokesThin) {
    // The stroke is 1.4 pixels thick, and covers 2 pixels of each row.
    const std::vector<Contour> diagonal = {{{0.6, 0}, {2.6, 0}, {8.6, 6}, {6.6, 6}}};
    FEScanConverter::Options options;
    options.darken = 0x16A09; // the square root of 2
    EXPECT_NE(Pixels(diagonal, options).find("##"), std::string::npos);
    options.thinStrokes = true;
    EXPECT_EQ(Pixels(diagonal, options), "1,0 ##...... ..#..... ...#.... ....#... .....#.. ......##")
        << "but for its tips";
    const std::vector<Contour> dot = {
        {{0, 0.8}, {0.8, 0}, {2.2, 0}, {3, 0.8}, {3, 2.2}, {2.2, 3}, {0.8, 3}, {0, 2.2}}};
    EXPECT_EQ(Pixels(dot, options), "0,0 ### ### ###") << "no cross";
}

TEST(ScanConverter, KeepsAGapBeforeAStroke) {
    // A bar, and a stroke that ends half a pixel away from it.
    const std::vector<Contour> shapes = {Box(0, 0, 4, 1.05), Box(2.1, 1.49, 3, 4)};
    FEScanConverter::Options options;
    EXPECT_EQ(Pixels(shapes, options), "0,0 #### ..#. ..#. ..#.");
    options.openGaps = true;
    EXPECT_EQ(Pixels(shapes, options), "0,0 #### .... ..#. ..#.");
    // Two feet that nearly touch.
    const auto leg = [](double left, double right, double end) {
        return Contour{{left, 0},  {left + 1, 0}, {left + 1, 2}, {right, 2},
                       {right, 3}, {end, 3},      {end, 2},      {left, 2}};
    };
    EXPECT_EQ(Pixels({leg(1, 3.55, 0), leg(5, 7, 3.8)}, options), "0,0 .#...#. .#...#. ###.###");
    // An arch and its stem belong together, although there is a notch between them.
    EXPECT_EQ(Pixels({{{0, 0},
                       {1, 0},
                       {1.2, 1.1},
                       {1.4, 0},
                       {4, 0},
                       {4, 3},
                       {3, 3},
                       {3, 1},
                       {1, 1.3},
                       {1, 3},
                       {0, 3}}},
                     options),
              "0,0 #### #..# #..#");
}

// A hostile font can have glyphs with thousands of strokes. Drawing them must not take long.
TEST(ScanConverter, CanHandleThousandsOfStrokes) {
    Contour zigzag = {{0, 0}};
    for (int i = 1; i < 99000; i++) zigzag.push_back({i / 1000.0, i % 2});
    EXPECT_EQ(Pixels({zigzag}), "0,0 " + std::string(99, '#'));

    std::vector<Contour> strokes;
    for (int i = 0; i < 15000; i++) strokes.push_back(Box(i + 0.1, 0, i + 0.9, 2));
    FEScanConverter::Options options;
    options.openGaps = true;
    EXPECT_EQ(Pixels(strokes, options), Pixels(strokes)) << "gaps are opened only in letters";
}

} // namespace
