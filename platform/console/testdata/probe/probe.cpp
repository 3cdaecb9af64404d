// A console program for the tests. It draws a box and prints keys and clicks until "q" is typed. "!" makes it
// crash. With an argument, it asks for two keys and a line without using the screen.
#include "platform/console/input.h"
#include "platform/console/video.h"
#include "platform/control/clock.h"
#include "platform/control/files/shown_names.h"

#include <cstdio>
#include <cstdlib>

namespace {

int AskPlainly() {
    platform::ConsolePrint("Caf\x82 " + platform::TextShownAs("Łódź") + "? ");
    const int first = platform::ConsoleGetKey(), second = platform::ConsoleGetKey();
    const std::string line = platform::ConsoleReadLine().value_or("(none)");
    platform::ConsolePrint(std::to_string(first) + ' ' + std::to_string(second) + ' ' + line + '\n');
    return 0;
}

void DrawBox() {
    VioWrtCharStr("\xC9\xCD\xBB", 0, 0);
    VioWrtCharStr("\xC7\xC4\xB6", 1, 0);
    VioScrollDn(0, 0, 2, 0xFFFF, 1, {});
    VioWrtNAttr(0x1E, 3, 1, 0);
    VioWrtNChar('.', 3, 2, 78);
    VioPopUp();
    VioWrtCharStr("gone", 1, 0);
    VioEndPopUp();
    VioSetCurPos(3, 2);
    printf("é");
    VioSetCurPos(4, 0);
}

} // namespace

int main(int count, char**) {
    if (count > 1) return AskPlainly();
    DrawBox();
    MouOpen();
    for (KBDKEYINFO key; KbdCharIn(&key, false) == NO_ERROR; platform::Wait(5)) {
        if (key.chChar == 'q') return 0;
        if (key.chChar == '!') abort();
        if (key.fbStatus) printf("%02X%02X ", key.chScan, key.chChar);
        MOUEVENTINFO event;
        if (MouReadEventQue(&event) == NO_ERROR) printf("%X@%d,%d ", event.fs, event.row, event.col);
    }
    return 1;
}
