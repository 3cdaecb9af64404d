// Runs the real desktop beside a test, which plays the user with a script and checks files and pixels.
// Positions on the screen are counted from its top left corner.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/control/processes/test_process.h"
#include "platform/desktop/objects.h"
#include "platform/windows/types.h"

#include <algorithm>
#include <fcntl.h>
#include <fstream>
#include <png.h>
#include <sstream>
#include <sys/stat.h>

class RunningDesktop {
public:
    static constexpr int32_t kWidth = 1024, kHeight = 768;
    using Words = std::vector<std::string>;

    // These functions take paths relative to the root folder of the boot drive.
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
            "env -u HOME -u PM_SESSION XDG_CACHE_HOME=\"${XDG_CACHE_HOME:-$HOME/.cache}\" LC_ALL=C "
            "PM_SCREEN=1024x768 VELLIXA_DATA=" +
            Host("") + " PM_SCRIPT=" + Host("script") + " " + environment +
            " timeout 880 " SHELL_PROGRAMS "/desktop 2>" + Host("errors");
        output_ = popen(command.c_str(), "re");
        Play({"await Desktop"});
    }
    // `answers` are lines of the script that answer the questions which other programs ask before they end.
    void Stop(bool expectsFaults = false, const std::string& answers = "") {
        platform::LeaveDesktop();
        dprintf(script_, "close\nidle\nkey Alt+y\n%s", answers.c_str());
        lastOutput_ = platform::Descriptor(fcntl(fileno(output_), F_DUPFD_CLOEXEC, 0));
        EXPECT_EQ(pclose(std::exchange(output_, nullptr)), 0) << Read("errors");
        close(script_);
        for (const char* sign : {"Caught exception", "runtime error", "Sanitizer"})
            EXPECT_TRUE(expectsFaults || Read("errors").find(sign) == std::string::npos) << Read("errors");
    }
    // Ends all other programs of the machine at once. SIGKILL has the effect of a crash, SIGTERM that of a
    // log-out.
    void EndAll(int signal) {
        platform::LeaveDesktop();
        std::vector<ProcessInfo> processes;
        DosQuerySysState(&processes);
        for (const ProcessInfo& each : processes)
            if (each.id != platform::CurrentProcess()) kill(pid_t(each.id), signal);
        pclose(std::exchange(output_, nullptr)), close(script_);
        while (waitpid(-1, nullptr, 0) > 0) continue; // including those that nobody has waited for yet
    }
    void Clear() {
        if (output_) Stop();
        platform::LeaveDesktop();
        ClearMachine();
    }

    // Plays lines of the script, and waits after each one until no program has anything left to do. If a
    // window keeps changing by itself, `until` must be "handled", which does not wait for timers.
    void Play(const Words& lines, const char* until = "idle") {
        for (const std::string& line : lines) dprintf(script_, "%s\n%s\n", line.c_str(), until);
        dprintf(script_, "say done\n");
        char said[256];
        do ASSERT_TRUE(fgets(said, sizeof said, output_)) << Read("errors");
        while (said != std::string_view("done\n"));
    }
    void Keys(const Words& keys) {
        for (const std::string& key : keys) Play({"key " + key});
    }
    static std::string Place(POINTL at) { return std::to_string(at.x) + ' ' + std::to_string(at.y); }
    // Clicks with the third button before the press. Otherwise two clicks in a row would be taken for a
    // double click.
    void Press(POINTL at, int button) { Play({"click 3 " + Place(at), "down " + std::to_string(button)}); }
    void Release(int button) { Play({"up " + std::to_string(button)}); }
    void Click(POINTL at, int button = 1) { Press(at, button), Release(button); }
    void Drag(POINTL from, POINTL to, int button = 1) {
        Press(from, button);
        Play({"move " + Place({from.x + 10, from.y}), "move 500 500", "move " + Place(to)});
        Release(button);
    }

    // Returns the colors in a rectangle row by row, as 0xRRGGBB. On a screen of high resolution, returns only
    // one pixel for each position.
    std::vector<uint32_t> Pixels(POINTL corner, POINTL size) {
        Play({"shot " + Host("shot.png")});
        png_image image = {.version = PNG_IMAGE_VERSION};
        EXPECT_TRUE(png_image_begin_read_from_file(&image, Host("shot.png").c_str()));
        image.format = PNG_FORMAT_BGRA;
        const size_t scale = image.width / kWidth;
        std::vector<uint32_t> screen(size_t(image.width) * image.height), pixels;
        EXPECT_TRUE(png_image_finish_read(&image, nullptr, screen.data(), 0, nullptr));
        for (int32_t y = corner.y; y < corner.y + size.y; y++)
            for (int32_t x = corner.x; x < corner.x + size.x; x++)
                pixels.push_back(screen[(size_t(y) * image.width + size_t(x)) * scale] & 0xFFFFFF);
        return pixels;
    }
    uint32_t Pixel(POINTL at) { return Pixels(at, {1, 1})[0]; }
    // Returns the colors in a rectangle when they have stopped changing. On a busy machine, icons may be
    // painted late.
    std::vector<uint32_t> PaintedPixels(POINTL corner, POINTL size) {
        std::vector<uint32_t> now, last;
        do {
            Play({"wait 200"});
            last = std::exchange(now, Pixels(corner, size));
        } while (now != last);
        return now;
    }

    // Moves the icon of an object on the desktop to `x` and `y` percent of the screen, counted from the lower
    // left corner. Returns a point inside the icon.
    POINTL PutAt(HOBJECT object, int x, int y) {
        EXPECT_TRUE(
            WinSetObjectData(object, ("ICONPOS=" + std::to_string(x) + ',' + std::to_string(y)).c_str()));
        Play({"idle"});
        return {kWidth * x / 100 + 52, kHeight - kHeight * y / 100 - 60};
    }

private:
    int script_ = -1;
    FILE* output_ = nullptr;
    // Stays open, because programs may still write to it while they end.
    platform::Descriptor lastOutput_{-1};
};

class DesktopFixture : public testing::Test, public RunningDesktop {
protected:
    void TearDown() override { Clear(); }
};
