// User accounts.
#include "platform/network/service/shared.h"

namespace platform::network {

namespace {

constexpr uint32_t kAllOperatorRights = AF_OP_PRINT | AF_OP_COMM | AF_OP_SERVER | AF_OP_ACCOUNTS;

// SQL statements for the tables that contain a user's name, but not as a foreign key. They are executed when
// a user is renamed or deleted.
constexpr struct {
    // In `rename`, ?1 is the old name and ?2 the new one, the order in which Rename passes them.
    // `remove` takes only the name.
    const char *rename, *remove;
} kMentions[] = {
    {"UPDATE applications SET owner = ?2 WHERE owner = ?1", "DELETE FROM applications WHERE owner = ?"},
    {"UPDATE assignments SET owner = ?2 WHERE owner = ?1", "DELETE FROM assignments WHERE owner = ?"},
    {"UPDATE access_entries SET account = ?2, name = ?2 WHERE account = ?1",
     "DELETE FROM access_entries WHERE account = ?"},
};

// Throws a Refusal unless the caller may change this account. Accounts operators can neither give
// administrator or operator rights, nor change accounts that have them.
void NeedPowerOver(const Store& store, const UserInfo& user) {
    store.Need(user.privilege == USER_PRIV_ADMIN || user.operatorRights ? kAdministratorsOnly
                                                                        : AF_OP_ACCOUNTS);
}

// Checks an account as it will be after the change. NeedPowerOver is called here with the new
// values, so that an accounts operator cannot grant higher rights. UserToChange calls it with the
// stored values, so that both states are covered.
void CheckAccount(const Store& store, const UserInfo& user) {
    // Each text counts one byte more than its length, so eight empty texts without logon hours
    // already take 8 bytes.
    size_t bytes = user.logonHours.size();
    for (const std::string* text :
         {&user.homeDirectory, &user.comment, &user.scriptPath, &user.fullName, &user.userComment,
          &user.parameters, &user.workstations, &user.logonServer})
        bytes += text->size() + 1;
    Require(bytes <= kAccountTextBytes && user.privilege <= USER_PRIV_ADMIN &&
                !(user.operatorRights & ~kAllOperatorRights) &&
                (user.logonHours.empty() || user.logonHours.size() == kLogonHoursBytes),
            ERROR_INVALID_PARAMETER);
    NeedPowerOver(store, user);
    // The account of the host's user must remain an enabled administrator, whoever makes the
    // change.
    if (user.name == store.machine.owner)
        Require(user.privilege == USER_PRIV_ADMIN && !(user.flags & UF_ACCOUNTDISABLE), NERR_LastAdmin);
}

void Rename(Store& store, Text from, Text to) {
    // Without this return, RequireFreeName would find the account itself and refuse the name.
    if (to == from) return;
    RequireFreeName(store, to);
    store.Run("UPDATE users SET name = ? WHERE name = ?", to, from);
    for (const auto& mention : kMentions) store.Run(mention.rename, from, to);
}

} // namespace

// Groups and users have separate change counters. Any kind other than AE_UAS_GROUP counts as a
// change of users.
void AuditAccount(Store& store, AccountKind kind, Text name, Action action) {
    store.NoteChange(kind == AE_UAS_GROUP ? &ServerInfo::groupsChanged : &ServerInfo::usersChanged);
    store.Audit(AE_UASMOD, store.caller.name, {name, kind, action});
}

// Users and groups share one set of names. Two queries are made so that the error code tells which
// of them has the name.
void RequireFreeName(Store& store, Text name) {
    Require(!store.Has("SELECT 1 FROM users WHERE name = ?", name), NERR_UserExists);
    Require(!store.Has("SELECT 1 FROM groups WHERE name = ?", name), NERR_GroupExists);
}

// Reads the account that a change starts from. The general right is required before the lookup,
// and the stricter check follows because it depends on the stored privilege and rights.
Account UserToChange(Store& store, Text user) {
    store.Need(AF_OP_ACCOUNTS);
    Account account = store.User(user);
    NeedPowerOver(store, account);
    return account;
}

APIRET NetUserEnum(Text server, Names* users) {
    return Ask(server, [&](Store& store) { *users = store.List("SELECT name FROM users ORDER BY name"); });
}

APIRET NetUserGetInfo(Text server, Text user, UserInfo* info) {
    return Ask(server, [&](Store& store) {
        store.NeedSelfOr(user, AF_OP_ACCOUNTS);
        // The assignment to a UserInfo copies only that part of the Account, so the password hash
        // is not returned.
        const Account account = store.User(user);
        *info = account;
        // The minimum keeps the unsigned subtraction from wrapping if the clock was set back. At
        // time 100, a password set at 40 has the age 60, and one set at 130 has the age 0.
        info->passwordAge = Now() - std::min(Now(), account.passwordSet);
    });
}

APIRET NetUserAdd(Text server, const UserInfo& info, const Password& password) {
    return Change(server, [&](Store& store) {
        store.Need(AF_OP_ACCOUNTS);
        Account account = {info};
        // From here on, the name that ValidName returns is used, not the one in `info`, so that
        // the check for a free name and the new row agree.
        account.name = ValidName(info.name, kLongestAccountName, NERR_BadUsername);
        RequireFreeName(store, account.name);
        CheckAccount(store, account);
        SetPassword(store, account, password);
        kUsers.Insert(store, account);
        AuditAccount(store, AE_UAS_USER, account.name, AE_ADD);
    });
}

APIRET NetUserSetInfo(Text server, Text user, const Item<UserInfo>& item) {
    return Change(server, [&](Store& store) {
        Account account = UserToChange(store, user);
        // A new name also has to reach the tables in kMentions, so it goes through Rename and is
        // not among the fields given to Apply.
        if (item.field == &UserInfo::name) {
            Rename(store, account.name, ValidName(item.value.text, kLongestAccountName, NERR_BadUsername));
        } else {
            Apply(item, account,
                  {&UserInfo::privilege, &UserInfo::homeDirectory, &UserInfo::comment, &UserInfo::flags,
                   &UserInfo::scriptPath, &UserInfo::operatorRights, &UserInfo::fullName,
                   &UserInfo::userComment, &UserInfo::parameters, &UserInfo::workstations,
                   &UserInfo::maxStorage, &UserInfo::logonServer});
            CheckAccount(store, account);
            kUsers.Update(store, account);
        }
        // After a renaming, `account` still has the old name, and that is the name audited.
        AuditAccount(store, AE_UAS_USER, account.name, AE_MOD);
    });
}

APIRET NetUserDel(Text server, Text user) {
    return Change(server, [&](Store& store) {
        const Account account = UserToChange(store, user);
        Require(account.name != store.machine.owner, NERR_LastAdmin);
        Require(!(account.flags & UF_DELETE_PROHIBITED), ERROR_ACCESS_DENIED);
        // The uses are ended through Disconnect, not just deleted, so that their open files are
        // forgotten and the ends of the connections are audited.
        for (const Logon& logon : kLogons.Select(store, "user = ?", account.name)) EndLogon(store, logon);
        DropUses(store, account.name);
        for (const auto& mention : kMentions) store.Run(mention.remove, account.name);
        kUsers.Delete(store, account.name);
        AuditAccount(store, AE_UAS_USER, account.name, AE_DELETE);
    });
}

} // namespace platform::network
