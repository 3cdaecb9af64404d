// The base of all controls: one object for each window, found through the window's second word.
// Internal to platform/windows/controls.
#pragma once

#include "platform/windows/controls/classes.h"
#include "platform/windows/controls/look.h"
#include "platform/windows/desk.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "platform/windows/timer.h"

#include <memory>
#include <string>
#include <utility>

namespace platform {

// Words of each control's window: one for the program, one for us, one for flags, and one for
// the dialogs that the system itself supplies.
inline constexpr int kControlWords = 4;
inline constexpr int kObjectWord = 1, kSystemWord = 3;

// A frame that waits for a dialog looks as always, so that it can still be read.
bool LooksEnabled(HWND window);

class Control {
public:
    explicit Control(HWND handle) : window(handle) {}
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    // Passes messages that the control does not handle to Default.
    virtual MRESULT Handle(uint32_t message, MPARAM mp1, MPARAM mp2) { return Default(message, mp1, mp2); }

    const HWND window;

protected:
    MRESULT Default(uint32_t message, MPARAM mp1, MPARAM mp2) {
        return WinDefWindowProc(window, message, mp1, mp2);
    }
    uint32_t Style() const { return uint32_t(WinQueryWindowULong(window, QWL_STYLE)); }
    void SetStyle(uint32_t bits, bool on) const {
        const uint32_t before = Style(), style = on ? before | bits : before & ~bits;
        if (style != before) WinSetWindowULong(window, QWL_STYLE, style), Redraw();
    }
    uint32_t Id() const { return uint32_t(WinQueryWindowULong(window, QWL_ID)); }
    HWND Owner() const { return WinQueryWindow(window, QW_OWNER); }
    RECTL Rect() const {
        RECTL rect;
        WinQueryWindowRect(window, &rect);
        return rect;
    }
    bool Focused() const { return WinQueryFocus() == window; }
    bool Enabled() const { return LooksEnabled(window); }
    void Redraw() const { WinInvalidateRect(window, nullptr, false); }
    std::string Text() const { return TextOf(window); }

    // The owner may destroy the control during the call; the object stays valid until the call returns.
    MRESULT Notify(uint16_t what, MPARAM more = 0) const {
        HWND owner = Owner();
        return owner ? WinSendMsg(owner, WM_CONTROL, Words(int32_t(Id()), what), more) : 0;
    }
};

// The window procedure of the class whose objects are T.
template <class T> MRESULT ControlProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    using Holder = std::shared_ptr<Control>;
    if (message == WM_CREATE) WinSetWindowPtr(window, kObjectWord, new Holder(std::make_shared<T>(window)));
    auto* holder = static_cast<Holder*>(WinQueryWindowPtr(window, kObjectWord));
    if (!holder) return WinDefWindowProc(window, message, mp1, mp2);
    Holder object = *holder; // outlives the window's end while it is inside
    MRESULT answer = object->Handle(message, mp1, mp2);
    if (message == WM_DESTROY || (message == WM_CREATE && answer)) {
        WinSetWindowPtr(window, kObjectWord, nullptr);
        delete holder;
    }
    return answer;
}

// The object of a control, whose class the caller must know; null if the control no longer exists.
template <class T> std::shared_ptr<T> ObjectOf(HWND window) {
    auto* holder = static_cast<std::shared_ptr<Control>*>(WinQueryWindowPtr(window, kObjectWord));
    return holder ? std::static_pointer_cast<T>(*holder) : nullptr;
}

bool IsOfClass(HWND window, const char* name);

// The text that a window was made with, for controls that keep their own.
std::string CreationText(HWND window);

// A key as a character in lower case, for mnemonics and shortcuts; 0 when it gives none.
char32_t LetterOf(MPARAM characterAndKey);
// The letter behind "~" in a text; 0 when there is none.
char32_t MnemonicOf(std::string_view text);

} // namespace platform
