// Tests the desktop and the viewer among the other windows of the host. The title of such a window names the
// frame inside it that the user works with.
#include "objects/test_file.h"
#include "platform/control/clock.h"
#include "platform/control/processes/test_process.h"
#include "platform/profile/profile.h"
#include "platform/rexx/test_rexx.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"
#include "platform/windows/window_list.h"

#include <X11/XKBlib.h>
#include <X11/Xatom.h>
#include <X11/Xutil.h>
#include <X11/extensions/Xrandr.h>

#include <algorithm>
#include <cstring>
#include <fstream>
#include <functional>
#include <optional>

namespace {

std::string Host(const std::string& path) { return *platform::HostPath("C:\\" + path); }

template <class Condition> [[nodiscard]] bool Until(Condition isMet) {
    for (int looks = 0; looks < 800; looks++, platform::Wait(50))
        if (isMet()) return true;
    return false;
}

// An X server with a window manager. Its programs end together with it.
class Display {
public:
    Display() {
        server_ = popen(
            "echo $$; exec Xvfb -r -displayfd 1 -noreset -screen 0 1280x960x24 -nolisten tcp 2>/dev/null",
            "re");
        int number = 0;
        EXPECT_EQ(fscanf(server_, "%d %d", &process_, &number), 2) << "there is no X server";
        name_ = ":" + std::to_string(number);
        manager_ = Start("openbox"); // has started when it reports the number of its desktops
        EXPECT_TRUE(Until([this] { return atoi(Run("xdotool get_num_desktops").c_str()) > 0; }));
    }
    ~Display() {
        kill(process_, SIGTERM);
        pclose(server_);
    }
    const std::string& Name() const { return name_; }
    pid_t Manager() const { return manager_; }

    // Runs a command on this display, and returns its output. The address of the message bus is invalid,
    // because the host's libraries would otherwise start a message bus, in a way that fails under the
    // sanitizers.
    std::string Run(const std::string& command) const {
        const std::string line = "cd '" + Host("") +
                                 "' && env -u PM_SCREEN -u PM_SESSION -u WAYLAND_DISPLAY " +
                                 "ASAN_OPTIONS=detect_leaks=0 DBUS_SESSION_BUS_ADDRESS=unix:path=/nowhere "
                                 "VELLIXA_DATA=\"$PWD\" DISPLAY=" +
                                 name_ + " PATH=" SHELL_PROGRAMS ":\"$PATH\" timeout 60 " + command + " 2>&1";
        FILE* pipe = popen(line.c_str(), "re");
        std::string output;
        for (int c; (c = fgetc(pipe)) != EOF;) output += char(c);
        pclose(pipe);
        return output.substr(0, output.find_last_not_of('\n') + 1);
    }
    // Returns the process of the program.
    pid_t Start(const std::string& program) const {
        return atoi(Run("sh -c 'setsid " + program + " </dev/null >>errors 2>&1 & echo $!'").c_str());
    }

