// The tables of the service's database, and what a new database contains. Fields without a column are
// calculated when they are queried, or keep their default values.
//
// Existing databases keep their tables, and programs of an earlier version may still use them after an
// update. So do not change these tables. Put new data into a new table, and create it if it is missing.
#include "platform/network/service/tables.h"

#include "platform/control/text/code_page.h"
#include "platform/network/service/names.h"
#include "platform/network/service/store.h"

#include <pwd.h>
#include <unistd.h>

namespace platform::network {

namespace {

// Describes the database as data, and fills a new one. The Column arrays tie the fields of a
// record to columns, and the Table constants combine them with a table name and a number of key
// columns. The templates in table.h build their SQL from these, so the order within an array
// matters: key columns come first, and rows are read by position. CreateTables creates the tables,
// runs the SQL in kLists for the rest, and then inserts the first rows, beginning with the owner's
// account, to which the machine's row refers.
constexpr char kOfUser[] = "REFERENCES users ON UPDATE CASCADE ON DELETE CASCADE";

// Attempt in store.cpp reads this row into Store::machine at the start of each call. The reference
// to users lets `owner` follow when that account is renamed.
constexpr Column<Machine> kMachineColumns[] = {{"name", &Machine::name},
                                               {"domain", &Machine::domain},
                                               {"owner", &Machine::owner, kOfUser},
                                               {"address", &Machine::address},
                                               {"started", &Machine::started},
                                               {"message_file", &Machine::messageFile},
                                               {"logs_messages", &Machine::logsMessages},
                                               {"unlimited_drives", &Machine::unlimitedDrives}};

// The three columns ending in `_changed` hold times in seconds. Store::NoteChange sets them, and
// writes the row only if the second has changed.
constexpr Column<ServerInfo> kServerColumns[] = {{"comment", &ServerInfo::comment},
                                                 {"users_changed", &ServerInfo::usersChanged},
                                                 {"groups_changed", &ServerInfo::groupsChanged},
                                                 {"access_changed", &ServerInfo::accessChanged},
                                                 {"disconnect", &ServerInfo::disconnect},
                                                 {"alerts", &ServerInfo::alerts},
                                                 {"hidden", &ServerInfo::hidden},
                                                 {"announce", &ServerInfo::announce},
                                                 {"announce_delta", &ServerInfo::announceDelta},
                                                 {"alert_schedule", &ServerInfo::alertSchedule},
                                                 {"error_alert", &ServerInfo::errorAlert},
                                                 {"logon_alert", &ServerInfo::logonAlert},
                                                 {"access_alert", &ServerInfo::accessAlert},
                                                 {"disk_alert", &ServerInfo::diskAlert},
                                                 {"net_io_alert", &ServerInfo::netIoAlert},
                                                 {"max_audit_size", &ServerInfo::maxAuditSize}};

constexpr Column<WkstaInfo> kWkstaColumns[] = {{"char_wait", &WkstaInfo::charWait},
                                               {"char_time", &WkstaInfo::charTime},
                                               {"char_count", &WkstaInfo::charCount},
                                               {"error_log_size", &WkstaInfo::errorLogSize},
                                               {"print_buffer_time", &WkstaInfo::printBufferTime},
                                               {"heuristics", &WkstaInfo::heuristics},
                                               {"other_domains", &WkstaInfo::otherDomains}};

// Caller adds force_logoff to the expiry time of an account: one that expires at 1000 with a
// force_logoff of 600 is refused from 1600 on. The column `controller` belongs to the field
// `primary`.
constexpr Column<UserModals> kUserModalsColumns[] = {{"min_password_length", &UserModals::minPasswordLength},
                                                     {"max_password_age", &UserModals::maxPasswordAge},
                                                     {"min_password_age", &UserModals::minPasswordAge},
                                                     {"force_logoff", &UserModals::forceLogoff},
                                                     {"password_history", &UserModals::passwordHistory},
                                                     {"role", &UserModals::role},
                                                     {"controller", &UserModals::primary}};

// There is one row for each service. Store::Count reads the whole row, adds to one counter and
// writes the row back, so it has to run within a transaction like other changes.
constexpr Column<Statistics> kStatisticsColumns[] = {
    {"service", &Statistics::service},
    {"start", &Statistics::start},
    {"sessions", &Statistics::sessions},
    {"timed_out", &Statistics::timedOut},
    {"failed_sessions", &Statistics::failedSessions},
    {"broken_sessions", &Statistics::brokenSessions},
    {"file_opens", &Statistics::fileOpens},
    {"password_errors", &Statistics::passwordErrors},
    {"permission_errors", &Statistics::permissionErrors},
    {"uses", &Statistics::uses},
    {"failed_uses", &Statistics::failedUses},
    {"reconnections", &Statistics::reconnections},
    {"control_blocks", &Statistics::controlBlocks},
    {"failed_control_blocks", &Statistics::failedControlBlocks},
    {"bytes_sent", &Statistics::bytesSent},
    {"bytes_received", &Statistics::bytesReceived}};

// The name must stay the first column, since it is the key, and the foreign keys in other tables
// refer to `users` without naming a column, which means its primary key. Names have to be stored
// in upper case, because Store::User converts the name to upper case before it searches.
constexpr Column<Account> kAccountColumns[] = {{"name", &Account::name},
                                               {"privilege", &Account::privilege},
                                               {"home_directory", &Account::homeDirectory},
                                               {"comment", &Account::comment},
                                               {"flags", &Account::flags},
                                               {"script_path", &Account::scriptPath},
                                               {"operator_rights", &Account::operatorRights},
                                               {"full_name", &Account::fullName},
                                               {"user_comment", &Account::userComment},
                                               {"parameters", &Account::parameters},
                                               {"workstations", &Account::workstations},
                                               {"last_logon", &Account::lastLogon},
                                               {"last_logoff", &Account::lastLogoff},
                                               {"expires", &Account::expires},
                                               {"max_storage", &Account::maxStorage},
                                               {"logon_hours", &Account::logonHours},
                                               {"bad_passwords", &Account::badPasswords},
                                               {"logons", &Account::logons},
                                               {"logon_server", &Account::logonServer},
                                               {"country", &Account::country},
                                               {"code_page", &Account::codePage},
                                               {"hash", &Account::hash},
                                               {"password_set", &Account::passwordSet},
                                               {"is_password_expired", &Account::isPasswordExpired},
                                               {"has_lists", &Account::hasLists}};

// The table `members` in kLists refers to the key of this table, with a cascade that deletes the
// memberships of a deleted group.
constexpr Column<GroupInfo> kGroupColumns[] = {{"name", &GroupInfo::name}, {"comment", &GroupInfo::comment}};

// ShareOfAlias uses only one of `path`, `queue` and `device_pool` as the path of the share,
// depending on `type`. `net_name` is the name of that share, and is not part of the key, so two
// aliases can have the same one.
constexpr Column<AliasInfo> kAliasColumns[] = {
    {"name", &AliasInfo::name},         {"remark", &AliasInfo::remark},
    {"type", &AliasInfo::type},         {"location", &AliasInfo::location},
    {"server", &AliasInfo::server},     {"mode", &AliasInfo::mode},
    {"max_uses", &AliasInfo::maxUses},  {"net_name", &AliasInfo::netName},
    {"queue", &AliasInfo::queue},       {"path", &AliasInfo::path},
    {"priority", &AliasInfo::priority}, {"device_pool", &AliasInfo::devicePool}};

// The first two columns form the key, so different owners can use the same application name.
// `owner` has no foreign key, so the database itself does not delete these rows together with an
// account.
constexpr Column<Application> kApplicationColumns[] = {{"owner", &Application::owner},
                                                       {"name", &Application::name},
                                                       {"remark", &Application::remark},
                                                       {"command", &Application::command},
                                                       {"parameters", &Application::parameters},
                                                       {"program_alias", &Application::programAlias},
                                                       {"program_drive", &Application::programDrive},
                                                       {"program_path", &Application::programPath},
                                                       {"work_alias", &Application::workAlias},
                                                       {"work_drive", &Application::workDrive},
                                                       {"work_path", &Application::workPath},
                                                       {"prompts", &Application::prompts},
                                                       {"interface", &Application::interface},
                                                       {"type", &Application::type}};

// Holds only the resource and its audit settings. The permissions are rows of `access_entries` in
// kLists, which are deleted together with the profile.
constexpr Column<AccessInfo> kAccessColumns[] = {{"resource", &AccessInfo::resource},
                                                 {"audit", &AccessInfo::audit}};

// The path is the key, so Insert returns false for a second limit with the same path.
constexpr Column<DirLimit> kDirLimitColumns[] = {{"path", &DirLimit::path},
                                                 {"max", &DirLimit::max},
                                                 {"flag", &DirLimit::flag},
                                                 {"threshold", &DirLimit::threshold},
                                                 {"delta", &DirLimit::delta}};

// `alias` names the alias for which ShareAlias made the share, and UnshareAlias selects by it. The
// number of current users has no column, because NetShareGetInfo counts the connections instead.
constexpr Column<Share> kShareColumns[] = {{"name", &Share::name},     {"type", &Share::type},
                                           {"remark", &Share::remark}, {"max_uses", &Share::maxUses},
                                           {"path", &Share::path},     {"alias", &Share::alias}};

// Renaming an account changes `user` here, and deleting it deletes its connections. `share` has no
// such reference, so code that deletes a share has to end its connections itself.
constexpr Column<Use> kUseColumns[] = {{"id", &Use::id},
                                       {"user", &Use::user, kOfUser},
                                       {"local", &Use::local},
                                       {"remote", &Use::remote},
                                       {"share", &Use::share},
                                       {"status", &Use::status},
                                       {"type", &Use::type},
                                       {"is_implicit", &Use::isImplicit},
                                       {"connected", &Use::connected},
                                       {"last_used", &Use::lastUsed}};

// `use` is a plain value without a foreign key. Deleting a connection therefore does not delete
// the records of files opened through it.
constexpr Column<OpenedFile> kOpenedFileColumns[] = {{"id", &OpenedFile::id},
                                                     {"permissions", &OpenedFile::permissions},
                                                     {"path", &OpenedFile::path},
                                                     {"user", &OpenedFile::user, kOfUser},
                                                     {"use", &OpenedFile::use},
                                                     {"opened", &OpenedFile::opened},
                                                     {"is_audited", &OpenedFile::isAudited}};

// Caller finds a logon by `key`, which it takes from the environment variable LAN_LOGON, and then
// tests `id` with IsTicketHeld. Since the rows disappear with the account, a process of a deleted
// user gets NERR_NotLoggedOn.
constexpr Column<Logon> kLogonColumns[] = {
    {"id", &Logon::id}, {"user", &Logon::user, kOfUser}, {"key", &Logon::key}, {"time", &Logon::time}};

constexpr Column<MessageName> kMessageNameColumns[] = {{"name", &MessageName::name},
                                                       {"forwarding", &MessageName::forwarding},
                                                       {"forward", &MessageName::forward}};

// SQL that creates a view, and the tables that are not described by one of the Column arrays above. Some
// tables contain lists, such as the old passwords of a user. They have a row for each entry, in the order of
// the list.
constexpr char kLists[] = R"(
    CREATE TABLE members (grp REFERENCES groups ON DELETE CASCADE,
                          user REFERENCES users ON UPDATE CASCADE ON DELETE CASCADE, PRIMARY KEY (user, grp));
    CREATE VIEW memberships AS SELECT grp, user FROM members UNION ALL
        SELECT CASE privilege WHEN 0 THEN 'GUESTS' WHEN 1 THEN 'USERS' ELSE 'ADMINS' END, name FROM users;
    CREATE TABLE old_passwords (user REFERENCES users ON UPDATE CASCADE ON DELETE CASCADE, hash);
    CREATE TABLE assignments (owner, list, name, type, device);
    CREATE INDEX assignments_by_list ON assignments (owner, list);
    CREATE TABLE access_entries (resource REFERENCES profiles ON DELETE CASCADE, account, name, permissions);
    CREATE INDEX access_entries_by_resource ON access_entries (resource);
    CREATE TABLE logs (name PRIMARY KEY, cleared, size);
    CREATE TABLE log_entries (log, position, bytes, PRIMARY KEY (log, position)) WITHOUT ROWID;
    INSERT INTO logs VALUES ('audit', 1, 0), ('error', 1, 0);
    CREATE TABLE last_number (number);
    INSERT INTO last_number VALUES (0))";

// Makes a valid name for the LAN service from `hostName`, which is the name of the host or of one of its
// users. If no valid character is left, returns `otherwise`.
std::string NameFrom(const char* hostName, size_t longest, const char* otherwise) {
    // The name is cut before invalid characters are removed, so these count toward the limit. With
    // a limit of 8, a name of ten characters whose second one is invalid becomes seven characters
    // long.
    std::string name = Upper(FromUtf8(hostName)).substr(0, longest);
    // Tests each character as a name of its own with a maximum length of 1.
    std::erase_if(name, [](char c) { return !IsValidName({c}, 1); });
    return name.empty() ? otherwise : name;
}

// Collects the values that describe this computer and its owner. Nothing here fails if the host or
// the user has no usable name, because NameFrom then supplies a fixed one.
Machine ThisMachine() {
    char host[256] = "", texts[4096];
    // The last byte stays zero, because gethostname need not end a name that it has cut off.
    gethostname(host, sizeof host - 1);
    passwd entry, *user = nullptr;
    // `user` stays null if the system has no entry for this user ID or `texts` is too small. The
    // strings of `entry` lie in `texts`, so both must exist until NameFrom has copied the name.
    getpwuid_r(getuid(), &entry, texts, sizeof texts, &user);

    // The address has six bytes, these two and four random ones. The length 2 must be passed
    // explicitly, because a string made from the pointer alone would end before the zero byte.
    constexpr char kLocallyAdministered[] = {0x40, 0};
    // The values are assigned by position, so they depend on the order of the fields in Machine.
    // The host name ends at its first dot: for "pc7.lan", find returns 3 and the name becomes PC7.
    // Without a dot, find returns the largest size_t, and min chooses kLongestComputerName.
    Machine machine = {
        NameFrom(host, std::min(kLongestComputerName, std::string_view(host).find('.')), "SERVER"), "DOMAIN",
        NameFrom(user ? user->pw_name : "", kLongestAccountName, "ADMIN"),
        std::string(kLocallyAdministered, 2) + RandomBytes(4), Now()};
    // CreateTables adds the special groups to the table of groups, so an owner with such a name
    // would have the same name as a group.
    if (IsSpecialGroup(machine.owner)) machine.owner = "ADMIN";
    machine.messageFile = std::string(kLanFolder) + "\\MESSAGES.LOG";
    return machine;
}

} // namespace

