// Converts key events of the console to the key codes of keys.h.
#include "desktop/tools/boxes/keys.h"

#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/internals.h"
#include "platform/console/input.h"

#include <algorithm>
#include <deque>
#include <utility>

namespace {

constexpr size_t kMostPending = 49;
constexpr int kPollMs = 50;
constexpr uint8_t kDelete = 127, kPlusMinus = 241, kCursorBlockMark = 0xE0;
constexpr uint8_t kScanOne = 0x02, kScanAltOne = 0x78, kScanAltZero = 0x81;

std::deque<int> pending;
BoxKeyHook hook = nullptr;
bool keepKeypadEnter = false, remapArrows = false;

// While an object of this class exists, the mouse pointer is visible, and the keyboard reports shift keys
// that are pressed alone.
class Waiting {
public:
    // Saves the keyboard status before changing it, so that the destructor can restore it however
    // the wait ends. Without shift reports, AwaitCode could not notice Alt being pressed alone.
    Waiting() {
        KbdGetStatus(&before_);
        KBDINFO status = before_;
        status.fsMask = (status.fsMask & ~KEYBOARD_ASCII_MODE) | KEYBOARD_BINARY_MODE | KEYBOARD_SHIFT_REPORT;
        KbdSetStatus(&status);
        box_mouse_show(true);
    }
    ~Waiting() {
        box_mouse_show(false);
        KbdSetStatus(&before_);
    }

private:
    KBDINFO before_;
};

int CodeOf(const KBDKEYINFO& key) {
    // Keys of the separate cursor block have 0xE0 as their character. It is dropped, so that Up is
    // 0x4800 there too. Without a scan code, 0xE0 is an ordinary character.
    if (key.chChar == kCursorBlockMark && key.chScan) return key.chScan << 8;
    const bool printable = key.chChar >= ' ' && key.chChar != kDelete && key.chChar != kPlusMinus;
    return printable ? key.chChar : key.chScan << 8 | key.chChar;
}

int WithOneEnter(int code) { return code == kKeyKeypadEnter && !keepKeypadEnter ? kKeyEnter : code; }

int WithScrollLock(int code, uint16_t state) {
    constexpr int kArrows[] = {kKeyLeft, kKeyRight, kKeyUp, kKeyDown};
    const int* arrow = std::ranges::find(kArrows, code);
    if (!remapArrows || !(state & KBDSTF_SCROLLLOCK_ON) || arrow == std::end(kArrows)) return code;
    // If both Shift keys are down, the left one counts. For example, Right with the left Shift key
    // gives 0x1001 + 1 * 4 + 1 = 0x1006.
    const int group = state & KBDSTF_LEFTSHIFT ? 1 : state & KBDSTF_RIGHTSHIFT ? 2 : 0;
    return kKeyScrollLeft + group * int(std::size(kArrows)) + int(arrow - kArrows);
}

// Translates the key again as if Shift were down instead of Alt, or no shift key for a digit. For
// Alt+1, the scan code 0x78 becomes 0x02. The character goes into the queue, where box_get_key
// finds it after kKeyAlt.
void PushWithoutAlt(KBDKEYINFO key) {
    const bool digit = key.chScan >= kScanAltOne && key.chScan <= kScanAltZero;
    if (digit) key.chScan -= kScanAltOne - kScanOne;
    key.fsState = digit ? 0 : KBDSTF_LEFTSHIFT;
    KbdXlate(&key);
    if (key.chChar) box_push_key(key.chChar);
}

int PeekKeyboard() {
    KBDKEYINFO key;
    KbdPeek(&key);
    return key.fbStatus & KBDTRF_FINAL_CHAR_IN ? CodeOf(key) : kKeyNone;
}

// Waits for a key or a click, and returns its code, or kKeyNone at the end of the input. `key` gets the last
// key event.
int AwaitCode(KBDKEYINFO& key) {
    const Waiting waiting;
    for (bool altAlone = false;;) {
        // An error is only noted here. The end of the input is reported after the checks for a key
        // and a click, so that neither is lost.
        const bool ended = KbdCharIn(&key, !box_mouse_present()) != NO_ERROR;
        if (key.fbStatus & KBDTRF_FINAL_CHAR_IN) {
            if (key.chChar || !(key.fsState & KBDSTF_ALT)) return CodeOf(key);
            PushWithoutAlt(key);
            return kKeyAlt;
        }
        if (key.fbStatus & KBDTRF_SHIFT_KEY_IN) {
            // Alt counts as pressed alone if it goes down and up again without a key in between. A
            // key ends this function, and the next call starts with `altAlone` false, so the
            // release after Alt+X is not reported.
            const bool wasAlone = std::exchange(altAlone, key.fsState & KBDSTF_ALT);
            if (wasAlone && !altAlone && !PeekKeyboard()) return kKeyAlt;
        } else if (const int click = boxes::AwaitClick()) {
            return click;
        } else if (ended) {
            return kKeyNone;
        } else {
            box_sleep(kPollMs);
        }
    }
}

} // namespace

int box_get_key() {
    if (const int supplied = hook ? hook(kKeyNone) : kKeyNone) return supplied;
    if (!pending.empty()) {
        const int code = pending.front();
        pending.pop_front();
        return code;
    }
    for (KBDKEYINFO key; int code = AwaitCode(key);) {
        // The hook gets the code before Enter and the cursor keys are converted, so it can still
        // recognize the Enter key of the keypad.
        if (hook) code = hook(code);
        if (code) return WithScrollLock(WithOneEnter(code), key.fsState);
    }
    return kKeyNone;
}

int box_peek_key() {
    // A code from the hook or a mouse press is put into the queue, because neither source would
    // supply it a second time. A key stays in the keyboard buffer instead.
    if (const int supplied = hook ? hook(kKeyNone) : kKeyNone) box_push_key(supplied);
    if (pending.empty()) {
        if (const int press = boxes::TakePress()) box_push_key(press);
    }
    return pending.empty() ? WithOneEnter(PeekKeyboard()) : pending.front();
}

bool box_push_key(int key) {
    if (pending.size() == kMostPending) return false;
    pending.push_back(key);
    return true;
}

// Empties all three sources from which box_get_key could still return old input.
void box_flush_keys() {
    KbdFlushBuffer();
    boxes::ForgetPresses();
    pending.clear();
}

BoxKeyHook box_set_key_hook(BoxKeyHook wanted) { return std::exchange(hook, wanted); }
bool box_keep_keypad_enter(bool keep) { return std::exchange(keepKeypadEnter, keep); }
void box_set_arrow_remap(bool remap) { remapArrows = remap; }
