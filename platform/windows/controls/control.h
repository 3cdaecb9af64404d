// The base class of all controls. Each window of a control has a C++ object, to which a window word leads.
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

// The window words of a control. Word 0 is free for the program, and word 2 is QWL_FLAGS. kObjectWord leads
// to the C++ object. kSystemWord is for dialogs that the system itself supplies.
inline constexpr int kControlWords = 4;
inline constexpr int kObjectWord = 1, kSystemWord = 3;

// Whether a control is drawn as enabled: neither the control nor a window around it may be disabled.
// Top-level windows do not count, because they must remain readable while they wait for a dialog.
bool LooksEnabled(HWND window);

class Control {
public:
    explicit Control(HWND handle) : window(handle) {}
    virtual ~Control() = default;
    Control(const Control&) = delete;
    Control& operator=(const Control&) = delete;

    // Handles a message. Derived classes pass messages that they do not handle to their base class or to
    // Default.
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

    // Sends WM_CONTROL to the owner, which may destroy the control. The C++ object remains valid until the
    // window procedure returns.
    MRESULT Notify(uint16_t what, MPARAM more = 0) const {
        HWND owner = Owner();
        return owner ? WinSendMsg(owner, WM_CONTROL, Words(int32_t(Id()), what), more) : 0;
    }
};

// The window procedure for controls of the C++ class T. Creates an object for each window, and passes the
// messages to it.
template <class T> MRESULT ControlProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    using Holder = std::shared_ptr<Control>;
    if (message == WM_CREATE) WinSetWindowPtr(window, kObjectWord, new Holder(std::make_shared<T>(window)));
    auto* holder = static_cast<Holder*>(WinQueryWindowPtr(window, kObjectWord));
    if (!holder) return WinDefWindowProc(window, message, mp1, mp2);
    // Keeps the object alive until Handle returns.
    Holder object = *holder;
    MRESULT answer = object->Handle(message, mp1, mp2);
    if (message == WM_DESTROY || (message == WM_CREATE && answer)) {
        WinSetWindowPtr(window, kObjectWord, nullptr);
        delete holder;
    }
    return answer;
}

// Returns the C++ object of a control, which must be of the class T, or null if the control no longer exists.
template <class T> std::shared_ptr<T> ObjectOf(HWND window) {
    auto* holder = static_cast<std::shared_ptr<Control>*>(WinQueryWindowPtr(window, kObjectWord));
    return holder ? std::static_pointer_cast<T>(*holder) : nullptr;
}

bool IsOfClass(HWND window, const char* name);

// Returns the text with which a window was created.
std::string CreationText(HWND window);

// Returns the character of a key (mp2 of WM_CHAR) in upper case, to compare it with mnemonics and shortcuts.
// Returns 0 for keys without a character, spaces and control characters.
char32_t LetterOf(MPARAM characterAndKey);
// Returns the mnemonic of a text, the letter after "~", in upper case, or 0 if there is none.
char32_t MnemonicOf(std::string_view text);

} // namespace platform
