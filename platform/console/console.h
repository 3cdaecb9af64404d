// Internal to platform/console.
// The text screen of this process: the grid of characters, the terminal that shows it, and the unread keys
// and clicks.
#pragma once

#include "platform/console/grid.h"
#include "platform/console/input.h"
#include "platform/console/script.h"

#include <mutex>

namespace platform {

class Console {
public:
    enum class Kind { Detached, Terminal, Scripted };

    // Gives access to the process's console, and locks it until this object is destroyed.
    class Access {
    public:
        Access();
        Console* operator->() const { return &console_; }

    private:
        Console& console_;
        std::lock_guard<std::mutex> lock_;
    };

    // Returns the grid, including the text that was written to the standard output since the first call. From
    // the first call on, the terminal (if any) shows the grid. The terminal is updated shortly after each
    // call, with the caller's changes.
    Grid& UseGrid();
    // Updates the grid with new text from the standard output. Does nothing before the first call of UseGrid.
    void TakeOutput();

    Kind kind = Kind::Detached;
    bool colors = true;
    Grid grid{25, 80};
    std::optional<Grid> underPopUp;
    std::optional<ConsoleScript> script;

    std::string undecoded;
    bool inputEnded = false;
    std::deque<KBDKEYINFO> keys;
    std::deque<MOUEVENTINFO> clicks;
    // The last key, and when the last key or click arrived, in milliseconds.
    KBDKEYINFO lastKey = {};
    uint64_t lastInputTime = 0;
    // The time of the last call of KbdFlushBuffer, in milliseconds. Programs call this function before they
    // ask the user a question. Empty again as soon as the next key is accepted.
    std::optional<uint64_t> questionTime;
    KBDINFO keyboard = {KEYBOARD_ASCII_MODE, 0};
    uint32_t scriptTime = 0; // in milliseconds; each input command of a script takes one second
    uint16_t mouseMask = 0;  // 0 until the mouse is opened
    uint16_t buttonsDown = 0, buttonsRead = 0;
    bool pressJustRead = false;

private:
    Console();
    void StartShowing();
    void KeepShowing();
    void End();

    std::mutex mutex_;
    int output_;     // the original standard output
    int plain_ = -1; // a pipe with the redirected standard output; -1 before the grid is used
    int wake_ = -1;  // wakes the thread that shows the grid
    bool changed_ = false, ended_ = false;
};

} // namespace platform
