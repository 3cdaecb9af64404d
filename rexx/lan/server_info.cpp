// Implements NetGetInfo for the server, the requester, their services and statistics, and NetBIOS.
#include "platform/network/messages.h"
#include "platform/network/server.h"
#include "rexx/lan/elements.h"
#include "rexx/lan/readers.h"
#include "rexx/lan/stations.h"

namespace lan {

namespace {

// Answers script queries about a computer's server, requester, services, statistics and NetBIOS
// networks by copying the fields of network structures into the script's stem. Each table pairs an
// element name with a member of a structure and, where the bare value says too little, with a form
// that turns it into text. A reader usually hands the script's arguments to a network function
// through Get, then passes the structure and its table to WriteNamed. Finding the address of a
// name takes more steps: a command block is built, submitted on an open network, and its answer is
// split into stations.
std::string NetworkStatus(const Value& status) {
    // The order of the modes matters, because the status divided by NB_OPEN_REGULAR is the index.
    // The division drops whatever is below that unit: NB_OPEN_REGULAR itself gives 1, regular
    // mode, and three times as much gives 3, exclusive mode. A status must therefore stay below
    // four times NB_OPEN_REGULAR.
    constexpr Message kModes[] = {kNetworkNotStarted, kRegularMode, kPrivilegedMode, kExclusiveMode};
    // The two flags are independent, so one text, both or neither can come before the mode.
    // Nothing is put between the texts here, so any spacing has to be part of the messages.
    return (status.number & NB_LAN_MANAGED ? getMessage(kNetworkStarted) : "") +
           (status.number & NB_LAN_LOOPBACK ? getMessage(kLoopbackStarted) : "") +
           getMessage(kModes[status.number / NB_OPEN_REGULAR]);
}

constexpr Meaning kDriverTypes[] = {{1, kNetworkControlBlockProtocol}, {2, kMessageControlBlockProtocol}};
constexpr Element<NetBiosInfo> kNetwork[] = {
    {"net_name", &NetBiosInfo::name},
    {"driver_name", &NetBiosInfo::driver},
    {"lana_num", &NetBiosInfo::adapter},
    {"driver_type", &NetBiosInfo::driverType, Named<kDriverTypes>},
    {"net_status", &NetBiosInfo::status, NetworkStatus},
    {"net_bandwidth", &NetBiosInfo::bandwidth},
    {"max_sess", &NetBiosInfo::maxSessions},
    {"max_ncbs", &NetBiosInfo::maxControlBlocks},
    {"max_names", &NetBiosInfo::maxNames},
};

constexpr Meaning kSecurity[] = {{0, kShareLevel}, {1, kUserLevel}};
constexpr Meaning kVisibility[] = {{0, kVisible}, {1, kHiddenServerNotVisible}};
constexpr Meaning kAutoProfiles[] = {{1, kAutoloadAtServerStartup}, {2, kAutoloadAtServerShutdown}};
// A time of 0 stands for a change that never happened or is unknown, so it is answered with a text
// before Date could show it as a moment.
constexpr Form kChanged = Unless<0, kNeverModifiedOrUnknown, Date>;

// Scripts read these element names, so renaming one breaks them. The type is a set of bits and is
// written as eight hexadecimal digits: 3 becomes 00000003. In "disc", kNoLimit16 is a marker and
// not a time, so Unless replaces it with a text.
constexpr Element<ServerInfo> kServer[] = {
    {"name", &ServerInfo::name},
    {"version_major", &ServerInfo::versionMajor},
    {"version_minor", &ServerInfo::versionMinor},
    {"type", [](const ServerInfo& server) { return Printed("%08X", server.type); }},
    {"comment", &ServerInfo::comment, Or<kNone>},
    {"ulist_mtime", &ServerInfo::usersChanged, kChanged},
    {"glist_mtime", &ServerInfo::groupsChanged, kChanged},
    {"alist_mtime", &ServerInfo::accessChanged, kChanged},
    {"users", &ServerInfo::users},
    {"disc", &ServerInfo::disconnect, Unless<kNoLimit16, kAutoDisconnectNotEnabled>},
    {"alerts", &ServerInfo::alerts, Or<kNone>},
    {"security", &ServerInfo::security, Named<kSecurity>},
    {"auditing", &ServerInfo::auditing, Either<kDisabled, kEnabled>},
    {"numadmin", &ServerInfo::administrators},
    {"lanmask", &ServerInfo::lanMask, Hex},
    {"hidden", &ServerInfo::hidden, Named<kVisibility>},
    {"announce", &ServerInfo::announce},
    {"anndelta", &ServerInfo::announceDelta},
    {"guestacct", &ServerInfo::guestAccount},
    {"userpath", &ServerInfo::userPath, Or<kNone>},
    {"chdevs", &ServerInfo::charDevices},
    {"chdevq", &ServerInfo::charDeviceQueues},
    {"chdevjobs", &ServerInfo::charDeviceJobs},
    {"connections", &ServerInfo::connections},
    {"shares", &ServerInfo::shares},
    {"openfiles", &ServerInfo::openFiles},
    {"sessopens", &ServerInfo::sessionOpens},
    {"sessvcs", &ServerInfo::sessionCircuits},
    {"sessreqs", &ServerInfo::sessionRequests},
    {"opensearch", &ServerInfo::openSearches},
    {"activelocks", &ServerInfo::activeLocks},
    {"numreqbuf", &ServerInfo::requestBuffers},
    {"sizreqbuf", &ServerInfo::requestBufferSize},
    {"numbigbuf", &ServerInfo::bigBuffers},
    {"numfiletasks", &ServerInfo::fileTasks},
    {"alertsched", &ServerInfo::alertSchedule},
    {"erroralert", &ServerInfo::errorAlert},
    {"logonalert", &ServerInfo::logonAlert},
    {"accessalert", &ServerInfo::accessAlert},
    {"diskalert", &ServerInfo::diskAlert},
    {"netioalert", &ServerInfo::netIoAlert},
    {"maxauditsz", &ServerInfo::maxAuditSize},
    {"srvheuristics", &ServerInfo::heuristics},
    {"auditedevents", &ServerInfo::auditedEvents, Hex},
    {"autoprofile", &ServerInfo::autoProfile, Named<kAutoProfiles>},
    {"autopath", &ServerInfo::autoPath, Or<kNone>},
};

// Splits the code into its two 16-bit halves and writes them in decimal, the high half first.
// 0x00020005 becomes "2,5", while 0x00020000 becomes just "2", because a low half of 0 is left out
// together with its comma.
std::string ServiceCode(const Value& code) {
    const uint16_t high = uint16_t(code.number >> 16), low = uint16_t(code.number);
    return Plain(high) + (low ? ',' + Plain(low) : "");
}

constexpr Element<ServiceInfo> kService[] = {
    {"name", &ServiceInfo::name},
    {"status", &ServiceInfo::status, Hex},
    {"code", &ServiceInfo::code, ServiceCode},
    {"pid", &ServiceInfo::process, Hex},
    {"text", &ServiceInfo::text, Or<kNone>},
};

// Writes counts up to 4294967295 in full. Larger ones get an exponent and six decimals, so
// 5000000000 becomes "5.000000E+09" and the digits after the seventh are lost.
std::string Bytes(const Value& count) {
    if (count.number <= UINT32_MAX) return Plain(count);
    char text[32];
    snprintf(text, sizeof text, "%E", double(count.number));
    return text;
}

// Returns 0 for statistics of events that cannot occur here, because the service uses no real network,
// buffers or devices.
std::string Never(const Statistics&) { return "0"; }

// The server and the requester fill the same structure, so a member can have a different name in
// each table: sessions is "sopens" here and "sesstart" for the requester. Elements without a
// counter stay in the table, so that scripts still find a number there.
constexpr Element<Statistics> kServerStatistics[] = {
    {"start", &Statistics::start, Date},
    {"fopens", &Statistics::fileOpens},
    {"devopens", Never},
    {"jobsqueued", Never},
    {"sopens", &Statistics::sessions},
    {"stimedout", &Statistics::timedOut},
    {"serrorout", Never},
    {"pwerrors", &Statistics::passwordErrors},
    {"permerrors", &Statistics::permissionErrors},
    {"syserrors", Never},
    {"bytessent", &Statistics::bytesSent, Bytes},
    {"bytesrcvd", &Statistics::bytesReceived, Bytes},
    {"avresponse", Never},
    {"reqbufneed", Never},
    {"bigbufneed", Never},
};

// The last letter of some names tells who caused the traffic: the redirector (r), the server (s) or
// applications (a).
constexpr Element<Statistics> kRequesterStatistics[] = {
    {"start", &Statistics::start, Date},
    {"numNCB_r", Never},
    {"numNCB_s", Never},
    {"numNCB_a", &Statistics::controlBlocks},
    {"fiNCB_r", Never},
    {"fiNCB_s", Never},
    {"fiNCB_a", Never},
    {"fcNCB_r", Never},
    {"fcNCB_s", Never},
    {"fcNCB_a", &Statistics::failedControlBlocks},
    {"sesstart", &Statistics::sessions},
    {"sessfailcon", &Statistics::failedSessions},
    {"sessbroke", &Statistics::brokenSessions},
    {"uses", &Statistics::uses},
    {"usefail", &Statistics::failedUses},
    {"autorec", &Statistics::reconnections},
    {"bytessent_r", &Statistics::bytesSent, Bytes},
    {"bytesrcvd_r", &Statistics::bytesReceived, Bytes},
    {"bytessent_s", Never},
    {"bytesrcvd_s", Never},
    {"bytessent_a", Never},
    {"bytesrcvd_a", Never},
    {"reqbufneed", Never},
    {"bigbufneed", Never},
};

// The elements that readWorkstation sets in the script's stem variable, except CHARTIME. Element 0 gets the
// number of entries in this table. Scripts expect the number 30, so CHARWAIT is in the table twice.
constexpr Element<WkstaInfo> kWorkstation[] = {
    {"root", &WkstaInfo::root, Or<kNone>},
    {"computername", [](const WkstaInfo& station) { return "\\\\" + station.computer; }},
    {"username", &WkstaInfo::user, Or<kNone>},
    {"langroup", &WkstaInfo::domain, Or<kNone>},
    {"ver_major", &WkstaInfo::versionMajor},
    {"ver_minor", &WkstaInfo::versionMinor},
    {"charwait", &WkstaInfo::charWait},
    {"charwait", &WkstaInfo::charWait},
    {"charcount", &WkstaInfo::charCount},
    {"keepconn", &WkstaInfo::keepConnection},
    {"keepsearch", &WkstaInfo::keepSearch},
    {"maxthreads", &WkstaInfo::maxThreads},
    {"maxcmds", &WkstaInfo::maxCommands},
    {"numworkbuf", &WkstaInfo::workBuffers},
    {"sizworkbuf", &WkstaInfo::workBufferSize},
    {"maxwrkcache", &WkstaInfo::maxWorkCache},
    {"sesstimeout", &WkstaInfo::sessionTimeout},
    {"sizerror", &WkstaInfo::errorSize},
    {"numalerts", &WkstaInfo::alerts},
    {"numservices", &WkstaInfo::services},
    {"errlogsz", &WkstaInfo::errorLogSize},
    {"printbuftime", &WkstaInfo::printBufferTime},
    {"numcharbuf", &WkstaInfo::charBuffers},
    {"sizcharbuf", &WkstaInfo::charBufferSize},
    {"logon_server", &WkstaInfo::logonServer, Or<kNone>},
    {"wrkheuristics", &WkstaInfo::heuristics, Or<kNone>},
    {"mailslots", &WkstaInfo::mailslots},
    {"logon_domain", &WkstaInfo::logonDomain, Or<kNone>},
    {"oth_domains", &WkstaInfo::otherDomains, Or<kNone>},
    {"numdgrambuf", &WkstaInfo::datagramBuffers},
};

constexpr Element<Station> kStation[] = {{"address", &Station::address},
                                         {"route", &Station::route, Or<kNone>}};

// Builds the name for the find command from the script's name and type. Type 0 keeps the name's
// own last byte, 1 marks a messenger name, and 2 and 3 both mark a requester name. A negative type
// becomes a huge unsigned number and so fails the same range check as 4.
std::string CallName(std::string name, uint32_t type) {
    enum { kAsGiven, kMessageName, kLastType = 3 };
    constexpr uint32_t kOwnError = 99;
    if (type > kLastType) Insist(kOwnError, kInvalidNetBIOSTypeValue);
    // NetBIOS names have a fixed length, so a shorter name is padded with blanks and a longer one
    // is cut. This has to come first, since the type belongs in the last byte of the full field
    // and not after the last letter.
    name.resize(kNetBiosNameLength, ' ');
    if (type != kAsGiven) name.back() = type == kMessageName ? NB_NAME_MESSENGER : NB_NAME_REQUESTER;
    return name;
}

} // namespace

void readNetBios(Call& call) { WriteNamed(call.stem, kNetwork, Get(NetBiosGetInfo, call[2], call[3])); }
void readServer(Call& call) { WriteNamed(call.stem, kServer, Get(NetServerGetInfo, call[2])); }
void readService(Call& call) { WriteNamed(call.stem, kService, Get(NetServiceGetInfo, call[2], call[3])); }

// Argument 3 selects the server only if it is 1; other numbers select the requester. With 1 as
// argument 4, the counters are also reset by the read, so a second call no longer finds the old
// totals.
void readStatistics(Call& call) {
    const bool clears = call.Number(4) == 1;
    if (call.Number(3) == 1)
        WriteNamed(call.stem, kServerStatistics, Get(NetStatisticsGet2, call[2], "SERVER", clears));
    else
        WriteNamed(call.stem, kRequesterStatistics, Get(NetStatisticsGet2, call[2], "REQUESTER", clears));
}

void readWorkstation(Call& call) {
    const WkstaInfo station = Get(NetWkstaGetInfo, call[2]);
    WriteNamed(call.stem, kWorkstation, station);
    // Written apart from the table, which would otherwise have 31 entries instead of the 30 that
    // scripts expect. It comes from the same query as the other elements.
    call.stem.Set("chartime", Plain(station.charTime));
}

// Finds the computers on the network that use a given NetBIOS name, and writes their addresses and routes to
// the script's stem variable. After a timeout, writes what was found so far, and then reports the error.
void readNameAddress(Call& call) {
    // CallName checks the type here, before a network is opened, so a wrong type leaves no handle
    // behind.
    NCB block = {.command = NCB_FIND_NAME, .callName = CallName(call[2], uint32_t(call.Number(3)))};
    // Only the first network in the list is searched. If there is none, no command is submitted
    // and the block keeps the return code it started with.
    if (const std::vector<NetBiosInfo> networks = Get(NetBiosEnum, ""); !networks.empty()) {
        block.adapter = networks[0].adapter;
        const uint32_t network = Get(NetBiosOpen, networks[0].name);
        const APIRET code = NetBiosSubmit(network, &block);
        // The network is closed before the code is checked, so that the handle is released even
        // when the submission failed.
        NetBiosClose(network);
        Check(code);
    }
    // The submission and the command fail separately: the code checked above belongs to the call,
    // this one to the search itself. With any other return code the stem gets neither a count nor
    // stations.
    if (block.returnCode == NRC_GOODRET || block.returnCode == NRC_CMDTMO) {
        const std::vector<Station> stations = StationsIn(block.answer);
        // The count is written even when it is 0, so a script can test it before it reads numbered
        // elements.
        call.stem.setStemNamed(Plain(stations.size()), "count");
        if (!stations.empty()) WriteNumbered(call.stem, kStation, stations);
    }
    // Checked last, since a timeout must be reported only after the partial result is in the stem.
    Check(block.returnCode);
}

void readMessageLog(Call& call) {
    const MessageLog log = Get(NetMessageLogFileGet, call[2]);
    // The state is written as a signed 16-bit number, so 65535 would appear as -1. The file name
    // is written whether or not the log is on.
    call.stem.Set("logswitch", std::to_string(int16_t(log.isOn)));
    call.stem.Set("filename", log.file);
}

} // namespace lan
