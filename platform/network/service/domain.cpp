// Aliases, applications, and the lists of them.
#include "platform/network/service/shared.h"

namespace platform::network {

namespace {

// --- Aliases ---

AliasInfo Alias(Store& store, Text name) {
    return Existing(kAliases.Find(store, Upper(name)), NERR_AliasNotFound);
}

bool IsOneOfThree(uint16_t type) { return type == 1 || type == 2 || type == 4; }

void Complete(Store& store, AliasInfo& alias) {
    constexpr uint16_t kLowestPriority = 9;
    Require(IsOneOfThree(alias.type) && alias.location <= ALIAS_LOCATION_BOTH &&
                alias.mode <= ALIAS_MODE_DYNAMIC && alias.priority <= kLowestPriority,
            ERROR_INVALID_PARAMETER);
    alias.name = ValidName(alias.name, kLongestAlias);
    alias.server = alias.server.empty() ? store.machine.name
                                        : ValidName(BareComputer(alias.server), kLongestComputerName);
    if (alias.type != ALIAS_TYPE_FILE)
        alias.queue = alias.queue.empty() ? alias.name : ValidName(alias.queue, kLongestShareName);
    alias.netName = alias.type == ALIAS_TYPE_FILE ? alias.name : alias.queue;
    if (alias.location != ALIAS_LOCATION_INTERNAL) return;
    Require(alias.server == store.machine.name, ERROR_BAD_NETPATH);
    if (alias.type == ALIAS_TYPE_FILE) alias.path = LocalPath(alias.path);
    if (alias.mode == ALIAS_MODE_STARTUP) ShareAlias(store, alias);
}

// --- Lists ---

// The names of two lists that each user can have: the selected applications (NetUserSetAppSel), and the
// assignments at logon (NetUserSetLogonAsn). All other lists belong to an application, and have the name of
// this application, which cannot contain "*".
constexpr char kSelector[] = "*selector", kLogonList[] = "*logon";

Assignments ReadList(Store& store, Text owner, Text list) {
    Assignments entries;
    for (Statement row = store.Query(
             "SELECT name, type, device FROM assignments WHERE owner = ? AND list = ? ORDER BY rowid", owner,
             list);
         row.Next();)
        entries.push_back({row.Text(0), uint16_t(row.Number(1)), row.Text(2)});
    return entries;
}

void WriteList(Store& store, Text owner, Text list, const Assignments& entries) {
    store.Run("DELETE FROM assignments WHERE owner = ? AND list = ?", owner, list);
    for (const Assignment& entry : entries) {
        const std::string device = entry.device.substr(0, entry.device.size() - entry.device.ends_with(':'));
        Require(entry.name.empty() || IsValidName(entry.name, kLongestAlias), ERROR_INVALID_NAME);
        Require(device.empty() || IsValidName(device, kLongestAlias), ERROR_INVALID_NAME);
        store.Run("INSERT INTO assignments VALUES (?, ?, ?, ?, ?)", owner, list, Upper(entry.name),
                  entry.type, Upper(entry.device));
    }
}

// Returns the account name under which a user's private applications and lists are stored. Throws a Refusal
// if the caller may not use them, or if NetUserDCDBInit was not called for this user.
std::string ListOwner(Store& store, Text user) {
    store.NeedSelfOr(user, AF_OP_ACCOUNTS);
    const Account account = store.User(user);
    Require(account.hasLists, ERROR_FILE_NOT_FOUND);
    return account.name;
}

// Replaces a user's list of applications (kSelector) or aliases (kLogonList) by `entries`. If two entries
// have the same name, throws a Refusal with the error code `twice`. Calls `requireExisting` for each entry
// whose name is not in the old list.
void SetUserList(Store& store, Text user, Text list, const Assignments& entries, APIRET twice,
                 const std::function<void(const Assignment&)>& requireExisting) {
    const std::string owner = ListOwner(store, user);
    const Assignments before = ReadList(store, owner, list);
    const auto name = [](const Assignment& entry) { return Upper(entry.name); };
    for (const Assignment& entry : entries) {
        Require(std::ranges::count(entries, name(entry), name) == 1, twice);
        if (!std::ranges::count(before, name(entry), name)) requireExisting(entry);
    }
    WriteList(store, owner, list, entries);
}

// --- Applications ---

Application App(Store& store, Text owner, Text name) {
    return Existing(kApplications.Find(store, owner, Upper(name)), NERR_AppNotFound);
}

std::string OwnerToChange(Store& store, Text user) {
    if (user.empty()) store.Need(kAdministratorsOnly);
    return user.empty() ? "" : ListOwner(store, user);
}

} // namespace

APIRET NetAliasEnum(Text server, uint16_t types, Names* aliases) {
    return Ask(server, [&](Store& store) {
        *aliases = store.List("SELECT name FROM aliases WHERE type & ? ORDER BY name", types);
    });
}

APIRET NetAliasGetInfo(Text server, Text alias, AliasInfo* info) {
    return Ask(server, [&](Store& store) { *info = Alias(store, alias); });
}

APIRET NetAliasAdd(Text server, const AliasInfo& info) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        Require(!kAliases.Find(store, Upper(info.name)), NERR_AliasExists);
        AliasInfo alias = info;
        Complete(store, alias);
        kAliases.Insert(store, alias);
    });
}

