// Tests that programs of an earlier version can share a screen with this version. This is what happens after
// an update while the desktop is running.
//
// testdata/earlier_version.txt contains packets that two programs of an earlier version exchanged. The test
// sends those of one program to this process, which must answer like the other one. Each packet must begin
// with the recorded values, because an earlier version ignores only what comes after them. So if this test
// fails after you have changed a packet, don't change the recording, but move new values to the end.
#include "platform/control/processes/machine.h"
#include "platform/control/processes/test_process.h"
#include "platform/ipc/sockets.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/controls/drag.h"
#include "platform/windows/desk.h"
#include "platform/windows/session/members.h"
#include "platform/windows/test_screen.h"
#include "platform/windows/window_list.h"

#include <algorithm>
#include <chrono>
#include <fstream>
#include <iomanip>
#include <map>
#include <poll.h>
#include <sstream>
#include <sys/socket.h>

using namespace platform;

namespace {

// The kinds of packets, in the order of their numbers in the earlier version.
constexpr const char* kKinds[] = {"hello",  "answer",       "gift",         "join",  "greet",   "shutdown",
                                  "idle",   "play",         "window",       "gone",  "restack", "order",
                                  "send",   "reply",        "post",         "turn",  "input",   "screen",
                                  "damage", "pointerShape", "pointerPlace", "alarm", "atom",    "clipboard",
                                  "lockup", "cameUp",       "attention",    "raise"};
static_assert(kRaisePacket + 1 == std::size(kKinds), "Add new kinds of packets at the end.");

uint8_t KindOf(const std::string& name) { return uint8_t(std::ranges::find(kKinds, name) - kKinds); }

struct Received {
    uint32_t ticket;
    uint8_t kind;
    std::string bytes;
};

// The connection of the earlier program to this process. It reads and writes the bytes on the socket itself,
// without the current code for packets.
class Guest {
public:
    explicit Guest(uint32_t number) : socket_(Connect(ProcessNumber(), "links", SOCK_STREAM)) {
        Send("hello", 0, Bytes(number, 8));
    }

    void Send(const std::string& kind, uint32_t ticket, const std::string& values) {
        const std::string bytes =
            Bytes(values.size(), 4) + Bytes(ticket, 4) + char(KindOf(kind)) + '\0' + values;
        ASSERT_EQ(send(*socket_, bytes.data(), bytes.size(), MSG_NOSIGNAL), ssize_t(bytes.size()));
    }

    // Returns the packets up to the answer with this ticket.
    std::vector<Received> ReceiveUntil(uint32_t ticket) {
        std::vector<Received> packets;
        while (packets.empty() || packets.back().ticket != ticket ||
               packets.back().kind != KindOf("answer")) {
            const std::string header = Read(10);
            if (header.empty()) return packets;
            packets.push_back({uint32_t(FromBytes(header.substr(4, 4))), uint8_t(header[8]),
                               Read(FromBytes(header.substr(0, 4)))});
        }
        return packets;
    }

private:
    std::string Read(size_t size) {
        std::string bytes(size, '\0');
        for (size_t done = 0; done < size;) {
            WaitFor(*socket_, POLLIN);
            const ssize_t got = recv(*socket_, &bytes[done], size - done, 0);
            if (got <= 0) return ADD_FAILURE() << "The connection has ended.", "";
            done += size_t(got);
        }
        return bytes;
    }

    Descriptor socket_;
};

MRESULT Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_USER: // from the guest, with its frame
        PutClipboardText("Back");
        WinSetPointer(WinQuerySysPointer(SPTR_WAIT));
        WinSwitchToProgram(HWND(mp1));
        return WinPostMsg(HWND(mp1), WM_USER + 1, 5, 6);
    case DM_DROP: { // sends the items back
        DRAGINFO* info = AddressOf<DRAGINFO>(mp1);
        Lock lock(TheDesk().mutex);
        Notify(info->hwndSource, DM_DROP, mp1, 0);
        lock.unlock();
        return DrgDeleteDraginfoStrHandles(info) && DrgFreeDraginfo(info);
    }
    }
    return WinDefWindowProc(window, message, mp1, mp2);
}

