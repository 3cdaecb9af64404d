// Draws the test sheet. Each cell shows something that can go wrong on a page.
#include "tools/drawsheet/hand.h"

#include <cmath>

namespace {

// Calls `draw` with the origin moved to (x, y), and then restores the graphics state.
template <class Draw> void Cell(Hand& hand, double x, double y, Draw&& draw) {
    // Colors, widths, dashes and clips that `draw` sets end with the cell, while those set before
    // the call are still in force inside.
    hand.Save();
    hand.Concat(1, 0, 0, 1, x, y);
    draw();
    hand.Restore();
}

// Adds a five-pointed star to the path but does not paint it. Each point lies 144 degrees after
// the last, starting at (0, -radius), so the lines cross and wind twice around the middle. The
// even-odd rule therefore leaves a hole there, and the other rule fills it.
void Star(Hand& hand, double radius) {
    for (int i = 0; i < 5; ++i) {
        const double angle = i * 4 * M_PI / 5 - M_PI / 2, x = radius * std::cos(angle),
                     y = radius * std::sin(angle);
        i ? hand.Line(x, y) : hand.Move(x, y);
    }
    hand.Close();
}

Photo Rings(int width, int height) {
    Photo photo = {width, height, {}};
    for (int y = 0; y < height; ++y) {
        for (int x = 0; x < width; ++x) {
            const double u = double(x) / width, v = double(y) / height;
            // Divides the photo into 16 by 16 blocks and makes the diagonals white whose block
            // numbers add up to 0, 8, 16 or 24. At 640 by 480, the pixel (320, 0) lies in block 8
            // + 0 and is white.
            const bool white = (x * 16 / width + y * 16 / height) % 8 == 0;
            // Rings around the center, between 0 and 254, so the value fits into a byte.
            const double wave = 127 + 127 * std::sin(60 * std::hypot(u - 0.5, v - 0.5));
            for (double level : {255 * u, 255 * v, wave})
                photo.samples.push_back(uint8_t(white ? 255 : level));
        }
    }
    return photo;
}

void Lines(Hand& hand) {
    for (int style = 0; style < 3; ++style) { // joins and caps, with a thin white line in the middle
        Cell(hand, 110 * style, 0, [&] {
            hand.Join(style);
            hand.Cap(style);
            // Stroke uses up the path, so it is built anew for each width. The thin line comes
            // second to lie on top.
            for (double width : {14.0, 1.0}) {
                hand.Width(width);
                width > 1 ? hand.Color(0.2, 0.3, 0.6) : hand.Color(1, 1, 1);
                hand.Move(20, 80.3), hand.Line(60, 20.2), hand.Line(100, 80.7), hand.Stroke();
            }
        });
    }
    Cell(hand, 350, 20, [&] { // lines from 0.2 to 2.6 pixels wide
        // Thirteen lines fan out from one point in steps of 7.5 degrees, from 0 to 90.
        for (int i = 0; i <= 12; ++i) {
            hand.Width(0.2 + i * 0.2);
            hand.Move(0, 0), hand.Line(80 * std::cos(i * M_PI / 24), 80 * std::sin(i * M_PI / 24)),
                hand.Stroke();
        }
    });
    Cell(hand, 450, 0, [&] {
        hand.Color(0.7, 0.1, 0.1);
        // Round caps add 3 at both ends of a dash, so 12 on and 10 off appear as 18 and 4.
        hand.Width(6), hand.Cap(1), hand.Dash({12, 10}, 0);
        hand.Move(0, 80), hand.Curve(30, -20, 90, 120, 130, 20), hand.Stroke();
        hand.Color(0, 0.4, 0);
        // The phase of 2 shortens the first dash from 5 to 3.
        hand.Width(2), hand.Cap(0), hand.Dash({5, 3}, 2);
        hand.Circle(170, 50, 30), hand.Stroke();
        // Dashes of length 0 with round caps become dots 4 wide, one every 6 units, which makes 10
        // for each side of the square.
        hand.Width(4), hand.Cap(1), hand.Dash({0, 6}, 0);
        hand.Rect(220, 20, 60, 60), hand.Stroke();
    });
    Cell(hand, 600, 110, [&] { // a table and two frames, which must be sharp and even
        hand.Width(0.5);
        // The ends fit the grid: 9 * 8.3 = 74.7, and 9 * 11.1 is just below 100.
        for (int i = 0; i < 10; ++i) {
            hand.Move(0, i * 8.3), hand.Line(100, i * 8.3);
            hand.Move(i * 11.1, 0), hand.Line(i * 11.1, 74.7);
        }
        hand.Stroke();
        hand.Width(1.4), hand.Rect(120.3, 2.6, 40, 30), hand.Stroke();
        hand.Width(3), hand.Rect(120.3, 42.6, 40, 30), hand.Stroke();
    });
    Cell(hand, 480, 320, [&] { // a wide pen in narrow bends
        hand.Width(20), hand.Join(1), hand.Color(0.5, 0.2, 0.2);
        hand.Move(0, 80), hand.Curve(20, -20, 30, -20, 40, 80), hand.Line(80, 10), hand.Line(85, 80),
            hand.Stroke();
        hand.Width(1), hand.Color(0, 0, 0.6);
        hand.Move(120, 80);
        for (int i = 0; i < 150; ++i) hand.Line(120 + i, 50 + 25 * std::sin(i * 0.15));
        hand.Stroke();
    });
}

void Areas(Hand& hand) {
    hand.Color(0.9, 0.6, 0);
    Cell(hand, 60, 150, [&] { Star(hand, 45), hand.Fill(); });
    Cell(hand, 170, 150, [&] { Star(hand, 45), hand.Fill(true); });
    hand.Color(0.1, 0.5, 0.5);
    hand.Circle(260, 150, 40), hand.Fill();
    Cell(hand, 360, 150, [&] {
        // The matrix still holds at the stroke, so the pen is flattened too: the ring is 16 wide
        // at the sides but only 6.4 at the top and bottom.
        hand.Concat(1, 0, 0, 0.4, 0, 0);
        hand.Width(16), hand.Circle(0, 0, 40), hand.Stroke();
    });
    for (int i = 0; i < 20; ++i) { // there must be no gaps between these rectangles
        hand.Color(i / 20.0, 0.5, 1 - i / 20.0);
        // Neighbors share an edge that mostly falls inside a pixel, such as 437.3, where smoothing
        // could let the background through.
        hand.Rect(430 + i * 7.3, 110, 7.3, 80), hand.Fill();
    }
    hand.Color(0, 0, 0);
    for (int size = 0; size < 6; ++size) { // small shapes like letters
        Cell(hand, 230, 330 + size * 13.3, [&] {
            const double scale = 0.2 + 0.05 * size;
            hand.Concat(scale, 0, 0, scale, 0, 0);
            for (int i = 0; i < 12; ++i) {
                // The shifts add up within the row, 40 scaled units for each shape, until the cell
                // restores the matrix.
                hand.Concat(1, 0, 0, 1, 40, 0);
                hand.Move(0, 30), hand.Curve(0, 0, 30, 0, 30, 30), hand.Line(24, 30),
                    hand.Curve(24, 8, 6, 8, 6, 30);
                hand.Close(), hand.Fill();
            }
        });
    }
}

void Clips(Hand& hand) {
    Cell(hand, 70, 260, [&] {
        hand.Circle(0, 0, 45), hand.Clip();
        hand.Color(0.8, 0.8, 0.2);
        hand.Rect(-70, -60, 200, 200), hand.Fill();
        // Clips only ever shrink, so this one is intersected with the circle. The corners of the
        // square are about 42 from the center, within the radius of 45, so the lines below show in
        // the whole square.
        hand.Rect(-30, -30, 60, 60), hand.Clip();
        hand.Color(0.1, 0.1, 0.8);
        hand.Width(2);
        for (int i = 0; i < 20; ++i) hand.Move(-50, i * 6 - 50), hand.Line(70, i * 6 - 30);
        hand.Stroke();
    });
    Cell(hand, 190, 260, [&] {
        // The even-odd clip leaves out the middle of the star, and the circle of radius 40 does
        // not reach its tips.
        Star(hand, 50), hand.Clip(true);
        hand.Color(0, 0.5, 0);
        hand.Circle(0, 0, 40), hand.Fill();
    });
}

void Images(Hand& hand) {
    const Photo large = Rings(640, 480), small = Rings(16, 12);
    const double cosine = std::cos(0.4), sine = std::sin(0.4);
    // Each matrix maps the unit square to its place on the sheet. The first covers 260 to 390
    // across and 210 to 308 down, the fifth makes a quarter turn and the sixth a half turn. The
    // small photo is enlarged strongly, which shows how pixels are smoothed.
    const struct {
        const Photo& photo;
        double matrix[6];
    } places[] = {
        {large, {130, 0, 0, 98, 260, 210}},
        {small, {130, 0, 0, 98, 400, 210}},
        {large, {110 * cosine, 110 * sine, -80 * sine, 80 * cosine, 600, 210}},
        {small, {50 * cosine, 50 * sine, -70 * sine, 70 * cosine, 740, 210}},
        {large, {0, 80, -80, 0, 100, 330}},
        {large, {-80, 0, 0, -80, 200, 410}},
    };
    for (const auto& place : places) {
        const double* m = place.matrix;
        // The cell has no offset. It is there to undo the matrix before the next photo.
        Cell(hand, 0, 0, [&] { hand.Concat(m[0], m[1], m[2], m[3], m[4], m[5]), hand.Image(place.photo); });
    }
}

} // namespace

// Expects a fresh hand with black color and solid lines, because some cells of Lines set neither.
void DrawSheet(Hand& hand) {
    Lines(hand);
    Areas(hand);
    Clips(hand);
    Images(hand);
}
