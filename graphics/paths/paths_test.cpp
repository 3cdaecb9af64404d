// Filled and stroked paths, measured by the ink on the page.
#include "graphics/test_port.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>
#include <random>

namespace {

// Reads only the lowest byte of the pixel, which is enough for black on white: 0 gives 1, 255
// gives 0, and 128 gives about 0.5.
double Ink(const TestPort& page, int x, int y) { return 1 - double(page.At(x, y) & 255) / 255; }

// The sum is the covered area in pixels, since a partly covered pixel counts as a fraction.
double AllInk(const TestPort& page) {
    double sum = 0;
    for (int y = 0; y < page.map.bottom; ++y)
        for (int x = 0; x < page.map.right; ++x) sum += Ink(page, x, y);
    return sum;
}

struct Spot {
    double x, y;
};

// Returns the distance from a position to the nearest point of an open line. Callers must repeat
// the first spot at the end if the line is closed. With fewer than two spots, the result is 1e9.
double Distance(const std::vector<Spot>& line, double x, double y) {
    double nearest = 1e9;
    for (size_t i = 0; i + 1 < line.size(); ++i) {
        const double dx = line[i + 1].x - line[i].x, dy = line[i + 1].y - line[i].y,
                     square = dx * dx + dy * dy;
        // t is the nearest position along the segment, from 0 to 1. Two equal spots would cause a
        // division by zero, so their first spot is used.
        const double t =
            square ? std::clamp(((x - line[i].x) * dx + (y - line[i].y) * dy) / square, 0.0, 1.0) : 0;
        nearest = std::min(nearest, std::hypot(x - line[i].x - t * dx, y - line[i].y - t * dy));
    }
    return nearest;
}

// Each step turns by 144 degrees, so the line visits every second corner and crosses itself. It
// goes around the pentagon in the middle twice, which the non-zero rule fills and the even-odd
// rule leaves empty.
void Star(TestPort& page) {
    for (int i = 0; i < 5; ++i) {
        const double angle = i * 4 * M_PI / 5 + 0.3;
        (page.*(i ? &TestPort::Line : &TestPort::Move))(60 + 50 * std::cos(angle), 60 + 50 * std::sin(angle));
    }
    DRWClosePath(page.port);
}

TEST(Paths, CoverTheirArea) {
    // The area of a star with the radius 1, and of the pentagon in its middle.
    const double star = 1.12257, pentagon = 0.34690;
    const struct {
        const char* name;
        double area;
        std::function<void(TestPort&)> draw;
    } cases[] = {
        {"circle", M_PI * 45 * 45, [](TestPort& page) { page.Circle(60.3, 59.6, 45), DRWFill(page.port); }},
        {"triangle without closing", 40.5 * 61.25 / 2,
         [](TestPort& page) {
             // The base is 50.75 - 10.25 = 40.5 wide and the height is 81.75 - 20.5 = 61.25. The
             // third side is missing, and filling has to add it.
             page.Move(10.25, 20.5), page.Line(50.75, 20.5), page.Line(30, 81.75), DRWFill(page.port);
         }},
        {"star", star * 2500, [](TestPort& page) { Star(page), DRWFill(page.port); }},
        {"star with a hole", (star - pentagon) * 2500,
         [](TestPort& page) { Star(page), DRWEOFill(page.port); }},
        {"a circle turning the other way is a hole", M_PI * (50 * 50 - 20 * 20),
         [](TestPort& page) {
             page.Circle(60, 60, 50);
             // Maps x to 120 - x. The second circle keeps its center at 60 but runs the other way,
             // so the two directions cancel inside it under the non-zero rule.
             const FixedMatrix mirror = {-kFixedOne, 0, 0, kFixedOne, IntToFixed(120), 0};
             DRWConcat(page.port, &mirror, 0);
             page.Circle(60, 60, 20);
             DRWFill(page.port);
         }},
        {"two parts with a common side have no seam", 81 * 70.5,
         [](TestPort& page) {
             // The common side runs from (91, 10.25) to (10, 80.75), and the two triangles go
             // along it in opposite directions. It passes through the pixel (50, 45), which must
             // still be completely black.
             page.Move(10, 10.25), page.Line(91, 10.25), page.Line(10, 80.75), DRWClosePath(page.port);
             page.Move(91, 10.25), page.Line(91, 80.75), page.Line(10, 80.75), DRWClosePath(page.port);
             DRWFill(page.port);
             EXPECT_EQ(page.At(50, 45), 0u);
         }},
        {"partly outside", 120 * 120 / 2.0,
         [](TestPort& page) {
             // The long side lies on x + y = 120, the diagonal of the page, so exactly half of the
             // page is covered. The corners are far outside.
             page.Move(-900, 1020), page.Line(-900, -900), page.Line(1020, -900), DRWFill(page.port);
         }},
        {"a ring", 2 * M_PI * 40 * 7,
         [](TestPort& page) {
             DRWSetLineWidth(page.port, IntToFixed(7)), page.Circle(60, 60, 40), DRWStroke(page.port);
         }},
    };
    for (const auto& item : cases) {
        TestPort page(120, 120);
        item.draw(page);
        // Allows an error of 0.3 percent and one more pixel, because curves are drawn as short
        // lines and coverage is rounded to bytes.
        EXPECT_NEAR(AllInk(page), item.area, item.area * 0.003 + 1) << item.name;
    }
}

// Each rectangle begins where the one before it ends, at a fraction of a pixel. Rounded in the
// same way, the common sides must meet. Only red differs between the colors, so green 0 and blue
// 255 show that no white has been mixed in.
TEST(Paths, NeighboringRectanglesNeitherOverlapNorGape) {
    TestPort page(200, 40);
    for (int i = 0; i < 25; ++i) {
        page.Color(i / 25.0, 0, 1);
        page.Rect(10 + i * 7.13, 5.4, 7.13, 20.2);
        DRWFill(page.port);
    }
    for (int x = 10; x < 188; ++x) {
        EXPECT_EQ(page.At(x, 5) & 0xFFFF, 0xFFu) << x; // one of the colors, not mixed with white
        EXPECT_EQ(page.At(x, 25) & 0xFFFF, 0xFFu) << x;
    }
    // The sides at 5.4 and 25.6 round to 5 and 26, so the rows 5 to 25 are filled and the rows 4
    // and 26 stay white.
    EXPECT_EQ(page.At(20, 4), 0xFFFFFFu);
    EXPECT_EQ(page.At(20, 26), 0xFFFFFFu);
}

// The lines are 100 pixels long at every angle, with a width of 0 or nearly 0. If they are drawn
// about one pixel wide, their ink is close to 100.
TEST(Paths, NothingIsTooThinToBeSeen) {
    for (int degrees = 0; degrees < 180; degrees += 7) {
        TestPort page(120, 120);
        DRWSetLineWidth(page.port, degrees % 2 ? 0 : 100);
        const double x = 50 * std::cos(degrees * M_PI / 180), y = 50 * std::sin(degrees * M_PI / 180);
        page.Move(60 - x, 60 - y), page.Line(60 + x, 60 + y), DRWStroke(page.port);
        EXPECT_GT(AllInk(page), 98) << degrees;
    }
    TestPort page(40, 40);
    page.Rect(3.3, 7.6, 30, 0.01), DRWFill(page.port);
    page.Rect(20.9, 10, 0.2, 20), DRWFill(page.port);
    // The first rectangle becomes 30 by 1 pixels and the second 1 by 20. They do not overlap, so
    // the sum is 30 + 20.
    EXPECT_NEAR(AllInk(page), 50, 0.01);
}

TEST(Paths, FineLinesArePalerThanAPixel) {
    struct Drawn {
        double ink;
        std::vector<uint8_t> bytes;
    };
    // Draws 180 pixels of lines, with DRWStroke if `thinnest` is 0.
    const auto draw = [](double width, Fixed thinnest, int isSmooth) {
        TestPort page(120, 120);
        DRWSetAntiAliasPolicy(page.port, 1, isSmooth);
        DRWSetLineWidth(page.port, DoubleToFixed(width));
        // The first line is 80 pixels long. The second goes 60 across and 80 down, which makes
        // 100.
        page.Move(10.3, 20.2), page.Line(90.3, 20.2);
        page.Move(20.6, 30.1), page.Line(80.6, 110.1);
        thinnest ? DRWStrokeFine(page.port, thinnest) : DRWStroke(page.port);
        return Drawn{AllInk(page), page.bytes};
    };
    // With the smallest limit, the ink follows the width: 0.1 gives 18. With a limit of one half,
    // 0.1 and 0.3 both give 90, while 0.7 keeps its 126. Without smoothing, the limit must make no
    // difference.
    for (const double width : {0.1, 0.3, 0.7}) {
        EXPECT_NEAR(draw(width, 1, 1).ink, 180 * width, 2) << width;
        EXPECT_NEAR(draw(width, kFixedHalf, 1).ink, 180 * std::max(width, 0.5), 2) << width;
        EXPECT_EQ(draw(width, 1, 0).bytes, draw(width, 0, 0).bytes) << "fine lines would have gaps";
    }
    // A line of 3 pixels is above the limit, so both ways of stroking must give the same bytes.
    EXPECT_EQ(draw(3, 1, 1).bytes, draw(3, 0, 1).bytes);
}

// With stroke adjustment, widths are rounded to whole pixels but not below one, and no pixel may
// be gray.
TEST(Paths, AdjustedLinesFillWholePixels) {
    const struct {
        double width;
        int pixels;
    } cases[] = {{0.3, 1}, {1.2, 1}, {1.6, 2}, {3.1, 3}};
    for (const auto& item : cases) {
        TestPort page(100, 100);
        DRWSetLineWidth(page.port, DoubleToFixed(item.width));
        page.Rect(10.3, 12.8, 70, 60.6), DRWStroke(page.port);              // a frame
        page.Move(20.7, 30.2), page.Line(60.7, 30.2), DRWStroke(page.port); // a rule
        for (int y = 0; y < 100; ++y)
            for (int x = 0; x < 100; ++x)
                ASSERT_TRUE(page.At(x, y) == 0 || page.At(x, y) == 0xFFFFFF) << x << " " << y;
        // Column 40 crosses the top of the frame, the rule and the bottom of the frame, so it
        // holds three times the width of a line.
        double column = 0;
        for (int y = 0; y < 100; ++y) column += Ink(page, 40, y);
        EXPECT_EQ(column, 3 * item.pixels) << item.width;
    }
}

// Each list names the corners in the order in which they are drawn. Repeats at the start, in the
// middle, at the end, and of the first corner before closing must all give the same bytes as the
// plain frame.
TEST(Paths, RepeatedPointsLeaveAdjustedLinesStraight) {
    constexpr Spot kCorners[] = {{10.3, 12.8}, {80.3, 12.8}, {80.3, 73.4}, {10.3, 73.4}};
    const auto frame = [&](const std::vector<int>& corners) {
        TestPort page(100, 100);
        page.Move(kCorners[corners[0]].x, kCorners[corners[0]].y);
        for (size_t i = 1; i < corners.size(); ++i) page.Line(kCorners[corners[i]].x, kCorners[corners[i]].y);
        DRWClosePath(page.port), DRWStroke(page.port);
        return page.bytes;
    };
    for (const std::vector<int>& corners :
         {std::vector{0, 0, 1, 2, 3}, {0, 1, 1, 1, 2, 3}, {0, 1, 2, 3, 3}, {0, 1, 2, 3, 0, 0, 0}})
        EXPECT_TRUE(frame(corners) == frame({0, 1, 2, 3})) << testing::PrintToString(corners);
}

// With round joins and caps, a stroke must cover all pixels within half its width of the line, and no others.
TEST(Paths, StrokesAreWhereTheyShouldBe) {
    // A fixed seed repeats the same shapes in each run, so that a failure can be found again by
    // its round.
    std::mt19937 random(3);
    for (int round = 0; round < 60; ++round) {
        auto between = [&](double low, double high) {
            return std::uniform_real_distribution<>(low, high)(random);
        };
        std::vector<Spot> line;
        // Long segments with sharp corners, or segments that are short for the pen.
        const double step = round % 2 ? 60 : 3;
        for (int i = 0; i < (round % 2 ? 5 : 40); ++i)
            line.push_back(i == 0 ? Spot{between(40, 80), between(40, 80)}
                                  : Spot{std::clamp(line.back().x + between(-step, step), 25.0, 95.0),
                                         std::clamp(line.back().y + between(-step, step), 25.0, 95.0)});
        // Half the width is at most 12 and the spots stay between 25 and 95, so the strokes do not
        // reach the sides of the page.
        const double width = between(2, 24);
        const bool closed = round % 3 == 0;

        TestPort page(120, 120);
        DRWSetLineWidth(page.port, DoubleToFixed(width));
        DRWSetLineJoin(page.port, 1);
        DRWSetLineCap(page.port, 1);
        // Adjustment would move the line to whole pixels, away from the position that Distance
        // measures.
        DRWSetStrokeAdjust(page.port, 0);
        for (const Spot& spot : line)
            (page.*(&spot == &line[0] ? &TestPort::Move : &TestPort::Line))(spot.x, spot.y);
        // Distance knows only the listed segments, so the closing one is added for it.
        if (closed) DRWClosePath(page.port), line.push_back(line[0]);
        DRWStroke(page.port);

        for (int y = 0; y < 120; ++y) {
            for (int x = 0; x < 120; ++x) {
                const double outside = Distance(line, x + 0.5, y + 0.5) - width / 2;
                // A corner of a pixel is about 0.71 from its center. Beyond 0.85, a pixel lies
                // completely inside or outside, with some room for round parts made of short
                // lines, so its ink must be exactly 1 or 0.
                if (std::abs(outside) < 0.85) continue;
                ASSERT_EQ(Ink(page, x, y), outside < 0) << round << ": " << x << " " << y;
            }
        }
    }
}

// The corner is slightly too sharp for a miter, which would be 100 pixels long. One of the control points is
// in the same place as an end of the curve.
TEST(Paths, MitersDependOnTheExactEndsOfCurves) {
    // In both cases the curve reaches `end` from the direction of `control`, and the next line
    // leaves at an angle of about 11.4 degrees.
    const Spot start = {10, 310}, control = {394.4, 368.4}, end = {179.6, 89.2};
    for (const auto& [first, last] : {std::pair(start, control), std::pair(control, end)}) {
        TestPort page(320, 320);
        DRWSetLineWidth(page.port, IntToFixed(20));
        page.Move(start.x, start.y), page.Curve(first.x, first.y, last.x, last.y, end.x, end.y);
        page.Line(368, 253.2);
        DRWStroke(page.port);
        // The first pixel is within the stroke near the corner. The second is about 40 pixels
        // beyond it, where a miter would pass.
        EXPECT_EQ(Ink(page, 182, 92), 1);
        EXPECT_EQ(Ink(page, 152, 60), 0) << last.x;
    }
}

// The first control point is not exactly in the same place as the start of the curve, because its coordinates
// were rounded.
TEST(Paths, RoundedControlPointsMakeNoSpikes) {
    TestPort page(200, 200);
    DRWSetLineWidth(page.port, IntToFixed(20));
    // The first control point lies slightly behind the start, while the curve really leaves to the
    // upper right. Taken literally, it would turn the pen around; the pixel (82, 115), behind the
    // start, must therefore stay white.
    page.Move(100, 100), page.Curve(99.99, 100.004, 153, 33, 180, 73);
    DRWStroke(page.port);
    EXPECT_EQ(Ink(page, 104, 95), 1);
    EXPECT_EQ(Ink(page, 82, 115), 0);
}

TEST(Paths, PensFollowTheMatrix) {
    TestPort page(200, 100);
    // x is stretched by 4 and y is not. The pen of 4 units becomes 16 pixels across for upright
    // sides and stays 4 pixels for level ones: the left side at 40 covers 32 to 48, the top at 20
    // covers 18 to 22.
    const FixedMatrix wide = {IntToFixed(4), 0, 0, kFixedOne, 0, 0};
    DRWConcat(page.port, &wide, 0);
    DRWSetLineWidth(page.port, IntToFixed(4));
    page.Rect(10, 20, 30, 60), DRWStroke(page.port);
    const struct {
        int x, y;
        bool ink;
    } spots[] = {{32, 50, true},  {47, 50, true},  {48, 50, false},  {31, 50, false},   // 16 pixels across
                 {100, 18, true}, {100, 21, true}, {100, 17, false}, {100, 22, false}}; // 4 down
    for (const auto& spot : spots) EXPECT_EQ(Ink(page, spot.x, spot.y), spot.ink) << spot.x << " " << spot.y;
}

TEST(Paths, OnlyRoundEndsMakeADotOfNothing) {
    for (int cap : {0, 1, 2}) {
        TestPort page(20, 20);
        DRWSetLineCap(page.port, cap);
        DRWSetLineWidth(page.port, IntToFixed(8));
        page.Move(10, 10), page.Line(10, 10), DRWStroke(page.port);
        // A line without length has no direction for the other two caps, so only the round one
        // leaves ink.
        EXPECT_EQ(Ink(page, 10, 10), cap == 1) << cap;
    }
}

TEST(Paths, ALineBackToItsStartHasJoinsButNoCaps) {
    for (int cap : {0, 1, 2}) {
        for (int join : {0, 1, 2}) {
            TestPort page(60, 30);
            DRWSetLineCap(page.port, cap);
            DRWSetLineJoin(page.port, join);
            DRWSetLineWidth(page.port, DoubleToFixed(8.5));
            DRWSetStrokeAdjust(page.port, 0);
            page.Move(20, 15), page.Line(40, 15), DRWClosePath(page.port), DRWStroke(page.port);
            // Both turns are half circles. Round joins add half a disc at each end, together one
            // disc with the radius 4.25; the other joins add nothing, whatever the cap.
            const double ends = join == 1 ? M_PI * 4.25 * 4.25 : 0;
            EXPECT_NEAR(AllInk(page), 20 * 8.5 + ends, 2) << cap << join;
        }
    }
    const auto inkOfDash = [](int length, int phase, bool closed) {
        TestPort page(90, 70);
        // The closed line is about 121 pixels long, there and back, so the pattern fits it once.
        // With a dash of 37 and a phase of 25, 12 pixels come at the start and 25 at the end. Both
        // lie over the same place, so the ink is that of a single dash of 25.
        const Fixed lengths[] = {IntToFixed(length), IntToFixed(121 - length)};
        DRWSetLineDash(page.port, IntToFixed(phase), 2, lengths);
        DRWSetLineWidth(page.port, IntToFixed(30));
        page.Move(20, 30), page.Line(80, 38);
        if (closed) DRWClosePath(page.port);
        DRWStroke(page.port);
        return AllInk(page);
    };
    // The dash begins 25 pixels before the end of the closed line, and continues for 12 pixels at its start.
    EXPECT_NEAR(inkOfDash(37, 25, true), inkOfDash(25, 0, false), 20);
}

TEST(Paths, Dashes) {
    // Caps of type 2 add 2 pixels at each end: {6, 14} gives five dashes of 10 by 4 pixels, and
    // {0, 10} gives ten squares of 16 pixels, both beginning at 8. {3, 2, 5} repeats after 20, so
    // the phase of 10000 has no effect, and half of the line is drawn. {0, 0} gives a solid line.
    const struct {
        std::vector<int> lengths;
        double phase;
        int cap;
        double ink; // expected for a line of 100 by 4 pixels that begins at 10
        int first;  // the first pixel with ink
    } cases[] = {
        {{}, 0, 0, 400, 10},       {{10}, 0, 0, 200, 10},      {{10}, 4, 0, 200, 10},
        {{5, 15}, -5, 0, 100, 15}, {{10, 10}, 30, 0, 200, 20}, {{6, 14}, 0, 2, 200, 8},
        {{0, 10}, 0, 2, 160, 8},   {{0, 0}, 0, 0, 400, 10},    {{3, 2, 5}, 1e4, 0, 200, 10},
    };
    for (const auto& item : cases) {
        TestPort page(130, 20);
        std::vector<Fixed> lengths;
        for (int length : item.lengths) lengths.push_back(IntToFixed(length));
        DRWSetLineDash(page.port, DoubleToFixed(item.phase), int32_t(lengths.size()), lengths.data());
        DRWSetLineCap(page.port, item.cap);
        DRWSetLineWidth(page.port, IntToFixed(4));
        page.Move(10, 10), page.Line(110, 10), DRWStroke(page.port);
        EXPECT_NEAR(AllInk(page), item.ink, 0.5) << testing::PrintToString(item.lengths) << item.phase;
        int first = 0;
        while (first < 130 && Ink(page, first, 10) < 0.5) ++first;
        EXPECT_EQ(first, item.first) << testing::PrintToString(item.lengths) << item.phase;
    }

    // A line that was drawn at a huge scale, and is stroked at another one.
    TestPort huge(50, 20);
    // Three scalings make the line about 2e18 pixels long. With a pattern of 2 after the matrix is
    // reset, that is far more than kMostPatterns, so a solid line is expected instead of a very
    // long loop.
    const Fixed large = IntToFixed(32767), dash = kFixedOne;
    for (int i = 0; i < 3; i++) DRWScale(huge.port, large, kFixedOne);
    huge.Move(-32000, 10), huge.Line(32000, 10);
    const FixedMatrix identity = {kFixedOne, 0, 0, kFixedOne, 0, 0};
    DRWSetMatrix(huge.port, &identity);
    DRWSetLineDash(huge.port, 0, 1, &dash);
    DRWStroke(huge.port);
    EXPECT_GT(AllInk(huge), 0);

    TestPort page(50, 50);
    // A negative length is refused. Reading the error also clears it, so the second call returns
    // 0.
    const Fixed bad[] = {IntToFixed(3), -1};
    DRWSetLineDash(page.port, 0, 2, bad);
    EXPECT_EQ(DRWGetError(page.port), kDRWErrorArgument);
    EXPECT_EQ(DRWGetError(page.port), 0);
}

} // namespace
