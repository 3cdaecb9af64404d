// Internal to platform/console.
// The process's console: its grid, the terminal that shows it, and the pending input.
#pragma once

#include "platform/console/grid.h"
#include "platform/console/input.h"
#include "platform/console/script.h"

#include <mutex>

namespace platform {

class Console {
public:
    enum class Kind { kDetached, kTerminal, kScripted };

    // The console, for one thread at a time.
    class Access {
    public:
        Access();
        Console* operator->() const { return &console_; }

    private:
        Console& console_;
        std::lock_guard<std::mutex> lock_;
    };

    // The grid with all plain output so far. It is shown from now on, and again soon after each call.
    Grid& UseGrid();
    // Brings the grid up to date, if it is in use.
    void TakeOutput();

    Kind kind = Kind::kDetached;
    bool colors = true;
    Grid grid{25, 80};
    std::optional<Grid> underPopUp;
    std::optional<ConsoleScript> script;

    std::string undecoded;
    bool inputEnded = false;
    std::deque<KBDKEYINFO> keys;
    std::deque<MOUEVENTINFO> clicks;
    KBDINFO keyboard = {KEYBOARD_ASCII_MODE, 0};
    uint32_t scriptTime = 0; // A script's user takes a second for each line, however fast it runs.
    uint16_t mouseMask = 0;  // 0 until the mouse is opened
    uint16_t buttonsDown = 0, buttonsRead = 0;
    bool pressJustRead = false;

private:
    Console();
    void StartShowing();
    void KeepShowing();
    void End();

    std::mutex mutex_;
    int output_;     // the standard output as it was
    int plain_ = -1; // where plain output arrives while the grid is in use
    int wake_ = -1;  // tells the showing thread of a change
    bool changed_ = false, ended_ = false;
};

} // namespace platform
