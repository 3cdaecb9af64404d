// Helpers for tests and benchmarks of views: a window, and a view class whose procedures the test writes.
#pragma once

#include "docmodel/navigation/annotations.h"
#include "shell/test_viewer.h"
#include "viewer/base/calls.h"
#include "viewer/base/geometry.h"
#include "viewer/base/system.h"
#include "viewer/view/canvas.h"
#include "viewer/view/scroll_view.h"
#include "viewer/view/view_record.h"
#include "viewer/view/window.h"

#include <optional>

inline constexpr uint32_t kBlack = 0x000000, kWhite = 0xFFFFFF, kRed = 0xFF0000, kBlue = 0x0000FF;
inline constexpr uint32_t kFace = 0xC0C0C0, kShadow = 0x808080;

// Splits 0xRRGGBB into three fixed-point components by dividing each byte by 255, so 0xFF becomes
// one and 0xC0 becomes 192/255.
inline PDColorSpec ColorOf(uint32_t rgb) {
    auto component = [&](int shift) { return FixedDivInt32(rgb >> shift & 0xFF, 0xFF); };
    return {kSpaceRGB, {component(16), component(8), component(0)}};
}

inline void Fill(UIView* view, const UIRect32& rect, uint32_t rgb) {
    const PDColorSpec color = ColorOf(rgb);
    UIViewFill(view, &rect, &color);
}

// The class data of a view of the class "Probe". It is filled with `color`, unless the test sets `draw`.
struct Probe {
    // The arguments of one DoDraw call. The comparison lets tests check a whole list of calls at
    // once.
    struct Paint {
        UIRect32 rect;
        int32_t pass;
        friend bool operator==(const Paint&, const Paint&) = default;
    };

    UIView* view = nullptr; // null if the view does not exist
    uint32_t color = kWhite;
    // DoDraw adds its entry before it calls `draw`, so within `draw` the size is the number of the
    // current call, counted from 1.
    std::vector<Paint> paints;
    int sizeEvents = 0;
    std::function<bool(const UIRect32& update, int32_t pass)> draw;
    std::function<void(int32_t x, int32_t y)> click;
    std::function<void()> leave, destroy;

    Probe() = default;
    // The view keeps the address of its probe as class data, so a probe must stay where it is.
    Probe(const Probe&) = delete;
    ~Probe() {
        // The callback may refer to variables of the test that were declared after the probe and
        // are already gone, so it is dropped before the view is destroyed.
        destroy = nullptr;
        UIViewDestroy(view);
    }

    // CreateHandlerData stores the new view in `view`, so callers may ignore the result.
    UIView* Create(UIView* parent, const UIRect32& rect = {}) {
        UIViewRegisterHandler(&kClass);
        return UIViewCreate(kClass.name, viewer::ToWord(this), &rect, parent);
    }

    static Probe& Of(UIView* view) { return *viewer::ClassData<Probe>(view); }

    static const UIViewHandler kClass;
};

inline const UIViewHandler Probe::kClass = {
    .name = "Probe",
    .CreateHandlerData =
        [](UIView* self, RTWord probe) {
            viewer::FromWord<Probe*>(probe)->view = self;
            return probe;
        },
    .DestroyHandlerData =
        [](UIView* self) {
            // Cleared before the callback runs, so `destroy` already sees a null view, and the
            // destructor does not use the old pointer.
            Of(self).view = nullptr;
            if (Of(self).destroy) Of(self).destroy();
        },
    .DoDraw = [](UIView* self, const UIRect32* update, int32_t pass) -> RTBool {
        Probe& probe = Of(self);
        probe.paints.push_back({*update, pass});
        // The result of `draw` becomes that of DoDraw: false means that a part is left, which idle
        // drawing continues in a later slice.
        if (probe.draw) return probe.draw(*update, pass);
        // Fills the whole aperture, not just `update`. Tests can thus tell from the pixels what
        // the clip let through.
        Fill(self, viewer::Aperture(self), probe.color);
        return true;
    },
    .DoClick = [](UIView* self, int32_t x, int32_t y, int32_t, int32_t) -> RTBool {
        if (Of(self).click) Of(self).click(x, y);
        return true;
    },
    .DoSize = [](UIView* self, int32_t, int32_t) { Of(self).sizeEvents++; },
    .DoLeave =
        [](UIView* self) {
            if (Of(self).leave) Of(self).leave();
        },
};

// A window without a border whose main view, the stage, is white.
class TestStage {
public:
    TestStage(int16_t width, int16_t height) {
        const UIRect frame = {0, 0, width, height};
        window = UIWindowNew(0, 0, nullptr, 0);
        UIWindowSetFrame(window, &frame);
        UIViewRegisterHandler(&Probe::kClass);
        // The stage's probe is declared last, but all members exist before the constructor's body
        // runs, so its address can be used here.
        view = UIWindowCreateMainView(window, Probe::kClass.name, viewer::ToWord(&probe_));
        UIWindowShow(window);
        UIWindowBringToFront(window);
    }
    // The body of the destructor runs before the members are destroyed, so the probe still exists
    // while the window is being destroyed.
    ~TestStage() { UIWindowDestroy(window); }

    UIWindow* window;
    UIView* view;

private:
    Probe probe_;
};

class ViewTest : public ViewerTest {
protected:
    void SetUp() override {
        ViewerTest::SetUp();
        // The tests expect these system colors.
        const uint32_t colors[] = {kBlack, kFace, kShadow, kBlack, kFace, kBlack, kWhite};
        // The colors are in the order of the system color indexes, and the array needs at least
        // kNumSysColors entries.
        for (uint8_t i = 0; i < kNumSysColors; i++) {
            const PDColorSpec color = ColorOf(colors[i]);
            UISysSetColor(i, &color);
        }
        stage = stage_.emplace(600, 400).view;
        // Handles the painting that is due for the new stage, so that it does not mix with that of
        // the test.
        Idle();
    }
    void TearDown() override { stage_.reset(); }

    // Makes all new scroll bars use the viewer's own class instead of the platform's controls.
    void UseOwnScrollBars() {
        // Static, so that the registered address stays valid after this function has returned.
        static UIViewServer server;
        // Copies the server of the stage and changes only its name, so the views work as before.
        // The stage must exist, so call this after SetUp.
        server = *stage->server;
        server.name = viewer::scrollBarClass.name;
        UIViewRegisterServer(&server);
        UIViewRegisterHandler(&viewer::scrollBarClass);
    }

    static uint32_t PixelOf(UIView* view, int x, int y) { return Pixel(In(view, x, y)); }
    static int CountIn(UIView* view, uint32_t color) { return Count(Bounds(view), color); }

    UIView* stage = nullptr;

private:
    std::optional<TestStage> stage_;
};

// GoogleTest finds these overloads by the argument type and uses them in its failure messages.
inline void PrintTo(const UIRect32& rect, std::ostream* out) {
    *out << "{" << rect.left << ", " << rect.top << ", " << rect.right << ", " << rect.bottom << "}";
}
inline void PrintTo(const Probe::Paint& paint, std::ostream* out) {
    *out << testing::PrintToString(paint.rect) << " in pass " << paint.pass;
}
