// Painting, at once and at idle time, and scrolling.
#include "viewer/view/test_views.h"

#include "platform/control/clock.h"
#include "viewer/base/idle.h"
#include "viewer/view/region.h"
#include "viewer/view/scroll_view.h"

using namespace viewer;
using Paints = std::vector<Probe::Paint>;

class UpdateTest : public ViewTest {
protected:
    // The first painting is finished and forgotten before idle drawing is set, so `paints` holds
    // only what the test causes. `left` places several probes side by side.
    void Show(Probe& probe, bool idleDraw, int32_t left = 0) {
        probe.Create(stage, {left, 0, left + 100, 100});
        Idle();
        probe.paints.clear();
        UIViewEnableIdleDraw(probe.view, idleDraw);
    }

    // Paints at once rather than waiting for idle time. With idle drawing on, this draws the first
    // slice.
    static void Repaint(Probe& probe) {
        UIViewInvalidateAll(probe.view);
        UIViewUpdate(probe.view);
    }

    static void Tick() {
        // Gives the drawing procedure, which is registered with a period of one tick, time to
        // become due again.
        platform::Wait(16);
        UIAppIdle();
    }

    // Makes the view fill itself completely each time, but report only 40 more rows as finished. The clip
    // must protect the earlier rows.
    static void DrawInBands(Probe& probe, std::vector<uint32_t> colors) {
        // The colors are captured by value, because the parameter is gone when the view is drawn.
        // The probe is captured by reference and must outlive the callback.
        probe.draw = [&probe, colors](const UIRect32& update, int32_t) {
            const UIRect32 band = {update.left, update.top, update.right, update.top + 40};
            // The current call is already in `paints`, so the first one uses colors[0]. After the
            // last color, the list starts again.
            Fill(probe.view, Aperture(probe.view), colors[(probe.paints.size() - 1) % colors.size()]);
            UIViewValidateRect(probe.view, &band);
            // For 100 rows the bands end at 40, 80 and 120, so the third call reports that the
            // view is complete.
            return band.bottom >= update.bottom;
        };
    }
};

TEST_F(UpdateTest, IdleDrawingGoesOnWithWhatIsLeft) {
    Probe probe;
    Show(probe, true);
    DrawInBands(probe, {kRed, kBlue, kBlack});
    Repaint(probe);
    EXPECT_FALSE(UIViewIsValid(probe.view));
    // Repaint has drawn the first slice, and two ticks draw the others. The third tick shows that
    // nothing is drawn after that.
    for (int i = 0; i < 3; i++) Tick();
    EXPECT_EQ(probe.paints, (Paints{{{0, 0, 100, 100}, kDrawFresh},
                                    {{0, 40, 100, 100}, kDrawContinue},
                                    {{0, 80, 100, 100}, kDrawContinue}}));
    // Red and blue keep 40 rows of 100 pixels each, and black gets the last 20. More black would
    // mean that the clip did not protect finished rows.
    EXPECT_EQ(CountIn(probe.view, kRed), 4000);
    EXPECT_EQ(CountIn(probe.view, kBlue), 4000);
    EXPECT_EQ(CountIn(probe.view, kBlack), 2000);
    EXPECT_TRUE(UIViewIsValid(probe.view) && UIViewIdleListIsEmpty());
}

TEST_F(UpdateTest, EqualViewsTakeTurnsAfterTheUrgentOne) {
    Probe probes[3];
    std::string order;
    for (int i = 0; i < 3; i++) Show(probes[i], true, 100 * i);
    for (int i = 0; i < 3; i++) {
        probes[i].draw = [&, i](const UIRect32&, int32_t) {
            order += char('a' + i);
            // Each view needs three slices.
            return probes[i].paints.size() == 3;
        };
        Repaint(probes[i]);
    }
    // Moves the third view to the front of the waiting list, as the others have a lower priority.
    UIViewSetPriority(probes[2].view, 12);
    for (int i = 0; i < 8; i++) Tick();
    // The three calls of Repaint give "abc". The urgent view then draws its two remaining slices,
    // "cc", and the equal ones alternate, "abab". That takes six of the eight ticks.
    EXPECT_EQ(order, "abcccabab");
}

