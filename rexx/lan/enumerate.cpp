// Implements NetEnumerate, and the older function NetEnum, which lists objects as lines of text.
#include "platform/network/access.h"
#include "platform/network/messages.h"
#include "platform/network/server.h"
#include "rexx/lan/families.h"
#include "rexx/lan/meanings.h"
#include "rexx/lan/print_info.h"
#include "rexx/lan/readers.h"

#include <algorithm>

namespace lan {

namespace {

// Scripts expect that some lists, such as those of users and shares, are truncated as if they had to fit into
// a buffer of kLargestAnswer bytes. Each of the other constants is the size of one entry of a list in such a
// buffer, in bytes. For some lists, the length of the texts in an entry is added to this size.
constexpr size_t kLargestAnswer = 65520, kPointerBytes = 4;
constexpr size_t kAliasBytes = 9, kShareBytes = 13, kAccountBytes = 21, kLogonBytes = 22,
                 kConnectionBytes = 54;
constexpr size_t kSessionBytes = 77, kFileBytes = 16, kLimitBytes = 15;

size_t BufferSize(const StemState& stem, const char* element) {
    return size_t(std::clamp(stem.Number(element, 4096), 1, 65535));
}

std::string NameOf(Text name) { return name; }
std::string NameOf(const LogonInfo& logon) { return logon.user; }
template <class Info> std::string NameOf(const Info& info) { return info.name; }

template <class Records> void WriteNames(StemState& stem, const Records& records) {
    for (const auto& record : records) stem.setStemNext(NameOf(record));
}

// Returns the entries of a list that fit into kLargestAnswer bytes. If the list is not empty, sets the
// element TOTALENTRIES to the number of all entries, so that scripts see whether some are missing.
template <class Record>
std::vector<Record> WithTotal(StemState& stem, std::vector<Record> records, size_t entryBytes) {
    if (!records.empty()) stem.Set("totalentries", Plain(records.size()));
    records.resize(std::min(records.size(), kLargestAnswer / entryBytes));
    return records;
}

template <auto list> void listNames(Call& call) { WriteNames(call.stem, Get(list, call[2])); }
template <auto list> void listSpooler(Call& call) { WriteNames(call.stem, Get(list, SpoolerOf(call[2]))); }
template <auto list, size_t entryBytes> void listWithTotal(Call& call) {
    WriteNames(call.stem, WithTotal(call.stem, Get(list, call[2]), entryBytes));
}

void listProfiles(Call& call) {
    Names resources = Get(NetAccessEnum, call[2], call[3]);
    if (resources.empty()) return;
    const bool isComplete =
        KeepFitting(resources, kLargestAnswer, [](Text name) { return kPointerBytes + name.size() + 1; });
    call.stem.Set("extend", getMessage(isComplete ? kComplete : kIncomplete));
    WriteNames(call.stem, resources);
    Require(isComplete, ERROR_MORE_DATA);
}

void listAliases(Call& call) {
    const uint16_t types = call.Count() == 4 ? uint16_t(call.Number(3)) : uint16_t(ALIAS_TYPE_ALL);
    WriteNames(call.stem, WithTotal(call.stem, Get(NetAliasEnum, call[2], types), kAliasBytes));
}

void listApplications(Call& call) {
    const int types = call.Count() == 5   ? call.Number(4)
                      : call.Count() == 4 ? APP_OS2_PRIVATE
                                          : APP_DOS_PUBLIC | APP_OS2_PUBLIC;
    WriteNames(call.stem,
               WithTotal(call.stem, Get(NetAppEnum, call[2], call[3], uint16_t(types)), kAliasBytes));
}

void listServers(Call& call) {
    const uint16_t types = call.Count() >= 4 ? uint16_t(call.Number(3)) : uint16_t(SV_TYPE_DOMAIN_CTRL);
    WriteNames(call.stem, Get(NetServerEnum2, call[2], types, call[4]));
}

void listJobs(Call& call) { listPrintJobs(call.stem, call[2], call[3]); }

constexpr Meaning kConnectionTypes[] = {{STYPE_DISKTREE, kDiskConnection},
                                        {STYPE_PRINTQ, kSpoolerQueueConnection},
                                        {STYPE_DEVICE, kSerialDeviceConnection},
                                        {STYPE_IPC, kInterprocessCommunicationConnection}};
constexpr Element<ConnectionInfo> kConnection[] = {
    {"id", &ConnectionInfo::id},
    {"type", &ConnectionInfo::type, Named<kConnectionTypes>},
    {"num_opens", &ConnectionInfo::opens},
    {"num_users", &ConnectionInfo::users},
    {"time", &ConnectionInfo::time},
    {"username", &ConnectionInfo::user, Or<kUnknown>},
    {"netname", &ConnectionInfo::netName, Or<kUnknown>},
};

constexpr Element<SessionInfo> kSession[] = {
    {"username", &SessionInfo::user},    {"num_conns", &SessionInfo::connections},
    {"num_opens", &SessionInfo::opens},  {"num_users", &SessionInfo::users},
    {"time", &SessionInfo::time},        {"idle_time", &SessionInfo::idleTime},
    {"user_flags", &SessionInfo::flags}, {"cltype_name", &SessionInfo::clientType},
};

void listSessions(Call& call) {
    const std::vector<SessionInfo> sessions =
        WithTotal(call.stem, Get(NetSessionEnum, call[2]), kSessionBytes);
    for (const SessionInfo& session : sessions) call.stem.setStemNext(Or<kUnknown>(session.computer));
    WriteNumbered(call.stem, kSession, sessions);
}

constexpr Element<UseInfo> kUse[] = {
    {"local", &UseInfo::local, Or<kUncConnection>},
    {"remote", &UseInfo::remote},
    {"status", &UseInfo::status, Named<kUseStates>},
    {"asg_type", &UseInfo::type, Named<kUseTypes>},
    {"refcount", &UseInfo::openFiles},
    {"usecount", &UseInfo::uses},
};

void listUses(Call& call) {
    const std::vector<UseInfo> uses = Get(NetUseEnum, call[2]);
    call.stem.Set("count", Plain(uses.size()));
    WriteNumbered(call.stem, kUse, uses);
}

constexpr Element<FileInfo> kFile[] = {
    {"id", &FileInfo::id},
    {"permissions", &FileInfo::permissions, Hex},
    {"num_locks", &FileInfo::locks, Hex},
    {"pathname", &FileInfo::path},
    {"username", &FileInfo::user},
};

size_t SizeOfFile(const FileInfo& file) { return kFileBytes + file.path.size() + 1 + file.user.size() + 1; }

// Lists a page of open files, beginning after the file with the number `after`. If there are more files, sets
// the element RESUMEKEY_RES_PRO to the number of the last file in this page. The next page begins after that
// file. RESUMEKEY_RES_PAD and RESUMEKEY_RES_FS are not used.
void listPageOfFiles(Call& call, uint32_t after) {
    StemState& stem = call.stem;
    bool isLast = true;
    const APIRET code = CodeOf([&] {
        std::vector<FileInfo> files = Get(NetFileEnum2, call[2], call[3], call[4], after);
        isLast = KeepFitting(files, BufferSize(stem, "frkbuffer"), SizeOfFile);
        Require(isLast || !files.empty(), NERR_BufTooSmall);
        stem.Set("count", Plain(files.size()));
        WriteNumbered(stem, kFile, files);
        if (isLast) return;
        stem.Set("resumekey_res_pad", "0");
        stem.Set("resumekey_res_fs", "0");
        stem.Set("resumekey_res_pro", Plain(files.back().id));
    });
    stem.Set("frkmoredata", Plain(code || isLast ? code : APIRET(ERROR_MORE_DATA)));
    Check(code);
}

// Writes the open files to the script's stem variable. Normally, one call lists all files, and element 0 gets
// their number. The element COUNT gets only the number of files that would fit into a buffer of 16 KB,
// because scripts expect this. If the script has set the element RESUMEKEY, each call lists one page of
// files.
void listFiles(Call& call) {
    constexpr size_t kFirstAnswer = 16384;
    const std::string key = call.stem.getStemValue("resumekey");
    if (key == "INITRESUME") return listPageOfFiles(call, 0);
    if (key == "RESUME") return listPageOfFiles(call, uint32_t(call.stem.Number("resumekey_res_pro", 0)));
    Require(key.empty(), ERROR_INVALID_DATA);
    std::vector<FileInfo> files = Get(NetFileEnum2, call[2], call[3], call[4], 0u);
    WriteNumbered(call.stem, kFile, files);
    KeepFitting(files, kFirstAnswer, SizeOfFile);
    call.stem.Set("count", Plain(files.size()));
}

void listLimits(Call& call) {
    StemState& stem = call.stem;
    std::vector<DirLimit> limits = Get(NetDASDEnum, call[2], Cut(stem.getStemValue("dirpath"), kLongestPath),
                                       stem.Number("recursive", 0) != 0);
    stem.Set("entriesavail", Plain(limits.size()));
    KeepFitting(limits, BufferSize(stem, "buffersize"),
                [](const DirLimit& limit) { return kLimitBytes + limit.path.size() + 1; });
    stem.Set("count", Plain(limits.size()));
    WriteNumbered(stem, kDirLimit, limits);
}

constexpr Query kListings[] = {
    {10, 4, 4, kCannotListResources, listProfiles},
    {20, 3, 4, kCannotListAlias, listAliases},
    {30, 3, 5, kCannotListApplications, listApplications},
    {40, 4, 4, kCannotGetConnectionInfo, listConnections},
    {50, 2, 3, kCannotListLoggedOnUser, listWithTotal<NetLogonEnum, kLogonBytes>},
    {60, 3, 5, kCannotListFiles, listFiles},
    {70, 2, 3, kCannotListGroups, listWithTotal<NetGroupEnum, kAccountBytes>},
    {80, 2, 3, kCannotListMessageNames, listNames<NetMessageNameEnum>},
    {90, 2, 3, kCannotListNetBIOSDeviceDrivers, listNames<NetBiosEnum>},
    {100, 2, 3, kCannotListPrinterDestinations, listSpooler<SplEnumDevice>},
    {110, 4, 4, kCannotListPrintJobs, listJobs},
    {120, 2, 3, kCannotListPrinterQueues, listSpooler<SplEnumQueue>},
    {130, 2, 3, kCannotListCharacterDevices, listNames<NetCharDevEnum>},
    {140, 2, 3, kCannotListCharacterDevices, listNames<NetCharDevQEnum>},
    {150, 2, 3, kCannotListServerDisk, listNames<NetServerDiskEnum>},
    {160, 2, 5, kCannotListServers, listServers},
    {170, 2, 3, kCannotListServices, listNames<NetServiceEnum>},
    {180, 3, 3, kCannotListSessions, listSessions},
    {190, 3, 3, kCannotListShares, listWithTotal<NetShareEnum, kShareBytes>},
    {270, 2, 3, kCannotListUses, listUses},
    {280, 2, 3, kCannotListUsers, listWithTotal<NetUserEnum, kAccountBytes>},
    {300, 2, 3, kCannotListPrinterPorts, listPorts},
    {310, 2, 3, kCannotListPrinterDrivers, listDrivers},
    {320, 2, 3, kCannotListPrinterQueueProcessors, listQueueProcessors},
    {330, 4, 4, kCannotGetUserGroupsInfo, listGroupsOfUser},
    {750, 3, 3, kCannotListDirectoryLimits, listLimits},
};

// --- NetEnum, whose arguments are a keyword, the server, the stem and an option ---

void DeviceLines(Call& call) {
    for (const PrintDeviceInfo& device : Get(SplEnumDevice, SpoolerOf(call[1]))) {
        const std::string address = device.logicalAddress.empty()
                                        ? getMessage(kNoAddressStatus)
                                        : getMessage(kLogicalAddressLabel) + ' ' +
                                              AlignedRight(device.logicalAddress, 8) + ' ' +
                                              getMessage(kStatusLabel);
        if (Upper(call[3]) == "STATUS")
            call.stem.setStemNext(address + ' ' + DeviceStatus(device.status));
        else
            call.stem.setStemNext(getMessage(kPrinterNameLabel) + ' ' + device.name + ' ' + address + ' ' +
                                  Hex(device.status) + ' ' + getMessage(kDriversLabel) + ' ' +
                                  device.drivers);
    }
}

void ServerLines(Call& call) {
    if (call[3].empty()) throw IncorrectCall();
    for (Text name : Get(NetServerEnum2, "", uint32_t(call.Number(3)), ""))
        call.stem.setStemNext("\\\\" + name);
}

void PrivateApplicationLines(StemState& stem, Text server) {
    for (Text user : Get(NetUserEnum, server)) {
        Names names;
        const APIRET code = NetAppEnum(server, user, APP_OS2_PRIVATE, &names);
        for (Text name : names)
            stem.setStemNext(AlignedRight(name, 10) + ' ' + getMessage(kPrivateUserLabel) + ' ' +
                             AlignedRight(user, 15) + ' ');
        if (code && code != ERROR_FILE_NOT_FOUND)
            stem.setStemNext(formatTextMessage(kErrorObtainingApplications, Plain(code)) + ' ' +
                             AlignedRight(user, 15));
    }
}

// Writes a line for each application to the script's stem variable. The fourth argument of NetEnum can select
// PUBLICDOS, PUBLICOS2 or PRIVATE applications. It is ignored if the second argument, the name of a server,
// is empty.
void ApplicationLines(Call& call) {
    constexpr Meaning kPublic[] = {{APP_DOS_PUBLIC, kPublicDos, "PUBLICDOS"},
                                   {APP_OS2_PUBLIC, kPublicOs2, "PUBLICOS2"}};
    constexpr size_t kLongestServer = 17, kLongestOption = 9;
    const bool hasOption = call.Count() == 4 && !call[1].empty() && call[1].size() <= kLongestServer &&
                           call[3].size() <= kLongestOption;
    const std::string option = hasOption ? Upper(call[3]) : "";
    uint32_t types = option.starts_with("PRIVATE") ? APP_OS2_PRIVATE : APP_ALL;
    for (const Meaning& kind : kPublic)
        if (option == kind.word) types = kind.value;

    for (const Meaning& kind : kPublic)
        if (types & kind.value)
            for (Text name : Get(NetAppEnum, call[1], "", uint16_t(kind.value)))
                call.stem.setStemNext(formatTextMessage(kind.text, AlignedRight(name, 10)));
    if (types & APP_OS2_PRIVATE) PrivateApplicationLines(call.stem, call[1]);
}

constexpr struct {
    const char* keyword;
    Message failure;
    void (*run)(Call&);
} kLineListings[] = {{"PRINTDEV", kCannotGetPrintdevInfo, DeviceLines},
                     {"SERVERS", kCannotGetServersInfo, ServerLines},
                     {"APPLICATIONS", kCannotGetApplicationsInfo, ApplicationLines}};

} // namespace

void listConnections(Call& call) {
    const std::vector<ConnectionInfo> connections =
        WithTotal(call.stem, Get(NetConnectionEnum, call[2], call[3]), kConnectionBytes);
    call.stem.Set("num_entries", Plain(connections.size()));
    WriteNumbered(call.stem, kConnection, connections);
}

void listGroupsOfUser(Call& call) {
    WriteNames(call.stem, WithTotal(call.stem, Get(NetUserGetGroups, call[2], call[3]), kAccountBytes));
}

void listPorts(Call& call) { listSpooler<SplEnumPort>(call); }
void listDrivers(Call& call) { listSpooler<SplEnumDriver>(call); }
void listQueueProcessors(Call& call) { listSpooler<SplEnumQueueProcessor>(call); }

std::string NetEnumerate(Call& call) {
    if (call.Count() < 2 && call[0].empty()) throw IncorrectCall();
    if (call[1].empty()) setNoStem();
    return Dispatch(call, kListings, kInvalidOptionForNetEnumerate);
}

std::string NetEnum(Call& call) {
    if (call[0].empty() || call[2].empty()) throw IncorrectCall();
    call.stem.initStem(call[2]);
    for (const auto& listing : kLineListings)
        if (Upper(call[0]).starts_with(listing.keyword))
            return ResultOf(Counted(call.stem, [&] { listing.run(call); }), listing.failure);
    return kSuccess;
}

} // namespace lan
