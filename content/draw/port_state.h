// Saves and restores the graphics state of a port.
#pragma once

#include "graphics/drawlib.h"

// Restores graphics states of the port until its stack has the depth `level`.
inline void PDRestorePort(DRWPort* port, int32_t level) {
    while (DRWCurrentGStateLevel(port) > level) DRWGRestore(port);
}

// Saves the graphics state of a port. The destructor restores it.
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
