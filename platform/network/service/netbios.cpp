// The NetBIOS network, a loopback whose only station is this machine.
#include "platform/control/bytes.h"
#include "platform/network/service/shared.h"

#include <mutex>
#include <set>

namespace platform::network {

namespace {

// Offers a NetBIOS network on which programs can open a handle and submit control blocks.
// NetBiosOpen gives out a handle, NetBiosSubmit checks it and lets Carry execute the block, and
// NetBiosClose ends it. The one command that is carried out asks whether a name exists, and it is
// answered from the database. This mutex guards the handles, which belong to the process and are
// not in the database.
std::mutex mutex;
std::set<uint32_t> handles;
// Increased before use, so the first handle is 1.
uint32_t lastHandle = 0;

// Takes the mutex itself, so the caller must not hold it.
bool IsOpen(uint32_t handle) {
    const std::lock_guard lock(mutex);
    return handles.contains(handle);
}

// Whether `callName` is one of this machine's NetBIOS names, which are case-sensitive.
bool HasName(Store& store, Text callName) {
    if (callName.size() != kNetBiosNameLength) return false;
    // The last byte tells the kind of name, and blanks fill the space before it. If there are only
    // blanks, find_last_not_of returns npos, and npos + 1 = 0 erases everything.
    std::string name = callName.substr(0, kNetBiosNameLength - 1);
    name.erase(name.find_last_not_of(' ') + 1);
    switch (callName.back()) {
    case NB_NAME_SERVER: return name == store.machine.name;
    case NB_NAME_REQUESTER: return name == store.machine.name || name == store.machine.domain;
    case NB_NAME_MESSENGER: return kMessageNames.Find(store, name).has_value();
    default: return false;
    }
}

// Returns a LAN header. Its first byte is the number of used bytes: two control bytes, and the same address
// as destination and source.
std::string LanHeader(Text address) {
    const std::string fields = std::string(2, '\0') + address + address;
    std::string header = char(fields.size()) + fields;
    // Fills the rest with zeros, so the header always has the same length. With an address of 6
    // bytes, the first byte is 2 + 6 + 6 = 14.
    header.resize(kLanHeaderBytes);
    return header;
}

uint8_t Carry(Store& store, NCB& block) {
    if (block.adapter != NetBiosInfo().adapter) return NRC_BRIDGE;
    if (block.command != NCB_FIND_NAME) return NRC_ILLCMD;
    const bool isHere = HasName(store, block.callName);
    // The answer begins with the number of stations found, 1 or 0. An unknown name ends like a
    // search that nobody has answered.
    block.answer = Bytes(isHere, kFindNameHeaderBytes) + (isHere ? LanHeader(store.machine.address) : "");
    return isHere ? NRC_GOODRET : NRC_CMDTMO;
}

} // namespace

APIRET NetBiosEnum(Text server, std::vector<NetBiosInfo>* networks) {
    return Ask(server, [&](Store&) { *networks = {NetBiosInfo()}; });
}

APIRET NetBiosGetInfo(Text server, Text network, NetBiosInfo* info) {
    return Ask(server, [&](Store&) {
        *info = {};
        Require(Upper(network) == info->name, ERROR_BAD_NET_NAME);
    });
}

APIRET NetBiosOpen(Text network, uint32_t* handle) {
    if (NetBiosInfo info; const APIRET code = NetBiosGetInfo("", network, &info)) return code;
    // Locked only now, so the mutex is not held while NetBiosGetInfo asks the database.
    const std::lock_guard lock(mutex);
    handles.insert(*handle = ++lastHandle);
    return NO_ERROR;
}

APIRET NetBiosSubmit(uint32_t handle, NCB* block) {
    return Change("", [&](Store& store) {
        Require(IsOpen(handle), ERROR_INVALID_HANDLE);
        // A failed command is reported in the block, while the call itself still succeeds. It
        // counts in both statistics below.
        block->returnCode = Carry(store, *block);
        store.Count(kRequesterService, &Statistics::controlBlocks);
        if (block->returnCode) store.Count(kRequesterService, &Statistics::failedControlBlocks);
    });
}

APIRET NetBiosClose(uint32_t handle) {
    const std::lock_guard lock(mutex);
    return handles.erase(handle) ? NO_ERROR : ERROR_INVALID_HANDLE;
}

} // namespace platform::network
