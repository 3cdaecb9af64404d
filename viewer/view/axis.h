// A direction, horizontal or vertical, so that one function can arrange views in either direction.
#pragma once

#include "viewer/base/types.h"

namespace viewer {

struct Axis {
    bool horizontal;

    int32_t Start(const UIRect32& rect) const { return horizontal ? rect.left : rect.top; }
    int32_t End(const UIRect32& rect) const { return horizontal ? rect.right : rect.bottom; }
    int32_t Length(const UIRect32& rect) const { return End(rect) - Start(rect); }
    int32_t Of(int32_t x, int32_t y) const { return horizontal ? x : y; }
    Axis Across() const { return {!horizontal}; }

    // Returns the part of `rect` between the coordinates `start` and `end` on this axis.
    UIRect32 Piece(const UIRect32& rect, int32_t start, int32_t end) const {
        return horizontal ? UIRect32{start, rect.top, end, rect.bottom}
                          : UIRect32{rect.left, start, rect.right, end};
    }
};

} // namespace viewer
