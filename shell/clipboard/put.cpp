#include "shell/clipboard/put.h"

#include "platform/windows/controls/clipboard.h"
#include "support/error.h"

namespace shell {

ClipboardCopy::~ClipboardCopy() {
    if (open_) WinCloseClipbrd();
}

void ClipboardCopy::Open() {
    if (open_) return;
    open_ = WinOpenClipbrd();
    if (!open_ || !WinEmptyClipbrd()) Raise(kErrorNotAvailable);
}

void ClipboardCopy::PutBytes(uint32_t format, std::string_view bytes) {
    Open();
    auto* block = static_cast<char*>(WinAllocClipbrdMem(bytes.size() + 1));
    if (!block) Raise(kErrorOutOfMemory);
    bytes.copy(block, bytes.size());
    if (!WinSetClipbrdData(uintptr_t(block), format, CFI_POINTER)) Raise(kErrorNotAvailable);
}

void ClipboardCopy::PutHandle(uint32_t format, uint32_t handle) {
    Open();
    if (!WinSetClipbrdData(handle, format, CFI_HANDLE)) Raise(kErrorNotAvailable);
}

void ClipboardCopy::RefineText(const std::string& utf8) {
    if (open_ && !platform::RefineClipboardText(utf8)) Raise(kErrorNotAvailable);
}

} // namespace shell
