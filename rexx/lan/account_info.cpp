// Implements NetGetInfo for accounts, groups, access, aliases and applications.
#include "rexx/lan/meanings.h"
#include "rexx/lan/readers.h"

namespace lan {

namespace {

constexpr Element<AccessEntry> kAccessEntry[] = {{"ugname", &AccessEntry::name},
                                                 {"access", &AccessEntry::permissions, formatPermissions}};

// Returns the text of a field, or "Unknown" if aliases of this type do not have the field.
template <uint16_t types, auto field, Form form = Plain> std::string OnlyFor(const AliasInfo& alias) {
    return alias.type & types ? form(alias.*field) : getMessage(kUnknown);
}

constexpr Element<AliasInfo> kAlias[] = {
    {"name", &AliasInfo::name},
    {"remark", &AliasInfo::remark, Or<kNone>},
    {"server", &AliasInfo::server},
    {"netname", &AliasInfo::netName},
    {"location", &AliasInfo::location, Named<kLocations>},
    {"mode", &AliasInfo::mode, Named<kModes>},
    {"maxuses", &AliasInfo::maxUses},
    {"type", &AliasInfo::type, Named<kAliasTypes>},
    {"queue", OnlyFor<ALIAS_TYPE_PRINTER | ALIAS_TYPE_SERIAL, &AliasInfo::queue>},
    {"path", OnlyFor<ALIAS_TYPE_FILE, &AliasInfo::path, Or<kNone>>},
    {"priority", OnlyFor<ALIAS_TYPE_SERIAL, &AliasInfo::priority>},
    {"device_pool", OnlyFor<ALIAS_TYPE_SERIAL, &AliasInfo::devicePool, Or<kNone>>},
};

std::string ProgramDrive(const AppInfo& app) {
    return app.type == APP_DOS_PUBLIC ? Printed("%c:", app.programDrive) : getMessage(kNotApplicable);
}

std::string WorkDrive(const Value& letter) {
    return letter.number && letter.number != ' ' ? Printed("%c:", letter) : getMessage(kLocal);
}

constexpr Element<AppInfo> kApplication[] = {
    {"name", &AppInfo::name},
    {"remark", &AppInfo::remark, Or<kNone>},
    {"command", &AppInfo::command, Or<kNone>},
    {"command_parms", &AppInfo::parameters, Or<kNone>},
    {"app_alias_or_drv", &AppInfo::programAlias},
    {"app_drive", ProgramDrive},
    {"app_path_to_dir", &AppInfo::programPath, Or<kNone>},
    {"wrkdir_alias_or_drv", &AppInfo::workAlias, Or<kNoneSpecified>},
    {"wrkdir_drive", &AppInfo::workDrive, WorkDrive},
    {"wrkdir_path_to_dir", &AppInfo::workPath, Or<kNoneSpecified>},
    {"prompt", &AppInfo::prompts, Named<kPrompts>},
    {"interface", &AppInfo::interface, Named<kInterfaces>},
    {"apptype", &AppInfo::type, Named<kApplicationTypes>},
    {"res_count", [](const AppInfo& app) { return Plain(app.resources.size()); }},
};

constexpr Meaning kAssignedTypes[] = {{ALIAS_TYPE_FILE, kFilesAlias},
                                      {ALIAS_TYPE_PRINTER, kPrinterAlias},
                                      {ALIAS_TYPE_SERIAL, kSerialDeviceAlias}};
constexpr Element<Assignment> kResource[] = {{"arl_alias", &Assignment::name},
                                             {"arl_device", &Assignment::device}};
constexpr Element<Assignment> kSelected[] = {{"appname", &Assignment::name},
                                             {"apptype", &Assignment::type, Named<kApplicationTypes>}};
constexpr Element<Assignment> kAssigned[] = {{"alias", &Assignment::name},
                                             {"type", &Assignment::type, Named<kAssignedTypes>},
                                             {"device", &Assignment::device}};

constexpr Element<GroupInfo> kGroup[] = {{"name", &GroupInfo::name}, {"comment", &GroupInfo::comment}};

constexpr Element<UserInfo> kUserBeforeHours[] = {
    {"name", &UserInfo::name},
    {"password_age", &UserInfo::passwordAge},
    {"priv", &UserInfo::privilege, Named<kPrivileges>},
    {"home_dir", &UserInfo::homeDirectory, Or<kNone>},
    {"comment", &UserInfo::comment, Or<kNone>},
    {"flags", &UserInfo::flags, Letters<kAccountFlags>},
    {"script_path", &UserInfo::scriptPath, Or<kNone>},
    {"auth_flags", &UserInfo::operatorRights, Letters<kOperatorRights>},
    {"full_name", &UserInfo::fullName, Or<kNone>},
    {"usr_comment", &UserInfo::userComment, Or<kNone>},
    {"parms", &UserInfo::parameters, Or<kNone>},
    {"workstations", &UserInfo::workstations, Or<kNoRestriction>},
    {"last_logon", &UserInfo::lastLogon, Unless<0, kUnknown, Date>},
    {"last_logoff", &UserInfo::lastLogoff, Unless<0, kUnknown, Date>},
    {"acct_expires", &UserInfo::expires, Unless<0, kUnknown, Date>},
    {"max_storage", &UserInfo::maxStorage, Unless<kNoLimit32, kNoLimit>},
    {"units_per_week", &UserInfo::unitsPerWeek},
    {"restricted_hours",
     [](const UserInfo& user) {
         return getMessage(user.logonHours.empty() ? kNone : kRestrictionsProvided);
     }},
};
constexpr Element<UserInfo> kUserAfterHours[] = {
    {"bad_pw_count", &UserInfo::badPasswords, Unless<kNoLimit16, kUnknown>},
    {"num_logons", &UserInfo::logons, Unless<kNoLimit16, kUnknown>},
    {"logon_server",
     [](const UserInfo& user) { return user.logonServer.empty() ? kAnyServer : user.logonServer; }},
    {"country_code", [](const UserInfo& user) { return Printed("%03d", user.country); }},
    {"code_page", &UserInfo::codePage},
};

// Writes the hours in which a user may log on, with one element for each day of the week: 1.LOGON_HOURS to
// 7.LOGON_HOURS.
//
// Leaves the stem's counter at 8. readUser then writes the five elements of kUserAfterHours, and each of them
// increases the counter by 1. So the counter becomes 13. Scripts expect this number in element 0, which gets
// the value of the counter.
void WriteLogonHours(StemState& stem, Text map) {
    constexpr int kDays = 7, kHours = 24;
    for (stem.counter = 1; stem.counter <= kDays; stem.counter++) {
        std::string hours = " ";
        for (int hour = 0; hour < kHours; hour++) {
            const size_t bit = size_t((stem.counter - 1) * kHours + hour);
            if (map.at(bit / 8) >> bit % 8 & 1) hours += std::to_string(hour) + ' ';
        }
        stem.setStemField(hours, "logon_hours");
    }
}

std::string InDays(const Value& seconds) { return Plain(seconds.number / kSecondsOfDay); }

constexpr Element<UserModals> kPasswordRules[] = {
    {"min_passwd_len", &UserModals::minPasswordLength},
    {"max_passwd_age", &UserModals::maxPasswordAge, Unless<kNoLimit32, kUnlimited, InDays>},
    {"min_passwd_age", &UserModals::minPasswordAge, Unless<0, kNoDelayRequired, InDays>},
    {"force_logoff", &UserModals::forceLogoff, Unless<kNoLimit32, kNever>},
    {"password_hist_len", &UserModals::passwordHistory},
};

constexpr Meaning kRoles[] = {{UAS_ROLE_STANDALONE, kStandaloneServer},
                              {UAS_ROLE_MEMBER, kMemberServerInDomain},
                              {UAS_ROLE_BACKUP, kBackupServerInDomain},
                              {UAS_ROLE_PRIMARY, kPrimaryServerInDomain}};
constexpr Element<UserModals> kRole[] = {{"role", &UserModals::role, Named<kRoles>},
                                         {"primary", &UserModals::primary, Or<kUnknown>}};

} // namespace

void readAccessProfile(Call& call) {
    const AccessInfo profile = Get(NetAccessGetInfo, call[2], call[3]);
    call.stem.Set("audit", formatAuditFlags(profile.audit));
    WriteEntries(call.stem, "count", kAccessEntry, profile.entries);
}

void readUserPermissions(Call& call) {
    call.stem.setStemNamed(formatPermissions(Get(NetAccessGetUserPerms, call[2], call[4], call[3])), "perms");
}

void readAlias(Call& call) { WriteNamed(call.stem, kAlias, Get(NetAliasGetInfo, call[2], call[3])); }

void readApplication(Call& call) {
    const AppInfo app = Get(NetAppGetInfo, call[2], call[4], call[3]);
    WriteNamed(call.stem, kApplication, app);
    if (!app.resources.empty()) WriteEntries(call.stem, "res_count", kResource, app.resources);
}

void readAppSelector(Call& call) {
    WriteEntries(call.stem, "count", kSelected, Get(NetUserGetAppSel, call[2], call[3]));
}

void readLogonAssignments(Call& call) {
    const Assignments assignments = Get(NetUserGetLogonAsn, call[2], call[3]);
    WriteEntries(call.stem, "count", kAssigned, assignments);
    if (assignments.empty()) call.stem.counter = 0;
}

void readGroup(Call& call) { WriteNamed(call.stem, kGroup, Get(NetGroupGetInfo, call[2], call[3])); }

void readUser(Call& call) {
    const UserInfo user = Get(NetUserGetInfo, call[2], call[3]);
    WriteNamed(call.stem, kUserBeforeHours, user);
    if (!user.logonHours.empty()) WriteLogonHours(call.stem, user.logonHours);
    WriteNamed(call.stem, kUserAfterHours, user);
}

void readGroupUsers(Call& call) {
    for (Text user : Get(NetGroupGetUsers, call[2], call[3])) call.stem.setStemNext(user);
}

void readUserModals(Call& call) { WriteNamed(call.stem, kPasswordRules, Get(NetUserModalsGet, call[2])); }
void readServerRole(Call& call) { WriteNamed(call.stem, kRole, Get(NetUserModalsGet, call[2])); }

void readDirLimit(Call& call) {
    WriteNamed(call.stem, kDirLimit,
               Get(NetDASDGetInfo, call[2], Cut(call.stem.getStemValue("DirPath"), kLongestPath)));
}

} // namespace lan