TEST_F(UpdateTest, APaintThatArrivesWhileDrawingIsNotLost) {
    // The two modes keep the request in different ways: without idle drawing, Paint invalidates
    // the missed region after DoDraw, and with it, the view stays in the waiting list.
    for (bool idleDraw : {false, true}) {
        Probe probe;
        Show(probe, idleDraw);
        const UIRect32 first = {0, 0, 10, 10}, second = {50, 50, 70, 70};
        probe.draw = [&](const UIRect32&, int32_t) {
            Fill(probe.view, Aperture(probe.view), kRed);
            // The second call must not invalidate again, or the painting would go on without end.
            if (probe.paints.size() > 1) return true;
            UIViewInvalidateRect(probe.view, &second);
            UIViewUpdate(probe.view);
            EXPECT_EQ(probe.paints.size(), 1u) << "DoDraw never meets itself";
            return true;
        };
        UIViewInvalidateRect(probe.view, &first);
        Pass(200);
        EXPECT_EQ(probe.paints.size(), 2u);
        // Each call fills the whole aperture, but the clip admits only the two rectangles, 100 and
        // 400 pixels.
        EXPECT_EQ(CountIn(probe.view, kRed), 10 * 10 + 20 * 20);
    }
}

TEST_F(UpdateTest, SwitchingIdleDrawingOffFinishesItUnlessTheClassFails) {
    Probe probe, failing;
    Show(probe, true);
    Show(failing, true, 100);
    DrawInBands(probe, {kRed});
    // Raise leaves the function by an error, so no value is returned. DrawThroughClass turns the
    // error into Drawn::Failed.
    failing.draw = [](const UIRect32&, int32_t) -> bool { Raise(kErrorBadParameter); };
    for (Probe* each : {&probe, &failing}) {
        UIViewInvalidateAll(each->view);
        UIViewEnableIdleDraw(each->view, false);
    }
    // Switching off draws the bands that end at rows 40, 80 and 100 without any tick. The failing
    // view is given up, so the list is empty as well.
    EXPECT_EQ(probe.paints.size(), 3u);
    EXPECT_TRUE(UIViewIsValid(probe.view));
    EXPECT_TRUE(UIViewIdleListIsEmpty());
}

TEST_F(UpdateTest, WhatIsStillToBeDrawnScrollsWithTheView) {
    Probe probe;
    Show(probe, true);
    const UIRect32 area = {0, 0, 100, 1000};
    UIViewSetScrollArea(probe.view, &area);
    DrawInBands(probe, {kRed, kBlue, kBlue});
    Repaint(probe);
    // Rows 40 to 100 are still to be drawn. Scrolling by 10 uncovers rows 100 to 110, and the two
    // parts join to 40 to 110. As a new update has been registered, the pass is kDrawFresh again.
    UIViewScroll(probe.view, 0, 10);
    Pass(200);
    EXPECT_EQ(probe.paints.at(1), (Probe::Paint{{0, 40, 100, 110}, kDrawFresh}));
    // Of the 40 red rows, 10 have been scrolled out of sight. The other 70 visible rows are blue.
    EXPECT_EQ(CountIn(probe.view, kRed), 3000);
    EXPECT_EQ(CountIn(probe.view, kBlue), 7000);
}

TEST_F(UpdateTest, AScrollStepDrawsOnlyTheUncoveredStrip) {
    Probe probe;
    Show(probe, false);
    const UIRect32 area = {0, 0, 500, 500};
    UIViewSetScrollArea(probe.view, &area);
    probe.color = kRed;
    const struct {
        // The strips are in the coordinates of the scroll area. The last step asks for far more
        // than there is and is clamped to row 0, so it uncovers just 30 rows.
        int32_t dx, dy;
        UIRect32 strip;
    } steps[] = {{0, 30, {0, 100, 100, 130}}, {20, 0, {100, 30, 120, 130}}, {0, -999, {20, 0, 120, 30}}};
    for (const auto& step : steps) {
        UIViewScroll(probe.view, step.dx, step.dy);
        Idle();
        // Takes the list and leaves an empty one for the next step.
        EXPECT_EQ(std::exchange(probe.paints, {}), (Paints{{step.strip, kDrawAll}}));
    }
    // White is what was visible from the start and never left the view: columns 20 to 100 and rows
    // 30 to 100.
    EXPECT_EQ(CountIn(probe.view, kWhite), 80 * 70);

    UIViewBeginSuspend(probe.view);
    UIViewScroll(probe.view, 1, 1);
    UIViewEndSuspend(probe.view);
    Idle();
    // During a suspension the whole aperture is drawn again, not just the uncovered edges.
    EXPECT_EQ(probe.paints, (Paints{{{21, 1, 121, 101}, kDrawAll}}));
}

