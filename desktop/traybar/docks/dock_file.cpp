/*
 * Names each tray's file and builds its bytes in the field order that DecodeDockFile reads back.
 */
#include "desktop/traybar/docks/dock_file.h"

#include "desktop/traybar/base/library.h"

namespace traybar {

using platform::Bytes;

namespace {
constexpr size_t kZerosForButton = 16, kZerosAtEnd = 4;
}

std::string DockFileName(int tray) { return BarFilePath("dock" + std::to_string(tray) + ".cfg"); }

std::string EncodeDockFile(int tray, const DockWidgetConfig& config) {
    std::string name = Shortened(config.name, kMaxTrayName);
    // Pads the name with zeros to its fixed field, since DecodeDockFile cuts it at the first zero.
    name.resize(kTrayNameField);
    const size_t count = config.shadows.size();
    return Bytes(tray, 1) + Bytes(config.flags, 4) + name + Bytes(count, 4) + Bytes(config.shadows) +
           std::string(kZerosForButton * count + kZerosAtEnd, '\0');
}

} // namespace traybar
