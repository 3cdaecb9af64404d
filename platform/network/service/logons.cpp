// Checking a user's password, and logging on and off.
#include "platform/network/service/shared.h"
#include "platform/network/service/tickets.h"

#include <cstdlib>

namespace platform::network {

namespace {

// The number and the ticket (tickets.h) of the logon that this process has made. 0 means that there is none.
uint32_t ownLogon = 0;
Descriptor ownTicket(-1);

bool IsWithinHours(const UserInfo& user) {
    constexpr uint32_t kFirstHour = 4 * 24, kWeek = 7 * 24; // 1970 began on a Thursday.
    const size_t hour = (Now() / 3600 + kFirstHour) % kWeek;
    return hour / 8 >= user.logonHours.size() || (user.logonHours[hour / 8] >> hour % 8 & 1);
}

APIRET Obstacle(Store& store, const Account& user) {
    const Names stations = Words(user.workstations);
    const uint64_t passwordEnd = uint64_t(user.passwordSet) + store.Settings(kModals).maxPasswordAge;
    if ((user.flags & UF_ACCOUNTDISABLE) || Now() >= user.expires) return NERR_AccountExpired;
    if (!stations.empty() && !std::ranges::count(stations, store.machine.name))
        return NERR_InvalidWorkstation;
    if (!IsWithinHours(user)) return NERR_InvalidLogonHours;
    return user.isPasswordExpired || Now() >= passwordEnd ? NERR_PasswordExpired : APIRET(NO_ERROR);
}

// Counts and records an attempt with a wrong password. An unknown name is not recorded, because somebody may
// have typed a password in its place.
void NoteWrongPassword(Store& store, Text user) {
    const bool isKnown =
        store.Run("UPDATE users SET bad_passwords = min(bad_passwords + 1, 65534) WHERE name = ?", user);
    store.Count(kServerService, &Statistics::passwordErrors);
    store.Audit(AE_SESSPWERR, isKnown ? user : "?", {});
}

Account Validate(Store& store, Text name, Text password) {
    const Account user = CheckPassword(store, name, password);
    if (const APIRET obstacle = Obstacle(store, user)) {
        store.evenIfRefused.push_back([&store, user, obstacle] {
            store.Audit(AE_NETLOGDENIED, user.name, {obstacle, uint64_t(0)});
        });
        throw Refusal{obstacle};
    }
    return user;
}

std::string NewKey() {
    std::string key;
    for (const char byte : RandomBytes(32)) key += "0123456789abcdef"[byte & 15];
    return key;
}

// Connects the devices that are assigned to the user. If this fails for a device, the user is logged on
// nevertheless. Any device in an assignment may end with a colon, but NetUseAdd accepts a colon only after a
// drive letter.
void ConnectAssignments(Store& store) {
    for (const Assignment& assignment : LogonAssignments(store, store.caller.name)) {
        std::string device = assignment.device.substr(0, assignment.device.find(':'));
        if (device.size() == 1) device += ':';
        NetUseAdd("", {.local = device, .remote = assignment.name, .type = USE_WILDCARD}, "");
    }
}

} // namespace

Account CheckPassword(Store& store, Text name, Text password) {
    const std::optional<Account> user = kUsers.Find(store, Upper(name));
    if (!user || !Password::Matches(password, user->hash) ||
        (user->hash.empty() && !(user->flags & UF_PASSWD_NOTREQD))) {
        store.evenIfRefused.push_back([&store, typed = Upper(name)] { NoteWrongPassword(store, typed); });
        throw Refusal{ERROR_ACCESS_DENIED};
    }
    return *user;
}

void EndLogon(Store& store, const Logon& logon) {
    kLogons.Delete(store, logon.id);
    store.afterCommit.push_back([number = logon.id] { RevokeTicket(number, false); });
    store.Run("UPDATE users SET last_logoff = ? WHERE name = ?", Now(), logon.user);
    if (logon.user != store.machine.owner && !store.Has("SELECT 1 FROM logons WHERE user = ?", logon.user))
        DropUses(store, logon.user);
    store.Audit(AE_NETLOGOFF, logon.user, {});
}

APIRET NetUserValidate2(Text server, Text user, Text password, Validation* result) {
    return Change(server, [&](Store& store) {
        *result = {NO_ERROR, Validate(store, user, password).privilege};
    });
}

APIRET NetLogon(Text user, Text password) {
    if (ownLogon) return ERROR_ALREADY_EXISTS;
    const APIRET code = ChangeAsOwner([&](Store& store) {
        Sweep(store);
        Account account = Validate(store, user, password);
        account.lastLogon = Now();
        account.badPasswords = 0;
        account.logons = uint16_t(std::min(account.logons + 1, kNoLimit16 - 1));
        kUsers.Update(store, account);
        const Logon logon = {store.NewNumber(), account.name, NewKey(), Now()};
        kLogons.Insert(store, logon);
        store.Audit(AE_NETLOGON, account.name, {account.privilege});
        ownTicket = TakeTicket(logon.id);
        store.afterCommit.push_back([logon] {
            ownLogon = logon.id;
            setenv(kLogonVariable, logon.key.c_str(), 1);
        });
    });
    return code ? code : Change("", ConnectAssignments);
}

APIRET NetLogoff() {
    const uint32_t number = std::exchange(ownLogon, 0);
    const Descriptor ticket = std::move(ownTicket);
    return ChangeAsOwner(
        [&](Store& store) { EndLogon(store, Existing(kLogons.Find(store, number), NERR_NotLoggedOn)); });
}

APIRET NetLogonEnum(Text server, std::vector<LogonInfo>* logons) {
    return Swept(server, [&](Store& store) {
        std::vector<Logon> all = kLogons.Select(store);
        all.insert(all.begin(), {.user = store.machine.owner, .time = store.machine.started});
        logons->clear();
        for (const Logon& logon : all) {
            const Account user = store.User(logon.user);
            logons->push_back({user.name, store.machine.name, user.fullName, user.userComment, logon.time});
        }
    });
}

} // namespace platform::network
