// The spooler's data in the folder C:\SPOOL: a database, and a file with the data of each job.
//
// The process that writes or sends a job holds a lock on the job's file. If that process ends, an incomplete
// job is deleted, and a complete one waits to be sent again.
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
    // Opens the spooler's data, creates what is missing, and cleans up after killed processes.
    Store();

    // Creates a queue and a device for each printer of the host. If a printer no longer exists, its queue and
    // device are hidden unless they have jobs.
    void FollowHostPrinters();

    // Queues and Devices return all queues or devices, or only the one with the given `name`.
    std::vector<PrintQueueInfo> Queues(const char* name = nullptr);
    std::vector<PrintDeviceInfo> Devices(const char* name = nullptr);
    std::vector<PrintJobInfo> Jobs(const std::string& queue); // in the order of the queue
    std::string DeviceOf(const PrintQueueInfo& queue);        // the name of the device that the queue uses
    void AddQueue(const PrintQueueInfo& queue);
    void AddDevice(const PrintDeviceInfo& device);
    // Whether the user may delete the queue or device with the given `name`. "FILES" and the printers of the
    // host cannot be deleted.
    bool IsOwn(const char* name);

    // MoveJob, PlaceByPriority and DeleteJob must be called inside a transaction.
    void MoveJob(const std::string& queue, uint16_t job, size_t position);
    void PlaceByPriority(const std::string& queue, uint16_t job);
    void DeleteJob(uint16_t job);

    std::string JobPath(uint16_t job) const; // the host path of the job's file
    // Opens and locks the file of a job. The result is empty if this fails. `flags` must include write
    // access, because a file server requires it for the lock.
    Descriptor LockJob(uint16_t job, int flags) const;

    // Sends the jobs that are ready. If the job `own` fails, it is deleted, and the result is a text that
    // tells the user why. This text is empty if the user has canceled the job. Returns nullopt if `own` has
    // not failed. Other jobs that fail are paused.
    std::optional<std::string> SendReadyJobs(uint16_t own = 0, const std::atomic<bool>* isCanceled = nullptr);

private:
    // Moves a job behind another one in its queue. The SQL query `before`, with the parameters `queue`, `job`
    // and `parameter`, finds the place of the other job. If it finds none, the job becomes the first one.
    void PlaceBehind(const std::string& queue, uint16_t job, const char* before, int64_t parameter);
    void Furnish();
    void ClearUp();

    std::string folder_;

public:
    Database db;
};

// Sends the jobs that are ready. A thread with windows waits only a short time for this, and the jobs are
// then sent in the background.
void SendSoon(Store& store);
bool HasJobFiles(); // does not create or open the database

// These functions run an operation of the spooler's interface. AskForAll, for operations that list queues or
// devices, first gets the list of the host's printers. Ask and Change do so only if the queue or device is
// not found. Change runs the operation in a transaction, and after success sends the jobs that are ready.
using Operation = std::function<SPLERR(Store&)>;
SPLERR AskForAll(const char* computer, const Operation& operation);
SPLERR Ask(const char* computer, const Operation& operation);
SPLERR Change(const char* computer, const Operation& operation);

bool IsValidName(const std::string& name);

} // namespace platform::spooler
