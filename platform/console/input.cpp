// Converts bytes from the standard input or a script to keys and clicks, which wait in two queues of the
// console.
#include "platform/console/console.h"
#include "platform/console/keys.h"
#include "platform/console/terminal.h"
#include "platform/control/clock.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/terminal_text.h"

#include <cerrno>
#include <poll.h>
#include <unistd.h>
#include <utility>

using namespace platform;

namespace {

// The time in which the rest of an escape sequence must arrive. An escape character alone is the Escape key.
constexpr int kSequenceMs = 30;
constexpr size_t kMostClicks = 64;
// A key that is held down repeats for the first time within kFirstRepeatMs, and then within kNextRepeatMs.
constexpr int kFirstRepeatMs = 800, kNextRepeatMs = 200;
// Nobody can read a question and answer it in less time than this.
constexpr int kReadingMs = 300;

// While this object exists, the terminal delivers each key at once.
struct SingleKeys {
    SingleKeys() { Change(terminal::BeginKeys); }
    ~SingleKeys() { Change(terminal::EndKeys); }
    static void Change(void (*change)()) {
        Console::Access console;
        if (!console->script) change();
    }
};

bool InputWaits(int timeout) {
    pollfd input = {STDIN_FILENO, POLLIN};
    return poll(&input, 1, timeout) > 0;
}

void ReadBytes(Console::Access& console) {
    char bytes[256];
    const ssize_t count = read(STDIN_FILENO, bytes, sizeof bytes);
    if (count > 0) console->undecoded.append(bytes, size_t(count));
    console->inputEnded = count == 0 || (count < 0 && errno != EINTR && errno != EAGAIN);
}

// Registers a key or click that arrives now, and returns the time since the previous one.
uint64_t TimeSinceLastInput(Console::Access& console) {
    const uint64_t now = Milliseconds();
    return now - std::exchange(console->lastInputTime, now);
}

// Whether the user was still typing or clicking when the current question appeared, and cannot have read it
// yet. `passed` is the time since the previous key or click, in milliseconds.
bool IsTooSoon(const Console::Access& console, uint64_t passed) {
    return console->questionTime && passed < kFirstRepeatMs &&
           Milliseconds() - *console->questionTime < kReadingMs;
}

void AddClick(Console::Access& console, const Click& click) {
    if (!(click.button & console->mouseMask)) return;
    if (IsTooSoon(console, TimeSinceLastInput(console)) && click.down) return;
    console->buttonsDown =
        click.down ? console->buttonsDown | click.button : console->buttonsDown & ~click.button;
    console->grid.pointerRow = click.row + terminal::FirstRow();
    console->grid.pointerColumn = click.column;
    if (console->clicks.size() == kMostClicks) console->clicks.pop_front();
    const uint32_t time = console->script ? console->scriptTime : uint32_t(Milliseconds());
    console->clicks.push_back(
        {console->buttonsDown, time, console->grid.pointerRow, console->grid.pointerColumn});
}

void AddKey(Console::Access& console, KBDKEYINFO key) {
    key.fsState |= console->keyboard.fsState;
    console->keys.push_back(key);
}

bool IsSameKey(const KBDKEYINFO& a, const KBDKEYINFO& b) {
    return a.chChar == b.chChar && a.chScan == b.chScan;
}

// Whether the next input is `key` again, and arrives within `timeout` milliseconds.
bool Repeats(Console::Access& console, const KBDKEYINFO& key, int timeout) {
    if (console->undecoded.empty() && InputWaits(timeout)) ReadBytes(console);
    if (console->undecoded.empty()) return false;
    const Decoded next = Decode(console->undecoded, true);
    return next.key && IsSameKey(*next.key, key);
}

// Whether `key`, which has just arrived, was meant for the previous question and not for the current one. A
// terminal does not report when a key is released, so only the times show whether the user is still holding
// it down.
bool IsLeftOver(Console::Access& console, const KBDKEYINFO& key) {
    const uint64_t passed = TimeSinceLastInput(console);
    const bool isSame = IsSameKey(std::exchange(console->lastKey, key), key);
    if (!console->questionTime) return false;
    if (IsTooSoon(console, passed)) return true;
    // If the same key arrives again, the time since the last input shows whether the user is holding it down:
    //
    // - Less than kNextRepeatMs: the user is holding the key down.
    // - Less than kFirstRepeatMs: the user may also have released the key and pressed it again. A key that is
    //   held down repeats once more within kNextRepeatMs, so this function waits for that.
    // - Longer: the user has usually released the key and pressed it again. But on a slow network, the
    //   repetitions of a key that is held down can arrive late, and several of them at once. So this function
    //   checks whether the next repetition is already there, but does not wait for it.
    return isSame &&
           (passed < kNextRepeatMs || Repeats(console, key, passed < kFirstRepeatMs ? kNextRepeatMs : 0));
}

void ChangeShift(Console::Access& console, const ShiftChange& change) {
    uint16_t& state = console->keyboard.fsState;
    if (change.key == KBDSTF_SCROLLLOCK_ON)
        state ^= change.down ? change.key : 0;
    else
        state = change.down ? state | change.key : state & ~change.key;
    if (console->keyboard.fsMask & KEYBOARD_SHIFT_REPORT) AddKey(console, {0, 0, KBDTRF_SHIFT_KEY_IN, 0});
}

void DecodeAll(Console::Access& console, bool complete) {
    while (!console->undecoded.empty()) {
        const Decoded first = Decode(console->undecoded, complete);
        if (first.length == 0) return;
        console->undecoded.erase(0, first.length);
        if (first.key && !IsLeftOver(console, *first.key)) {
            console->questionTime.reset();
            AddKey(console, *first.key);
        }
        if (first.shift) ChangeShift(console, *first.shift);
        if (first.click) AddClick(console, *first.click);
    }
}

void ReadInput(Console::Access& console) {
    if (console->script) return;
    while (!console->inputEnded && (console->keys.empty() || !console->undecoded.empty()) &&
           InputWaits(console->undecoded.empty() ? 0 : kSequenceMs)) {
        ReadBytes(console);
        DecodeAll(console, false);
    }
    DecodeAll(console, true);
}

void PlayScript(Console::Access& console) {
    console->TakeOutput();
    console->scriptTime += 1000;
    console->undecoded = console->script->Next(console->grid);
    console->inputEnded = console->undecoded.empty();
    DecodeAll(console, true);
}

APIRET FirstKey(Console::Access& console, KBDKEYINFO* key) {
    ReadInput(console);
    *key = console->keys.empty() ? KBDKEYINFO() : console->keys.front();
    return console->keys.empty() && console->inputEnded ? APIRET(ERROR_HANDLE_EOF) : NO_ERROR;
}

void Print(const std::string& utf8) {
    fwrite(utf8.data(), 1, utf8.size(), stdout);
    fflush(stdout);
}

// Shows typed characters from a terminal or a script. A pipe needs no echo.
void Echo(std::string_view text) {
    if (isatty(STDIN_FILENO) || Console::Access()->kind == Console::Kind::Scripted) Print(ToUtf8(text));
}

APIRET ShowPointer(bool drawn) {
    Console::Access console;
    if (!console->mouseMask) return ERROR_MOUSE_NO_DEVICE;
    console->UseGrid().pointerDrawn = drawn;
    return NO_ERROR;
}

} // namespace

