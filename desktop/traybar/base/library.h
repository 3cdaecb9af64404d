// Functions that all parts of the tray bar use: texts from the resources, message boxes, environment
// variables that switch features on or off, and the bar's files.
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

// A text: either the number of an entry in the string table, or the text itself. A TextRef that has neither
// stands for no text.
struct TextRef {
    TextRef() = default;
    TextRef(TextId number) : id(number) {}
    TextRef(std::string own) : text(std::move(own)) {}
    explicit operator bool() const { return id || !text.empty(); }
    friend bool operator==(const TextRef&, const TextRef&) = default;

    int id = 0;
    std::string text;
};

// Returns the text, shortened to 255 bytes. In a text from the string table, `argument` replaces the first
// "%s" or "%d".
std::string LoadText(const TextRef& text, std::string_view argument = "");
// Returns as much of the beginning of `text` as fits into `bytes` bytes. A multibyte character is never cut.
std::string Shortened(std::string text, size_t bytes);
std::string WithoutControls(std::string text); // replaces each control character by a blank

void ConfigMessage(TextId text);
bool ConfirmBox(const TextRef& question, std::string_view argument = "");

// Whether the environment variable `name` is defined, even if its value is empty.
bool HasSwitch(const char* name);

bool IsKeyDown(uint16_t key); // `key` can also be a mouse button, such as VK_BUTTON1

// Returns the milliseconds from `then` to `now`, negative if `then` is later. Both are values of
// WinGetCurrentTime, which may have wrapped around in between.
constexpr int32_t TimeSince(uint32_t then, uint32_t now) { return int32_t(now - then); }

// --- Files. They lie in the library's folder on the boot drive, \OS2\DLL ---

std::string BarFilePath(std::string_view name);

inline constexpr size_t kLargestBarFile = 16 << 20; // in bytes; the bar's own files are much smaller
// Writes `bytes` to the file `path`, whose folders are created if they are missing. Does nothing if the file
// and its backup copy already contain `bytes`. Returns false if the file cannot be written.
bool SaveBarFile(const std::string& path, std::string_view bytes);

} // namespace traybar
