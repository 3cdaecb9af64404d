// A small window that explains what is under the pointer. Its owner decides when it appears. A click on the
// bubble or any key hides it. After a key, no bubble appears until the pointer has moved.
#pragma once

#include "platform/windows/types.h"

#include <string>

namespace platform {

class VELX_TYPE Bubble {
public:
    enum class Side { Above, Below };
    enum class Look { Yellow, Menu }; // Menu: in the colors of the menus

    explicit Bubble(Look look = Look::Yellow) : look_(look) {}
    ~Bubble() { Hide(); }
    Bubble(const Bubble&) = delete;
    Bubble& operator=(const Bubble&) = delete;

    // Shows `text` in the font of `owner`, above or below `area`, a part of the owner. The bubble is centered
    // on the pointer if there is room.
    void Show(HWND owner, const RECTL& area, Side side, const std::string& text);
    void Hide();
    bool IsShown() const;

private:
    const Look look_;
    HWND window_ = 0;
};

} // namespace platform
