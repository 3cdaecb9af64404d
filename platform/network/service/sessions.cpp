// How the server sees the users of its shares: connections, sessions and open files.
#include "platform/network/service/shared.h"
#include "platform/network/service/tickets.h"

namespace platform::network {

namespace {

constexpr char kClientType[] = "OS/2 LS 4.0";

// A time in the future, such as after the clock was set back, gives 0. Without the minimum, 100 -
// 130 would wrap to 4294967266.
uint32_t SecondsSince(uint32_t time) { return Now() - std::min(Now(), time); }

std::vector<Use> Connections(Store& store) { return kUses.Select(store, "status = ?", USE_OK); }
uint16_t Opens(Store& store, const Use& use) {
    return uint16_t(kOpenFiles.Select(store, "use = ?", use.id).size());
}

// The cleanup in Swept runs before the right is checked and before `work`, so the functions below
// don't see files whose tickets are no longer held. Even those that only list something can
// therefore change the database.
APIRET AsServerOperator(Text server, const Work& work) {
    return Swept(server, [&](Store& store) {
        store.Need(AF_OP_SERVER);
        work(store);
    });
}

// Merges the connections of each user into one session. Two connections made 500 and 200 seconds
// ago, and idle for 40 and 10, give a time of 500 and an idle time of 10.
std::vector<SessionInfo> Sessions(Store& store) {
    std::vector<SessionInfo> sessions;
    for (const Use& use : Connections(store)) {
        auto session = std::ranges::find(sessions, use.user, &SessionInfo::user);
        if (session == sessions.end()) {
            const uint32_t flags = store.User(use.user).privilege == USER_PRIV_GUEST ? SESS_GUEST : 0u;
            // The idle time starts at the highest value so that the minimum below takes that of
            // the first connection. The insertion may move the vector's elements, so the iterator
            // is replaced by the one returned.
            session = sessions.insert(session, {.computer = store.machine.name,
                                                .user = use.user,
                                                .idleTime = kNoLimit32,
                                                .flags = flags,
                                                .clientType = kClientType});
        }
        session->connections++;
        session->opens += Opens(store, use);
        session->time = std::max(session->time, SecondsSince(use.connected));
        session->idleTime = std::min(session->idleTime, SecondsSince(use.lastUsed));
    }
    return sessions;
}

// The only possible client is this machine, and it counts only while it has a connection.
// NetSessionGetInfo relies on this when it takes the first session.
void RequireClient(Store& store, Text computer) {
    Require(BareComputer(computer) == store.machine.name && !Connections(store).empty(),
            NERR_ClientNameNotFound);
}

OpenedFile File(Store& store, uint32_t id) {
    return Existing(kOpenFiles.Find(store, id), NERR_FileIdNotFound);
}

} // namespace

// Ends the record of an open file. The ticket is revoked only after the commit, so a change that
// is undone doesn't take the file away from its process. The lambda copies the number and the
// reason because it outlives this call.
void ForgetFile(Store& store, const OpenedFile& file, Ending why) {
    kOpenFiles.Delete(store, file.id);
    store.afterCommit.push_back(
        [number = file.id, why] { RevokeTicket(number, why == Ending::Administrator); });
    if (file.isAudited)
        store.Audit(AE_CLOSEFILE, file.user, {file.path, file.id, SecondsSince(file.opened), uint16_t(why)});
}

// Removes what is left of processes that ended without closing their files or logging off, which
// shows in a ticket that nobody holds. Files must come first: a connection with a row in
// open_files is spared below, so a stale file would keep it alive.
void Sweep(Store& store) {
    for (const OpenedFile& file : kOpenFiles.Select(store))
        if (!IsTicketHeld(file.id)) ForgetFile(store, file, Ending::Error);
    for (const Logon& logon : kLogons.Select(store))
        if (!IsTicketHeld(logon.id)) EndLogon(store, logon);

    const uint16_t minutes = store.Settings(kServer).disconnect;
    for (const Use& use :
         kUses.Select(store, "status = ? AND id NOT IN (SELECT use FROM open_files)", USE_OK)) {
        // An implicit connection ends as soon as it has no open files. Others may stay idle for
        // the configured minutes: with 10, they end after 600 seconds, and with kNoLimit16 never
        // for this reason.
        if (use.isImplicit)
            Disconnect(store, use, Ending::Normal);
        else if (minutes != kNoLimit16 && SecondsSince(use.lastUsed) >= minutes * 60u)
            Disconnect(store, use, Ending::Idle);
    }
}

// The cleanup and the work share one change to the store.
APIRET Swept(Text server, const Work& work) {
    return Change(server, [&](Store& store) {
        Sweep(store);
        work(store);
    });
}

APIRET NetConnectionEnum(Text server, Text shareOrComputer, std::vector<ConnectionInfo>* connections) {
    return AsServerOperator(server, [&](Store& store) {
        // Two leading backslashes mark a computer; anything else is taken as a share. The last
        // field of each result names the other side: the share if a computer was given, and the
        // computer if a share was.
        const bool isComputer = shareOrComputer.starts_with("\\\\");
        const std::string name = BareComputer(shareOrComputer);
        if (isComputer) Require(name == store.machine.name, NERR_ClientNameNotFound);
        if (!isComputer) Existing(kShares.Find(store, name), NERR_NetNameNotFound);
        connections->clear();
        for (const Use& use : Connections(store))
            if (isComputer || use.share == name)
                connections->push_back({uint16_t(use.id), use.type, Opens(store, use), 1,
                                        SecondsSince(use.connected), use.user,
                                        isComputer ? use.share : store.machine.name});
    });
}

APIRET NetSessionEnum(Text server, std::vector<SessionInfo>* sessions) {
    return AsServerOperator(server, [&](Store& store) { *sessions = Sessions(store); });
}

// Returns the first session only, even if several users are connected.
APIRET NetSessionGetInfo(Text server, Text computer, SessionInfo* info) {
    return AsServerOperator(server, [&](Store& store) {
        RequireClient(store, computer);
        *info = Sessions(store)[0];
    });
}

APIRET NetSessionDel(Text server, Text computer) {
    return AsServerOperator(server, [&](Store& store) {
        RequireClient(store, computer);
        // This ends the connections of all users, since they share the one computer. The loop runs
        // over a list read beforehand, so disconnecting doesn't disturb it.
        for (const Use& use : Connections(store)) Disconnect(store, use, Ending::Administrator);
    });
}

// Only files with a number above `after` are returned, so a caller can continue after those it
// already has. The condition on the user also holds if `user` is empty, which selects everyone's
// files.
APIRET NetFileEnum2(Text server, Text base, Text user, uint32_t after, std::vector<FileInfo>* files) {
    return AsServerOperator(server, [&](Store& store) {
        const std::string top = base.empty() ? "" : ResourceName(base);
        files->clear();
        for (const OpenedFile& file :
             kOpenFiles.Select(store, "id > ? AND ? IN ('', user)", after, Upper(user)))
            if (IsAtOrUnder(Upper(file.path), top)) files->push_back(file);
    });
}

APIRET NetFileGetInfo2(Text server, uint32_t id, FileInfo* info) {
    return AsServerOperator(server, [&](Store& store) { *info = File(store, id); });
}

// The row is read first, because ForgetFile needs its path, user and opening time for the audit
// record.
APIRET NetFileClose2(Text server, uint32_t id) {
    return AsServerOperator(server,
                            [&](Store& store) { ForgetFile(store, File(store, id), Ending::Administrator); });
}

} // namespace platform::network
