// The files dock0.cfg to dock15.cfg, one for each tray. DESKKIT reads them too. Little-endian:
//
//   1 byte the tray; 4 its flags; 33 its name, filled up with zeros; 4 the number n of its buttons;
//   4 for the handle of each button's shadow; 16 n + 4 zeros
#pragma once

#include "platform/desktop/objects.h"

#include <string_view>

namespace traybar {

inline constexpr size_t kMaxTrayName = 32;

struct DockWidgetConfig {
    uint32_t flags = 0;
    std::string name;
    std::vector<HOBJECT> shadows;
    friend bool operator==(const DockWidgetConfig&, const DockWidgetConfig&) = default;
};

std::string DockFileName(int tray); // the full path
std::string EncodeDockFile(int tray, const DockWidgetConfig& config);
// Returns false for a file that ends before its last handle; what is complete has been read then.
bool DecodeDockFile(std::string_view bytes, DockWidgetConfig* config);

} // namespace traybar
