// Implements the script function NetAdd.
#include "platform/network/messages.h"
#include "rexx/lan/families.h"
#include "rexx/lan/lists.h"
#include "rexx/lan/meanings.h"

namespace lan {

namespace {

Value FirstCharacter(Text text) { return uint8_t(text[0]); }
Value ServerName(Text name) { return Cut(name.starts_with("\\\\") ? name.substr(2) : name, 15); }

void addProfile(Call& call) {
    const uint16_t audit = parseAuditFlags(call.stem.getStemValue("audit"));
    Check(NetAccessAdd(call[2], {call[3], audit, EntriesIn(call.stem)}));
}

void addToProfile(Call& call) { MergeIntoProfile(call.stem, call[2], call[3], Merge::AddOnly); }

constexpr Input<AliasInfo> kAlias[] = {
    {"name", &AliasInfo::name, UpTo<kLongestAlias>},
    {"remark", &AliasInfo::remark, UpTo<kLongestRemark>},
    {"type", &AliasInfo::type, Keyword<kAliasTypes, ALIAS_TYPE_FILE>},
    {"location", &AliasInfo::location, Keyword<kLocations, ALIAS_LOCATION_INTERNAL>},
    {"server", &AliasInfo::server, ServerName},
    {"mode", &AliasInfo::mode, Keyword<kModes, ALIAS_MODE_DYNAMIC>},
    {"maxuses", &AliasInfo::maxUses},
    {"queue", &AliasInfo::queue, UpTo<12>},
    {"path", &AliasInfo::path, UpTo<253>},
    {"priority", &AliasInfo::priority},
    {"device_pool", &AliasInfo::devicePool, ListUpTo<144>},
};

void addAlias(Call& call) {
    Check(NetAliasAdd(call[2], Read(call.stem, kAlias, {.remark = DefaultRemark(kCreatedOn)})));
}

constexpr Input<AppInfo> kApplication[] = {
    {"name", &AppInfo::name, UpTo<kLongestAlias>},
    {"remark", &AppInfo::remark, UpTo<kLongestRemark>},
    {"command", &AppInfo::command, UpTo<kLongestPath>},
    {"command_parms", &AppInfo::parameters, UpTo<kLongestPath>},
    {"app_alias_or_drv", &AppInfo::programAlias, UpTo<kLongestAlias>},
    {"app_drive", &AppInfo::programDrive, FirstCharacter},
    {"app_path_to_dir", &AppInfo::programPath, UpTo<kLongestPath>},
    {"wrkdir_alias_or_drv", &AppInfo::workAlias, UpTo<kLongestAlias>},
    {"wrkdir_drive", &AppInfo::workDrive, FirstCharacter},
    {"wrkdir_path_to_dir", &AppInfo::workPath, UpTo<kLongestPath>},
    {"prompt", &AppInfo::prompts, Keyword<kPrompts, 0>},
    {"interface", &AppInfo::interface, Keyword<kInterfaces, APP_PM>},
    {"type", &AppInfo::type, Keyword<kApplicationTypes, APP_OS2_PUBLIC>},
};

void addApplication(Call& call) {
    constexpr size_t kMostResources = 46;
    AppInfo app = Read(call.stem, kApplication, {.remark = DefaultRemark(kCreatedOn)});
    const auto field = [&](size_t i, const char* name) {
        return Cut(call.stem.getStemValue(Tail(i, name)), kLongestAlias);
    };
    for (size_t i = 1, count = call.stem.Entries("res_count", kMostResources); i <= count; i++)
        app.resources.push_back({field(i, "arl_alias"), 0, field(i, "arl_device")});
    Check(NetAppAdd(call[2], call[3], app));
}

void addToSelector(Call& call) {
    const uint16_t type = uint16_t(Keyword<kApplicationTypes, APP_OS2_PUBLIC>(call[4]).number);
    AddToList(kSelector, call[1], call[3], {Cut(call[2], kLongestAlias), type});
}

void addLogonAssignment(Call& call) {
    const AliasInfo alias = Get(NetAliasGetInfo, call[1], call[2]);
    AddToList(kLogonList, call[1], call[4], {alias.name, alias.type, Cut(call[3], kLongestAlias)});
}

constexpr Input<GroupInfo> kGroup[] = {{"name", &GroupInfo::name, UpTo<kLongestAccountName>},
                                       {"comment", &GroupInfo::comment, UpTo<kLongestRemark>}};

void addGroup(Call& call) {
    const GroupInfo group = Read(call.stem, kGroup, {.comment = DefaultRemark(kGroupCreatedOn)});
    Require(!group.name.empty(), NERR_GroupNotFound);
    Check(NetGroupAdd(call[2], group));
}

void addMember(Call& call) { Check(NetGroupAddUser(call[1], call[2], call[3])); }
void addMessageName(Call& call) { Check(NetMessageNameAdd(call[3], call[1], call.Number(2) != 0)); }

constexpr size_t kLongestShareName = 12;
constexpr Input<ShareInfo> kShare[] = {
    {"netname", &ShareInfo::name, UpTo<kLongestShareName>},
    {"type", &ShareInfo::type, Keyword<kShareTypes, STYPE_DISKTREE>},
    {"remark", &ShareInfo::remark, UpTo<kLongestRemark>},
    {"max_uses", &ShareInfo::maxUses},
    {"path", &ShareInfo::path, UpTo<kLongestPath>},
};

void addShare(Call& call) {
    Check(NetShareAdd(call[2], Read(call.stem, kShare, {.remark = DefaultRemark(kCreatedOn)})));
}

void addShareOfAlias(Call& call) {
    const AliasInfo alias = Get(NetAliasGetInfo, call[1], call[2]);
    ShareInfo share = ShareOfAlias(alias);
    if (alias.type != ALIAS_TYPE_PRINTER && !call[3].empty()) share.name = Cut(call[3], kLongestShareName);
    if (share.remark.empty()) share.remark = DefaultRemark(kSharedOn);
    Check(NetShareAdd("\\\\" + alias.server, share));
}

constexpr Input<UseInfo> kUse[] = {
    {"local", &UseInfo::local, UpTo<kLongestAlias>},
    {"remote", &UseInfo::remote, UpTo<30>},
    {"asg_type", &UseInfo::type, Keyword<kUseTypes, STYPE_DISKTREE>},
};

void addUse(Call& call) {
    const std::string password = OriginalOf(call.stem.getStemValue("password"));
    Check(NetUseAdd(call[2], Read(call.stem, kUse),
                    Upper(password) == getMessage(kNotApplicable) ? "" : password));
}

void addUseOfAlias(Call& call) {
    const AliasInfo alias = Get(NetAliasGetInfo, call[1], call[2]);
    const UseInfo use = {.local = Cut(call[3], kLongestAlias),
                         .remote = "\\\\" + alias.server + '\\' + alias.netName,
                         .type = ShareOfAlias(alias).type};
    Check(NetUseAdd(call[4], use, ""));
}

constexpr Input<UserInfo> kAccount[] = {
    {"name", &UserInfo::name, UpTo<kLongestAccountName>},
    {"priv", &UserInfo::privilege, Keyword<kPrivileges, USER_PRIV_USER>},
    {"comment", &UserInfo::comment, UpTo<kLongestRemark>},
    {"home_dir", &UserInfo::homeDirectory, UpTo<kLongestPath>},
};

Value Storage(Text text) { return Upper(text) == Upper(getMessage(kNoLimit)) ? kNoLimit32 : Decimal(text); }

constexpr Input<UserInfo> kMoreOfAccount[] = {
    {"auth_flags", &UserInfo::operatorRights, Bits<kOperatorRights>},
    {"flags", &UserInfo::flags, Bits<kAccountFlags, UF_SCRIPT>},
    {"max_storage", &UserInfo::maxStorage, Storage},
    {"full_name", &UserInfo::fullName, UpTo<kLongestRemark>},
    {"usr_comment", &UserInfo::userComment, UpTo<kLongestRemark>},
    {"script_path", &UserInfo::scriptPath, UpTo<kLongestPath>},
    {"logon_server", &UserInfo::logonServer, UpTo<17>},
};

void Add(Call& call, const UserInfo& user) {
    Check(NetUserAdd(call[2], user, Password(OriginalOf(call.stem.getStemValue("password")))));
}

void addUser(Call& call) { Add(call, Read(call.stem, kAccount)); }

void addUserInFull(Call& call) {
    const UserInfo defaults = {.logonHours = std::string(kLogonHoursBytes, '\xFF'),
                               .logonServer = kAnyServer};
    Add(call, Read(call.stem, kMoreOfAccount, Read(call.stem, kAccount, defaults)));
}

void addUserWithLists(Call& call) {
    const UserInfo user = Read(call.stem, kAccount);
    Add(call, user);
    Check(NetUserDCDBInit(call[2], user.name));
}

constexpr Input<DirLimit> kLimit[] = {
    {"resource_name", &DirLimit::path, UpTo<kLongestPath>},
    {"max", &DirLimit::max},
    {"flag", &DirLimit::flag},
    {"thresh", &DirLimit::threshold},
    {"delta", &DirLimit::delta},
};

void addLimit(Call& call) {
    const DirLimit limit = Read(call.stem, kLimit);
    Require(!limit.path.empty(), ERROR_INVALID_PARAMETER);
    Check(NetDASDAdd(call[2], limit));
}

constexpr Operation kAdditions[] = {
    {10, 4, 4, kCannotAddAccessControlProfile, addProfile, Stem::Second},
    {20, 3, 3, kCannotAddAlias, addAlias, Stem::Second},
    {30, 3, 4, kCannotAddApplication, addApplication, Stem::Second},
    {32, 5, 5, kCannotAddApplicationToUserList, addToSelector},
    {52, 5, 5, kCannotAddLogonAssignment, addLogonAssignment},
    {70, 3, 3, kCannotAddNewGroup, addGroup, Stem::Second},
    {80, 4, 4, kCannotAddMessageName, addMessageName},
    {190, 3, 3, kCannotAddShare, addShare, Stem::SecondAfterCount},
    {190, 4, 4, kCannotAddShare, addShareOfAlias},
    {250, 4, 4, kCannotAddToExistingAccessControl, addToProfile, Stem::Second},
    {270, 3, 3, kCannotAddUse, addUse, Stem::SecondAfterCount},
    {270, 5, 5, kCannotAddUse, addUseOfAlias},
    {280, 3, 3, kCannotAddUserid, addUser, Stem::SecondAfterCount},
    {282, 3, 3, kCannotAddUserid, addUserInFull, Stem::SecondAfterCount},
    {290, 3, 3, kCannotAddUserid, addUserWithLists, Stem::SecondAfterCount},
    {340, 4, 4, kCannotAddUseridToGroup, addMember},
    {750, 3, 3, kCannotAddDirectoryLimit, addLimit, Stem::Second},
};

} // namespace

std::string NetAdd(Call& call) { return Dispatch(call, kAdditions, kInvalidOptionForNetAdd); }

} // namespace lan
