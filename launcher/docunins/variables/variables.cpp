/*
 * Reads and writes the installer's variables in a named block of shared memory, and looks up an
 * application's folders in the installer's profile. Both reading and writing open the block anew
 * and split it into copied entries, with the block's real size as the limit. A write puts the
 * whole content together in private memory first, and copies it over the block only if it fits.
 * The code takes no lock, so callers must not write from two processes at once.
 */
#include "launcher/docunins/variables/variables.h"

#include "platform/control/files/files.h"
#include "platform/control/text/code_page.h"
#include "platform/ipc/shared_memory.h"
#include "platform/profile/profile.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/window.h"

#include <algorithm>
#include <charconv>
#include <memory>

namespace installer {

namespace {

constexpr char kBlockName[] = "\\SHAREMEM\\VARSPKG";
constexpr size_t kBlockSize = 1'000'000;

using Block = std::unique_ptr<void, decltype([](void* block) { DosFreeMem(block); })>;

Block OpenBlock() {
    void* block = nullptr;
    return Block(DosGetNamedSharedMem(&block, kBlockName) ? nullptr : block);
}

// A block made by another process may be smaller than kBlockSize, so its real size counts. No
// block gives 0, which makes reading find nothing and writing fail.
size_t SizeOf(const Block& block) {
    return block ? std::min(kBlockSize, platform::SharedBytesAt(block.get())) : 0;
}

// Returns the entries of the block. Ignores a last entry without a terminator.
std::vector<std::string> EntriesOf(const Block& block) {
    std::vector<std::string> entries;
    std::string_view rest(static_cast<const char*>(block.get()), SizeOf(block));
    // Stops at the empty text or where no terminator is left: "A=1\0B=2\0\0" gives "A=1" and
    // "B=2".
    for (size_t end; (end = rest.find('\0')) != rest.npos && end > 0; rest.remove_prefix(end + 1))
        entries.emplace_back(rest.substr(0, end));
    return entries;
}

} // namespace

std::optional<std::string> GetVariable(const std::string& variable) {
    const std::string name = platform::Upper(variable);
    for (const std::string& entry : EntriesOf(OpenBlock()))
        if (entry.starts_with(name + '=')) return entry.substr(name.size() + 1);
    const char* value = getenv(name.c_str());
    return value ? std::optional(platform::FromUtf8(value)) : std::nullopt;
}

bool SetVariable(const std::string& variable, const std::string& value) {
    const std::string name = platform::Upper(variable);
    void* kept = nullptr;
    DosAllocSharedMem(&kept, kBlockName, kBlockSize); // fails if the block exists, which is then opened below
    const Block block = OpenBlock();
    // c_str() cuts the value at its first zero, which would otherwise end the entry early and
    // could pass for the end of the list.
    std::string bytes = name + '=' + value.c_str() + '\0';
    for (const std::string& entry : EntriesOf(block))
        if (!entry.starts_with(name + '=')) bytes += entry + '\0';
    bytes += '\0';
    // Checked before the copy, so a variable that does not fit leaves the old content as it was.
    if (bytes.size() > SizeOf(block)) return false;
    std::ranges::copy(bytes, static_cast<char*>(block.get()));
    return true;
}

HWND OwnerWindow() {
    const std::string text = GetVariable("PKGIOWNER").value_or("");
    HWND window = 0;
    // The whole text must be a number: for "12x", `end` stays at the "x" and the result is 0.
    const char* end = std::from_chars(text.data(), text.data() + text.size(), window).ptr;
    return !*end && WinIsWindow(window) ? window : 0;
}

bool SetDisabled(const std::string& yes) {
    return SetVariable("PKGIDISABLE", yes == "YES" ? "TRUE" : "FALSE");
}

std::optional<Paths> PathsOfApplication(const std::string& name, const std::string& second,
                                        const std::string& third) {
    const std::string file = GetVariable("PKGINIFILENAME").value_or(""),
                      section = "PKGINST_" + name + '_' + second + '_' + third;
    const HINI profile = platform::FileExists(file) ? PrfOpenProfile(file.c_str()) : 0;
    if (!profile) return std::nullopt;
    const auto read = [&](const char* key) {
        char text[1024];
        PrfQueryProfileString(profile, section.c_str(), key, "", text, sizeof text);
        return std::string(text);
    };
    const Paths paths = {read("FilePath"), read("WorkPath")};
    // Different names can form the same section: "A_B", "C", "D" and "A", "B_C", "D" both give
    // PKGINST_A_B_C_D. The stored name tells them apart.
    const bool isInstalled = read("ApplicationName") == name;
    PrfCloseProfile(profile);
    return isInstalled ? std::optional(paths) : std::nullopt;
}

} // namespace installer
