// What the whole library shares: its resources, its files, its switches and its two message boxes.
#pragma once

#include "desktop/traybar/resources/numbers.h"
#include "platform/control/modules/modules.h"
#include "platform/windows/types.h"

#include <optional>
#include <string>
#include <string_view>

namespace traybar {

platform::Module* BarModule();
void SetBarFont(HWND window);

// A text of the string table, or a literal one. An empty text means no text.
struct TextRef {
    TextRef() = default;
    TextRef(TextId number) : id(number) {}
    TextRef(std::string own) : text(std::move(own)) {}
    explicit operator bool() const { return id || !text.empty(); }
    friend bool operator==(const TextRef&, const TextRef&) = default;

    int id = 0;
    std::string text;
};

// At most 255 bytes. The argument replaces "%s" or "%d" in a text of the table.
std::string LoadText(const TextRef& text, std::string_view argument = "");
std::string Shortened(std::string text, size_t bytes); // never inside a character
std::string WithoutControls(std::string text);         // they become blanks

void ConfigMessage(TextId text);
bool ConfirmBox(const TextRef& question, std::string_view argument = "");

// Whether a variable of the environment is defined, whatever its value.
bool HasSwitch(const char* name);

bool IsKeyDown(uint16_t key); // or button

// Compares two values of WinGetCurrentTime, which wraps around.
constexpr int32_t TimeSince(uint32_t then, uint32_t now) { return int32_t(now - then); }

// --- Files. They lie in the library's folder on the boot drive, \OS2\DLL ---

std::string BarFilePath(std::string_view name);

inline constexpr size_t kLargestBarFile = 16 << 20; // far more than any that the bar writes
// A file that has these bytes already is not touched.
bool SaveBarFile(const std::string& path, std::string_view bytes);

} // namespace traybar
