#include "desktop/traybar/docks/dock_file.h"

#include "desktop/traybar/base/library.h"
#include "platform/desktop/bytes.h"

namespace traybar {

using platform::desktop::ByteReader;
using platform::desktop::Bytes;

namespace {
constexpr size_t kNameField = kMaxTrayName + 1, kZerosForButton = 16, kZerosAtEnd = 4;
}

std::string DockFileName(int tray) { return BarFilePath("dock" + std::to_string(tray) + ".cfg"); }

std::string EncodeDockFile(int tray, const DockWidgetConfig& config) {
    std::string name = Shortened(config.name, kMaxTrayName);
    name.resize(kNameField);
    const size_t count = config.shadows.size();
    return Bytes(tray, 1) + Bytes(config.flags, 4) + name + Bytes(count, 4) + Bytes(config.shadows) +
           std::string(kZerosForButton * count + kZerosAtEnd, '\0');
}

bool DecodeDockFile(std::string_view bytes, DockWidgetConfig* config) {
    ByteReader reader(bytes);
    reader.Take(1);
    config->flags = reader.Number(4);
    const std::string_view name = reader.Take(kNameField);
    config->name = name.substr(0, name.find('\0'));
    config->shadows.clear();
    for (uint32_t left = reader.Number(4); left > 0 && reader; left--)
        if (const HOBJECT handle = reader.Number(4)) config->shadows.push_back(handle);
    return bool(reader);
}

} // namespace traybar