TEST_F(UpdateTest, AnAreaThatFitsIntoTheViewStaysInPlace) {
    Probe probe;
    Show(probe, false);
    // The area is 99 wide, less than the view, and exactly 100 high, so this covers both the
    // smaller and the equal case.
    const UIRect32 area = {50, -70, 149, 30};
    UIViewSetScrollArea(probe.view, &area);
    UIViewScroll(probe.view, 20, 20);
    EXPECT_EQ(Aperture(probe.view), (UIRect32{50, -70, 150, 30}));
}

TEST_F(UpdateTest, ScrollBarsCountInLinesAndWithinSixteenBits) {
    UseOwnScrollBars();
    const struct {
        bool vertical;
        // `range` is the distance that can be scrolled, as the area is that much longer than the
        // view of 100 pixels.
        int32_t range, line; // in pixels
        RTWord maximum;
        int32_t originAtPosition9;
    } cases[] = {
        {true, 0, 1, 0, 0},          {true, 95, 10, 10, 90},      {true, 64001, 1, 32000, 18},
        {true, 64002, 1, 16000, 36}, {false, 32767, 1, 32767, 9}, {false, 32768, 1, 16384, 18},
    };
    for (const auto& c : cases) {
        Probe probe;
        Show(probe, false);
        UIView* bar = UIViewCreate("UIScrollBar", c.vertical, nullptr, stage);
        const UIRect32 area = {0, 0, 100 + (c.vertical ? 0 : c.range), 100 + (c.vertical ? c.range : 0)};
        auto scroll = c.vertical ? UIViewDoVScroll : UIViewDoHScroll;
        (c.vertical ? UIViewSetVScrollBar : UIViewSetHScrollBar)(probe.view, bar);
        UIViewSetScrollArea(probe.view, &area);
        UIViewSetScrollAmounts(probe.view, 50, 50, c.line, c.line);
        EXPECT_EQ(UIViewGetValue(bar, kScrollBarEnabled), c.range > 0);
        EXPECT_EQ(UIViewGetValue(bar, kScrollBarMaximum), c.maximum) << c.range;

        scroll(probe.view, kScrollToPosition, 9);
        // The other direction stays at 0, so the sum is the origin in the tested direction.
        EXPECT_EQ(Aperture(probe.view).left + Aperture(probe.view).top, c.originAtPosition9) << c.range;
        scroll(probe.view, kScrollToEnd, 0);
        // With 95 pixels in lines of 10, this needs the special case for the end in Position().
        EXPECT_EQ(UIViewGetValue(bar, kScrollBarPosition), c.maximum) << c.range;

        UIViewDestroy(bar);
        // Scrolling must still work after the bar of the view has been destroyed.
        scroll(probe.view, kScrollToStart, 0);
    }
}

TEST_F(UpdateTest, ReadingTheMouseNearAnEdgeScrollsByALine) {
    Probe probe;
    Show(probe, false);
    const UIRect32 area = {0, 0, 110, 500};
    UIViewSetScrollArea(probe.view, &area);
    UIViewSetScrollAmounts(probe.view, 50, 50, 7, 9);
    UIViewSetAutoScroll(probe.view, true, 10);
    int32_t x, y;
    Move(In(probe.view, 50, 50));
    EXPECT_FALSE(UIViewGetMousePosition(probe.view, &x, &y));
    Move(In(probe.view, 95, 95));
    EXPECT_TRUE(UIViewGetMousePosition(probe.view, &x, &y));
    // The mouse is within 10 pixels of the right and bottom edges, so the view scrolls by a line
    // each way: 95 + 7 = 102 and 95 + 9 = 104.
    EXPECT_EQ(std::pair(x, y), std::pair(102, 104));
    Move(In(probe.view, 95, 50));
    // The area is only 10 pixels wider than the view. The origin goes from 7 to 10 instead of 14,
    // which still counts as scrolling, and the next call finds nothing left.
    EXPECT_TRUE(UIViewGetMousePosition(probe.view, &x, &y));
    EXPECT_FALSE(UIViewGetMousePosition(probe.view, &x, &y)) << "the end has been reached";
}
