// The spooler's data in C:\SPOOL: a database, and a file with the data of each job.
//
// The process that writes or sends a job holds a lock on its file. A job in one of these states
// whose file is not locked has lost its process: an incomplete one is deleted, a complete one waits again.
// Internal to platform/spooler.
#pragma once

#include "platform/control/descriptor.h"
#include "platform/database/database.h"
#include "platform/spooler/spooler.h"

#include <atomic>
#include <functional>
#include <optional>

namespace platform::spooler {

inline constexpr char kFilesQueue[] = "FILES";
inline constexpr char kProcessor[] = "PMPRINT";

class Store {
public:
    // Makes what is missing, and clears up after processes that were killed.
    Store();

    // Gives each printer of the host a queue and a device. Those of a printer that is gone keep their
    // settings, but are hidden unless they have jobs.
    void FollowHostPrinters();

    // All, or the one of that name.
    std::vector<PrintQueueInfo> Queues(const char* name = nullptr);
    std::vector<PrintDeviceInfo> Devices(const char* name = nullptr);
    std::vector<PrintJobInfo> Jobs(const std::string& queue); // in their order
    std::string DeviceOf(const PrintQueueInfo& queue);        // the name of the one that it uses
    void AddQueue(const PrintQueueInfo& queue);
    void AddDevice(const PrintDeviceInfo& device);
    bool IsOwn(const char* name); // neither a printer of the host nor "FILES": the user may delete it

    // These three must be called inside a transaction.
    void MoveJob(const std::string& queue, uint16_t job, size_t position);
    void PlaceByPriority(const std::string& queue, uint16_t job);
    void DeleteJob(uint16_t job);

    std::string JobPath(uint16_t job) const;           // on the host
    Descriptor LockJob(uint16_t job, int flags) const; // opens its file; none when another holds the lock

    // Sends the jobs that may go. Returns what went wrong with the job `own`, which is then deleted:
    // its sender can tell the user; the text is empty if the user has canceled. Other jobs that fail are
    // paused.
    std::optional<std::string> SendReadyJobs(uint16_t own = 0, const std::atomic<bool>* isCanceled = nullptr);

private:
    // Behind the job whose place the query finds for the queue, the job and the parameter; first if there is
    // none.
    void PlaceBehind(const std::string& queue, uint16_t job, const char* before, int64_t parameter);
    void Furnish();
    void ClearUp();

    std::string folder_;

public:
    Database db;
};

// Sends the jobs that may go. A thread with windows doesn't wait for a slow print server: the sending then
// continues behind it. If the program ends before, the job waits again.
void SendSoon(Store& store);
bool HasJobFiles(); // without making or opening the store

// Runs an operation of the spooler's interface. Those that list queues or devices look at the host's printers
// first, which can take a moment; the others do so only if there is no such queue or device. Those that may
// change something run in a transaction, which is committed when they return no error; then what has become
// ready is sent.
using Operation = std::function<SPLERR(Store&)>;
SPLERR AskForAll(const char* computer, const Operation& operation);
SPLERR Ask(const char* computer, const Operation& operation);
SPLERR Change(const char* computer, const Operation& operation);

bool IsValidName(const std::string& name);

} // namespace platform::spooler
