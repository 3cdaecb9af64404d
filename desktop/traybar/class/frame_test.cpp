// Tests of the bar in the running desktop: its first start, and the buttons for finding objects and the
// desktop menu.
#include "desktop/traybar/class/test_desktop.h"

namespace traybar {
namespace {

class Frame : public DesktopTest {};

TEST_F(Frame, AFirstStartFillsTheFirstTrayFromTheList) {
    Write("OS2\\DLL\\TRAYBAR.CFI", "<WP_TEMPS>\r\n<MISSING>\r\n<WP_CONFIG>\r\n\x1A<WP_START>");
    Start();
    const Words titles = Titles(0);
    EXPECT_EQ(Words(titles.begin(), titles.begin() + 2), (Words{"Templates", "System Setup"}));
    EXPECT_EQ(std::count(titles.begin(), titles.end(), "Startup"), 0);
    Stop();
    Start();
    EXPECT_EQ(Titles(0), titles);
}

TEST_F(Frame, TheFindButtonFindsAndOpensAnObject) {
    Write("Desktop\\Work\\Old letters\\A", "text");
    for (int i = 0; i < 120; i++) // more objects than the search handles in one step
        Write("Desktop\\Work\\" + std::to_string(i) + "\\A", "text");
    std::ofstream(Host("Desktop\\Work\\9") + "/Last – letter") << "text"; // the code page has no dash
    Start();
    Click(Middle(kIdFind));
    Play({"await Find Objects", "text LETTER", "key Enter", "await Found: 2", "key Alt+o",
          "await Old letters"});
}

TEST_F(Frame, ARightClickInAMenuOpensAFolderAndFindSearchesThat) {
    Write("Desktop\\Aaa\\Letter [\x9A]", "text");
    Write("Desktop\\Other letter", "text");
    Start();
    Click(Middle(kIdDesktopMenu));
    const int32_t row = 20, rows = 8; // five folders, a separator, the letter and the viewer
    const POINTL first = {40, kHeight - kSquare - rows * row + row / 2}, beside = {120, first.y - row};
    const uint32_t bare = Pixel(beside);
    Click(first, 2);
    Play({"await Aaa"});
    EXPECT_EQ(Pixel(beside), bare); // the right click has not opened the desktop's own menu
    Click(Middle(kIdFind));
    Play({"await Find Objects", "text LETTER [ü]", "key Enter", "await Found: 1"});
}

} // namespace
} // namespace traybar
