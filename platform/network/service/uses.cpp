// The uses that connect users to shares.
#include "platform/control/files/drives.h"
#include "platform/network/service/shared.h"

namespace platform::network {

namespace {

bool IsNetworkName(Text name) { return name.starts_with("\\\\"); }

// A session is not stored anywhere: a user has one as long as at least one of the user's uses has
// the status USE_OK. The answer therefore depends on whether a changed use has been written yet.
bool HasSession(Store& store, Text user) {
    return store.Has("SELECT 1 FROM uses WHERE user = ? AND status = ?", user, USE_OK);
}

// Returns the caller's connections with this local or remote name. Several connections can have the same
// remote name. Those without a device come first.
std::vector<Use> UsesNamed(Store& store, Text name) {
    // An empty name matches nothing. Without the last condition, it would match every use that has
    // no device.
    std::vector<Use> uses = kUses.Select(store, "user = ?1 AND ?2 IN (local, remote) AND ?2 != ''",
                                         store.caller.name, Upper(name));
    std::ranges::stable_partition(uses, [](const Use& use) { return use.local.empty(); });
    return uses;
}

// The files are counted for this use alone, but `uses` counts all explicit uses of the same share
// by this user. If X: and Y: lead to one share, both report 2.
UseInfo Described(Store& store, const Use& use) {
    UseInfo info = use;
    info.openFiles = uint16_t(kOpenFiles.Select(store, "use = ?", use.id).size());
    info.uses = uint16_t(
        kUses.Select(store, "user = ? AND share = ? AND NOT is_implicit", use.user, use.share).size());
    return info;
}

// Finds the name of the share for an alias or a network name. Either must belong to this machine.
std::string ShareNamed(Store& store, Text remote) {
    if (!IsNetworkName(remote)) {
        const AliasInfo alias = Existing(kAliases.Find(store, Upper(remote)), ERROR_BAD_NET_NAME);
        Require(alias.server == store.machine.name, ERROR_BAD_NETPATH);
        return alias.netName;
    }
    // The search starts after the two leading backslashes. In "\\SERVER\SHARE", it finds position
    // 8, so the computer is "\\SERVER" and the share "SHARE". Without a further backslash, the
    // share name given to ValidName is empty.
    const size_t end = remote.find('\\', 2);
    Require(BareComputer(remote.substr(0, end)) == store.machine.name, ERROR_BAD_NETPATH);
    return ValidName(end == remote.npos ? "" : remote.substr(end + 1), kLongestShareName, ERROR_BAD_NET_NAME);
}

// Returns the alias whose resource can be shared under the name `share`. Called if there is no share with
// this name yet, because the resources of many aliases are shared only at the first use. Throws a Refusal if
// there is no such alias, or if only an administrator may share its resource.
AliasInfo AliasOffering(Store& store, Text share) {
    const std::vector<AliasInfo> aliases =
        kAliases.Select(store, "net_name = ? AND location = ? AND mode != ?", share, ALIAS_LOCATION_INTERNAL,
                        ALIAS_MODE_BYADMIN);
    Require(!aliases.empty(), ERROR_BAD_NET_NAME);
    return aliases[0];
}

Share OfferedShare(Store& store, Text name) {
    // ShareAlias creates the share on demand, so the table is read again below to get its record.
    if (!kShares.Find(store, name)) ShareAlias(store, AliasOffering(store, name));
    return Existing(kShares.Find(store, name), ERROR_BAD_NET_NAME);
}

// Expects upper case. The ports end in one digit from 1 to 9: "LPT1" is a print queue, but "LPT0"
// and "LPT10" are refused with NERR_BadDev.
uint16_t TypeOfDevice(Text local) {
    const bool isPort = local.size() == 4 && local[3] >= '1' && local[3] <= '9';
    if (local.empty()) return USE_WILDCARD;
    if (local.size() == 2 && local[0] >= 'A' && local[0] <= 'Z' && local[1] == ':') return STYPE_DISKTREE;
    if (isPort && local.starts_with("LPT")) return STYPE_PRINTQ;
    Require(isPort && local.starts_with("COM"), NERR_BadDev);
    return STYPE_DEVICE;
}

// Only connected uses count towards the limit. A disconnected use keeps its row but takes no
// place.
bool IsFull(Store& store, const Share& share) {
    return share.maxUses != kNoLimit16 &&
           kUses.Select(store, "share = ? AND status = ?", share.name, USE_OK).size() >= share.maxUses;
}

// Connects a user to a share, as described by `use`. The caller must write the changed record `use` to the
// database.
void Establish(Store& store, Use& use) {
    const Share share = OfferedShare(store, use.share);
    // Both the requested type and the type implied by the device must fit the share, unless they
    // are wildcards. With a wildcard type, "X:" can be connected to a disk share, but "LPT1"
    // cannot.
    for (const uint16_t wanted : {use.type, TypeOfDevice(use.local)})
        Require(wanted == USE_WILDCARD || wanted == share.type, ERROR_BAD_DEV_TYPE);
    // Sweep is called only if the share is full, and then the uses are counted again before the
    // refusal.
    if (IsFull(store, share)) Sweep(store);
    if (IsFull(store, share)) {
        constexpr uint64_t kUserLimit = 0;
        // The entry is queued, because the refusal is thrown right after it. The function holds
        // its own copy of `use`, since the caller's record may be gone when it runs.
        store.evenIfRefused.push_back([&store, use] {
            store.Audit(AE_CONNREJ, use.user, {use.share, kUserLimit});
        });
        throw Refusal{ERROR_REQ_NOT_ACCEP};
    }
    // This must be asked before the record is written as connected, or the new use itself would
    // count as a session and its start would go unnoticed.
    if (!HasSession(store, use.user)) {
        for (const char* service : {kServerService, kRequesterService})
            store.Count(service, &Statistics::sessions);
        store.Audit(AE_SESSLOGON, use.user, {store.caller.privilege});
    }
    store.Audit(AE_CONNSTART, use.user, {use.share, use.id});
    // Replaces a wildcard by the real type, which Connect later checks.
    use.type = share.type;
    use.status = USE_OK;
    use.connected = use.lastUsed = Now();
}

Use NewUse(Store& store, const UseInfo& info, bool isImplicit) {
    Use use = {info, store.NewNumber(), store.caller.name, ShareNamed(store, info.remote), isImplicit};
    use.local = Upper(info.local);
    // Built from the share, not copied from `info`, so that a use made through an alias is also
    // found by its network name.
    use.remote = "\\\\" + store.machine.name + '\\' + use.share;
    // Establish comes before Insert, so that its counts do not include this use and the row gets
    // the final type, status and times.
    Establish(store, use);
    kUses.Insert(store, use);
    return use;
}

// For a connected implicit use, Disconnect has already deleted the row. The deletion here is for
// explicit uses and for those that were disconnected before.
void Drop(Store& store, const Use& use) {
    Disconnect(store, use, Ending::Normal);
    kUses.Delete(store, use.id);
}

void AddUse(Store& store, const UseInfo& info, Text password) {
    Require(password.empty() || Password::Matches(password, store.caller.hash), ERROR_INVALID_PASSWORD);
    const bool isOwnDrive =
        TypeOfDevice(Upper(info.local)) == STYPE_DISKTREE && !AsRemotePath(info.local + '\\');
    // UsesNamed returns nothing for an empty device name, so several uses without a device can be
    // added, but each device has only one.
    Require(!isOwnDrive && UsesNamed(store, info.local).empty(), ERROR_ALREADY_ASSIGNED);
    NewUse(store, info, false);
    store.Count(kRequesterService, &Statistics::uses);
}

} // namespace

// Describes a share without connecting to it. If only an alias offers it so far, the description
// is derived from the alias and the share is not created.
ShareInfo ShareBehind(Store& store, Text localOrRemote) {
    const std::vector<Use> uses = UsesNamed(store, localOrRemote);
    Require(!uses.empty() || IsNetworkName(localOrRemote), NERR_UseNotFound);
    const std::string name = uses.empty() ? ShareNamed(store, localOrRemote) : uses[0].share;
    const std::optional<Share> share = kShares.Find(store, name);
    return share ? ShareInfo(*share) : ShareOfAlias(AliasOffering(store, name));
}

Use Connect(Store& store, Text localOrRemote) {
    std::vector<Use> uses = UsesNamed(store, localOrRemote);
    // Uses without a device come first, so if the first one has a device, there is no other kind.
    // Access by network name then gets an implicit use of its own, and does not depend on a device
    // that the user may remove.
    if (IsNetworkName(localOrRemote) && (uses.empty() || !uses[0].local.empty()))
        return NewUse(store, {.remote = localOrRemote}, true);
    Require(!uses.empty(), NERR_UseNotFound);
    Use& use = uses[0];
    Require(use.type == STYPE_DISKTREE, ERROR_BAD_DEV_TYPE);
    // An explicit use that was disconnected is connected again under its old number. The Update
    // below writes what Establish has changed.
    if (use.status != USE_OK) {
        Establish(store, use);
        store.Count(kRequesterService, &Statistics::reconnections);
    }
    use.lastUsed = Now();
    kUses.Update(store, use);
    return use;
}

void Disconnect(Store& store, Use use, Ending why) {
    // A second call for a disconnected use does nothing, so the end of a connection is audited
    // once.
    if (use.status != USE_OK) return;
    for (const OpenedFile& file : kOpenFiles.Select(store, "use = ?", use.id))
        ForgetFile(store, file, Ending::Administrator);
    use.status = USE_DISCONN;
    // An explicit use keeps its row, so that Connect can revive it. An implicit one is simply made
    // anew at the next access.
    if (use.isImplicit)
        kUses.Delete(store, use.id);
    else
        kUses.Update(store, use);
    store.Audit(AE_CONNSTOP, use.user, {use.share, use.id, uint16_t(why)});
    // Asked after the row has been changed, so that only the user's other connections count. The
    // session ends with the last of them.
    if (HasSession(store, use.user)) return;
    store.Audit(AE_SESSLOGOFF, use.user, {uint16_t(why)});
    if (why == Ending::Idle) store.Count(kServerService, &Statistics::timedOut);
    if (why == Ending::Administrator) store.Count(kRequesterService, &Statistics::brokenSessions);
}

void DropUses(Store& store, Text user) {
    for (const Use& use : kUses.Select(store, "user = ?", user)) Drop(store, use);
}

APIRET NetUseEnum(Text server, std::vector<UseInfo>* uses) {
    return Swept(server, [&](Store& store) {
        uses->clear();
        for (const Use& use : kUses.Select(store, "user = ?", store.caller.name))
            uses->push_back(Described(store, use));
    });
}

APIRET NetUseGetInfo(Text server, Text localOrRemote, UseInfo* info) {
    return Swept(server, [&](Store& store) {
        const std::vector<Use> uses = UsesNamed(store, localOrRemote);
        Require(!uses.empty(), NERR_UseNotFound);
        *info = Described(store, uses[0]);
    });
}

APIRET NetUseAdd(Text server, const UseInfo& info, Text password) {
    const APIRET code = Swept(server, [&](Store& store) { AddUse(store, info, password); });
    // The failure is counted in a separate change, after the refused one has ended.
    // ERROR_BAD_NETPATH counts as a failed session, any other code as a failed use. The result of
    // this change is ignored, so the caller gets the first code.
    if (code)
        Change(server, [&](Store& store) {
            store.Count(kRequesterService,
                        code == ERROR_BAD_NETPATH ? &Statistics::failedSessions : &Statistics::failedUses);
        });
    return code;
}

// Ends the use of a device such as "X:", or all of the caller's uses of a share such as "\\SERVER\SHARE".
APIRET NetUseDel(Text server, Text localOrRemote, uint16_t force) {
    return Swept(server, [&](Store& store) {
        const std::vector<Use> uses = UsesNamed(store, localOrRemote);
        Require(!uses.empty(), NERR_UseNotFound);
        for (const Use& use : uses) {
            // Below USE_LOTS_OF_FORCE, open files prevent the deletion. With it, Drop has
            // Disconnect forget them.
            Require(force >= USE_LOTS_OF_FORCE || Described(store, use).openFiles == 0, NERR_OpenFiles);
            Drop(store, use);
        }
    });
}

} // namespace platform::network
