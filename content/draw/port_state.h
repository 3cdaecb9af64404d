// The port's graphics states around something that is drawn.
#pragma once

#include "graphics/drawlib.h"

// Back to a level that DRWCurrentGStateLevel has returned.
inline void PDRestorePort(DRWPort* port, int32_t level) {
    while (DRWCurrentGStateLevel(port) > level) DRWGRestore(port);
}

// A state that lasts as long as this.
class PDPortState {
public:
    explicit PDPortState(DRWPort* port) : port_(port), level_(DRWCurrentGStateLevel(port)) { DRWGSave(port); }
    ~PDPortState() { PDRestorePort(port_, level_); }
    PDPortState(const PDPortState&) = delete;
    PDPortState& operator=(const PDPortState&) = delete;

private:
    DRWPort* port_;
    int32_t level_;
};
