// The curses library draws the screen. But this file sets the terminal's modes, because keys are also read
// without a screen, and restores the terminal, because a signal handler must not call curses.
#include "platform/console/terminal.h"

#include <algorithm>
#include <atomic>
#include <clocale>
#include <csignal>
#include <fcntl.h>
#include <mutex>
#include <sys/ioctl.h>
#include <termios.h>
#include <unistd.h>

#define NCURSES_NOMACROS
#define NCURSES_WIDECHAR 1
#include <curses.h>

#include <term.h>
#undef columns // <term.h> defines this common word as a macro.

namespace platform::terminal {
namespace {

constexpr char kMouseOn[] = "\033[?1000h\033[?1006h", kMouseOff[] = "\033[?1006l\033[?1000l";
constexpr char kArrowPointer[] = "\033]22;left_ptr\a", kUsualPointer[] = "\033]22;\a";
constexpr int kSignals[] = {SIGINT,  SIGQUIT, SIGHUP, SIGTSTP, SIGABRT,
                            SIGSEGV, SIGBUS,  SIGFPE, SIGILL,  SIGTRAP};
constexpr short kColors[] = {COLOR_BLACK, COLOR_BLUE,    COLOR_GREEN,  COLOR_CYAN,
                             COLOR_RED,   COLOR_MAGENTA, COLOR_YELLOW, COLOR_WHITE};

struct Diversion {
    int stream, original;
};

int device = -1, divertedTo = -1;
Diversion diversions[] = {{STDOUT_FILENO, -1}, {STDERR_FILENO, -1}};
SCREEN* screen = nullptr;
winsize shownSize;
int firstRow = 0, keyRequests = 0;
bool mouseOn = false;
char farewell[256]; // the sequences that restore the terminal's screen, colors, cursor and mouse
termios lineMode;
std::atomic<bool> hasLineMode, taken, resumed, arrowShown;
std::atomic<bool> leaving; // the terminal is being restored, and no other thread may take control of it again
struct sigaction actionsBefore[NSIG];

void Send(std::string_view bytes) {
    [[maybe_unused]] ssize_t done = write(device, bytes.data(), bytes.size());
}

std::string Capability(const char* name) {
    const char* text = tigetstr(name);
    return text && text != reinterpret_cast<char*>(-1) ? text : "";
}

winsize Size() {
    winsize size = {};
    ioctl(device, TIOCGWINSZ, &size);
    return size.ws_row && size.ws_col ? size : winsize{25, 80};
}

void RememberLineMode() {
    if (!hasLineMode) hasLineMode = tcgetattr(STDIN_FILENO, &lineMode) == 0;
}

void SetKeyMode() {
    termios mode;
    if (leaving || !hasLineMode || tcgetattr(STDIN_FILENO, &mode) != 0) return;
    mode.c_lflag &= ~tcflag_t(ICANON | ECHO);
    mode.c_cc[VMIN] = 1;
    mode.c_cc[VTIME] = 0;
    tcsetattr(STDIN_FILENO, TCSANOW, &mode);
}

void SetLineMode() {
    if (hasLineMode) tcsetattr(STDIN_FILENO, TCSANOW, &lineMode);
}

termios outputMode; // the terminal's mode before curses changed it

void Restore() {
    if (taken.exchange(false)) {
        if (arrowShown.exchange(false)) Send(kUsualPointer);
        Send(farewell);
        tcsetattr(device, TCSANOW, &outputMode);
        for (const Diversion& diversion : diversions) dup2(diversion.original, diversion.stream);
    }
    SetLineMode();
}

// Lets a signal have the effect that it would have without our handler.
void PassOn(int signal, siginfo_t* info, void* context) {
    const struct sigaction& before = actionsBefore[signal];
    if (before.sa_flags & SA_SIGINFO) return before.sa_sigaction(signal, info, context);
    if (before.sa_handler != SIG_DFL) return before.sa_handler(signal);
    struct sigaction ours;
    sigaction(signal, &before, &ours);
    sigset_t itself;
    sigemptyset(&itself);
    sigaddset(&itself, signal);
    pthread_sigmask(SIG_UNBLOCK, &itself, nullptr);
    raise(signal);
    sigaction(signal, &ours, nullptr);
}

void OnSignal(int signal, siginfo_t* info, void* context) {
    const bool hadLeft = leaving, wasTaken = taken;
    // If a signal handler of the program leaves by longjmp, it never returns to this function, and `leaving`
    // would remain true. So `leaving` is set only if the signal has its default effect.
    leaving = hadLeft || actionsBefore[signal].sa_handler == SIG_DFL;
    Restore();
    PassOn(signal, info, context);
    leaving = hadLeft;
    if (keyRequests > 0) SetKeyMode();
    if (wasTaken) resumed = true;
}

void CatchSignals() {
    static std::once_flag once;
    std::call_once(once, [] {
        struct sigaction action = {};
        action.sa_sigaction = OnSignal;
        action.sa_flags = SA_SIGINFO | SA_ONSTACK | SA_NODEFER | SA_RESTART;
        for (int signal : kSignals) {
            sigaction(signal, nullptr, &actionsBefore[signal]);
            if (actionsBefore[signal].sa_handler != SIG_IGN) sigaction(signal, &action, nullptr);
        }
    });
}

bool StartCurses() {
    setlocale(LC_CTYPE, "C.UTF-8");
    tcgetattr(device, &outputMode);
    // BeginKeys installs our signal handlers, which must happen before curses starts, because curses does not
    // replace existing handlers.
    BeginKeys();
    screen = newterm(nullptr, fdopen(device, "w"), stdin);
    if (!screen) return false;
    typeahead(-1);
    if (has_colors()) start_color();
    const std::string leave = Capability("rmcup");
    snprintf(farewell, sizeof farewell, "%s%s%s%s", Capability("kmous").empty() ? "" : kMouseOff,
             Capability("sgr0").c_str(), Capability("cnorm").c_str(),
             (leave.empty() ? Capability("clear") : leave).c_str());
    for (Diversion& diversion : diversions) {
        if (isatty(diversion.stream)) diversion.original = fcntl(diversion.stream, F_DUPFD_CLOEXEC, 0);
    }
    return true;
}

bool Take() {
    resumed = false;
    if (screen) {
        // endwin makes curses initialize the terminal at the next refresh. But it also leaves the alternate
        // screen, and moves the cursor to the position that was saved when this screen was entered. So the
        // alternate screen is entered once more before endwin is called. This saves the current position.
        Send(Capability("smcup"));
        endwin();
    } else if (!StartCurses()) {
        return false;
    }
    taken = true;
    mouseOn = false;
    wrefresh(stdscr);
    SetKeyMode();
    for (const Diversion& diversion : diversions) {
        if (diversion.original >= 0) dup2(divertedTo, diversion.stream);
    }
    return true;
}

void SetLook(uint8_t attribute) {
    const int front = attribute & 7, back = attribute >> 4 & 7;
    const bool brightFront = attribute & 0x08, brightBack = attribute & 0x80;
    const attr_t weight = brightFront ? A_BOLD : A_NORMAL;
    if (!has_colors()) return void(wattr_set(stdscr, weight | (back ? A_REVERSE : A_NORMAL), 0, nullptr));
    const int bright = COLORS >= 16 ? 8 : 0;
    const int pair = alloc_pair(kColors[front] + brightFront * bright, kColors[back] + brightBack * bright);
    wattr_set(stdscr, bright ? A_NORMAL : weight, short(std::max(pair, 0)), nullptr);
}

void FollowSize(const Grid& grid) {
    const winsize size = Size();
    if (size.ws_row != shownSize.ws_row || size.ws_col != shownSize.ws_col) {
        resizeterm(size.ws_row, size.ws_col);
        shownSize = size;
    }
    firstRow = std::clamp(firstRow, grid.busyRow - LINES + 1, grid.busyRow);
    firstRow = std::clamp(firstRow, 0, std::max(grid.Rows() - LINES, 0));
}

void DrawRow(int line, std::span<const VioCell> cells) {
    int look = -1;
    for (int column = 0; column < std::min(int(cells.size()), COLS); column++) {
        const VioCell cell = cells[size_t(column)];
        if (look != cell.attribute) SetLook(uint8_t(look = cell.attribute));
        const wchar_t character = wchar_t(CellToUnicode(cell.character));
        mvwaddnwstr(stdscr, line, column, &character, 1);
    }
}

} // namespace

bool Open(int output, int* rows, int* columns, bool* colors) {
    int problem = 0;
    if (!isatty(output) || setupterm(nullptr, output, &problem) != OK) return false;
    const bool usable = !Capability("cup").empty();
    const bool hasColors = tigetnum("colors") >= 8;
    del_curterm(set_curterm(nullptr)); // curses loads the description of the terminal again
    if (!usable) return false;
    device = output;
    *rows = Size().ws_row;
    *columns = Size().ws_col;
    *colors = hasColors;
    return true;
}

void Show(Grid& grid, bool mouse) {
    if (leaving || (!taken && !Take())) return;
    if (mouse && !mouseOn && !Capability("kmous").empty()) Send(kMouseOn);
    mouseOn = mouse;
    const bool arrow = grid.pointerDrawn && !Capability("kmous").empty();
    if (arrowShown.exchange(arrow) != arrow) Send(arrow ? kArrowPointer : kUsualPointer);
    FollowSize(grid);
    werase(stdscr);
    for (int line = 0; line < std::min(LINES, grid.Rows()); line++) DrawRow(line, grid.Row(firstRow + line));
    const bool inSight = wmove(stdscr, grid.cursorRow - firstRow, grid.cursorColumn) == OK;
    curs_set(inSight ? int(grid.cursor) : 0);
    wrefresh(stdscr);
}

bool NeedsShow() {
    return resumed || (taken && (Size().ws_row != shownSize.ws_row || Size().ws_col != shownSize.ws_col));
}

int FirstRow() { return firstRow; }
void Ring() { Send("\a"); }
void Divert(int pipe) { divertedTo = pipe; }

void BeginKeys() {
    RememberLineMode();
    if (hasLineMode || device >= 0) CatchSignals();
    keyRequests++;
    SetKeyMode();
}

void EndKeys() {
    if (--keyRequests == 0) SetLineMode();
}

void GiveBack() {
    leaving = true, resumed = false;
    Restore();
}

} // namespace platform::terminal
