// Devices from other parts of the platform: the printers of the spooler.
#pragma once

#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/surface.h"

namespace platform {

class OutputDevice {
public:
    virtual ~OutputDevice() = default;
    virtual int32_t Capability(DeviceCapability capability) const = 0;

    // The pixels that the presentation space of this device draws on. Valid until DevCloseDC; empty if there
    // is no page.
    Pixels page;
};

// Opens a device. If `hasPage` is true, it gets a page of the device's width and height to draw on.
HDC OpenOutputDevice(DeviceKind kind, std::shared_ptr<OutputDevice> device, bool hasPage);
std::shared_ptr<OutputDevice> FindOutputDevice(HDC device); // null if it is not an output device

} // namespace platform
