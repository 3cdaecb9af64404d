// The files dock0.cfg to dock15.cfg, one for each tray. The desktop's tools read them too, and see no more of
// the tray bar than this header. Little-endian:
//
//   1 byte the tray; 4 its flags; 33 its name, filled up with zeros; 4 the number n of its buttons;
//   4 for the handle of each button's shadow; 16 n + 4 zeros
#pragma once

#include "platform/control/bytes.h"
#include "platform/desktop/objects.h"

namespace traybar {

inline constexpr size_t kMaxTrayName = 32, kTrayNameField = kMaxTrayName + 1;

struct DockWidgetConfig {
    bool IsInUse() const { return flags & 0xFF; } // for the tools; the bar itself knows the single flags
    uint32_t flags = 0;
    std::string name;
    std::vector<HOBJECT> shadows;
    friend bool operator==(const DockWidgetConfig&, const DockWidgetConfig&) = default;
};

std::string DockFileName(int tray); // the full path
std::string EncodeDockFile(int tray, const DockWidgetConfig& config);
// Returns false for a file that ends before its last handle; what is complete has been read then.
inline bool DecodeDockFile(std::string_view bytes, DockWidgetConfig* config) {
    platform::ByteReader reader(bytes);
    reader.Take(1);
    config->flags = reader.Number(4);
    const std::string_view name = reader.Take(kTrayNameField);
    config->name = name.substr(0, name.find('\0'));
    config->shadows.clear();
    for (uint32_t left = reader.Number(4); left > 0 && reader; left--)
        if (const HOBJECT handle = reader.Number(4)) config->shadows.push_back(handle);
    return bool(reader);
}

inline bool IsWholeDockFile(std::string_view bytes) {
    DockWidgetConfig config;
    return DecodeDockFile(bytes, &config);
}

} // namespace traybar
