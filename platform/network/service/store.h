// The functions of the service run their work by Ask or Change. The work gets a Store with the service's
// database and the caller.
//
//     return Change(server, [&](Store& store) {
//         store.Need(AF_OP_ACCOUNTS);
//         Require(kGroups.Delete(store, Upper(group)), NERR_GroupNotFound);
//     });
//
// A failure is thrown as a Refusal, which undoes all changes of the call and becomes its return code. Calls
// may be nested.
// Internal to platform/network.
#pragma once

#include "platform/control/text/code_page.h"
#include "platform/network/logs.h"
#include "platform/network/refusal.h"
#include "platform/network/service/tables.h"

#include <algorithm>

namespace platform::network {

inline constexpr uint32_t kAdministratorsOnly = 0;

// A thread's connection to the service's database.
class Store : public Database {
public:
    explicit Store(Text hostFolder) : Database(hostFolder + "/store.db"), folder(hostFolder) {}

    // Throws a Refusal unless the caller is an administrator or has one of these operator rights.
    void Need(uint32_t rights) const { Require(May(rights), ERROR_ACCESS_DENIED); }
    bool May(uint32_t rights) const {
        return caller.privilege == USER_PRIV_ADMIN || (caller.operatorRights & rights);
    }
    void NeedSelfOr(Text user, uint32_t rights) const {
        if (Upper(user) != caller.name) Need(rights);
    }

    template <class... Values> Names List(std::string_view sql, const Values&... values) {
        Names names;
        for (Statement row = Query(sql, values...); row.Next();) names.push_back(row.Text(0));
        return names;
    }
    template <class Record> Record Settings(const Table<Record>& table) {
        return Existing(table.Find(*this), NERR_InternalError);
    }
    Account User(Text name) { return Existing(kUsers.Find(*this, Upper(name)), NERR_UserNotFound); }

    // Returns a new number for a connection to a share, an open file or a logon.
    uint32_t NewNumber();
    void Count(const char* service, Member<Statistics> counter, uint64_t more = 1);
    void NoteChange(uint32_t ServerInfo::*time);

    // Writes an entry to the audit log. Its data is the name of this computer, `user` and `fields`, in this
    // order. Entries of the type AE_SRVSTATUS have only `fields`.
    void Audit(AuditType type, Text user, std::vector<Value> fields);

    const std::string folder;
    Machine machine;
    Account caller;
    int depth = 0; // the number of nested calls that are running
    // `afterCommit` has the actions to run after the outermost change has been committed. `evenIfRefused` has
    // those to run after the outermost change even if it has failed.
    std::vector<std::function<void()>> afterCommit, evenIfRefused;
};

using Work = std::function<void(Store&)>;
APIRET Ask(Text server, const Work& work);
APIRET Change(Text server, const Work& work);
// Runs `work` like Change, but with the rights of this data folder's administrator (Machine::owner), for
// example to log off a caller whose account has been deleted.
APIRET ChangeAsOwner(const Work& work);

// Sets the field of `record` that `item` names. Throws the Refusal ERROR_INVALID_PARAMETER if this field is
// not in `changeable`, or if the value has the wrong type.
template <class Record>
void Apply(const Item<Record>& item, std::type_identity_t<Record>& record,
           std::initializer_list<Member<std::type_identity_t<Record>>> changeable) {
    Require(std::ranges::count(changeable, item.field) && item.field.IsText() == item.value.isText,
            ERROR_INVALID_PARAMETER);
    item.field.Set(record, item.value);
}

inline constexpr char kLogonVariable[] = "LAN_LOGON";

uint32_t Now();
std::string RandomBytes(size_t count);

} // namespace platform::network
