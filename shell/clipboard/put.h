// Puts the formats of one copy on the clipboard.
// Internal to shell/clipboard.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace shell {

// The first format replaces what was there, so a copy of nothing changes nothing. Other programs get all
// formats at once, at the end. The functions raise when the clipboard refuses or memory is short.
class ClipboardCopy {
public:
    ClipboardCopy() = default;
    ClipboardCopy(const ClipboardCopy&) = delete;
    ~ClipboardCopy();

    void PutBytes(uint32_t format, std::string_view bytes); // a zero byte is added
    void PutHandle(uint32_t format, uint32_t handle);       // which then belongs to the clipboard
    void RefineText(const std::string& utf8);               // for the host, if a text was put

private:
    void Open();

    bool open_ = false;
};

} // namespace shell
