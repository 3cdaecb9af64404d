// Implements the script function NetSetInfo. For most codes, the arguments after the code are the name of an
// item and its new value.
#include "platform/network/messages.h"
#include "platform/network/server.h"
#include "rexx/lan/families.h"
#include "rexx/lan/lists.h"
#include "rexx/lan/meanings.h"

namespace lan {

namespace {

template <Parse parse> Value Required(Text text) {
    Require(!text.empty(), ERROR_INVALID_DATA);
    return parse(text);
}
constexpr Parse kTextOrNothing = UpTo<kLongestPath>;
constexpr Parse kText = Required<UpTo<kLongestPath>>, kRemark = Required<UpTo<kLongestRemark>>,
                kList = Required<ListUpTo<kLongestPath>>, kNumber = Required<Decimal>;

Value Mode(Text text) { return Existing(ValueOf(kModes, text, Case::Exact), ERROR_INVALID_PARAMETER); }
Value Privilege(Text text) { return ValueOf(kPrivileges, text, Case::Exact).value_or(USER_PRIV_GUEST); }
// Converts days to seconds. A number that is negative or too large means no limit.
Value FromDays(Text text) { return std::min<uint64_t>(Decimal(text).number * kSecondsOfDay, kNoLimit32); }

template <class Record, size_t count>
Item<Record> ItemOf(const Call& call, const Input<Record> (&items)[count]) {
    for (const Input<Record>& item : items)
        if (Upper(call[1]) == item.name) return {item.field, item.parse(call[2])};
    throw Refusal{ERROR_INVALID_PARAMETER};
}

constexpr Input<AliasInfo> kAlias[] = {
    {"REMARK", &AliasInfo::remark, kText},
    {"SERVER", &AliasInfo::server, kText},
    {"MODE", &AliasInfo::mode, Required<Mode>},
    {"MAXUSES", &AliasInfo::maxUses, kNumber},
    {"PATH", &AliasInfo::path, kText},
    {"PRIORITY", &AliasInfo::priority, kNumber},
    {"DEVICE_POOL", &AliasInfo::devicePool, kList},
};

constexpr Input<AppInfo> kApplication[] = {
    {"REMARK", &AppInfo::remark, kRemark},
    {"COMMAND", &AppInfo::command, kText},
    {"COMMAND_PARMS", &AppInfo::parameters, kText},
};

constexpr Input<GroupInfo> kGroup[] = {{"COMMENT", &GroupInfo::comment, kRemark}};
constexpr Input<ShareInfo> kShare[] = {{"REMARK", &ShareInfo::remark, kRemark},
                                       {"MAX_USES", &ShareInfo::maxUses, kNumber}};

constexpr Input<ServerInfo> kServer[] = {
    {"COMMENT", &ServerInfo::comment, kText},
    {"DISC", &ServerInfo::disconnect, kNumber},
    {"ALERTS", &ServerInfo::alerts, kList},
    {"HIDDEN", &ServerInfo::hidden, kNumber},
    {"ANNOUNCE", &ServerInfo::announce, kNumber},
    {"ANNDELTA", &ServerInfo::announceDelta, kNumber},
    {"ALERTSCHED", &ServerInfo::alertSchedule, kNumber},
    {"ERRORALERT", &ServerInfo::errorAlert, kNumber},
    {"LOGONALERT", &ServerInfo::logonAlert, kNumber},
    {"ACCESSALERT", &ServerInfo::accessAlert, kNumber},
    {"DISKALERT", &ServerInfo::diskAlert, kNumber},
    {"NETIOALERT", &ServerInfo::netIoAlert, kNumber},
    {"MAXAUDITSZ", &ServerInfo::maxAuditSize, kNumber},
};

constexpr Input<UserInfo> kAccount[] = {
    {"NAME", &UserInfo::name, kText},
    {"PRIV", &UserInfo::privilege, Required<Privilege>},
    {"HOME_DIR", &UserInfo::homeDirectory, kTextOrNothing},
    {"COMMENT", &UserInfo::comment, kTextOrNothing},
    {"FLAGS", &UserInfo::flags, Required<Bits<kAccountFlags, UF_SCRIPT>>},
    {"SCRIPT_PATH", &UserInfo::scriptPath, kTextOrNothing},
    {"AUTH_FLAGS", &UserInfo::operatorRights, Bits<kOperatorRights>},
    {"FULL_NAME", &UserInfo::fullName, kTextOrNothing},
    {"USR_COMMENT", &UserInfo::userComment, kTextOrNothing},
    {"PARMS", &UserInfo::parameters, kTextOrNothing},
    {"WORKSTATIONS", &UserInfo::workstations, ListUpTo<kLongestPath>},
    {"MAX_STORAGE", &UserInfo::maxStorage, kNumber},
    {"LOGON_SERVER", &UserInfo::logonServer, kTextOrNothing},
};

constexpr Input<WkstaInfo> kWorkstation[] = {
    {"CHARWAIT", &WkstaInfo::charWait, kNumber},
    {"CHARTIME", &WkstaInfo::charTime, kNumber},
    {"CHARCOUNT", &WkstaInfo::charCount, kNumber},
    {"ERRLOGSZ", &WkstaInfo::errorLogSize, kNumber},
    {"PRINTBUFTIME", &WkstaInfo::printBufferTime, kNumber},
    {"WRKHEURISTICS", &WkstaInfo::heuristics, kText},
    {"OTH_DOMAINS", &WkstaInfo::otherDomains, kList},
};

constexpr Input<UserModals> kPasswordRules[] = {
    {"MIN_PASSWD_LEN", &UserModals::minPasswordLength, kNumber},
    {"MAX_PASSWD_AGE", &UserModals::maxPasswordAge, Required<FromDays>},
    {"MIN_PASSWD_AGE", &UserModals::minPasswordAge, Required<FromDays>},
    {"FORCE_LOGOFF", &UserModals::forceLogoff, kNumber},
    {"PASSWORD_HIST_LEN", &UserModals::passwordHistory, kNumber},
};

constexpr Input<UserModals> kRole[] = {{"ROLE", &UserModals::role, kNumber},
                                       {"PRIMARY", &UserModals::primary, kText}};
constexpr Input<DirLimit> kLimit[] = {
    {"MAX", &DirLimit::max}, {"THRESH", &DirLimit::threshold}, {"DELTA", &DirLimit::delta}};
constexpr Input<MessageLog> kMessageLog[] = {{"filename", &MessageLog::file, UpTo<kLongestPath>},
                                             {"logswitch", &MessageLog::isOn}};

template <auto set, const auto& items> void changeSetting(Call& call) {
    Check(set(call[3], ItemOf(call, items)));
}
template <auto set, const auto& items> void changeObject(Call& call) {
    Check(set(call[3], call[4], ItemOf(call, items)));
}

void changeApplication(Call& call) {
    Check(NetAppSetInfo(call[3], call[5], call[4], ItemOf(call, kApplication)));
}
void changeShare(Call& call) { Check(NetShareSetInfo(call[4], call[3], ItemOf(call, kShare))); }
void changeProfile(Call& call) { MergeIntoProfile(call.stem, call[2], call[3], Merge::WithAudit); }

void changeUser(Call& call) {
    if (Upper(call[1]) == "PASSWORD")
        return Check(NetUserPasswordReset(call[3], call[4], Password(OriginalOf(call[2]))));
    changeObject<NetUserSetInfo, kAccount>(call);
}

void changeHome(Call& call) {
    Check(NetUserSetInfo(call[1], call[2], {&UserInfo::homeDirectory, Cut(call[3], kLongestPath)}));
}
void changePassword(Call& call) {
    Check(NetUserPasswordSet(call[1], call[2], OriginalOf(call[3]), Password(OriginalOf(call[4]))));
}
void expirePassword(Call& call) { Check(NetUserPasswordExpire(call[1], call[2])); }

Names NamesIn(const StemState& stem, const char* element) {
    constexpr size_t kMostNames = 3119; // scripts expect that longer lists are refused
    Names names(stem.Entries("count", kMostNames));
    Require(!names.empty(), ERROR_INVALID_PARAMETER);
    for (size_t i = 0; i < names.size(); i++) {
        names[i] = stem.getStemValue(Tail(i + 1, element));
        Require(!names[i].empty(), ERROR_INVALID_PARAMETER);
    }
    return names;
}

void changeGroupsOfUser(Call& call) { Check(NetUserSetGroups(call[2], call[3], NamesIn(call.stem, "name"))); }
void changeUsersOfGroup(Call& call) {
    Check(NetGroupSetUsers(call[2], call[3], NamesIn(call.stem, "userid")));
}

void changeMessageLog(Call& call) {
    const MessageLog log = Read(call.stem, kMessageLog);
    Require(!log.file.empty(), ERROR_INVALID_PARAMETER);
    Check(NetMessageLogFileSet(call[2], log));
}

void changeLimit(Call& call) {
    Together([&] {
        DirLimit limit = Get(NetDASDGetInfo, call[3], call[4]);
        const Item<DirLimit> item = ItemOf(call, kLimit);
        item.field.Set(limit, item.value);
        limit.flag = uint8_t(call.Number(5));
        Check(NetDASDSetInfo(call[3], limit));
    });
}

constexpr Operation kChanges[] = {
    {10, 4, 4, kCannotModifyAccessControlProfile, changeProfile, Stem::Second},
    {20, 5, 5, kCannotModifyAliasDefinition, changeObject<NetAliasSetInfo, kAlias>},
    {30, 6, 6, kCannotModifyApplicationDefinition, changeApplication},
    {70, 5, 5, kCannotModifyGroupDefinition, changeObject<NetGroupSetInfo, kGroup>},
    {160, 4, 4, kCannotSetServerInfo, changeSetting<NetServerSetInfo, kServer>},
    {190, 5, 5, kCannotSetShareInfo, changeShare},
    {230, 4, 4, kCannotSetHomeDirectory, changeHome},
    {260, 5, 5, kCannotSetUserPassword, changePassword},
    {280, 5, 5, kCannotModifyUserDefinition, changeUser},
    {330, 4, 4, kCannotSetGroupsOfUser, changeGroupsOfUser, Stem::SecondAfterCount},
    {340, 4, 4, kCannotSetUsersOfGroup, changeUsersOfGroup, Stem::SecondAfterCount},
    {350, 4, 4, kCannotSetRequesterInfo, changeSetting<NetWkstaSetInfo, kWorkstation>},
    {360, 4, 4, kCannotSetUserAccountsModals, changeSetting<NetUserModalsSet, kPasswordRules>},
    {370, 4, 4, kCannotSetServerModals, changeSetting<NetUserModalsSet, kRole>},
    {400, 3, 3, kCannotExpirePassword, expirePassword},
    {550, 3, 3, kCannotSetMessageLogFileInfo, changeMessageLog, Stem::SecondAfterCount},
    {750, 6, 6, kCannotSetDirectoryLimitInfo, changeLimit},
};

} // namespace

std::string NetSetInfo(Call& call) { return Dispatch(call, kChanges, kInvalidOptionForNetSetInfo); }

} // namespace lan