// The number after the table name is the count of key columns. With 0, KeyCondition is "1", so
// Find and Update apply to the only row. The database doesn't enforce that there is only one, so
// such a table must get exactly one Insert. HasTables in store.cpp recognizes a finished database
// by the table name `machine`.
constinit const Table<Machine> kMachine = {"machine", 0, kMachineColumns};
constinit const Table<ServerInfo> kServer = {"server", 0, kServerColumns};
constinit const Table<WkstaInfo> kRequester = {"requester", 0, kWkstaColumns};
constinit const Table<UserModals> kModals = {"modals", 0, kUserModalsColumns};
constinit const Table<Statistics> kStatistics = {"statistics", 1, kStatisticsColumns};
// kOfUser and the SQL in kLists contain this table name as text, so they must match it. The same
// is true of `groups` and `profiles` in kLists.
constinit const Table<Account> kUsers = {"users", 1, kAccountColumns};
constinit const Table<GroupInfo> kGroups = {"groups", 1, kGroupColumns};
constinit const Table<AliasInfo> kAliases = {"aliases", 1, kAliasColumns};
// With two keys, the condition is "owner = ? AND name = ?", and Find and Delete need both values
// in this order. Update binds the other 12 of the 14 columns first, then these two.
constinit const Table<Application> kApplications = {"applications", 2, kApplicationColumns};
constinit const Table<AccessInfo> kProfiles = {"profiles", 1, kAccessColumns};
constinit const Table<DirLimit> kLimits = {"limits", 1, kDirLimitColumns};
// Some functions in shares.cpp also use this name directly in their SQL.
constinit const Table<Share> kShares = {"shares", 1, kShareColumns};
// The key is a number from Store::NewNumber, not the local name.
constinit const Table<Use> kUses = {"uses", 1, kUseColumns};
constinit const Table<OpenedFile> kOpenFiles = {"open_files", 1, kOpenedFileColumns};
constinit const Table<Logon> kLogons = {"logons", 1, kLogonColumns};
constinit const Table<MessageName> kMessageNames = {"message_names", 1, kMessageNameColumns};

