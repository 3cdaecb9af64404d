// The base class of tests that select something, with functions for known words and for the clipboard.
#pragma once

#include "platform/windows/controls/clipboard.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "viewer/commands/test_commands.h"
#include "viewer/view/view.h"

// Puts Esc into the queue of the window, like a key that is pressed while the viewer is busy. Any thread may
// call this.
inline void PostEscape(HWND window) {
    for (int flags : {int(KC_VIRTUALKEY), int(KC_VIRTUALKEY | KC_KEYUP)})
        WinPostMsg(window, WM_CHAR, Words(flags, 0), Words(0, VK_ESC));
}

class SelectionTest : public DocumentTest {
protected:
    static std::string Words(double x, double y, const std::string& text, int size = 12) {
        return "BT /F " + std::to_string(size) + " Tf " + std::to_string(x) + " " + std::to_string(y) +
               " Td (" + text + ") Tj ET\n";
    }

    static uintptr_t OnClipboard(uint32_t format) {
        WinOpenClipbrd();
        const uintptr_t data = WinQueryClipbrdData(format);
        WinCloseClipbrd();
        return data;
    }

    // Returns the text that the command Copy puts on an empty clipboard, with "/" for the end of a line.
    std::string Copied() {
        WinOpenClipbrd();
        WinEmptyClipbrd();
        WinCloseClipbrd();
        Menu("Copy");
        std::string text = OnClipboard(CF_TEXT) ? reinterpret_cast<const char*>(OnClipboard(CF_TEXT)) : "";
        for (size_t at; (at = text.find("\r\n")) != text.npos;) text.replace(at, 2, "/");
        return text;
    }

    // Redraws the whole view and returns the number of pixels that change. It is 0 if all was drawn right
    // before.
    int ChangedByRedrawing() {
        const std::vector<uint32_t> before = Picture();
        UIPageViewInvalidateAll(View());
        Idle();
        return Changed(before);
    }
};
