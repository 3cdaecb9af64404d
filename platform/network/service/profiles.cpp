// Access control profiles, and what they allow.
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/network/service/shared.h"

#include <map>
#include <sys/stat.h>

namespace platform::network {

namespace {

// The audit flags for each kind of successful access. Those for failed access are four bits higher.
constexpr struct {
    // A request matches a row if it holds one or more of the row's permissions, so it can match
    // several. ACCESS_WRITE, for instance, matches the first two rows and collects both AA_S_OPEN
    // and AA_S_WRITE.
    uint16_t permissions, audit;
} kAudited[] = {{ACCESS_READ | ACCESS_EXEC | ACCESS_WRITE | ACCESS_CREATE, AA_S_OPEN},
                {ACCESS_WRITE | ACCESS_CREATE | ACCESS_ATRIB, AA_S_WRITE},
                {ACCESS_DELETE, AA_S_DELETE},
                {ACCESS_PERM, AA_S_ACL}};
constexpr int kFailureShift = 4;
static_assert(AA_S_OPEN << kFailureShift == AA_F_OPEN);

// Tells whether the profile wants a record of this access. AA_AUDIT_ALL is in the mask from the
// start, so a profile with that flag matches whatever was requested. A refused ACCESS_DELETE adds
// AA_S_DELETE << 4, and one shared bit with profile.audit is enough.
bool Audits(const AccessInfo& profile, uint16_t permissions, bool isAllowed) {
    uint16_t flags = AA_AUDIT_ALL;
    for (const auto& audited : kAudited)
        if (permissions & audited.permissions) flags |= audited.audit << (isAllowed ? 0 : kFailureShift);
    return profile.audit & flags;
}

bool IsGroup(Store& store, Text name) { return store.Has("SELECT 1 FROM groups WHERE name = ?", name); }

// Returns only the resource's own profile, never that of a folder above it; GoverningProfile does
// the climbing. The entries come back in the order in which they were inserted.
std::optional<AccessInfo> Profile(Store& store, Text path) {
    const std::string resource = NameIn(kProfiles, store, path);
    std::optional<AccessInfo> profile = kProfiles.Find(store, resource);
    if (!profile) return std::nullopt;
    for (Statement row = store.Query(
             "SELECT name, permissions FROM access_entries WHERE resource = ? ORDER BY rowid", resource);
         row.Next();)
        profile->entries.push_back({row.Text(0), uint16_t(row.Number(1))});
    return profile;
}

// The nearest profile wins outright: it is not merged with those further up, even if it grants
// less. If there is none, the result has an empty resource and no entries, so Allows grants
// nothing except to administrators.
AccessInfo GoverningProfile(Store& store, std::string resource) {
    for (; !resource.empty(); resource = ParentOf(resource))
        if (std::optional<AccessInfo> profile = Profile(store, resource)) return *profile;
    return {};
}

// The account must be in uppercase, like the keys of the map. An entry of its own replaces the
// rights of its groups: with ACCESS_READ for the user and ACCESS_WRITE for a group, the user gets
// ACCESS_READ only. Without an own entry, the rights of the groups are added up, and a group that
// the profile doesn't mention adds 0.
uint16_t PermissionsOf(Store& store, Text account, const AccessInfo& profile) {
    std::map<std::string, uint16_t> given;
    for (const AccessEntry& entry : profile.entries)
        given[Upper(entry.name)] = entry.permissions & ACCESS_ALL;
    if (given.contains(account)) return given[account];
    uint16_t permissions = 0;
    for (Text group : store.List("SELECT grp FROM memberships WHERE user = ?", account))
        permissions |= given[group];
    return permissions;
}

// Every requested bit must be granted. If ACCESS_READ | ACCESS_WRITE is requested and only
// ACCESS_READ is given, ACCESS_WRITE remains and the access is refused. A request for 0 passes.
bool Allows(Store& store, const AccessInfo& profile, const Account& user, uint16_t permissions) {
    return user.privilege == USER_PRIV_ADMIN || !(permissions & ~PermissionsOf(store, user.name, profile));
}

// Unlike Admit, this leaves no trace in the audit log or the statistics, so it suits questions and
// the filtering of lists.
bool MayManage(Store& store, Text resource) {
    return Allows(store, GoverningProfile(store, resource), store.caller, ACCESS_PERM);
}

// The first step of each change to a profile. The right to add a profile comes from the governing
// one, usually that of a folder above; where none exists, only an administrator passes.
std::string ResourceToChange(Store& store, Text resource, Action action) {
    const std::string name = NameIn(kProfiles, store, ResourceName(resource));
    Require(Admit(store, name, ACCESS_PERM), ERROR_ACCESS_DENIED);
    store.NoteChange(&ServerInfo::accessChanged);
    store.Audit(AE_ACLMOD, store.caller.name, {name, action});
    return name;
}

// Expects that the resource has no profile, so callers check for one or delete it first. Whether
// an entry is a group is decided here by lookup; an ACCESS_GROUP bit from the caller is masked
// away.
void WriteProfile(Store& store, Text resource, const AccessInfo& info) {
    Require(info.entries.size() <= kMostAccessEntries, NERR_ACFNoRoom);
    kProfiles.Insert(store, {resource, info.audit});
    for (const AccessEntry& entry : info.entries) {
        const std::string account = Upper(entry.name);
        const bool isGroup = IsGroup(store, account);
        if (!isGroup) store.User(account);
        store.Run("INSERT INTO access_entries VALUES (?, ?, ?, ?)", resource, account, entry.name,
                  (entry.permissions & ACCESS_ALL) | (isGroup ? ACCESS_GROUP : 0));
    }
}

// Gives all folders under `folder` the access profile `profile`. The recursion is limited, because symbolic
// links are not followed, and the path of a resource has a maximum length.
void ApplyUnder(Store& store, Text folder, const AccessInfo& profile, std::string* failed) {
    for (const FolderEntry& entry : FolderEntries(folder + '\\')) {
        const std::string path = folder + '\\' + entry.name;
        struct stat status;
        // With lstat, a symbolic link to a folder doesn't count as a folder. A path without a
        // counterpart on the host becomes an empty string, for which lstat fails, so it is
        // skipped.
        if (lstat(HostPath(path).value_or("").c_str(), &status) != 0 || !S_ISDIR(status.st_mode)) continue;
        *failed = path;
        // Each folder is checked separately. Its parent already has the new profile by now, so a
        // folder without one of its own is judged by the profile being applied.
        const std::string resource = ResourceToChange(store, path, AE_MOD);
        // The result is ignored because a folder need not have had a profile.
        kProfiles.Delete(store, resource);
        WriteProfile(store, resource, profile);
        ApplyUnder(store, path, profile, failed);
    }
}

} // namespace

// Used when a file is opened, to store with it whether closing it must be audited, too.
bool IsAudited(Store& store, Text resource, uint16_t permissions) {
    return Audits(GoverningProfile(store, resource), permissions, true);
}

bool Admit(Store& store, Text resource, uint16_t permissions) {
    const AccessInfo profile = GoverningProfile(store, resource);
    const bool isAllowed = Allows(store, profile, store.caller, permissions);
    const bool isAudited = Audits(profile, permissions, isAllowed);
    // A refusal is queued rather than recorded at once, because callers turn it into an error that
    // ends their work. It is counted even if the profile asks for no audit.
    if (!isAllowed)
        store.evenIfRefused.push_back([&store, user = store.caller.name, resource, permissions, isAudited] {
            store.Count(kServerService, &Statistics::permissionErrors);
            if (isAudited) store.Audit(AE_RESACCESSREJ, user, {resource, permissions});
        });
    else if (isAudited)
        store.Audit(AE_RESACCESS, store.caller.name, {resource, permissions});
    return isAllowed;
}

APIRET NetAccessEnum(Text server, Text base, Names* resources) {
    return Ask(server, [&](Store& store) {
        const std::string top = base.empty() ? "" : NameIn(kProfiles, store, ResourceName(base));
        *resources = store.List("SELECT resource FROM profiles ORDER BY resource");
        // Resources that the caller may not manage are left out silently, without an error.
        std::erase_if(*resources, [&](Text name) {
            return !IsAtOrUnder(name, top) || !(store.May(kAdministratorsOnly) || MayManage(store, name));
        });
    });
}

APIRET NetAccessGetInfo(Text server, Text resource, AccessInfo* info) {
    return Ask(server, [&](Store& store) {
        const std::string name = ResourceName(resource);
        // The right is checked before existence, so a caller without it can't find out whether the
        // resource has a profile.
        Require(MayManage(store, name), ERROR_ACCESS_DENIED);
        *info = Existing(Profile(store, name), NERR_ResourceNotFound);
    });
}

APIRET NetAccessAdd(Text server, const AccessInfo& info) {
    return Change(server, [&](Store& store) {
        const std::string name = ResourceToChange(store, info.resource, AE_ADD);
        Require(!kProfiles.Find(store, name), NERR_ResourceExists);
        WriteProfile(store, name, info);
    });
}

APIRET NetAccessSetInfo(Text server, const AccessInfo& info) {
    return Change(server, [&](Store& store) {
        const std::string name = ResourceToChange(store, info.resource, AE_MOD);
        Require(kProfiles.Delete(store, name), NERR_ResourceNotFound);
        WriteProfile(store, name, info);
    });
}

APIRET NetAccessDel(Text server, Text resource) {
    return Change(server, [&](Store& store) {
        // The argument is evaluated first, so permission is checked before anything is deleted.
        Require(kProfiles.Delete(store, ResourceToChange(store, resource, AE_DELETE)), NERR_ResourceNotFound);
    });
}

APIRET NetAccessGetUserPerms(Text server, Text account, Text resource, uint16_t* permissions) {
    return Ask(server, [&](Store& store) {
        const std::string name = Upper(account), path = ResourceName(resource);
        Require(name == store.caller.name || MayManage(store, path), ERROR_ACCESS_DENIED);
        // The account may be a group or a user. An administrator's privilege is not considered
        // here, so the result shows only what the entries grant, unlike in NetAccessCheck.
        if (!IsGroup(store, name)) store.User(name);
        const AccessInfo profile = GoverningProfile(store, path);
        Require(!profile.resource.empty(), NERR_ResourceNotFound);
        *permissions = PermissionsOf(store, name, profile);
    });
}

// The return value tells whether the question could be answered; the answer itself, NO_ERROR or
// ERROR_ACCESS_DENIED, goes to *result.
APIRET NetAccessCheck(Text user, Text resource, uint16_t permissions, uint16_t* result) {
    return Ask("", [&](Store& store) {
        const std::string path = ResourceName(resource);
        Require(Upper(user) == store.caller.name || MayManage(store, path), ERROR_ACCESS_DENIED);
        const bool isAllowed =
            Allows(store, GoverningProfile(store, path), store.User(user), permissions & ACCESS_ALL);
        *result = isAllowed ? NO_ERROR : ERROR_ACCESS_DENIED;
    });
}

APIRET NetAccessApply(Text server, Text resource, std::string* failed) {
    *failed = resource;
    // If the work stops early, *failed still names the resource itself or the folder that was
    // being changed. It is emptied only after all folders are done.
    return Change(server, [&](Store& store) {
        AccessInfo profile;
        Check(NetAccessGetInfo("", resource, &profile));
        Require(KindOfFile(LocalPath(resource)) == FileKind::Folder, ERROR_PATH_NOT_FOUND);
        ApplyUnder(store, profile.resource, profile, failed);
        failed->clear();
    });
}

} // namespace platform::network
