// Devices that another service supplies: the spooler's printers.
#pragma once

#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/surface.h"

namespace platform {

class OutputDevice {
public:
    virtual ~OutputDevice() = default;
    virtual int32_t Capability(DeviceCapability capability) const = 0;

    Pixels page; // what its presentation space draws on, if anything, until DevCloseDC
};

// The page has the device's width and height.
HDC OpenOutputDevice(DeviceKind kind, std::shared_ptr<OutputDevice> device, bool hasPage);
std::shared_ptr<OutputDevice> FindOutputDevice(HDC device); // null for other devices

} // namespace platform
