/*
 * Plays lines of text as input from a user. PlayScript reads them on a detached thread and passes
 * them to PlayLine, which acts in this process or, if another process owns the screen, sends the
 * command there as a packet. In that process, onPlay runs PlayLine again and answers whether it
 * worked. What is read from the desk is read under its mutex. The first line that yields false
 * ends the whole program.
 */
#include "platform/windows/host/script.h"

#include "platform/control/text/code_page.h"
#include "platform/windows/desk.h"
#include "platform/windows/host/host.h"
#include "platform/windows/host/keys.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <functional>
#include <sstream>
#include <thread>

namespace platform {

namespace {

void Sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

// Checks about once a millisecond and gives up after 120,000 checks, which take at least two
// minutes. The false then fails the script's line, so a script that waits in vain does not hang.
bool WaitUntil(const std::function<bool()>& reached) {
    constexpr int kLongest = 120'000;
    for (int waited = 0; waited < kLongest; waited++) {
        if (reached()) return true;
        Sleep(1);
    }
    return false;
}

// Has no time limit, unlike WaitUntil. It succeeds only while this process still has a queue, and
// otherwise tries again after 200 microseconds.
bool WaitUntilHandled() {
    for (;; std::this_thread::sleep_for(std::chrono::microseconds(200))) {
        const bool handled = HandledEverywhere();
        Lock lock(TheDesk().mutex);
        const auto& queues = TheDesk().queues; // empty if the program is ending and handles nothing more
        if (!queues.empty() && handled) return true;
        if (!queues.empty() || TheDesk().others.empty()) continue;
        // This program has ended, but its process keeps the screen until the other programs on it are closed.
        // A script has no user who could close them, so this function asks them to close.
        lock.unlock();
        CloseAsked();
        // Without this pause, the other programs would be asked to close again almost at once.
        Sleep(100);
    }
}

// Lists each window before its children, and siblings from the top down: A, its child A1, then B
// below A. A window that is hidden, disabled or empty is left out together with all its children.
void CollectUsable(const Window* parent, std::vector<const Window*>* usable) {
    for (const Window* window = parent->top; window; window = window->below) {
        if (!window->Visible() || window->style & WS_DISABLED || window->cx <= 0 || window->cy <= 0) continue;
        usable->push_back(window);
        CollectUsable(window, usable);
    }
}

bool Aim(int number, int percentX, int percentY) {
    Lock lock(TheDesk().mutex);
    const Window* screen = TheDesk().screen;
    std::vector<const Window*> usable;
    CollectUsable(screen, &usable);
    // Having no window to aim at is no error; the pointer just stays where it is.
    if (usable.empty()) return true;
    const Window* window = usable[size_t(number) % usable.size()];
    // Window coordinates count from the bottom, but the script's percentages from the top. In a
    // window of 200 by 100 units, 50 and 25 give x = 100 and y = 100 - 1 - 25 = 74. Percentages
    // from 0 to 99 stay inside the window.
    const POINTL at =
        ToScreen(window, {window->cx * percentX / 100, window->cy - 1 - window->cy * percentY / 100});
    // PointerMoved takes the distance from the top: on a screen 480 units high, y = 74 becomes
    // 405.
    const int32_t fromTop = screen->cy - 1 - at.y;
    lock.unlock();
    PointerMoved(at.x, fromTop);
    return true;
}

bool WaitUntilIdle() { return WaitUntil(IdleEverywhere); }

// Compares only the beginning, so an empty text matches any window on the screen. The text must
// already be in the program's code page, which is why "await" converts it first.
bool WindowShows(const std::string& text) {
    Lock lock(TheDesk().mutex);
    return std::ranges::any_of(TheDesk().windows, [&](const auto& entry) {
        return entry.second->text.starts_with(text) && OnScreen(entry.second.get());
    });
}

Scale CurrentScale() {
    Lock lock(TheDesk().mutex);
    return TheDesk().scale;
}

// Sends a press and a release for each character. Only the space has a key code; the others go out
// with key 0 and just their character.
void Type(const std::string& utf8) {
    for (uint16_t character : TypedCharacters(utf8)) {
        const uint16_t key = character == ' ' ? VK_SPACE : 0;
        KeyChanged(key, character, true, false);
        KeyChanged(key, character, false, false);
    }
}

// Checks the whole name before it presses anything, so a line that cannot be played leaves no
// modifier held down.
bool PressKey(std::string name) {
    constexpr struct {
        const char* prefix;
        uint16_t key;
    } kModifiers[] = {{"Ctrl+", VK_CTRL}, {"Alt+", VK_ALT}, {"Shift+", VK_SHIFT}};
    std::vector<uint16_t> held;
    // Repeats until a pass removes nothing, so the prefixes may come in any order. A prefix is
    // removed only if something follows it: "Ctrl++" leaves "+" as the key.
    for (bool found = true; found;) {
        found = false;
        for (auto [prefix, key] : kModifiers)
            if (name.size() > strlen(prefix) && name.starts_with(prefix)) {
                name.erase(0, strlen(prefix));
                held.push_back(key);
                found = true;
            }
    }
    const NamedKey* named = FindKey(name.c_str());
    std::string character = FromUtf8(name);
    if (!named && character.size() != 1) return false;
    for (uint16_t key : held) KeyChanged(key, 0, true, false);
    // The cast keeps characters from 128 upward from being sign-extended where char is signed.
    uint16_t key = named ? named->key : 0, code = named ? named->character : uint8_t(character[0]);
    // Shift+Tab has a key code of its own, in addition to the held Shift.
    if (key == VK_TAB && std::count(held.begin(), held.end(), VK_SHIFT)) key = VK_BACKTAB;
    KeyChanged(key, code, true, false);
    KeyChanged(key, code, false, false);
    for (uint16_t modifier : held) KeyChanged(modifier, 0, false, false);
    return true;
}

// Accepts only keys that have an entry in FindKey, so a plain letter fails. The key stays down
// until a "release" follows.
bool HoldKey(const std::string& name, bool down) {
    const NamedKey* named = FindKey(name.c_str());
    if (named) KeyChanged(named->key, named->character, down, false);
    return named;
}

// Whether the owner of the screen must play a command of a script. The process that has the script plays
// "quit" itself. It also plays the commands that wait, because they would block the thread on which the owner
// of the screen handles packets.
bool IsForTheOwner(const std::string& command) {
    return command != "wait" && command != "idle" && command != "handled" && command != "await" &&
           command != "quit";
}

bool HaveOwnerPlay(uint32_t owner, const std::string& command, std::string text) {
    // The owner may run in another directory, where a relative path would mean a different file.
    if ((command == "shot" || command == "drop") && !text.empty()) text = std::filesystem::absolute(text);
    std::optional<Packet> answer = Ask(owner, Packet(kPlayPacket, command, text));
    bool played = false;
    return answer && answer->Read(played) && played;
}

// Releases the desk's mutex before it plays the line, because PlayLine locks it itself for several
// commands. It refuses a command if this process does not own the screen, and still answers then,
// so that the asker learns of the failure.
const SessionHandler onPlay(kPlayPacket, [](Lock& lock, Packet& packet) {
    std::string command, text;
    const bool fitting = packet.Read(command, text) && IsForTheOwner(command) && !TheDesk().screenOwner;
    lock.unlock();
    Answer(packet, Packet(kAnswerPacket, fitting && PlayLine(command + " " + text)));
});

} // namespace

bool PlayLine(const std::string& line) {
    std::istringstream words(line);
    std::string command, text;
    int a = 0, b = 0, c = 0;
    words >> command;
    std::getline(words >> std::ws, text);
    std::istringstream numbers(text);
    // Reads the values in order and is true only if each one was a number: "30" fails for two
    // values. Anything after them is ignored.
    auto read = [&](auto&... values) { return bool((numbers >> ... >> values)); };

    if (command.empty() || command[0] == '#') return true;
    if (const uint32_t owner = ScreenOwner(); owner && IsForTheOwner(command))
        return HaveOwnerPlay(owner, command, text);
    // The comma turns a call without a result into true, and && keeps it from running with missing
    // numbers.
    if (command == "move") return read(a, b) && (PointerMoved(a, b), true);
    if (command == "aim") return read(a, b, c) && Aim(a, b, c);
    if (command == "down" || command == "up") return read(a) && (ButtonChanged(a, command == "down"), true);
    if (command == "click") {
        if (!read(a, b, c)) return false;
        PointerMoved(b, c);
        ButtonChanged(a, true);
        ButtonChanged(a, false);
        return true;
    }
    if (command == "wheel") return read(a) && (WheelTurned(a), true);
    if (command == "key") return PressKey(text);
    if (command == "hold" || command == "release") return HoldKey(text, command == "hold");
    if (command == "screen") return read(a, b) && (ScreenResized(a, b, CurrentScale()), true);
    if (command == "scale") {
        const POINTL size = {WinQuerySysValue(SV_CXSCREEN), WinQuerySysValue(SV_CYSCREEN)};
        return ScreenResized(size.x, size.y, Scale::Nearest(std::atof(text.c_str()))), true;
    }
    if (command == "leave") return HostLostFocus(), true;
    if (command == "close") return CloseAsked(), true;
    if (command == "text") return Type(text), true;
    if (command == "wait") return read(a) && (Sleep(a), true);
    if (command == "idle") return WaitUntilIdle();
    if (command == "handled") return WaitUntilHandled();
    // Flushes at once, so that a program that reads the output through a pipe sees the line
    // without delay.
    if (command == "say") return std::puts(text.c_str()) >= 0 && std::fflush(stdout) == 0;
    if (command == "await") return WaitUntil([&] { return WindowShows(FromUtf8(text)); }) && WaitUntilIdle();
    if (command == "drop") return FilesDropped({text}), true;
    if (command == "shot") return SaveScreen(text);
    if (command == "quit") {
        Lock lock(TheDesk().mutex);
        // Without a queue the program is already ending, so there is nothing to do and the command
        // still succeeds.
        if (!TheDesk().queues.empty()) Post(TheDesk().queues.front(), {0, WM_QUIT, 0, 0, 0, {}});
        return true;
    }
    return false;
}

void PlayScript(const std::string& hostPath) {
    std::thread([hostPath] {
        std::ifstream file(hostPath);
        std::string line;
        bool good = file && WaitUntilIdle();
        int number = 0;
        while (good && std::getline(file, line)) {
            number++;
            good = PlayLine(line);
        }
        if (good) return;
        std::fprintf(stderr, "%s:%d: can't play: %s\n", hostPath.c_str(), number, line.c_str());
        // Ends the process without running destructors of static objects, which other threads may
        // still be using.
        std::_Exit(2);
    }).detach();
}

} // namespace platform
