// Opens the service's database, finds out who is calling, and runs a call's work in a transaction.
#include "platform/network/service/store.h"

#include "platform/attributes/file_operations.h"
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/network/service/names.h"
#include "platform/network/service/tickets.h"

#include <cstdlib>
#include <pthread.h>
#include <sys/random.h>
#include <sys/stat.h>

namespace platform::network {

namespace {

bool HasTables(Store& store) { return store.Has("SELECT 1 FROM sqlite_master WHERE name = 'machine'"); }

std::unique_ptr<Store> Start(Text folder) {
    DosCreateDir(kLanFolder);
    mkdir(folder.c_str(), 0700);
    auto store = std::make_unique<Store>(folder);
    if (HasTables(*store)) return store;
    Transaction creation(*store);
    if (!HasTables(*store)) {
        constexpr uint64_t kStarted = 0;
        CreateTables(*store);
        store->Audit(AE_SRVSTATUS, "", {kStarted});
    }
    creation.Commit();
    return store;
}

// Each thread keeps its connection to the database, because opening one takes longer than most calls. An
// ending process still needs the connection when it closes its last files. A thread_local variable would
// already be destroyed by then.
pthread_key_t StoreKey() {
    static const pthread_key_t key = [] {
        pthread_key_t made = {};
        pthread_key_create(&made, [](void* store) { delete static_cast<Store*>(store); });
        return made;
    }();
    return key;
}

Store* KeptStore() { return static_cast<Store*>(pthread_getspecific(StoreKey())); }

void CloseStore() {
    delete KeptStore();
    pthread_setspecific(StoreKey(), nullptr);
}

Store& OpenStore() {
    const std::string folder = NetworkFolder();
    Store* const kept = KeptStore();
    const bool isOurs = kept && kept->folder == folder;
    if (kept && kept->depth == 0 && !(isOurs && kept->IsCurrent())) {
        if (isOurs) kept->KeepCopy(); // its file was deleted or replaced
        CloseStore();
    }
    if (!KeptStore()) pthread_setspecific(StoreKey(), Start(folder).release());
    return *KeptStore();
}

Account Caller(Store& store) {
    const char* key = getenv(kLogonVariable);
    if (!key) return store.User(store.machine.owner);
    const std::vector<Logon> logons = kLogons.Select(store, "key = ?", key);
    Require(!logons.empty() && IsTicketHeld(logons[0].id), NERR_NotLoggedOn);
    const Account user = store.User(logons[0].user);
    const uint64_t end = uint64_t(user.expires) + store.Settings(kModals).forceLogoff;
    Require(!(user.flags & UF_ACCOUNTDISABLE) && Now() < end, NERR_AccountExpired);
    return user;
}

// Gives all queries of a call a consistent snapshot of the store.
class Snapshot {
public:
    explicit Snapshot(Store& store) : store_(store) { store.Execute("SAVEPOINT reading"); }
    ~Snapshot() {
        try {
            store_.Execute("RELEASE reading");
        } catch (const DatabaseError&) { // after some errors, SQLite has ended the savepoint itself
        }
    }
    void Commit() {}

private:
    Store& store_;
};

// A running call of Ask or Change. If the call fails, the actions that it has added to `afterCommit` are
// removed again.
class Level {
public:
    explicit Level(Store& store) : store_(store), putOff_(store.afterCommit.size()) { store.depth++; }
    ~Level() {
        store_.depth--;
        store_.afterCommit.resize(putOff_);
    }
    void Succeed() { putOff_ = store_.afterCommit.size(); }

private:
    Store& store_;
    size_t putOff_;
};

template <class Frame> APIRET Attempt(const Work& work) {
    try {
        Store& store = OpenStore();
        Level level(store);
        Frame frame(store);
        store.machine = store.Settings(kMachine);
        work(store);
        frame.Commit();
        level.Succeed();
        return NO_ERROR;
    } catch (const Refusal& refusal) {
        return refusal.code;
    } catch (const DatabaseError& error) {
        // Closes a damaged database. The next call opens the database again, which restores it.
        if (error.isDamaged && KeptStore() && KeptStore()->depth == 0) CloseStore();
        return error.isDiskFull ? APIRET(ERROR_DISK_FULL) : NERR_InternalError;
    }
}

APIRET Commit(const Work& work) {
    const APIRET code = Attempt<Transaction>(work);
    Store* const store = KeptStore();
    if (!store || store->depth > 0) return code;
    for (const auto& action : std::exchange(store->afterCommit, {})) action();
    for (const auto& action : std::exchange(store->evenIfRefused, {}))
        Attempt<Transaction>([&](Store&) { action(); });
    return code;
}

Work AsCaller(Text server, const Work& work) {
    return [&](Store& store) {
        Require(server.empty() || BareComputer(server) == store.machine.name, ERROR_BAD_NETPATH);
        store.caller = Caller(store);
        work(store);
    };
}

} // namespace

APIRET Ask(Text server, const Work& work) { return Attempt<Snapshot>(AsCaller(server, work)); }
APIRET Change(Text server, const Work& work) { return Commit(AsCaller(server, work)); }

APIRET ChangeAsOwner(const Work& work) {
    return Commit([&](Store& store) {
        const Account caller = std::exchange(store.caller, store.User(store.machine.owner));
        work(store);
        store.caller = caller;
    });
}

APIRET NetChangeTogether(const std::function<void()>& work) {
    return Change("", [&](Store&) { work(); });
}

bool IsThisServer(Text server) {
    return server.empty() || Ask(server, [](Store&) {}) == NO_ERROR;
}

uint32_t Store::NewNumber() {
    Execute("UPDATE last_number SET number = number + 1");
    Statement row = Query("SELECT number FROM last_number");
    Require(row.Next(), NERR_InternalError);
    return uint32_t(row.Number(0));
}

void Store::Count(const char* service, Member<Statistics> counter, uint64_t more) {
    Statistics statistics = Existing(kStatistics.Find(*this, service), NERR_InternalError);
    counter.Set(statistics, counter.Get(statistics).number + more);
    kStatistics.Update(*this, statistics);
}

void Store::NoteChange(uint32_t ServerInfo::*time) {
    ServerInfo server = Settings(kServer);
    if (std::exchange(server.*time, Now()) != Now()) kServer.Update(*this, server);
}

uint32_t Now() { return uint32_t(Seconds()); }

std::string RandomBytes(size_t count) {
    std::string bytes(count, '\0');
    Require(getrandom(bytes.data(), count, 0) == ssize_t(count), ERROR_GEN_FAILURE);
    return bytes;
}

} // namespace platform::network