class EarlierVersion : public WindowTest {
protected:
    void SetUp() override {
        setenv("PM_SCALE", "1", 1); // the packets contain the scale, and were recorded at 1
        WindowTest::SetUp();
        WinRegisterClass("Test", Procedure, CS_FRAME, 0);
        const HWND host = WinCreateWindow(HWND_DESKTOP, "Test", "Host", 0, 0, 0, 200, 200, 0, HWND_TOP, 7);
        WinShowWindow(host, true);
        const uint32_t number = (ProcessNumber() + kLastProcessNumber / 2) % kLastProcessNumber + 1;
        guest_.emplace(number);
        const auto now = uint64_t(std::chrono::steady_clock::now().time_since_epoch().count());
        names_ = {{"host", Bytes(host, 8)},
                  {"hostQueue", Bytes(uint64_t(WinQueryWindowULong(host, QWL_HMQ)), 8)},
                  {"hostProcess", Bytes(ProcessNumber(), 8)},
                  {"guest", Bytes(number << kHandleBits | 17, 8)},
                  {"guestQueue", Bytes(number << kHandleBits | 16, 8)},
                  {"now", Bytes(now, 8)},
                  {"noKeys", Bytes(256, 8) + std::string(256, '\0')},
                  {"*", ""}};
    }

    // Sends a question, and receives all packets up to its answer.
    void Ask(const std::string& kind, const std::string& values) {
        guest_->Send(kind, ++ticket_, values);
        std::ranges::move(guest_->ReceiveUntil(ticket_), std::back_inserter(received_));
    }

    // Receives all packets that this process sends until it has handled what the guest has sent.
    void Settle() {
        Ask("idle", "");
        Pump();
        Ask("idle", "");
    }

    // Returns the bytes of each value in the rest of a line. They are empty for an asterisk.
    std::vector<std::string> Values(std::istream& line) {
        std::vector<std::string> values;
        for (std::string value; line >> std::ws && !line.eof();) {
            const bool isText = line.peek() == '"';
            line >> std::quoted(value);
            std::ranges::replace(value, '|', '\0');
            const auto name = names_.find(value);
            values.push_back(isText                 ? Bytes(value.size(), 8) + value
                             : name != names_.end() ? name->second
                                                    : Bytes(uint64_t(std::stoll(value)), 8));
        }
        return values;
    }

    static bool BeginsWith(std::string_view bytes, const std::vector<std::string>& values) {
        for (const std::string& value : values) {
            if (bytes.size() < 8 || !bytes.starts_with(value)) return false;
            bytes.remove_prefix(std::max<size_t>(value.size(), 8));
        }
        return true;
    }

    // Plays a line of the recording.
    void Play(const std::string& text) {
        std::istringstream line(text);
        std::string who, how, kind = "answer";
        line >> who;
        if (who != "host") received_.clear();
        if (who == "user") {
            EXPECT_TRUE(PlayLine(text.substr(who.size() + 1)));
            return Settle();
        }
        line >> how;
        if (how != "answers") line >> kind;
        const std::vector<std::string> values = Values(line);
        if (who == "guest") {
            std::string bytes;
            for (const std::string& value : values) bytes += value;
            if (how == "asks") return Ask(kind, bytes);
            guest_->Send(kind, 0, bytes);
            return Settle();
        }
        EXPECT_TRUE(std::ranges::any_of(received_,
                                        [&](const Received& packet) {
                                            return packet.kind == KindOf(kind) &&
                                                   BeginsWith(packet.bytes, values);
                                        }))
            << "No packet begins with these values: " << text;
    }

    std::optional<Guest> guest_;
    std::map<std::string, std::string> names_; // the bytes of the names in the recording
    std::vector<Received> received_;           // since the last line of the guest or the user
    uint32_t ticket_ = 0;
};

TEST_F(EarlierVersion, SharesAScreen) {
    std::ifstream recording(TEST_FILES "/earlier_version.txt");
    ASSERT_TRUE(recording);
    for (std::string line; std::getline(recording, line);)
        if (!line.empty() && line[0] != '#') Play(line);
    SWCNTRL entry;
    EXPECT_TRUE(WinQuerySwitchEntry(HWND(FromBytes(names_["guest"])), &entry));
    EXPECT_EQ(entry.szSwtitle, "Listed");
    RECTL area;
    EXPECT_TRUE(WinQueryDesktopWorkArea(&area));
    EXPECT_EQ(area.yBottom, 20);
    EXPECT_TRUE(WinFindAtom("Shared"));
}

} // namespace
