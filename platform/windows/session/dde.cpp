/*
 * Opens DDE conversations between windows, also across processes, and converts the contents of DDE
 * messages to and from shared memory blocks. WinDdeInitiate offers an application and a topic name
 * to the other top-level windows, and WinDdeRespond sends a server's names back to the client. The
 * carrier registered here copies both names between processes, since their addresses mean nothing
 * elsewhere.
 */
#include "platform/windows/dde.h"

#include "platform/control/bytes.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/session.h"
#include "platform/windows/session/members.h"

#include <cstring>
#include <set>

using namespace platform;

namespace {

constexpr uint32_t kTimeToAnswer = 2000;
// The offset of the data must fit in 16 bits: with the longest item, 65522 bytes, it is 12 + 65522
// + 1 = 65535.
constexpr size_t kHeaderSize = 12, kLongestItem = 0xFFFF - kHeaderSize - 1;

void PackNames(Packet& request, MPARAM mp1, MPARAM mp2) {
    const DDEINIT& names = *AddressOf<const DDEINIT>(mp2);
    request.Write(HWND(mp1), names.pszAppName, names.pszTopic);
}
MRESULT DeliverNames(HWND window, uint32_t message, Packet& request, Packet&) {
    HWND other = 0;
    std::string application, topic;
    if (!request.Read(other, application, topic)) return 0;
    // `names` only borrows the text of the two strings, so the receiver can use the pointers only
    // until WinSendMsg returns.
    const DDEINIT names = {application.c_str(), topic.c_str()};
    return WinSendMsg(window, message, other, WordOf(&names));
}
const CarriedMessages initiation({WM_DDE_INITIATE, WM_DDE_INITIATEACK}, {PackNames, DeliverNames});

DDEINIT Names(const char* application, const char* topic) {
    return {application ? application : "", topic ? topic : ""};
}

} // namespace

bool WinDdeInitiate(HWND client, const char* application, const char* topic) {
    if (!WinIsWindow(client)) return Fail(PMERR_INVALID_HWND);
    const DDEINIT names = Names(application, topic);
    std::set<uint32_t> silent; // processes that did not answer in time
    for (HWND root : {HWND_DESKTOP, HWND_OBJECT})
        for (HWND handle : ChildWindows(root)) {
            // ChildWindows returned a copy of the handles and released the lock, so a window may
            // be gone by now.
            Lock lock(TheDesk().mutex);
            const Window* window = TheDesk().Find(handle);
            // A process that has timed out once is skipped, so five windows of a stopped process
            // cost 2 s instead of 10 s.
            if (!window || handle == client || silent.contains(window->process)) continue;
            if (window->queue && root == HWND_OBJECT && window->queue != ThisThread().queue.get())
                // This window is left out, because its thread may work for a long time before it handles
                // messages again.
                continue;
            if (window->queue)
                Tell(lock, handle, WM_DDE_INITIATE, client, WordOf(&names));
            else if (!SendForeign(lock, handle, WM_DDE_INITIATE, client, WordOf(&names), kTimeToAnswer))
                silent.insert(ProcessOf(handle));
        }
    return true;
}

MRESULT WinDdeRespond(HWND client, HWND server, const char* application, const char* topic) {
    const DDEINIT names = Names(application, topic);
    return WinSendMsg(client, WM_DDE_INITIATEACK, server, WordOf(&names));
}

bool WinDdePostMsg(HWND to, HWND from, uint32_t message, void* block) {
    // The owner is determined before posting, because the receiver may destroy the window as soon
    // as it has the message.
    const bool staysHere = IsOwnWindow(to), posted = WinPostMsg(to, message, from, WordOf(block));
    // The block is used up even if posting fails, so the caller must not touch it afterwards.
    if (block && !(posted && staysHere)) DosFreeMem(block); // another process got the block with the message
    return posted;
}

void* platform::MakeDdeBlock(const DdeContents& contents) {
    if (contents.item.size() > kLongestItem) return nullptr;
    // For the item "Q1" and 5 bytes of data, the header holds 5, the status, the format, 12 and
    // 15, and the block has 20 bytes.
    std::string bytes = Bytes(contents.data.size(), 4);
    for (size_t field : {size_t(contents.status), size_t(contents.format), kHeaderSize,
                         kHeaderSize + contents.item.size() + 1})
        bytes += Bytes(field, 2);
    bytes += contents.item + '\0' + contents.data;
    void* block = nullptr;
    if (DosAllocSharedMem(&block, nullptr, bytes.size()) != NO_ERROR) return nullptr;
    return std::memcpy(block, bytes.data(), bytes.size());
}

std::optional<DdeContents> platform::ReadDdeBlock(const void* block) {
    const size_t size = SharedBytesAt(block);
    if (size < kHeaderSize) return std::nullopt;
    const std::string_view bytes(static_cast<const char*>(block), size);
    auto field = [&](size_t at, size_t width) { return FromBytes(bytes.substr(at, width)); };
    const size_t item = field(8, 2), data = field(10, 2), itemEnd = bytes.find('\0', item);
    // An item offset beyond the end also gives npos. A data offset equal to the size is valid and
    // means empty data, but a larger one would make substr throw.
    if (itemEnd == bytes.npos || data > size) return std::nullopt;
    return DdeContents{uint16_t(field(4, 2)), uint16_t(field(6, 2)),
                       std::string(bytes.substr(item, itemEnd - item)),
                       std::string(bytes.substr(data, field(0, 4)))};
}