APIRET KbdCharIn(KBDKEYINFO* key, bool wait) {
    fflush(stdout);
    const SingleKeys singleKeys;
    for (bool scripted = false;; InputWaits(scripted ? 0 : -1)) {
        Console::Access console;
        scripted = console->script.has_value();
        if (scripted && console->keys.empty() && (wait || console->clicks.empty())) PlayScript(console);
        const APIRET code = FirstKey(console, key);
        if (key->fbStatus) console->keys.pop_front();
        if (code || key->fbStatus || !wait) return code;
    }
}

APIRET KbdPeek(KBDKEYINFO* key) {
    const SingleKeys singleKeys;
    Console::Access console;
    return FirstKey(console, key);
}

APIRET KbdFlushBuffer() {
    const SingleKeys singleKeys;
    Console::Access console;
    if (console->script || !isatty(STDIN_FILENO)) return NO_ERROR;
    console->questionTime.reset(); // of the previous question
    do {
        console->keys.clear();
        ReadInput(console);
    } while (!console->keys.empty());
    console->questionTime = Milliseconds();
    return NO_ERROR;
}

APIRET KbdGetStatus(KBDINFO* status) {
    *status = Console::Access()->keyboard;
    return NO_ERROR;
}

APIRET KbdSetStatus(const KBDINFO* status) {
    const bool binary = status->fsMask & KEYBOARD_BINARY_MODE;
    const bool reports = status->fsMask & KEYBOARD_SHIFT_REPORT;
    if (binary ? status->fsMask & KEYBOARD_ASCII_MODE : reports) return ERROR_KBD_INVALID_INPUT_MASK;
    Console::Access console;
    console->keyboard.fsMask = status->fsMask;
    if (!reports)
        std::erase_if(console->keys, [](KBDKEYINFO key) { return key.fbStatus == KBDTRF_SHIFT_KEY_IN; });
    return NO_ERROR;
}

