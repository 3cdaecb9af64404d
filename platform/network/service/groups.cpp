// Groups and their members. The table `members` is for ordinary groups, and the view `memberships` also
// contains special ones, such as ADMINS.
#include "platform/network/service/shared.h"

namespace platform::network {

namespace {

GroupInfo Group(Store& store, Text name) {
    return Existing(kGroups.Find(store, Upper(name)), NERR_GroupNotFound);
}

APIRET ChangeGroup(Text server, Text name, Action action,
                   const std::function<void(Store&, GroupInfo&)>& work) {
    return Change(server, [&](Store& store) {
        store.Need(AF_OP_ACCOUNTS);
        GroupInfo group = Group(store, name);
        Require(!IsSpecialGroup(group.name), NERR_SpeGroupOp);
        work(store, group);
        AuditAccount(store, AE_UAS_GROUP, group.name, action);
    });
}

bool AddMember(Store& store, Text group, Text user) {
    return store.Run("INSERT OR IGNORE INTO members VALUES (?, ?)", group, store.User(user).name);
}

} // namespace

APIRET NetGroupEnum(Text server, Names* groups) {
    return Ask(server, [&](Store& store) { *groups = store.List("SELECT name FROM groups ORDER BY name"); });
}

APIRET NetGroupGetInfo(Text server, Text group, GroupInfo* info) {
    return Ask(server, [&](Store& store) { *info = Group(store, group); });
}

APIRET NetGroupAdd(Text server, const GroupInfo& info) {
    return Change(server, [&](Store& store) {
        store.Need(AF_OP_ACCOUNTS);
        const GroupInfo group = {ValidName(info.name, kLongestAccountName, NERR_BadUsername), info.comment};
        RequireFreeName(store, group.name);
        kGroups.Insert(store, group);
        AuditAccount(store, AE_UAS_GROUP, group.name, AE_ADD);
    });
}

APIRET NetGroupSetInfo(Text server, Text group, const Item<GroupInfo>& item) {
    return ChangeGroup(server, group, AE_MOD, [&](Store& store, GroupInfo& info) {
        Apply(item, info, {&GroupInfo::comment});
        kGroups.Update(store, info);
    });
}

APIRET NetGroupDel(Text server, Text group) {
    return ChangeGroup(server, group, AE_DELETE, [](Store& store, GroupInfo& info) {
        store.Run("DELETE FROM access_entries WHERE account = ?", info.name);
        kGroups.Delete(store, info.name);
    });
}

APIRET NetGroupAddUser(Text server, Text group, Text user) {
    return ChangeGroup(server, group, AE_MOD, [&](Store& store, GroupInfo& info) {
        Require(AddMember(store, info.name, user), NERR_UserInGroup);
    });
}

APIRET NetGroupDelUser(Text server, Text group, Text user) {
    return ChangeGroup(server, group, AE_MOD, [&](Store& store, GroupInfo& info) {
        Require(store.Run("DELETE FROM members WHERE grp = ? AND user = ?", info.name, store.User(user).name),
                NERR_UserNotInGroup);
    });
}

APIRET NetGroupGetUsers(Text server, Text group, Names* users) {
    return Ask(server, [&](Store& store) {
        *users =
            store.List("SELECT user FROM memberships WHERE grp = ? ORDER BY user", Group(store, group).name);
    });
}

APIRET NetGroupSetUsers(Text server, Text group, const Names& users) {
    return ChangeGroup(server, group, AE_MOD, [&](Store& store, GroupInfo& info) {
        store.Run("DELETE FROM members WHERE grp = ?", info.name);
        for (Text user : users) AddMember(store, info.name, user);
    });
}

APIRET NetUserGetGroups(Text server, Text user, Names* groups) {
    return Ask(server, [&](Store& store) {
        *groups =
            store.List("SELECT grp FROM memberships WHERE user = ? ORDER BY grp", store.User(user).name);
    });
}

// `groups` may contain the group ADMINS, USERS or GUESTS to which the user belongs anyway, so a list from
// NetUserGetGroups can be written back.
APIRET NetUserSetGroups(Text server, Text user, const Names& groups) {
    return Change(server, [&](Store& store) {
        const Account account = UserToChange(store, user);
        store.Run("DELETE FROM members WHERE user = ?", account.name);
        for (Text group : groups) {
            const std::string name = Group(store, group).name;
            if (IsSpecialGroup(name))
                Require(std::ranges::find(kSpecialGroups, name) - kSpecialGroups == account.privilege,
                        NERR_SpeGroupOp);
            else
                AddMember(store, name, account.name);
        }
        AuditAccount(store, AE_UAS_USER, account.name, AE_MOD);
    });
}

} // namespace platform::network
