// Runs the real desktop with its bar beside a test. The test plays the user through a script that it writes
// line by line, makes the calls on objects as any program would, and judges by files and pixels.
// Points count from the top left corner of a screen of 1024 x 768.
#pragma once

#include "desktop/traybar/bar/status_bar.h"
#include "platform/control/test_process.h"
#include "platform/desktop/objects.h"

#include <fcntl.h>
#include <fstream>
#include <png.h>
#include <sstream>
#include <sys/stat.h>

namespace traybar {

class DesktopTest : public testing::Test {
protected:
    static constexpr int32_t kWidth = 1024, kHeight = 768, kSquare = 22;
    using Words = std::vector<std::string>;

    void TearDown() override {
        if (output_) Stop();
        platform::LeaveDesktop();
        for (const auto& entry : std::filesystem::directory_iterator(Host("")))
            if (entry.path().filename() != ".run") std::filesystem::remove_all(entry);
    }

    static std::string Host(const std::string& path) { return *platform::HostPath("C:\\" + path); }
    static std::string Read(const std::string& path) {
        return (std::ostringstream() << std::ifstream(Host(path)).rdbuf()).str();
    }
    static void Write(const std::string& path, const std::string& bytes) {
        std::filesystem::create_directories(std::filesystem::path(Host(path)).parent_path());
        std::ofstream(Host(path)) << bytes;
    }

    void Start(const std::string& environment = "") {
        mkfifo(Host("script").c_str(), 0600);
        script_ = open(Host("script").c_str(), O_RDWR | O_CLOEXEC);
        const std::string command =
            "env -u HOME -u PM_SESSION LC_ALL=C PM_SCREEN=1024x768 VELLIXA_DATA=" + Host("") +
            " PM_SCRIPT=" + Host("script") + " " + environment + " timeout 100 " PROGRAMS "/desktop 2>" +
            Host("errors");
        output_ = popen(command.c_str(), "re");
        Play({"await OS/2 Dockline"});
    }
    void Stop() {
        platform::LeaveDesktop();
        dprintf(script_, "close\nidle\nkey Alt+y\n");
        EXPECT_EQ(pclose(std::exchange(output_, nullptr)), 0) << Read("errors");
        close(script_);
        for (const char* sign : {"Caught exception", "runtime error", "Sanitizer"})
            EXPECT_EQ(Read("errors").find(sign), std::string::npos) << Read("errors");
    }

    // Returns when all of them have been handled.
    void Play(const Words& lines) {
        for (const std::string& line : lines) dprintf(script_, "%s\nidle\n", line.c_str());
        dprintf(script_, "say done\n");
        char said[16];
        ASSERT_TRUE(fgets(said, sizeof said, output_)) << Read("errors");
    }
    void Keys(const Words& keys) {
        for (const std::string& key : keys) Play({"key " + key});
    }
    static std::string Place(POINTL at) { return std::to_string(at.x) + ' ' + std::to_string(at.y); }
    // The third button does nothing, and keeps two clicks from being a double one.
    void Press(POINTL at, int button) { Play({"click 3 " + Place(at), "down " + std::to_string(button)}); }
    void Release(int button) { Play({"up " + std::to_string(button)}); }
    void Click(POINTL at, int button = 1) { Press(at, button), Release(button); }
    void Drag(POINTL from, POINTL to, int button) {
        Press(from, button);
        Play({"move " + Place({from.x + 10, from.y}), "move 500 500", "move " + Place(to)});
        Release(button);
    }

    // Row by row, as 0xRRGGBB.
    std::vector<uint32_t> Pixels(POINTL corner, POINTL size) {
        Play({"shot " + Host("shot.png")});
        png_image image = {.version = PNG_IMAGE_VERSION};
        std::vector<uint32_t> screen(kWidth * kHeight), pixels;
        EXPECT_TRUE(png_image_begin_read_from_file(&image, Host("shot.png").c_str()));
        image.format = PNG_FORMAT_BGRA;
        EXPECT_TRUE(png_image_finish_read(&image, nullptr, screen.data(), 0, nullptr));
        for (int32_t y = corner.y; y < corner.y + size.y; y++)
            for (int32_t x = corner.x; x < corner.x + size.x; x++)
                pixels.push_back(screen[y * kWidth + x] & 0xFFFFFF);
        return pixels;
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
    // A point in a button of the current tray, so many pixels from its left side.
    static POINTL Button(int index, int32_t inset = kSquare / 2) {
        return {Record(kIdFirstTray).rect.xLeft + 1 + index * (kSquare + 1) + inset, kHeight - kSquare / 2};
    }
    std::vector<uint32_t> RowPixels() {
        return Pixels({Button(0, 0).x, kHeight - kSquare}, {10 * kSquare, kSquare});
    }

    static std::string DockPath(int tray) { return "OS2\\DLL\\dock" + std::to_string(tray) + ".cfg"; }
    static std::string DockFile(int tray) { return Tell("SAVENOW=YES") ? Read(DockPath(tray)) : ""; }
    static std::vector<HOBJECT> Shadows(int tray) {
        const std::string file = DockFile(tray);
        std::vector<HOBJECT> shadows(uint8_t(file.at(38)));
        for (size_t i = 0; i < 4 * shadows.size(); i++)
            shadows[i / 4] |= HOBJECT(uint8_t(file.at(42 + i))) << i % 4 * 8;
        return shadows;
    }
    static Words Titles(int tray) {
        Words titles;
        for (HOBJECT shadow : Shadows(tray)) {
            char path[256] = "";
            WinQueryObjectPath(shadow, path, sizeof path);
            titles.push_back(std::string(path).substr(std::string(path).rfind('\\') + 1));
        }
        return titles;
    }

private:
    int script_ = -1;
    FILE* output_ = nullptr;
};

} // namespace traybar
