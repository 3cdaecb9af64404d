// Shares, and the serial devices among them.
#include "platform/attributes/file_operations.h"
#include "platform/network/service/shared.h"
#include "platform/spooler/spooler.h"

#include <set>

namespace platform::network {

namespace {

// Records which resources are shared under which names, and derives the serial devices from those
// records. The Net functions run their work through Ask, Change or Swept, so a Refusal thrown in
// any helper becomes the return code. New shares, whether from an administrator or an alias, pass
// through Add, which normalizes name and path before the insert. Deletions pass through Remove,
// which disconnects the users first. Serial devices and their queues have no table of their own:
// they are read from the paths of the STYPE_DEVICE shares.
uint32_t OperatorsOf(const ShareInfo& share) {
    // Need accepts any one of these bits, so a print queue can be managed with either the server
    // or the print right, and a folder only with the server right.
    return AF_OP_SERVER | (share.type == STYPE_PRINTQ ? AF_OP_PRINT : 0u) |
           (share.type == STYPE_DEVICE ? AF_OP_COMM : 0u);
}

Share Shared(Store& store, Text name) {
    return Existing(kShares.Find(store, Upper(name)), NERR_NetNameNotFound);
}

// Accepts COM1 to COM9 and LPT1 to LPT9. COM10 fails because of its length, COM0 because of its
// digit.
bool IsPort(Text name) {
    return name.size() == 4 && (name.starts_with("COM") || name.starts_with("LPT")) && name[3] >= '1' &&
           name[3] <= '9';
}

// Checks the path of a share, and returns the path that the database stores for it, such as the full path of
// a folder or the name of a print queue. Throws a Refusal if the type or the path of the share is not valid.
std::string ResourcePath(const ShareInfo& share) {
    PrintQueueInfo queue;
    switch (share.type) {
    case STYPE_DISKTREE:
        Require(KindOfFile(LocalPath(share.path)) == FileKind::Folder, NERR_UnknownDevDir);
        return LocalPath(share.path);
    case STYPE_PRINTQ:
        // An empty path means that the queue has the same name as the share.
        Check(SplQueryQueue(nullptr, (share.path.empty() ? share.name : share.path).c_str(), &queue));
        return queue.name;
    case STYPE_DEVICE:
        // all_of is true for an empty list, so a path without any device needs the separate test.
        Require(!Words(share.path).empty() && std::ranges::all_of(Words(share.path), IsPort), NERR_BadDev);
        return Upper(share.path);
    case STYPE_IPC: return "";
    }
    throw Refusal{ERROR_BAD_DEV_TYPE};
}

// Works on its own copy of the record. The name is checked first because ResourcePath may use it
// as the name of a print queue.
void Add(Store& store, Share share) {
    share.name = ValidName(share.name, kLongestShareName);
    share.path = ResourcePath(share);
    Require(kShares.Insert(store, share), NERR_DuplicateShare);
}

void Remove(Store& store, const Share& share) {
    // The column `share` of a connection has no foreign key, so the database would keep
    // connections to a deleted share. Select returns a finished list, which Disconnect can't
    // disturb.
    for (const Use& use : kUses.Select(store, "share = ?", share.name))
        Disconnect(store, use, Ending::Administrator);
    kShares.Delete(store, share.name);
}

// Returns the names of the devices that a share uses, by which NetShareCheck finds the share. These are the
// drive of a folder, serial devices such as COM1, or a print queue with its printers and their ports.
Names DevicesOf(const Share& share) {
    if (share.type == STYPE_DISKTREE) return {share.path.substr(0, 2)};
    if (share.type != STYPE_PRINTQ) return Words(share.path);
    Names names = {Upper(share.path)};
    PrintQueueInfo queue;
    SplQueryQueue(nullptr, share.path.c_str(), &queue);
    // A printer that the spooler can't describe adds no names, and the loop goes on with the
    // others.
    for (Text printer : Words(queue.printers))
        if (PrintDeviceInfo device; SplQueryDevice(nullptr, printer.c_str(), &device) == SPLERR_NONE)
            names.insert(names.end(), {printer, Upper(device.logicalAddress)});
    return names;
}

Names SerialDevices(Store& store) {
    // The set sorts the devices and merges duplicates: if one share has COM2 and COM1 and another
    // has COM1, the result is COM1, COM2.
    std::set<std::string> devices;
    for (const Share& share : kShares.Select(store, "type = ?", STYPE_DEVICE))
        for (Text device : Words(share.path)) devices.insert(device);
    return {devices.begin(), devices.end()};
}

} // namespace

void ShareAlias(Store& store, const AliasInfo& alias) {
    if (store.Has("SELECT 1 FROM shares WHERE alias = ?", alias.name)) return;
    const ShareInfo share = ShareOfAlias(alias);
    // If an administrator has already shared this resource, the alias needs no share of its own.
    const std::optional<Share> same = kShares.Find(store, share.name);
    // If the name is taken for a different path, Add is still called, so that the alias fails with
    // NERR_DuplicateShare instead of silently standing for another resource.
    if (!same || Upper(same->path) != Upper(share.path)) Add(store, {share, alias.name});
}

// Finds shares by the alias that created them. A share that an administrator made for the same
// resource therefore stays.
void UnshareAlias(Store& store, Text alias) {
    for (const Share& share : kShares.Select(store, "alias = ?", alias)) Remove(store, share);
}

ShareInfo ShareOfAlias(const AliasInfo& alias) {
    ShareInfo share = {
        .name = alias.netName, .remark = alias.remark, .maxUses = alias.maxUses, .path = alias.path};
    // Any other type of alias keeps the default type of ShareInfo and the path of the alias.
    if (alias.type == ALIAS_TYPE_PRINTER) share.type = STYPE_PRINTQ, share.path = alias.queue;
    if (alias.type == ALIAS_TYPE_SERIAL) share.type = STYPE_DEVICE, share.path = alias.devicePool;
    return share;
}

APIRET NetShareEnum(Text server, Names* shares) {
    return Ask(server, [&](Store& store) { *shares = store.List("SELECT name FROM shares ORDER BY name"); });
}

APIRET NetShareGetInfo(Text server, Text share, ShareInfo* info) {
    return Swept(server, [&](Store& store) {
        store.Need(AF_OP_SERVER | AF_OP_PRINT | AF_OP_COMM);
        *info = Shared(store, share);
        // The number of users is not stored. Swept has already dropped outdated connections, so
        // they are not counted.
        info->currentUses =
            uint16_t(kUses.Select(store, "share = ? AND status = ?", info->name, USE_OK).size());
    });
}

APIRET NetShareAdd(Text server, const ShareInfo& info) {
    return Change(server, [&](Store& store) {
        store.Need(OperatorsOf(info));
        Add(store, {info});
    });
}

APIRET NetShareSetInfo(Text server, Text share, const Item<ShareInfo>& item) {
    return Change(server, [&](Store& store) {
        Share info = Shared(store, share);
        store.Need(OperatorsOf(info));
        // Other fields are refused with ERROR_INVALID_PARAMETER. The name has to stay, because
        // Update finds the row by it.
        Apply(item, info, {&ShareInfo::remark, &ShareInfo::maxUses});
        kShares.Update(store, info);
    });
}

APIRET NetShareDel(Text server, Text share) {
    return Swept(server, [&](Store& store) {
        const Share info = Shared(store, share);
        store.Need(OperatorsOf(info));
        Remove(store, info);
    });
}

APIRET NetShareCheck(Text server, Text device, uint16_t* type) {
    return Ask(server, [&](Store& store) {
        const std::vector<Share> shares = kShares.Select(store);
        // Shares come in the order of their names, so the first one that uses the device
        // determines the type.
        const auto found = std::ranges::find_if(shares, [&](const Share& share) {
            return std::ranges::count(DevicesOf(share), Upper(device)) > 0;
        });
        Require(found != shares.end(), NERR_DeviceNotShared);
        *type = found->type;
    });
}

APIRET NetCharDevEnum(Text server, Names* devices) {
    return Ask(server, [&](Store& store) { *devices = SerialDevices(store); });
}

APIRET NetCharDevGetInfo(Text server, Text device, CharDevInfo* info) {
    return Ask(server, [&](Store& store) {
        Require(std::ranges::count(SerialDevices(store), Upper(device)), NERR_DeviceNotShared);
        *info = {Upper(device)};
    });
}

APIRET NetCharDevQEnum(Text server, Names* queues) {
    return Ask(server, [&](Store& store) {
        *queues = store.List("SELECT name FROM shares WHERE type = ? ORDER BY name", STYPE_DEVICE);
    });
}

APIRET NetCharDevQGetInfo(Text server, Text queue, Text user, CharDevQInfo* info) {
    return Ask(server, [&](Store& store) {
        const Share share = Shared(store, queue);
        Require(share.type == STYPE_DEVICE, ERROR_BAD_DEV_TYPE);
        // The user is only looked up, so that an unknown name is refused. The result does not
        // depend on it.
        if (!user.empty()) store.User(user);
        *info = {.name = share.name, .devices = share.path};
        // If several aliases have this net name, the last one in the order of alias names sets the
        // priority. Without one, the default stays.
        for (const AliasInfo& alias : kAliases.Select(store, "net_name = ?", share.name))
            info->priority = alias.priority;
    });
}

} // namespace platform::network
