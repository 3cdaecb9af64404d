// The files dock0.cfg to dock15.cfg, which store one tray each. The desktop's tools also use this header. A
// file contains these little-endian fields:
//
//     1 byte       the number of the tray
//     4 bytes      the flags of the tray
//     33 bytes     the name, padded with zeros
//     4 bytes      n, the number of buttons
//     4 n bytes    the handle of each button's shadow
//     16 n + 4     zeros
#pragma once

#include "platform/control/bytes.h"
#include "platform/desktop/object_handle.h"

namespace traybar {

inline constexpr size_t kMaxTrayName = 32, kTrayNameField = kMaxTrayName + 1;

struct DockWidgetConfig {
    bool IsInUse() const { return flags & 0xFF; } // only for the tools; the bar checks the single flags
    uint32_t flags = 0;
    std::string name;
    std::vector<HOBJECT> shadows;
    friend bool operator==(const DockWidgetConfig&, const DockWidgetConfig&) = default;
};

std::string DockFileName(int tray); // returns the full path
std::string EncodeDockFile(int tray, const DockWidgetConfig& config);
// Reads the contents of a tray from `bytes`, the contents of its file. If the file ends before its last
// handle, returns false, and `config` contains everything up to the end of the file.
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
