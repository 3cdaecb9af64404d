// The background of a folder's window: a color, with a picture on it if the folder names one.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/classes/looks.h"
#include "platform/windows/drawing/offscreen.h"

namespace platform::desktop {

class Background {
public:
    void Paint(HPS ps, const RECTL& area, const Looks& looks, int32_t ground);
    bool HasPicture() const { return bool(picture_); }
    void Renew() { wish_ = {}; } // draws the picture again for the next painting

private:
    // The settings for which `picture_` was drawn. The picture is kept until they change, because it would
    // take too long to scale it for each painting.
    struct Wish {
        std::string picture;
        Looks::Fit fit;
        int32_t ground, width, height;
        friend bool operator==(const Wish&, const Wish&) = default;
    };
    void Draw();

    Wish wish_ = {};
    OffscreenBitmap picture_;
    bool isAwaited_ = false; // the picture's drive has not answered yet
};

} // namespace platform::desktop
