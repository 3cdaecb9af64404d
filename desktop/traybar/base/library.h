// Functions for all parts of the tray bar: texts, message boxes, environment variables, and the bar's files.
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

// A text, either as its number in the string table or as a string.
struct TextRef {
    TextRef() = default;
    TextRef(TextId number) : id(number) {}
    TextRef(std::string own) : text(std::move(own)) {}
    explicit operator bool() const { return id || !text.empty(); }
    friend bool operator==(const TextRef&, const TextRef&) = default;

    int id = 0;
    std::string text;
};

// Returns the text, shortened to 255 bytes. If the text is from the string table, `argument` replaces the
// first "%s" or "%d" in it.
std::string LoadText(const TextRef& text, std::string_view argument = "");
// Returns the beginning of `text`, up to `bytes` bytes, without cutting a multibyte character.
std::string Shortened(std::string text, size_t bytes);
std::string WithoutControls(std::string text); // replaces each control character by a blank

void ConfigMessage(TextId text);
bool ConfirmBox(const TextRef& question, std::string_view argument = "");

// Whether the environment variable `name` is defined, even if it is empty.
bool HasSwitch(const char* name);

bool IsKeyDown(uint16_t key); // `key` can also be a mouse button, such as VK_BUTTON1

// Returns the milliseconds from `then` to `now`, negative if `then` is later. Both are values of
// WinGetCurrentTime, which may have wrapped around in between.
constexpr int32_t TimeSince(uint32_t then, uint32_t now) { return int32_t(now - then); }

// --- Files, in the library's folder \OS2\DLL on the boot drive ---

std::string BarFilePath(std::string_view name);

inline constexpr size_t kLargestBarFile = 16 << 20; // in bytes; the bar's own files are much smaller
// Writes `bytes` to the file `path`, and creates missing folders. Returns false if that fails.
bool SaveBarFile(const std::string& path, std::string_view bytes);

} // namespace traybar
