#include "shell/clipboard/put.h"

#include "platform/windows/controls/clipboard.h"
#include "support/error.h"

#include <utility>

namespace shell {

template <class Put> void ClipboardCopy::WithClipboard(Put put) {
    if (!WinOpenClipbrd()) Raise(kErrorNotAvailable);
    const AtExit close(WinCloseClipbrd);
    if (std::exchange(first_, false) && !WinEmptyClipbrd()) Raise(kErrorNotAvailable);
    if (!put()) Raise(kErrorNotAvailable);
}

void ClipboardCopy::PutBytes(uint32_t format, std::string_view bytes) {
    WithClipboard([&] {
        auto* block = static_cast<char*>(WinAllocClipbrdMem(bytes.size() + 1));
        if (!block) Raise(kErrorOutOfMemory);
        bytes.copy(block, bytes.size());
        return WinSetClipbrdData(uintptr_t(block), format, CFI_POINTER);
    });
}

void ClipboardCopy::PutHandle(uint32_t format, uint32_t handle) {
    WithClipboard([&] { return WinSetClipbrdData(handle, format, CFI_HANDLE); });
}

void ClipboardCopy::RefineText(const std::string& utf8) {
    if (!first_) WithClipboard([&] { return platform::RefineClipboardText(utf8); });
}

} // namespace shell