    void Type(const std::string& text) const {
        Run("env LC_ALL=C.UTF-8 xdotool type --delay 40 '" + text + "'");
    }
    void Key(const std::string& key) const { Run("xdotool key " + key); }
    // Presses Ctrl as with sticky keys: the next key or click counts as if Ctrl were held.
    void LatchCtrl() const {
        ::Display* server = XOpenDisplay(name_.c_str());
        XkbLatchModifiers(server, XkbUseCoreKbd, ControlMask, ControlMask);
        XCloseDisplay(server);
    }
    // Clicks in the active window of the host. `x` and `y` are pixels from its upper left corner, or from the
    // lower edge if `y` is negative.
    void Click(int x, int y, int button = 1) const {
        int height = 0;
        const std::string size = Run("xdotool getactivewindow getwindowgeometry --shell");
        std::sscanf(&size[size.find("HEIGHT=")], "HEIGHT=%d", &height);
        Run("xdotool getactivewindow mousemove --window %1 " + std::to_string(x) + ' ' +
            std::to_string(y < 0 ? height + y : y) + " click " + std::to_string(button));
    }
    std::string Title() const { return Run("xdotool getactivewindow getwindowname"); }
    testing::AssertionResult Shows(const std::string& title) const {
        return testing::AssertionResult(Until([&] { return Title() == title; })) << Title();
    }

private:
    FILE* server_;
    pid_t process_ = 0, manager_ = 0;
    std::string name_;
};

bool Lists(const std::string& title) {
    std::vector<SWENTRY> entries;
    WinQuerySwitchList(&entries);
    return std::ranges::any_of(entries, [&](const SWENTRY& entry) { return entry.swctl.szSwtitle == title; });
}

bool HasText(HWND parent, const std::string& start) {
    return std::ranges::any_of(platform::ChildWindows(parent), [&](HWND window) {
        char text[200] = "";
        WinQueryWindowText(window, text, sizeof text);
        return std::string_view(text).starts_with(start) || HasText(window, start);
    });
}

// Sends unexpected events to all top-level windows of the display.
void SendWhatNobodyHasAskedFor(const Display& display) {
    ::Display* server = XOpenDisplay(display.Name().c_str());
    const XErrorHandler before =
        XSetErrorHandler([](::Display*, XErrorEvent*) { return 0; }); // for windows that have closed
    ::Window root, parent, *windows = nullptr;
    unsigned count = 0;
    XQueryTree(server, DefaultRootWindow(server), &root, &parent, &windows, &count);
    for (unsigned i = 0; i < count; i++) {
        XEvent answer = {}, news = {};
        answer.xselection.type = SelectionNotify;
        news.xdestroywindow.type = DestroyNotify;
        for (XEvent* event : {&answer, &news}) XSendEvent(server, windows[i], false, 0, event);
    }
    XFree(windows);
    XSync(server, false);
    XSetErrorHandler(before);
    XCloseDisplay(server);
}

// Copies and pastes text and pictures between this process and other programs of the host.
void UseTheClipboard(const Display& display) {
    const HWND window = WinCreateWindow(HWND_OBJECT, "#5", "", 0, 0, 0, 0, 0, 0, HWND_TOP, 0);
    const BITMAPINFOHEADER2 size = {4, 3, 1, 24};
    const HPS space = WinGetPS(window);
    ASSERT_TRUE(WinOpenClipbrd() && WinEmptyClipbrd() &&
                WinSetClipbrdData(GpiCreateBitmap(space, &size), CF_BITMAP, CFI_HANDLE) && WinCloseClipbrd());
    WinReleasePS(space);
    EXPECT_TRUE(Until(
        [&] { return display.Run("xclip -selection clipboard -o -t image/png").starts_with("\x89PNG"); }));
    display.Run("sh -c 'echo picture | xclip -selection clipboard -t image/png >/dev/null 2>&1'");
    EXPECT_TRUE(Until([] {
        uint32_t flags;
        const bool hasOurs = WinOpenClipbrd() && WinQueryClipbrdFmtInfo(CF_BITMAP, &flags);
        return WinCloseClipbrd() && !hasOurs;
    })) << "our older picture is offered as the latest";

    auto* text = static_cast<char*>(WinAllocClipbrdMem(sizeof "Rezno"));
    std::strcpy(text, "Rezno");
    ASSERT_TRUE(WinOpenClipbrd() && WinEmptyClipbrd() &&
                WinSetClipbrdData(uintptr_t(text), CF_TEXT, CFI_POINTER) &&
                platform::RefineClipboardText("Řezno") && WinCloseClipbrd());
    EXPECT_TRUE(Until([&] { return display.Run("xclip -selection clipboard -o") == "Řezno"; }));

    WinSetClipbrdViewer(window);
    QMSG message;
    while (WinPeekMsg(&message, 0, 0, 0, PM_REMOVE)) continue;
    display.Run("sh -c 'printf hello | xclip -selection clipboard >/dev/null 2>&1'");
    EXPECT_TRUE(
        Until([&] { return WinPeekMsg(&message, window, WM_DRAWCLIPBOARD, WM_DRAWCLIPBOARD, PM_REMOVE); }));
    SendWhatNobodyHasAskedFor(display);
    EXPECT_EQ(platform::ClipboardText(), "hello");
    WinDestroyWindow(window);

    // Long texts are transferred in pieces, in both directions.
    const std::string length = "5000000", lines(atoi(length.c_str()), 'x');
    EXPECT_TRUE(platform::PutClipboardText(lines));
    EXPECT_TRUE(
        Until([&] { return display.Run("sh -c 'xclip -selection clipboard -o | wc -c'") == length; }));
    display.Run("sh -c 'head -c " + length +
                " /dev/zero | tr \"\\0\" y | xclip -selection clipboard >/dev/null 2>&1'");
    EXPECT_EQ(platform::ClipboardText().size(), lines.size());

    // The text that a slow program has copied is not lost.
    const pid_t slow = atoi(
        display
            .Run(
                "sh -c 'printf slow >slow; xclip -quiet -selection clipboard slow >/dev/null 2>&1 & echo $!'")
            .c_str());
    EXPECT_TRUE(Until([&] { return display.Run("xclip -selection clipboard -o") == "slow"; }));
    kill(slow, SIGSTOP);
    display.Run("sh -c '(sleep 2; kill -CONT " + std::to_string(slow) + ") >/dev/null 2>&1 &'");
    EXPECT_EQ(platform::ClipboardText(), "slow");
    kill(slow, SIGSTOP);
    for (int i = 0; i < 2; i++) EXPECT_EQ(platform::ClipboardText(), "");
    kill(slow, SIGCONT);
    EXPECT_TRUE(Until([] { return platform::ClipboardText() == "slow"; }));
    EXPECT_EQ(display.Run("xclip -selection clipboard -o"), "slow");
}

// Acts as the clipboard manager of the host. Returns the text that a program leaves on the clipboard when
// `end` ends it.
std::string TextLeftBy(const std::function<void()>& end, const Display& display) {
    ::Display* server = XOpenDisplay(display.Name().c_str());
    const auto named = [&](const char* name) { return XInternAtom(server, name, false); };
    const Atom text = named("UTF8_STRING");
    const ::Window window = XCreateSimpleWindow(server, DefaultRootWindow(server), 0, 0, 1, 1, 0, 0, 0);
    XSetSelectionOwner(server, named("CLIPBOARD_MANAGER"), window, CurrentTime);
    XSync(server, false);
    end();
    XEvent event = {};
    const auto comes = [&](int type) {
        return Until([&] { return XCheckTypedWindowEvent(server, window, type, &event); });
    };
    unsigned char* data = nullptr;
    if (comes(SelectionRequest) && event.xselectionrequest.target == named("SAVE_TARGETS")) {
        XConvertSelection(server, named("CLIPBOARD"), text, text, window, CurrentTime);
        Atom type;
        int bits;
        unsigned long count, left;
        if (comes(SelectionNotify))
            XGetWindowProperty(server, window, text, 0, 100, false, text, &type, &bits, &count, &left, &data);
    }
    const std::string found = data ? reinterpret_cast<char*>(data) : "";
    if (data) XFree(data);
    XCloseDisplay(server);
    return found;
}

void TurnTheWheel(const Display& display) {
    WinRegisterClass("Scrolled", WinDefWindowProc, 0, 0);
    const HWND window =
        WinCreateWindow(HWND_DESKTOP, "Scrolled", "", WS_VISIBLE, 100, 100, 600, 500, 0, HWND_TOP, 0);
    // On X, turning the wheel counts as clicks of these two buttons.
    for (const auto& [button, way] : {std::pair(5, SB_LINEDOWN), {4, SB_LINEUP}}) {
        display.Click(400, -350, button);
        QMSG message = {};
        EXPECT_TRUE(Until([&] { return WinPeekMsg(&message, window, WM_VSCROLL, WM_VSCROLL, PM_REMOVE); }));
        EXPECT_EQ(HighWord(message.mp2), way);
        while (WinPeekMsg(&message, 0, 0, 0, PM_REMOVE)) WinDispatchMsg(&message);
    }
    WinDestroyWindow(window);
}

// Presses Ctrl with keys that have another character on a US keyboard.
void PressShortcuts(const Display& display) {
    WinRegisterClass("Commanded", WinDefWindowProc, 0, 0);
    const HWND window =
        WinCreateWindow(HWND_DESKTOP, "Commanded", "", WS_VISIBLE, 100, 100, 600, 500, 0, HWND_TOP, 0);
    WinSetFocus(window);
    constexpr struct {
        const char *keyboard, *key;
        char character;
    } kCases[] = {{"gr", "ctrl+24", 'q'},
                  {"th", "ctrl+12", '3'},
                  {"ch", "ctrl+shift+10", '+'},
                  {"fr", "ctrl+15", '-'},
                  {"fr", "ctrl+10", '1'}};
    for (const auto& [keyboard, key, character] : kCases) {
        display.Run(std::string("setxkbmap ") + keyboard);
        display.Key(key);
        EXPECT_TRUE(Until([&] {
            QMSG message = {};
            WinPeekMsg(&message, window, WM_CHAR, WM_CHAR, PM_REMOVE);
            return LowWord(message.mp2) == character;
        })) << keyboard;
    }
    WinDestroyWindow(window);
}

void WriteDocument(const char* name, const std::string& catalog = "") {
    std::ofstream(Host(name)) << TestFile()
                                     .Add({{1, "<< /Type /Catalog /Pages 2 0 R " + catalog + " >>"},
                                           {2, "<< /Type /Pages /Count 1 /Kids [3 0 R] >>"},
                                           {3, "<< /Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] >>"}},
                                          "/Root 1 0 R")
                                     .text;
}

TEST(HostsDisplay, MakesASmallWindowLargerOnlyWhileADialogNeedsIt) {
    WriteDocument("Letter.pdf");
    const Display display;
    display.Start("vellixa Letter.pdf");
    ASSERT_TRUE(display.Shows("Vellixa - Letter.pdf"));
    const std::string window = "xdotool search --onlyvisible --name Letter ";
    const auto place = [&] { return display.Run(window + "getwindowgeometry --shell"); };
    const auto isSmall = [&] { return place().find("WIDTH=500") != std::string::npos; };
    for (const bool isManaged : {true, false}) {
        if (!isManaged) display.Run("openbox --exit"), display.Run(window + "windowfocus --sync");
        display.Run(window + "windowsize 500 380 windowmove --sync 750 500");
        ASSERT_TRUE(Until(isSmall));
        const std::string before = place();
        display.Key("ctrl+k");
        EXPECT_TRUE(Until([&] { return !isSmall(); })) << isManaged;
        display.Key("Escape");
        EXPECT_TRUE(Until([&] { return place() == before; })) << isManaged << place() << before;
    }
}

TEST(HostsDisplay, RemembersTheSizeThatTheUserHasChosenAndNotThatOfADocument) {
    WriteDocument("Letter.pdf", "/ViewerPreferences << /FitWindow true >>");
    const Display display;
    ASSERT_GT(display.Manager(), 0);
    const std::pair<const char*, bool> starts[] = {
        {"900x700", false}, {"900x700+", false}, {"900x700+", true}};
    for (const auto& [size, isManagerBusy] : starts) {
        PrfWriteProfileString(HINI_USERPROFILE, "PM_Host", "vellixa", size);
        if (isManagerBusy) kill(display.Manager(), SIGSTOP);
        display.Start("vellixa Letter.pdf");
        if (isManagerBusy) {
            EXPECT_TRUE(Until([&] { return !display.Run("xdotool search --name Letter").empty(); }));
            platform::Wait(2000);
            kill(display.Manager(), SIGCONT);
        }
        ASSERT_TRUE(display.Shows("Vellixa - Letter.pdf"));
        const auto width = [&] {
            const std::string place = display.Run("xdotool getactivewindow getwindowgeometry --shell");
            return atoi(&place[place.find("WIDTH=") + 6]);
        };
        EXPECT_TRUE(Until([&] { return width() < 500; })) << width();
        PrfWriteProfileString(HINI_USERPROFILE, "PM_Host", "vellixa", "");
        display.Key("ctrl+q");
        char stored[32] = "";
        EXPECT_TRUE(Until([&] {
            return PrfQueryProfileString(HINI_USERPROFILE, "PM_Host", "vellixa", "", stored, sizeof stored) >
                   1;
        }));
        EXPECT_STREQ(stored, size);
        EXPECT_TRUE(Until([&] { return display.Run("xdotool search --name Letter").empty(); }));
    }
}

TEST(HostsDisplay, KnowsThatAWindowIsStillMaximizedAfterItWasMinimized) {
    constexpr char kSize[] = "900x700+"; // + means maximized
    WriteDocument("Letter.pdf");
    const Display display;
    PrfWriteProfileString(HINI_USERPROFILE, "PM_Host", "vellixa", kSize);
    display.Start("env SDL_VIDEODRIVER=x11 vellixa Letter.pdf");
    ASSERT_TRUE(display.Shows("Vellixa - Letter.pdf"));
    const std::string window = display.Run("xdotool getactivewindow");
    display.Run("xdotool windowminimize --sync " + window + " windowactivate --sync " + window);
    display.Key("ctrl+q");
    EXPECT_TRUE(Until([&] { return display.Run("xdotool search --name Letter").empty(); }));
    char stored[32] = "";
    PrfQueryProfileString(HINI_USERPROFILE, "PM_Host", "vellixa", "", stored, sizeof stored);
    EXPECT_STREQ(stored, kSize);
}

// Returns a point in the default button of a dialog, which is the only large area in the color kColor.
std::optional<POINTL> FindDefaultButton(const Display& display) {
    constexpr int kWidth = 1280, kHeight = 960, kSide = 30;
    constexpr unsigned long kColor = 0x2F6FBA;
    ::Display* server = XOpenDisplay(display.Name().c_str());
    XImage* image = XGetImage(server, DefaultRootWindow(server), 0, 0, kWidth, kHeight, AllPlanes, ZPixmap);
    const auto isFilled = [&](int left, int top) {
        for (int i = 0; i < kSide * kSide; i++)
            if ((XGetPixel(image, left + i % kSide, top + i / kSide) & 0xFFFFFF) != kColor) return false;
        return true;
    };
    std::optional<POINTL> found;
    for (int y = 0; y <= kHeight - kSide && !found; y++)
        for (int x = 0; x <= kWidth - kSide && !found; x++)
            if (isFilled(x, y)) found = {x, y};
    XDestroyImage(image);
    XCloseDisplay(server);
    return found;
}

TEST(HostsDisplay, ShowsTheButtonsOfADialogThatIsLargerThanTheMonitor) {
    WriteDocument("Letter.pdf");
    const struct {
        bool isOnDesktop;
        const char* size; // + means maximized
    } cases[] = {{false, "1000x800"}, {false, "1000x800+"}, {true, "1000x800"}};
    for (const auto& [isOnDesktop, size] : cases) {
        const Display display;
        PrfWriteProfileString(HINI_USERPROFILE, "PM_Host", isOnDesktop ? "desktop" : "vellixa", size);
        if (isOnDesktop) display.Start("env PM_SCALE=3 desktop");
        ASSERT_TRUE(!isOnDesktop || display.Shows("Desktop"));
        display.Start("env PM_SCALE=3 vellixa Letter.pdf");
        ASSERT_TRUE(display.Shows("Vellixa - Letter.pdf"));
        display.Key("ctrl+k");
        ASSERT_TRUE(Until([&] { return FindDefaultButton(display).has_value(); })) << size;
        // The host's window may still be moving into sight, so that a click misses the button. Only then is
        // the next click made soon. Otherwise, it could hit an object on the desktop behind the closing
        // dialog. The title of a selected object looks like the button, so more clicks would open the object.
        std::optional<POINTL> clicked;
        EXPECT_TRUE(Until([&, looks = 0]() mutable {
            constexpr int kPatience = 60;
            const std::optional<POINTL> button = FindDefaultButton(display);
            const bool isInPlace = clicked && button && clicked->x == button->x && clicked->y == button->y;
            if (button && (!isInPlace || ++looks % kPatience == 0)) {
                display.Run("xdotool mousemove " + std::to_string(button->x) + ' ' +
                            std::to_string(button->y) + " click 1");
                clicked = button;
            }
            return !button;
        })) << size;
    }
}

// Replaces the display's monitors by one with `width` x `height` pixels.
void ReplaceMonitors(const Display& display, int width, int height) {
    ::Display* server = XOpenDisplay(display.Name().c_str());
    const ::Window root = DefaultRootWindow(server);
    XRRScreenResources* resources = XRRGetScreenResourcesCurrent(server, root);
    XRRMonitorInfo* monitor = XRRAllocateMonitor(server, 1);
    monitor->name = XInternAtom(server, std::to_string(width).c_str(), false), monitor->primary = true;
    monitor->x = monitor->y = 0, monitor->width = width, monitor->height = height;
    monitor->mwidth = width / 4, monitor->mheight = height / 4;
    monitor->outputs[0] = resources->outputs[0];
    XRRSetMonitor(server, root, monitor);
    XRRFreeMonitors(monitor), XRRFreeScreenResources(resources);
    XCloseDisplay(server);
}

TEST(HostsDisplay, KeepsItsWindowInSight) {
    WriteDocument("Letter.pdf");
    const Display display;
    ::Display* server = XOpenDisplay(display.Name().c_str());
    ::Window window = 0;
    const auto becomes = [&](auto condition) {
        return Until([&] {
            int x = 0, y = 0;
            ::Window child;
            XWindowAttributes place;
            return XTranslateCoordinates(server, window, DefaultRootWindow(server), 0, 0, &x, &y, &child) &&
                   XGetWindowAttributes(server, window, &place) && condition(x, y, place.width, place.height);
        });
    };
    // The saved window size is from a larger screen. Together with the title bar, it does not fit on this
    // screen.
    PrfWriteProfileString(HINI_USERPROFILE, "PM_Host", "vellixa", "1280x955");
    display.Start("vellixa Letter.pdf");
    ASSERT_TRUE(display.Shows("Vellixa - Letter.pdf"));
    window = ::Window(atol(display.Run("xdotool getactivewindow").c_str()));
    constexpr int kTitleBar = 20; // the smallest height of a title bar
    EXPECT_TRUE(becomes([](int, int y, int width, int height) {
        return width < 1280 && y >= kTitleBar && y + height <= 960;
    }));

    display.Run("xdotool getactivewindow windowsize 500 400 windowmove 700 100");
    ASSERT_TRUE(becomes([](int x, int, int width, int) { return x >= 700 && width == 500; }));
    constexpr char kF5[] = "71"; // a key code, because newer versions of xdotool add Alt to the name F5
    display.Key(kF5);
    ASSERT_TRUE(becomes([](int, int, int width, int) { return width == 1280; }));
    ReplaceMonitors(display, 640, 960);
    display.Key("Escape");
    EXPECT_TRUE(becomes([](int x, int, int width, int) { return width == 500 && x + width <= 640; }));

    // The large monitor comes back, as after a game or a presentation.
    display.Key(kF5);
    ASSERT_TRUE(becomes([](int, int, int width, int) { return width != 500; }));
    ReplaceMonitors(display, 1280, 960);
    display.Key("Escape");
    EXPECT_TRUE(becomes([](int x, int, int width, int) { return x >= 700 && width == 500; }));
    XCloseDisplay(server);
}

TEST(HostsDisplay, HasTheWindowScalingOfXfce) {
    WriteDocument("Letter.pdf");
    const Display display;
    ::Display* server = XOpenDisplay(display.Name().c_str());
    const ::Window manager = XCreateSimpleWindow(server, DefaultRootWindow(server), 0, 0, 1, 1, 0, 0, 0);
    // A list with one setting, whose value is 2, in the XSETTINGS format and in big-endian order.
    constexpr char kSettings[] =
        "\1\0\0\0\0\0\0\1\0\0\0\1\0\0\0\x17Gdk/WindowScalingFactor\0\0\0\0\1\0\0\0\2";
    const Atom list = XInternAtom(server, "_XSETTINGS_SETTINGS", false);
    XChangeProperty(server, manager, list, list, 8, PropModeReplace,
                    reinterpret_cast<const unsigned char*>(kSettings), sizeof kSettings - 1);
    XSetSelectionOwner(server, XInternAtom(server, "_XSETTINGS_S0", false), manager, CurrentTime);
    XSync(server, false);
    display.Start("vellixa Letter.pdf");
    ASSERT_TRUE(display.Shows("Vellixa - Letter.pdf"));
    const ::Window window = ::Window(atol(display.Run("xdotool getactivewindow").c_str()));
    XSizeHints hints = {};
    long supplied = 0;
    EXPECT_TRUE(Until([&] {
        return XGetWMNormalHints(server, window, &hints, &supplied) && hints.min_width == 640;
    })) << hints.min_width;
    XCloseDisplay(server);
}

TEST(HostsDisplay, LeavesWhatWasCopiedToTheClipboardManager) {
    WriteDocument("Letter.pdf");
    const Display display;
    display.Start("vellixa Letter.pdf");
    ASSERT_TRUE(display.Shows("Vellixa - Letter.pdf"));
    display.Key("ctrl+f"), display.Type("kept"), display.LatchCtrl(), display.Key("a"), display.Key("ctrl+c");
    EXPECT_TRUE(Until([&] { return display.Run("xclip -selection clipboard -o") == "kept"; }));
    display.Key("Escape");
    EXPECT_EQ(TextLeftBy([&] { display.Key("ctrl+q"); }, display), "kept");
}

TEST(HostsDisplay, ShowsTheDesktopAmongOtherWindows) {
    for (const char* name : {"Letter.pdf", "Report.pdf"}) WriteDocument(name);
    const Display display;
    display.Run("setxkbmap de");
    display.Start("desktop");
    ASSERT_TRUE(display.Shows("Desktop"));
    setenv("DISPLAY", display.Name().c_str(), 1), unsetenv("PM_SCREEN"), unsetenv("WAYLAND_DISPLAY");
    WinInitialize(), WinCreateMsgQueue();

    // Starting the minimized desktop again shows it.
    display.Run("xdotool getactivewindow windowminimize");
    ASSERT_TRUE(Until([&] { return display.Title() != "Desktop"; }));
    display.Start("desktop");
    ASSERT_TRUE(display.Shows("Desktop"));

    // While the desktop is minimized, a document comes to the front of its own display only.
    display.Run("xdotool getactivewindow windowminimize");
    display.Start("vellixa Report.pdf");
    ASSERT_TRUE(display.Shows("Vellixa - Report.pdf"));
    {
        const Display other;
        other.Start("vellixa Letter.pdf");
        EXPECT_TRUE(other.Shows("Vellixa - Letter.pdf"));
        EXPECT_FALSE(Lists("Vellixa - Letter.pdf"));
    }

    // A question can be answered even if another program starts meanwhile.
    constexpr int kShutDownButton = 151, kOnBar = -12, kBackground = -60;
    display.Click(kShutDownButton, kOnBar);
    display.Start("vellixa Letter.pdf");
    ASSERT_TRUE(Until([] { return Lists("Vellixa - Letter.pdf"); }));
    display.Key("Escape");
    const auto openMenu = [&] { display.Click(400, kBackground, 3); };
    openMenu();
    display.Key("w");
    ASSERT_TRUE(display.Shows("Window List"));
    display.Key("Escape");

    ASSERT_EQ(RunScript("call RxFuncAdd 'LoadNetRxFnFuncs', 'NETRXFN', 'LoadNetRxFnFuncs'\n"
                        "call LoadNetRxFnFuncs\n"
                        "say NetSetInfo(260, '', userid(), '', 'grün')"),
              "0\n");
    openMenu();
    display.Key("l");
    ASSERT_TRUE(display.Shows("Vellixa"));
    // A message of another program must not prevent the user from unlocking the screen.
    display.Start("vellixa Letter.pdf Missing.pdf");
    ASSERT_TRUE(Until([] { return HasText(HWND_DESKTOP, "\"Missing.pdf\""); }));
    display.Type("Open"), display.Key("Tab"), display.Key("Return"); // presses the button that has the focus
    EXPECT_EQ(display.Title(), "Vellixa");
    display.Key("shift+F10"); // must not open the field's menu, which would take the letters
    display.Type("grün");     // the letters count at once, but Return only a moment later
    EXPECT_TRUE(Until([&] {
        display.Key("Return");
        return display.Title() != "Vellixa";
    }));

    UseTheClipboard(display);
    TurnTheWheel(display);
    PressShortcuts(display);

    display.Key("alt+F4"); // closes the host's window through the window manager
    uint64_t next = 0;
    EXPECT_TRUE(Until([&] {
        // The question accepts no key at first, nor while the user keeps typing. So the key is pressed only
        // once a second.
        if (platform::Milliseconds() >= next) display.Key("alt+y"), next = platform::Milliseconds() + 1000;
        std::vector<ProcessInfo> processes;
        DosQuerySysState(&processes);
        return processes.size() == 1; // only this process is left
    }));
}

} // namespace
