#include "content/draw/path_record.h"
#include "content/draw/test_draw.h"

namespace {

class Paths : public DrawTest {};

TEST_F(Paths, FillStrokeAndClip) {
    const struct {
        const char *contents, *picture;
    } cases[] = {
        {"1 0 0 rg 1 1 3 2 re f", "............|............|............|............|............|"
                                  ".RRR........|.RRR........|............"},
        // A rectangle made of lines, one that is rotated, and one with a negative width and height.
        {"0 0 1 rg 1 1 m 4 1 l 4 3 l 1 3 l h f",
         "............|............|............|............|............|"
         ".BBB........|.BBB........|............"},
        {"q 0 1 -1 0 5 1 cm 0 g 0 0 2 3 re f Q 0 1 0 rg 8 3 -2 -2 re f",
         "............|............|............|............|............|"
         "..KKK.GG....|..KKK.GG....|............"},
        // A rectangle inside another one, with the even-odd rule, and with the opposite direction.
        {"0 0 5 5 re 1 1 3 3 re f*", "............|............|............|KKKKK.......|K...K.......|"
                                     "K...K.......|K...K.......|KKKKK......."},
        {"0 0 5 5 re 4 1 -3 3 re f", "............|............|............|KKKKK.......|K...K.......|"
                                     "K...K.......|K...K.......|KKKKK......."},
        // The path is filled before it is stroked. The operator b closes it.
        {"1 1 0 rg 1 0 0 RG 1 w 0.5 0.5 m 4.5 0.5 l 4.5 3.5 l 0.5 3.5 l b",
         "............|............|............|............|RRRRR.......|RYYYR.......|RYYYR.......|RRRRR..."
         "...."},
        // Closed upright lines cover whole pixels, and are at least one pixel wide.
        {"0 G 1.6 w 5.7 2.1 m 1.3 2.1 l h S 1 0 0 RG 0.1 w 8.2 0.6 m 8.2 3.4 l h S",
         "............|............|............|............|............|"
         ".KKKKK..R...|.KKKKK..R...|............"},
        // A clip is the area that all clipping paths have in common, which may be empty. It lasts until Q.
        {"q 0 0 6 4 re W n 3 2 9 9 re W* n 0 g 0 0 12 8 re f Q 1 0 0 rg 0 0 1 1 re f",
         "............|............|............|............|...KKK......|...KKK......|............|R......."
         "...."},
        {"0 0 3 3 re W n 20 20 2 2 re W n 0 g 0 0 12 8 re f",
         "............|............|............|............|............|............|............|........"
         "...."},
        {"1 1 m 9 9 l n 0 g 5 0 1 1 re f", "............|............|............|............|............|"
                                           "............|............|.....K......"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(Draw(each.contents), "") << each.contents;
        EXPECT_EQ(Picture(), each.picture) << each.contents;
    }
}

// Thin rectangles are equally thick wherever they are. Boxes do not overlap the next box.
TEST_F(Paths, RectanglesOnWholePixels) {
    for (double x : {0.1, 0.4, 0.6, 0.9}) {
        const std::string left = std::to_string(x + 1), right = std::to_string(x + 5.3);
        Draw("0 g " + left + " 0 1.2 8 re f 1 0 0 rg " + left + " 0 4.3 1 re f 0 0 1 rg " + right +
             " 0 4 1 re f");
        const std::string row = Picture().substr(0, 12), lowest = Picture().substr(7 * 13);
        EXPECT_EQ(std::count(row.begin(), row.end(), 'K'), 2) << x;
        EXPECT_EQ(lowest.find("RB") == std::string::npos, false) << lowest;
    }
}

// Thin lines remain visible, but do not clog small letters.
TEST_F(Paths, ThinLinesAreAsWideAsTheyNeedToBe) {
    SetPort(30, 30);
    const std::string shape = "3 3 m 27 27 l 27.2 26.8 l 3.2 2.8 l ";
    const struct {
        std::string contents;
        double length, width;
    } cases[] = {
        {"0.1 w 3 3 m 27 27 l S", 34, 1},
        {"0.1 w 3 3 m 13 13 l S", 14, 0.5},
        {"0.1 w 3 3 m 3 13 l 13 13 m 13 3 l 3 8 m 13 8 l S", 30, 0.5}, // the letter H
        {"0 w 3 3 m 13 13 l S", 14, 1},
        {"0.1 w [ 1 0 2 1 ] 0 d 3 3 m 13 13 l S", 10.6, 1},
        {"0.1 w [ 0.7 0.2 ] 0 d 1 J 3 3 m 13 13 l S", 14, 0.5},
        {"0.1 w 3 3.2 m 8 3.2 l 13 3.2 l S", 10, 1},
        {"0.1 w 3 3.2 m 13 3.2 l 13 3.6 l S", 10, 1}, // a line, bent at its end by 0.4 pixels
        {"0.1 w 3 13 m 3 3 l 13 3 l S", 20, 1},
        {"0.1 w 1 J 3 13 m 3 3 l 13 3 l S", 20, 0.5},     // the letter L
        {"0.1 w 1 J 3 13 m 3 3 l 7 13 m 7 3 l S", 20, 1}, // a capacitor
        {"0.1 w 1 J 3 3.2 m 7 3.2 l S", 4, 0.5},
        {"0.1 w 1 J 3.5 3.5 m 3.5 3.5 l S", 1, 0.8}, // a round dot
        {"0.1 w 3 3 10 10 re S", 40, 1},
        {"0.1 w 3 3 m 3 3 l 13 3 l 13 13 l 3 13 l 3 3 l s", 40, 1},
        {"0.1 w 13 3 m 3 3 10 10 re 13 3 m s", 40, 1},
        {"0.1 w 3 3 10 10 re f 1 G 3 3 m 13 13 l S", 14, 86.0 / 14}, // the line erases 14 of 100 pixels
        {"0.1 w " + shape + "b", 34, 0.5},
        {"0.1 w " + shape + "f " + shape + "h S", 34, 0.5},
        {"0 w 3 3 m 27 27 l 3 27 m 11 27 l 3 19 l B", 34, 1.3}, // a triangle of 32 pixels, and a line
        {"0.1 w 1 0 0 RG " + shape + "b", 34, 1.5},
        {"0.1 w q " + shape + "W n Q " + shape + "s", 34, 1.5},
        {"0.1 w q 1 g " + shape + "f Q " + shape + "s", 34, 1.5},
        {"0.1 w " + shape + "f BI /W 1 /H 1 /BPC 8 /CS /G ID x EI " + shape + "s", 34, 1.5},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(Draw(each.contents), "");
        double ink = 0;
        for (int y = 0; y < 30; y++)
            for (int x = 0; x < 30; x++) ink += 1 - double(port->At(x, y) >> 8 & 0xFF) / 255;
        EXPECT_NEAR(ink / each.length, each.width, 0.2) << each.contents;
    }
}

// Paths outside the area to be drawn are left out. What a clip hides does not enlarge the marked area.
TEST_F(Paths, AreDrawnWhereTheyAreWanted) {
    const Rect16 left = {0, 0, 4, 8};
    Draw("0 g 1 1 2 2 re f 6 1 2 2 re f 5 0 m 5 8 l S", {.clipRect = &left});
    EXPECT_EQ(Picture().substr(6 * 13), ".KK.........|............");
    Open(Page("0 0 2 2 re W n 0 g 0 0 9 9 re f"));
    PDContentMachineRun(machine, nullptr);
    EXPECT_EQ(machine->changedRect, (Rect16{-1, -1, 3, 3}));
}

// A sharp corner ends in a long tip, which may be the only part of the path in the area to be drawn.
TEST_F(Paths, TipsOfCornersAreNotLeftOut) {
    SetPort(60, 12);
    const std::string arrow = "4 w 0 2 m 20 6 l 0 10 l S";
    const size_t tip = 5 * 61 + 26; // in the middle row
    Draw(arrow);
    const std::string whole = Picture();
    EXPECT_NE(whole[tip], '.');
    const Rect16 right = {26, 0, 60, 12};
    Draw(arrow, {.clipRect = &right});
    EXPECT_EQ(Picture().substr(tip, 34), whole.substr(tip, 34));
}

TEST_F(Paths, TheAreaIsErasedBeforeTheFirstMark) {
    const Rect16 area = {2, 2, 6, 6};
    const struct {
        const char* contents;
        const char* row; // the fourth one from the top
    } cases[] = {{"1 1 1 1 re f", "R......RRR"}, {"0 0 12 8 re f", "KKKKKKKKKK"}, {"", "R......RRR"}};
    for (const auto& each : cases) {
        Open(Page(each.contents));
        port->Color(1, 0, 0);
        port->Rect(0, 0, 12, 8);
        DRWFill(port->port);
        PDContentMachineAttach(
            machine, {.port = port->port, .updateRect = &area, .matrix = &matrix, .flags = kRunErase});
        PDContentMachineRun(machine, nullptr);
        EXPECT_EQ(Picture().substr(3 * 13, 10), each.row) << each.contents;
    }
}

RTBool Collect(PDContentMachine*, PDOperator code, const FixedPoint* p1, const FixedPoint* p2,
               const FixedPoint* p3, RTWord clientData) {
    std::string& text = *reinterpret_cast<std::string*>(clientData);
    text += std::to_string(code);
    for (const FixedPoint* p : {p1, p2, p3})
        if (p) text += "(" + std::to_string(FixedRound(p->h)) + " " + std::to_string(FixedRound(p->v)) + ")";
    return code != op::ClosePath;
}

TEST_F(Paths, Segments) {
    const auto element = [](PDContentMachine* each, PDElementKind kind, int32_t offset, const Fixed*,
                            RTWord data) -> RTBool {
        EXPECT_EQ(kind, kElementPath);
        PDPathEnumSegments(each, static_cast<PDPathRec*>(PDContentMachineGetTextState(each, offset)), Collect,
                           data);
        return true;
    };
    std::string text;
    Open(Page("10 20 30 40 re f 1 2 m 3 4 l 1 2 3 4 5 6 c 1 2 3 4 v 5 6 7 8 y h 9 9 l S"));
    PDContentMachineSetElementProc(machine, element, reinterpret_cast<RTWord>(&text));
    PDContentMachineRun(machine, nullptr);
    EXPECT_EQ(text, "34(10 20)(30 40)29(1 2)28(3 4)7(1 2)(3 4)(5 6)57(1 2)(3 4)61(5 6)(7 8)22");
}

} // namespace
