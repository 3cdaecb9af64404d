// Tells a window when the host changes the files of some folders. Until then it costs nothing.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/views/views.h"

namespace platform::desktop {

class FolderWatch {
public:
    explicit FolderWatch(HWND window) : window_(window) {} // it gets kMessageFilesChanged
    ~FolderWatch() { Watch({}); }
    FolderWatch(const FolderWatch&) = delete;

    void Watch(const std::vector<std::string>& folders); // by drive paths, in place of those before

private:
    const HWND window_;
    std::vector<int> watches_;
};

} // namespace platform::desktop
