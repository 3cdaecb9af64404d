// A fixture for tests of the tray bar in the real desktop, in another process.
#pragma once

#include "desktop/traybar/bar/status_bar.h"
#include "platform/desktop/test_desktop.h"

namespace traybar {

// Drives the real bar through setup strings and judges it by the files it saves. Tell sends a
// setup string to the bar's object; Config and DockFile use it to force a save before they read,
// so tests see the current state. Positions and handles come from those files, while RowPixels
// looks at the screen.
class DesktopTest : public DesktopFixture {
protected:
    static constexpr int32_t kSquare = 22;

    void Start(const std::string& environment = "") {
        DesktopFixture::Start(environment);
        Play({"await OS/2 Dockline"});
    }

    // --- The bar, at the bottom and with small icons ---

    static bool Tell(const std::string& setup) {
        return WinSetObjectData(WinQueryObject("<WP_TRAYDOCK>"), setup.c_str());
    }
    static StatusBarConfig Config() {
        StatusBarConfig config;
        EXPECT_TRUE(Tell("SAVENOW=YES"));
        EXPECT_EQ(DecodeConfig(Read("OS2\\DLL\\TRAYBAR.CFG"), &config), ConfigState::Sound);
        return config;
    }
    static WidgetRecord Record(int id) {
        for (const WidgetRecord& record : Config().records)
            if (record.id == id) return record;
        return {};
    }
    static POINTL Middle(int id) {
        const RECTL rect = Record(id).rect;
        return {(rect.xLeft + rect.xRight) / 2, kHeight - kSquare / 2};
    }
    // Returns a point in a button of the current tray, `inset` from the button's left edge.
    static POINTL Button(int index, int32_t inset = kSquare / 2) {
        // Buttons lie 23 apart, a square and a gap of 1, after a first gap of 1. For button 2 the
        // default inset gives 1 + 46 + 11 = 58 from the tray's left edge.
        return {Record(kIdFirstTray).rect.xLeft + 1 + index * (kSquare + 1) + inset, kHeight - kSquare / 2};
    }
    std::vector<uint32_t> RowPixels() {
        return PaintedPixels({Button(0, 0).x, kHeight - kSquare}, {10 * kSquare, kSquare});
    }

    static std::string DockPath(int tray) { return "OS2\\DLL\\dock" + std::to_string(tray) + ".cfg"; }
    static std::string DockFile(int tray) { return Tell("SAVENOW=YES") ? Read(DockPath(tray)) : ""; }
    static std::vector<HOBJECT> Shadows(int tray) {
        const std::string file = DockFile(tray);
        std::vector<HOBJECT> shadows(uint8_t(file.at(38)));
        // The handles start at byte 42, low byte first: i = 5 reads byte 47 into bits 8 to 15 of
        // the second handle.
        for (size_t i = 0; i < 4 * shadows.size(); i++)
            shadows[i / 4] |= HOBJECT(uint8_t(file.at(42 + i))) << i % 4 * 8;
        return shadows;
    }
    static Words Titles(int tray) {
        Words titles;
        for (HOBJECT shadow : Shadows(tray)) {
            char path[256] = "";
            WinQueryObjectPath(shadow, path, sizeof path);
            // Without a backslash, rfind returns npos, and npos + 1 is 0, so the whole path is
            // kept.
            titles.push_back(std::string(path).substr(std::string(path).rfind('\\') + 1));
        }
        return titles;
    }
};

} // namespace traybar
