// The spooler's data in the folder C:\SPOOL: a database, and a file with the data of each job.
//
// The process that writes or sends a job holds a lock on the job's file. If the file of such a job is not
// locked, the process has ended. An incomplete job is then deleted, and a complete one waits to be sent
// again.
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
    // Opens the spooler's data. Creates what is missing, and cleans up after processes that were killed.
    Store();

    // Creates a queue and a device for each printer of the host. If a printer no longer exists, its queue and
    // device keep their settings, but are hidden unless they have jobs.
    void FollowHostPrinters();

    // Queues and Devices return all queues or devices, or only the one with this name.
    std::vector<PrintQueueInfo> Queues(const char* name = nullptr);
    std::vector<PrintDeviceInfo> Devices(const char* name = nullptr);
    std::vector<PrintJobInfo> Jobs(const std::string& queue); // in the order of the queue
    std::string DeviceOf(const PrintQueueInfo& queue);        // the name of the device that the queue uses
    void AddQueue(const PrintQueueInfo& queue);
    void AddDevice(const PrintDeviceInfo& device);
    // Whether the user may delete the queue or device with this name. This is not allowed for "FILES" and for
    // the printers of the host.
    bool IsOwn(const char* name);

    // MoveJob, PlaceByPriority and DeleteJob must be called inside a transaction.
    void MoveJob(const std::string& queue, uint16_t job, size_t position);
    void PlaceByPriority(const std::string& queue, uint16_t job);
    void DeleteJob(uint16_t job);

    std::string JobPath(uint16_t job) const; // the host path of the job's file
    // Opens the file of a job and locks it. The result is empty if the file cannot be opened or is already
    // locked.
    Descriptor LockJob(uint16_t job, int flags) const;

    // Sends the jobs that are ready. If the job `own` fails, it is deleted, and the reason is returned, so
    // that its sender can tell the user. The reason is empty if the user has canceled the job. Other jobs
    // that fail are paused.
    std::optional<std::string> SendReadyJobs(uint16_t own = 0, const std::atomic<bool>* isCanceled = nullptr);

private:
    // Moves a job behind another one in its queue. The SQL query `before` finds the place of the other job.
    // Its parameters are the queue, the job and `parameter`. If it finds none, the job becomes the first one.
    void PlaceBehind(const std::string& queue, uint16_t job, const char* before, int64_t parameter);
    void Furnish();
    void ClearUp();

    std::string folder_;

public:
    Database db;
};

// Sends the jobs that are ready. A thread with windows waits only a short time for this, because a print
// server can be slow. After that, the jobs are sent in the background. If the program ends before a job has
// been sent, the job remains in its queue, and is sent with the next jobs.
void SendSoon(Store& store);
bool HasJobFiles(); // does not create or open the database

// These functions run an operation of the spooler's interface. AskForAll, for operations that list queues or
// devices, gets the list of the host's printers first, which can take a moment. Ask and Change do so only if
// the queue or device is not found. Change runs the operation in a transaction. If there is no error, it
// commits the transaction and sends the jobs that are ready.
using Operation = std::function<SPLERR(Store&)>;
SPLERR AskForAll(const char* computer, const Operation& operation);
SPLERR Ask(const char* computer, const Operation& operation);
SPLERR Change(const char* computer, const Operation& operation);

bool IsValidName(const std::string& name);

} // namespace platform::spooler
