// Keeps track of the two mouse buttons.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/internals.h"
#include "desktop/tools/boxes/keys.h"
#include "platform/console/input.h"

#include <utility>

namespace {

// Two presses count as a double click when they are less than 250 ms apart; at exactly 250 ms, the
// second one is an ordinary press.
constexpr uint32_t kDoubleClickMs = 250;
constexpr int kCheckMs = 25, kChecksBeforeRepeat = 10;

// The values are also stored in Change::unreported as results (1 or 2), so kUp has to stay 0,
// which means nothing new there.
enum ButtonState { kUp, kPressed, kDoubleClicked };

// Holds just the latest change: a second one before the report overwrites the first.
struct Change {
    int row = 0, column = 0;
    int unreported = 0; // the result of the next report; 0 if there is nothing new
};

struct Button {
    uint16_t eventBit;
    int clickKey, doubleClickKey;
    int downBit, doubleBit;
    ButtonState state = kUp;
    Change press, release;
    std::optional<uint32_t> pressTime;
};

Button buttons[] = {{MOUSE_BN1_DOWN, kKeyButton1, kKeyDoubleClick1, kButton1Down, kButton1Double},
                    {MOUSE_BN2_DOWN, kKeyButton2, kKeyDoubleClick2, kButton2Down, kButton2Double}};
bool tried = false, present = false;
int visibility = -1;
int lastRow = 0, lastColumn = 0;
bool repeats = false;

// Reacts to transitions alone, so an event that arrives while the button stays down changes
// neither the state nor the press time.
void Follow(Button& button, const MOUEVENTINFO& event) {
    const bool down = event.fs & button.eventBit;
    if (!down && button.state != kUp) {
        button.state = kUp;
        button.release = {event.row, event.col, 1};
    } else if (down && button.state == kUp) {
        // With presses at 1000, 1200 and 1400 ms, the second and the third both become double
        // clicks, because each press restarts the time.
        const bool soon = button.pressTime && event.time - *button.pressTime < kDoubleClickMs;
        button.state = soon ? kDoubleClicked : kPressed;
        button.press = {event.row, event.col, button.state};
        button.pressTime = event.time;
    }
}

int Report(int button, Change Button::*which, int* row, int* column) {
    box_mouse_poll();
    // Button 0 selects the first entry, and any other number the second.
    Change& change = buttons[button != 0].*which;
    if (!change.unreported) return 0;
    *row = change.row;
    *column = change.column;
    return std::exchange(change.unreported, 0);
}

void HandOut(Button& button) {
    lastRow = button.press.row;
    lastColumn = button.press.column;
    // If the press was already handed out, the exchange yields 0, and the click counts as a repeat
    // of a button that is still held.
    repeats = !std::exchange(button.press.unreported, 0);
}

} // namespace

int boxes::TakePress() {
    box_mouse_poll();
    for (Button& button : buttons) {
        if (!button.press.unreported) continue;
        HandOut(button);
        return button.clickKey;
    }
    return kKeyNone;
}

void boxes::ForgetPresses() {
    MOUEVENTINFO event;
    // All events are read here, because box_mouse_poll would stop after the first press.
    while (present && MouReadEventQue(&event) == NO_ERROR)
        for (Button& button : buttons) Follow(button, event);
    // The states stay as they are, so a button that is still down makes the next AwaitClick return
    // its key with ClickRepeats() true.
    for (Button& button : buttons) button.press.unreported = 0;
}

int boxes::AwaitClick() {
    box_mouse_poll();
    for (Button& button : buttons) {
        // A press that has not been reported counts even if the button is up again. It can be the second
        // press of a double click, made while this function waited for the end of the first one.
        const int state = button.press.unreported ? button.press.unreported : button.state;
        if (state == kUp) continue;
        const int key = state == kDoubleClicked ? button.doubleClickKey : button.clickKey;
        HandOut(button);
        // A new press ends the wait too, so that the next call can return it at once, possibly as
        // a double click.
        const auto held = [&] { return button.state != kUp && !button.press.unreported; };
        // A fresh press waits up to 10 checks of 25 ms, or 250 ms; after that, a held button
        // returns its key about every 25 ms.
        for (int checks = repeats ? 1 : kChecksBeforeRepeat; checks > 0 && held(); checks--) {
            box_sleep(kCheckMs);
            box_mouse_poll();
        }
        return key;
    }
    return kKeyNone;
}

bool boxes::ClickRepeats() { return repeats; }

bool box_mouse_init() {
    if (std::exchange(tried, true)) return present;
    present = MouOpen() == NO_ERROR;
    if (present) MouSetEventMask(MOUSE_BN1_DOWN | MOUSE_BN2_DOWN);
    box_mouse_poll();
    return present;
}

bool box_mouse_present() { return present; }

void box_mouse_show(bool show) {
    if (!present) return;
    // Hides nest: from 0, two of them lead to -2, and the pointer is drawn again at the second
    // show.
    visibility += show ? 1 : -1;
    if (!show) MouRemovePtr();
    if (show && visibility == 0) MouDrawPtr();
}

void box_mouse_poll() {
    MOUEVENTINFO event;
    for (int waiting = 0; present && MouGetNumQueEl(&waiting) == NO_ERROR && waiting > 0;) {
        if (MouReadEventQue(&event) != NO_ERROR) return;
        for (Button& button : buttons) Follow(button, event);
    }
}

int box_mouse_pressed(int button, int* row, int* column) {
    return Report(button, &Button::press, row, column);
}

int box_mouse_released(int button, int* row, int* column) {
    return Report(button, &Button::release, row, column);
}

int box_mouse_state(int* row, int* column) {
    if (!present) return 0;
    box_mouse_poll();
    MouGetPtrPos(row, column);
    int bits = 0;
    for (const Button& button : buttons) {
        // A double-clicked button sets both of its bits.
        if (button.state != kUp) bits |= button.downBit;
        if (button.state == kDoubleClicked) bits |= button.doubleBit;
    }
    return bits;
}

void box_mouse_move(int row, int column) {
    if (present) MouSetPtrPos(row, column);
}

// The position belongs to the press that TakePress or AwaitClick handed out last, not to the
// pointer's present place.
int box_mouse_row() { return lastRow; }
int box_mouse_col() { return lastColumn; }
