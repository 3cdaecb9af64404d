// The configuration file of the tray bar, TRAYBAR.CFG, with the bar's options and a record for each widget
// that is not inside another one.
#pragma once

#include "platform/windows/types.h"

#include <string>
#include <string_view>
#include <vector>

namespace traybar {

enum BarPosition : uint8_t { kBarAtTop = 1, kBarAtBottom = 2 };

inline constexpr uint16_t kSmallIcons = 16, kLargeIcons = 20;
// Bits of BarOptions::resourceMask, which says what the monitor widget (DiskWidget) may show. Bits 3 to 26
// are the drives C: to Z:.
inline constexpr uint32_t kMonitorProcessor = 1u << 28, kMonitorBattery = 1u << 29;

struct BarOptions {
    uint32_t resourceMask = ~0u;
    bool confirmLockupShutdown = true;
    bool bubbleHelp = true;
    bool alwaysOnTop = true;
    bool displayAlways = true; // if false, the bar is hidden until the pointer comes to its place
    BarPosition position = kBarAtBottom;
    uint16_t iconSize = kSmallIcons;
};

enum class WidgetType : uint8_t {
    Plain = 2,
    Text,
    Button,
    Clock,
    Command,
    Menu,
    Task,
    Assist,
    Disk,
    Dock,
    Timer,
    App,
    TrayMenu,
};

struct WidgetRecord {
    RECTL rect = {};
    uint32_t data = 0; // the meaning depends on the widget's class
    WidgetType type = {};
    bool clicked = false;
    uint16_t id = 0;
};

struct StatusBarConfig {
    BarOptions options;
    uint32_t currentTray = 0;
    uint16_t screenWidth = 0;
    std::vector<WidgetRecord> records;
};

enum class ConfigState { Sound, Corrupt, OldVersion };

std::string ConfigFilePath();
std::string EncodeConfig(const StatusBarConfig& config);
ConfigState DecodeConfig(std::string_view bytes, StatusBarConfig* config);
// Adapts the widgets to a new screen width: changes the width of the trays, and moves the widgets on the
// right side of the trays.
void FitToScreen(StatusBarConfig* config, uint16_t screenWidth);

uint32_t Crc32(std::string_view bytes);

} // namespace traybar