APIRET NetAliasSetInfo(Text server, Text alias, const Item<AliasInfo>& item) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        const AliasInfo before = Alias(store, alias);
        AliasInfo info = before;
        Apply(item, info,
              {&AliasInfo::remark, &AliasInfo::server, &AliasInfo::mode, &AliasInfo::maxUses,
               &AliasInfo::path, &AliasInfo::priority, &AliasInfo::devicePool});
        if (item.field == &AliasInfo::path) Require(info.type == ALIAS_TYPE_FILE, ERROR_BAD_DEV_TYPE);
        if (item.field == &AliasInfo::priority || item.field == &AliasInfo::devicePool)
            Require(info.type == ALIAS_TYPE_SERIAL, ERROR_BAD_DEV_TYPE);
        if (info.path != before.path || info.devicePool != before.devicePool) UnshareAlias(store, info.name);
        Complete(store, info);
        kAliases.Update(store, info);
        store.Run("UPDATE shares SET remark = ?, max_uses = ? WHERE alias = ?", info.remark, info.maxUses,
                  info.name);
    });
}

APIRET NetAliasDel(Text server, Text alias) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        Require(kAliases.Delete(store, Upper(alias)), NERR_AliasNotFound);
        UnshareAlias(store, Upper(alias));
    });
}

APIRET NetUserDCDBInit(Text server, Text user) {
    return Change(server, [&](Store& store) {
        store.NeedSelfOr(user, AF_OP_ACCOUNTS);
        store.Run("UPDATE users SET has_lists = 1 WHERE name = ?", store.User(user).name);
    });
}

APIRET NetAppEnum(Text server, Text user, uint16_t types, Names* applications) {
    return Ask(server, [&](Store& store) {
        const std::string owner = user.empty() || !(types & APP_OS2_PRIVATE) ? "" : ListOwner(store, user);
        *applications = store.List(
            "SELECT name FROM applications WHERE owner IN ('', ?) AND type & ? ORDER BY name", owner, types);
    });
}

APIRET NetAppGetInfo(Text server, Text user, Text application, AppInfo* info) {
    return Ask(server, [&](Store& store) {
        const std::string owner = user.empty() ? "" : ListOwner(store, user);
        *info = App(store, owner, application);
        info->resources = ReadList(store, owner, info->name);
    });
}

APIRET NetAppAdd(Text server, Text user, const AppInfo& info) {
    return Change(server, [&](Store& store) {
        Application application = {info, OwnerToChange(store, user)};
        application.name = ValidName(info.name, kLongestAlias);
        Require(IsOneOfThree(info.type) && (info.type == APP_OS2_PRIVATE) == !user.empty(),
                ERROR_INVALID_PARAMETER);
        Require(kApplications.Insert(store, application), NERR_AppExists);
        WriteList(store, application.owner, application.name, info.resources);
    });
}

APIRET NetAppSetInfo(Text server, Text user, Text application, const Item<AppInfo>& item) {
    return Change(server, [&](Store& store) {
        Application info = App(store, OwnerToChange(store, user), application);
        Apply(item, info, {&AppInfo::remark, &AppInfo::command, &AppInfo::parameters});
        kApplications.Update(store, info);
    });
}

APIRET NetAppDel(Text server, Text user, Text application) {
    return Change(server, [&](Store& store) {
        const Application info = App(store, OwnerToChange(store, user), application);
        kApplications.Delete(store, info.owner, info.name);
        WriteList(store, info.owner, info.name, {});
    });
}

APIRET NetUserGetAppSel(Text server, Text user, Assignments* applications) {
    return Ask(server,
               [&](Store& store) { *applications = ReadList(store, ListOwner(store, user), kSelector); });
}

APIRET NetUserSetAppSel(Text server, Text user, const Assignments& applications) {
    return Change(server, [&](Store& store) {
        SetUserList(store, user, kSelector, applications, NERR_AppExists, [&](const Assignment& entry) {
            App(store, entry.type == APP_OS2_PRIVATE ? Upper(user) : "", entry.name);
        });
    });
}

Assignments LogonAssignments(Store& store, Text user) { return ReadList(store, user, kLogonList); }

APIRET NetUserGetLogonAsn(Text server, Text user, Assignments* aliases) {
    return Ask(server, [&](Store& store) { *aliases = LogonAssignments(store, ListOwner(store, user)); });
}

APIRET NetUserSetLogonAsn(Text server, Text user, const Assignments& aliases) {
    return Change(server, [&](Store& store) {
        SetUserList(store, user, kLogonList, aliases, NERR_AliasExists,
                    [&](const Assignment& entry) { Alias(store, entry.name); });
    });
}

} // namespace platform::network