APIRET MouOpen() {
    Console::Access console;
    const bool terminal = console->kind == Console::Kind::Terminal && isatty(STDIN_FILENO);
    if (!terminal && !console->script) return ERROR_MOUSE_NO_DEVICE;
    console->mouseMask = MOUSE_BN1_DOWN | MOUSE_BN2_DOWN;
    console->UseGrid();
    return NO_ERROR;
}

APIRET MouSetEventMask(uint16_t buttons) {
    if (APIRET code = MouOpen()) return code;
    Console::Access()->mouseMask = buttons;
    return NO_ERROR;
}

APIRET MouGetNumQueEl(int* events) {
    Console::Access console;
    if (console->mouseMask) ReadInput(console);
    *events = std::exchange(console->pressJustRead, false) ? 0 : int(console->clicks.size());
    return NO_ERROR;
}

APIRET MouReadEventQue(MOUEVENTINFO* event) {
    Console::Access console;
    if (console->mouseMask) ReadInput(console);
    if (console->clicks.empty()) return ERROR_MOUSE_NO_DATA;
    *event = console->clicks.front();
    console->clicks.pop_front();
    console->pressJustRead = event->fs & ~std::exchange(console->buttonsRead, event->fs);
    return NO_ERROR;
}

APIRET MouGetPtrPos(int* row, int* column) {
    Console::Access console;
    *row = console->grid.pointerRow;
    *column = console->grid.pointerColumn;
    return NO_ERROR;
}

APIRET MouSetPtrPos(int row, int column) {
    Console::Access console;
    if (APIRET code = console->grid.Check(row, column)) return code;
    console->grid.pointerRow = row;
    console->grid.pointerColumn = column;
    return NO_ERROR;
}

APIRET MouDrawPtr() { return ShowPointer(true); }
APIRET MouRemovePtr() { return ShowPointer(false); }

namespace platform {

void ConsolePrint(std::string_view text) { Print(TerminalText(ShownUtf8(text))); }

int ConsoleGetKey() {
    static thread_local uint8_t secondHalf = 0;
    if (secondHalf) return std::exchange(secondHalf, 0);
    KBDKEYINFO key;
    if (KbdCharIn(&key, true) != NO_ERROR) return EOF;
    if (key.chChar == 0) secondHalf = key.chScan;
    return key.chChar;
}

std::optional<std::string> ConsoleReadLine() {
    constexpr char kEndOfInput = 'D' - '@';
    const SingleKeys singleKeys;
    std::string line;
    for (KBDKEYINFO key; KbdCharIn(&key, true) == NO_ERROR && key.chChar != kEndOfInput;) {
        if (key.chChar == '\r') {
            Echo("\n");
            return line;
        }
        if (key.chChar == '\b' && !line.empty()) {
            line.pop_back();
            Echo("\b \b");
        } else if (key.chChar >= ' ') {
            line += char(key.chChar);
            Echo({&line.back(), 1});
        }
    }
    return line.empty() ? std::nullopt : std::optional(line);
}

} // namespace platform
