// Puts copied data on the clipboard in one or several formats.
// Internal to shell/clipboard.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace shell {

// Puts copied data on the clipboard. The first format replaces the previous contents of the clipboard, so a
// copy command that finds nothing to copy does not change them. Other programs see all formats at once, when
// this object is destroyed. The functions raise an error if the clipboard cannot be used or memory is short.
class ClipboardCopy {
public:
    ClipboardCopy() = default;
    ClipboardCopy(const ClipboardCopy&) = delete;
    ~ClipboardCopy();

    void PutBytes(uint32_t format, std::string_view bytes); // appends a zero byte
    void PutHandle(uint32_t format, uint32_t handle);       // the clipboard becomes the owner of the handle
    // Gives the host's clipboard the text in UTF-8, including characters that the code page lacks. Does
    // nothing if no format has been put on the clipboard.
    void RefineText(const std::string& utf8);

private:
    void Open();

    bool open_ = false;
};

} // namespace shell
