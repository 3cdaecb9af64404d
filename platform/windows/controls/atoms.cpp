// The table of system atoms. It is in the process that owns the screen, and the other processes send their
// requests there.
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/desk.h"
#include "platform/windows/session/members.h"
#include "platform/windows/window_internals.h"

#include <map>

using namespace platform;

namespace {

constexpr ATOM kFirst = 0xC000, kLast = 0xFFFF;

struct Atoms {
    std::mutex mutex;
    std::map<std::string, ATOM, std::less<>> byName;
    struct Entry {
        std::string name;
        int uses;
    };
    std::map<ATOM, Entry> entries;
    ATOM last = kLast; // the number that was assigned last

    // Returns the next free number, or 0 if all are in use.
    ATOM NewNumber() {
        if (entries.size() > kLast - kFirst) return 0;
        do last = last == kLast ? kFirst : last + 1;
        while (entries.contains(last));
        return last;
    }
};
Atoms& TheAtoms() {
    static auto* atoms = new Atoms;
    return *atoms;
}

// What another process asks about atoms. The process can be of another version, so add new questions at the
// end.
enum Question : uint8_t { kAdd, kFind, kDelete, kName };

struct Reply {
    ATOM number = 0;
    std::string name;
};

// Sends a question about an atom to the process that owns the screen, and returns the reply. Returns nothing
// if this process owns the screen.
std::optional<Reply> AskOwner(Question question, ATOM atom, const char* name) {
    const uint32_t owner = ScreenOwner();
    if (!owner) return std::nullopt;
    Reply reply;
    if (std::optional<Packet> answer = Ask(owner, Packet(kAtomPacket, question, atom, name)))
        answer->Read(reply.number, reply.name);
    return reply;
}

const SessionHandler onQuestion(kAtomPacket, [](Lock& lock, Packet& packet) {
    uint8_t question = 0;
    ATOM atom = 0;
    std::string name;
    if (!packet.Read(question, atom, name) || TheDesk().screenOwner) return Answer(packet, Packet());
    lock.unlock();
    if (question == kName) {
        name.resize(size_t(WinQueryAtomName(atom, nullptr, 0)));
        WinQueryAtomName(atom, name.data(), int(name.size()) + 1);
    } else if (question == kDelete) {
        atom = WinDeleteAtom(atom);
    } else {
        atom = question == kAdd ? WinAddAtom(name.c_str()) : WinFindAtom(name.c_str());
    }
    Answer(packet, Packet(kAnswerPacket, atom, name));
});

} // namespace

ATOM WinAddAtom(const char* name) {
    if (const auto reply = AskOwner(kAdd, 0, name)) return reply->number;
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    if (!*name) return 0;
    if (const auto known = atoms.byName.find(name); known != atoms.byName.end())
        return atoms.entries[known->second].uses++, known->second;
    const ATOM number = atoms.NewNumber();
    if (number) atoms.byName[name] = number, atoms.entries[number] = {name, 1};
    return number;
}

ATOM WinFindAtom(const char* name) {
    if (const auto reply = AskOwner(kFind, 0, name)) return reply->number;
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    auto found = atoms.byName.find(name);
    return found == atoms.byName.end() ? 0 : found->second;
}

bool WinDeleteAtom(ATOM atom) {
    if (const auto reply = AskOwner(kDelete, atom, "")) return reply->number;
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    auto found = atoms.entries.find(atom);
    if (found == atoms.entries.end()) return false;
    if (--found->second.uses == 0) {
        atoms.byName.erase(found->second.name);
        atoms.entries.erase(found);
    }
    return true;
}

int WinQueryAtomName(ATOM atom, char* buffer, int size) {
    if (const auto reply = AskOwner(kName, atom, "")) return CopyText(reply->name, buffer, size);
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    auto found = atoms.entries.find(atom);
    return found == atoms.entries.end() ? 0 : CopyText(found->second.name, buffer, size);
}
