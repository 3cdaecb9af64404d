// The settings, services and statistics of the server and requester, and the time of day.
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/processes/processes.h"
#include "platform/network/service/shared.h"

#include <ctime>

namespace platform::network {

namespace {

// Completes the stored settings with values that follow from others: auditing is on if
// maxAuditSize is above 0, and the type depends on the role. A primary controller, for example, is
// a workstation, a server and SV_TYPE_DOMAIN_CTRL at once. NetServerSetInfo reads the stored
// settings directly, so these values are not written back.
ServerInfo ThisServer(Store& store) {
    const uint16_t role = store.Settings(kModals).role;
    ServerInfo info = store.Settings(kServer);
    info.name = store.machine.name;
    info.auditing = info.maxAuditSize > 0;
    info.type = SV_TYPE_WORKSTATION | SV_TYPE_SERVER;
    if (role == UAS_ROLE_PRIMARY) info.type |= SV_TYPE_DOMAIN_CTRL;
    if (role == UAS_ROLE_BACKUP) info.type |= SV_TYPE_DOMAIN_BAKCTRL;
    return info;
}

// The list follows from the role alone; NETLOGON is missing only on a standalone machine.
Names Services(Store& store) {
    Names services = {kRequesterService, "MESSENGER", kServerService};
    if (store.Settings(kModals).role != UAS_ROLE_STANDALONE) services.push_back("NETLOGON");
    return services;
}

} // namespace

// The result holds this server or nothing. One common bit in `types` is enough for a match.
APIRET NetServerEnum2(Text server, uint32_t types, Text domain, Names* servers) {
    return Ask(server, [&](Store& store) {
        const ServerInfo info = ThisServer(store);
        // A hidden server is listed only if a domain controller, and nothing else, is wanted, so
        // that NetGetDCName can still find it. SV_TYPE_DOMAIN_CTRL | SV_TYPE_SERVER would not
        // reveal it.
        const bool isListed = (info.type & types) && (!info.hidden || types == SV_TYPE_DOMAIN_CTRL);
        servers->clear();
        // An empty domain matches; otherwise the name is compared in uppercase.
        if (isListed && (domain.empty() || Upper(domain) == store.machine.domain))
            servers->push_back(info.name);
    });
}

// Errors of the search are passed on, and *controller is written only on success.
APIRET NetGetDCName(Text server, Text domain, std::string* controller) {
    Names found;
    if (const APIRET code = NetServerEnum2(server, SV_TYPE_DOMAIN_CTRL, domain, &found)) return code;
    if (found.empty()) return NERR_DCNotFound;
    *controller = "\\\\" + found[0];
    return NO_ERROR;
}

APIRET NetServerGetInfo(Text server, ServerInfo* info) {
    return Ask(server, [&](Store& store) {
        store.Need(AF_OP_SERVER);
        *info = ThisServer(store);
    });
}

APIRET NetServerSetInfo(Text server, const Item<ServerInfo>& item) {
    return Change(server, [&](Store& store) {
        // The size of the audit log also decides whether auditing is on, so a server operator may
        // not change it.
        store.Need(item.field == &ServerInfo::maxAuditSize ? kAdministratorsOnly : AF_OP_SERVER);
        ServerInfo info = store.Settings(kServer);
        Apply(item, info,
              {&ServerInfo::comment, &ServerInfo::disconnect, &ServerInfo::alerts, &ServerInfo::hidden,
               &ServerInfo::announce, &ServerInfo::announceDelta, &ServerInfo::alertSchedule,
               &ServerInfo::errorAlert, &ServerInfo::logonAlert, &ServerInfo::accessAlert,
               &ServerInfo::diskAlert, &ServerInfo::netIoAlert, &ServerInfo::maxAuditSize});
        // The check comes after the new value is applied to the copy, but before the copy is
        // stored, so a value such as 2 never reaches the settings.
        Require(info.hidden <= 1, ERROR_INVALID_PARAMETER);
        kServer.Update(store, info);
    });
}

APIRET NetServerDiskEnum(Text server, Names* drives) {
    return Ask(server, [&](Store& store) {
        store.Need(AF_OP_SERVER);
        drives->clear();
        // A letter is listed if its root directory doesn't stand for a remote path.
        for (char letter = 'A'; letter <= 'Z'; letter++)
            if (!AsRemotePath(std::string{letter, ':', '\\'})) drives->push_back({letter, ':'});
    });
}

// The names are filled in anew at each call from the machine and the caller, over whatever the
// stored settings hold. The machine is its own logon server. No operator right is required, unlike
// in NetServerGetInfo.
APIRET NetWkstaGetInfo(Text server, WkstaInfo* info) {
    return Ask(server, [&](Store& store) {
        *info = store.Settings(kRequester);
        info->root = kLanFolder;
        info->computer = info->logonServer = store.machine.name;
        info->domain = info->logonDomain = store.machine.domain;
        info->user = store.caller.name;
    });
}

APIRET NetWkstaSetInfo(Text server, const Item<WkstaInfo>& item) {
    return Change(server, [&](Store& store) {
        store.Need(kAdministratorsOnly);
        // Starts from the stored settings and not from NetWkstaGetInfo, so the caller's name and
        // the other computed fields are not saved.
        WkstaInfo info = store.Settings(kRequester);
        Apply(item, info,
              {&WkstaInfo::charWait, &WkstaInfo::charTime, &WkstaInfo::charCount, &WkstaInfo::errorLogSize,
               &WkstaInfo::printBufferTime, &WkstaInfo::heuristics, &WkstaInfo::otherDomains});
        Require(info.errorLogSize > 0, ERROR_INVALID_PARAMETER);
        kRequester.Update(store, info);
    });
}

APIRET NetServiceEnum(Text server, Names* services) {
    return Ask(server, [&](Store& store) { *services = Services(store); });
}

APIRET NetServiceGetInfo(Text server, Text service, ServiceInfo* info) {
    return Ask(server, [&](Store& store) {
        // The name is compared in uppercase with the services that the current role allows, so
        // NETLOGON is unknown on a standalone machine.
        Require(std::ranges::count(Services(store), Upper(service)), NERR_BadServiceName);
        *info = {.name = Upper(service), .process = CurrentProcess()};
    });
}

APIRET NetStatisticsGet2(Text server, Text service, bool clear, Statistics* statistics) {
    return Swept(server, [&](Store& store) {
        // Reading the requester's statistics needs no special right; reading the server's, or
        // clearing either, does.
        if (clear || Upper(service) == kServerService) store.Need(AF_OP_SERVER);
        *statistics = Existing(kStatistics.Find(store, Upper(service)), NERR_BadServiceName);
        // The caller's copy was filled above, so it keeps the old counts. The new row has only the
        // name and the start time; its counters begin afresh.
        if (clear) kStatistics.Update(store, {statistics->service, Now()});
    });
}

// The elapsed seconds count from the Unix epoch, but the date and the hours, minutes and seconds
// are local time. tm_gmtoff counts seconds east of UTC, and timeZone minutes west of it: an offset
// of -18000 gives 300, while 19800 gives -330, which is stored as 65206.
APIRET NetRemoteTOD(Text server, TimeOfDay* time) {
    return Ask(server, [&](Store&) {
        constexpr uint16_t kOneSecond = 10000;
        const time_t now = Now();
        tm local = {};
        localtime_r(&now, &local);
        *time = {.elapsed = uint32_t(now),
                 .milliseconds = uint32_t(Milliseconds()),
                 .hours = uint8_t(local.tm_hour),
                 .minutes = uint8_t(local.tm_min),
                 .seconds = uint8_t(local.tm_sec),
                 .timeZone = uint16_t(-local.tm_gmtoff / 60),
                 .interval = kOneSecond,
                 .day = uint8_t(local.tm_mday),
                 .month = uint8_t(local.tm_mon + 1),
                 .year = uint16_t(local.tm_year + 1900),
                 .weekday = uint8_t(local.tm_wday)};
    });
}

} // namespace platform::network
