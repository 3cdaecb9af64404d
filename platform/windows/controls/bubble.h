// A bubble: a small window with a text about what the pointer rests on. When it appears is up to its owner. A
// click on it hides it, and so does any key, as one that opens a menu; then none appears until the pointer
// has moved.
#pragma once

#include "platform/windows/types.h"

#include <string>

namespace platform {

class VELX_TYPE Bubble {
public:
    enum class Side { Above, Below };
    enum class Look { Yellow, Menu }; // black on yellow, or in the colors of the menus

    explicit Bubble(Look look = Look::Yellow) : look_(look) {}
    ~Bubble() { Hide(); }
    Bubble(const Bubble&) = delete;
    Bubble& operator=(const Bubble&) = delete;

    // Shows the text, in the owner's font, beside an area of the owner. It is centered on the pointer as far
    // as the screen allows.
    void Show(HWND owner, const RECTL& area, Side side, const std::string& text);
    void Hide();
    bool IsShown() const;

private:
    const Look look_;
    HWND window_ = 0;
};

} // namespace platform