// Store.cpp calls this within a transaction, so a failure at any step leaves no incomplete
// database behind. It can't run twice on the same database, since CREATE TABLE fails if the table
// exists.
void CreateTables(Database& db) {
    // The comma fold creates the tables in the order of the arguments. The machine table can
    // precede `users`, to which it refers, because SQLite looks up the referenced table only when
    // rows change.
    const auto create = [&](const auto&... tables) { (tables.Create(db), ...); };
    create(kMachine, kServer, kRequester, kModals, kStatistics, kUsers, kGroups, kAliases, kApplications,
           kProfiles, kLimits, kShares, kUses, kOpenFiles, kLogons, kMessageNames);
    // This also sets last_number to 0. Store::NewNumber adds 1 before it reads the number, so the
    // first one given out is 1.
    db.Execute(kLists);

    // Called only once, so that the rows below agree on the name, the owner and the start time.
    const Machine machine = ThisMachine();
    Account owner;
    owner.name = machine.owner;
    owner.privilege = USER_PRIV_ADMIN;
    owner.passwordSet = machine.started;
    // The account must be there before the machine's row, whose `owner` refers to it. Caller uses
    // this account for processes that have no logon key in their environment.
    kUsers.Insert(db, owner);
    kMachine.Insert(db, machine);
    // Empty braces store the default values of the record. The row is still necessary, because
    // Store::Settings throws NERR_InternalError if there is none.
    kServer.Insert(db, {});
    kRequester.Insert(db, {});
    // This computer is entered as its own primary controller. The other settings keep their
    // defaults.
    kModals.Insert(db, {.primary = machine.name});
    kMessageNames.Insert(db, {machine.name});
    // These groups get no rows in `members`. The view `memberships` derives the membership in
    // GUESTS, USERS and ADMINS from the privilege of each account, so the owner belongs to ADMINS
    // without further entries.
    for (const char* group : kSpecialGroups) kGroups.Insert(db, {group, "Kept by the system"});
    // Store::Count only updates existing rows, and fails with NERR_InternalError for a service
    // without one. A new service with counters therefore needs a row here, and existing databases
    // need it added separately.
    for (const char* service : {kServerService, kRequesterService})
        kStatistics.Insert(db, {service, machine.started});
}

} // namespace platform::network
