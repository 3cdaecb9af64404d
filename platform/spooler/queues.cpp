// The spooler's interface for queues and their jobs.
#include "platform/control/files/shown_names.h"
#include "platform/spooler/apart.h"
#include "platform/spooler/settings.h"
#include "platform/spooler/store.h"

#include <algorithm>

using namespace platform::spooler;

namespace {

// SplCreateQueue and SplSetQueue with PRQ_ALL share these checks, so both accept the same
// settings. Times are minutes of the day: 1439, which is 23:59, is accepted, and 1440 is not. The
// start may equal the end or be later than it, since IsOpenNow reads the first case as open all
// day and the second as a span across midnight.
SPLERR CheckSettings(Store& store, const PrintQueueInfo& queue) {
    constexpr int kLowestPriority = 9, kMinutes = 24 * 60;
    if (queue.priority < 1 || queue.priority > kLowestPriority || queue.startTime >= kMinutes ||
        queue.untilTime >= kMinutes)
        return SPLERR_INVALID_PARAMETER;
    // An empty driver name passes, because FindDriver takes it as PostScript.
    if (!FindDriver(queue.driverName)) return SPLERR_NO_DRIVER;
    // A queue may have no printer at all, but if it names one, the device must exist.
    if (!queue.printers.empty() && store.Devices(store.DeviceOf(queue).c_str()).empty())
        return SPLERR_NO_DEVICE;
    return SPLERR_NONE;
}

// OnQueue returns an operation that finds a queue by its name and calls `work` with it. OnJob does the same
// for a job in a queue. The operation fails if the queue or the job does not exist.
template <class Work> Operation OnQueue(const char* name, Work work) {
    // The operation captures pointers by value, not the texts or structures behind them. The
    // caller's arguments must therefore stay valid until the operation has run.
    return [=](Store& store) -> SPLERR {
        const std::vector<PrintQueueInfo> found = store.Queues(name ? name : "");
        return found.empty() ? SPLERR_NO_QUEUE : work(store, found[0]);
    };
}

// Since this builds on OnQueue, a missing queue is reported before the job is looked for. The
// number is searched only among the jobs of that queue, so a job that waits in another queue gives
// SPLERR_NO_JOB.
template <class Work> Operation OnJob(const char* queueName, uint32_t id, Work work) {
    return OnQueue(queueName, [=](Store& store, const PrintQueueInfo& queue) -> SPLERR {
        const std::vector<PrintJobInfo> jobs = store.Jobs(queue.name);
        const auto found = std::ranges::find(jobs, id, &PrintJobInfo::id);
        return found == jobs.end() ? SPLERR_NO_JOB : work(store, *found);
    });
}

// Masks the status, because it can hold other bits besides the state. ClaimNext commits this state
// before the file goes to the port, so operations that would disturb a transfer test it first.
bool IsBeingSent(const PrintJobInfo& job) { return (job.status & PRJ_QSTATUS) == PRJ_QS_PRINTING; }

// Changes only the queue's flag. IsOpenNow keeps ClaimNext from taking further jobs from a paused
// queue, while a job that is already being sent goes on.
SPLERR PauseQueue(const char* computer, const char* name, bool isPaused) {
    return Change(computer, OnQueue(name, [=](Store& store, const PrintQueueInfo& queue) {
                      store.db.Run("UPDATE queue SET paused = ? WHERE name = ?", isPaused, queue.name);
                      return SPLERR_NONE;
                  }));
}

SPLERR HoldJob(const char* computer, const char* queue, uint32_t id, bool isHeld) {
    return Change(computer, OnJob(queue, id, [=](Store& store, const PrintJobInfo& job) {
                      // SendReadyJobs writes the held flag of a failed job itself once the port
                      // returns, and would overwrite a change made during the transfer.
                      if (IsBeingSent(job)) return SPLERR_JOB_STATE;
                      // A job that failed is held together with its message. Clearing the message
                      // here lets a released job start its next attempt without the old problem.
                      store.db.Run("UPDATE job SET held = ?, problem = '' WHERE id = ?", isHeld, job.id);
                      return SPLERR_NONE;
                  }));
}

// Copies the one field that `parameter` selects from `info` to the job, and ignores the rest of
// `info`.
SPLERR SetJob(Store& store, const PrintJobInfo& job, const PrintJobInfo& info, JobParameter parameter) {
    constexpr int kHighestPriority = 99;
    // Each statement passed to this must take the new value first and the job's number second.
    const auto set = [&](const char* sql, const auto& value) {
        store.db.Run(sql, value, job.id);
        return SPLERR_NONE;
    };
    switch (parameter) {
    case PRJ_NOTIFYNAME: return set("UPDATE job SET notify_name = ? WHERE id = ?", info.notifyName);
    case PRJ_COMMENT: return set("UPDATE job SET comment = ? WHERE id = ?", info.comment);
    case PRJ_DOCUMENT:
        return set("UPDATE job SET document = ? WHERE id = ?", platform::ShownUtf8(info.document));
    case PRJ_POSITION:
        // Position 0 leaves the job where it is, and still counts as success.
        if (info.position) store.MoveJob(job.queue, job.id, info.position);
        return SPLERR_NONE;
    case PRJ_PRIORITY:
        // Jobs have priorities from 1 to 99, unlike queues, which end at 9. A value outside this
        // range leaves the switch and reaches the error at the end.
        if (info.priority < 1 || info.priority > kHighestPriority) break;
        set("UPDATE job SET priority = ? WHERE id = ?", info.priority);
        // PlaceByPriority receives only the job's number, not its priority, so the new value must
        // be stored before this call.
        store.PlaceByPriority(job.queue, job.id);
        return SPLERR_NONE;
    }
    return SPLERR_INVALID_PARAMETER;
}

} // namespace

SPLERR SplEnumQueue(const char* computer, std::vector<PrintQueueInfo>* queues) {
    // Unlike Ask, AskForAll also requests the current list of the host's printers.
    return AskForAll(computer, [=](Store& store) {
        *queues = store.Queues();
        return SPLERR_NONE;
    });
}

// If the queue does not exist, `*info` remains unchanged.
SPLERR SplQueryQueue(const char* computer, const char* name, PrintQueueInfo* info) {
    return Ask(computer, OnQueue(name, [=](Store&, const PrintQueueInfo& queue) {
                   *info = queue;
                   return SPLERR_NONE;
               }));
}

SPLERR SplCreateQueue(const char* computer, const PrintQueueInfo* info) {
    return Change(computer, [=](Store& store) {
        if (!IsValidName(info->name)) return SPLERR_INVALID_NAME;
        if (store.db.Has("SELECT 1 FROM queue WHERE name = ?", info->name)) return SPLERR_QUEUE_EXISTS;
        const SPLERR error = CheckSettings(store, *info);
        // Adds the queue only after all checks have passed, so a refused call changes nothing.
        if (!error) store.AddQueue(*info);
        return error;
    });
}

SPLERR SplDeleteQueue(const char* computer, const char* name) {
    return Change(computer, OnQueue(name, [=](Store& store, const PrintQueueInfo& queue) {
                      if (!store.IsOwn(name)) return SPLERR_ACCESS_DENIED;
                      // The jobs must be gone first. SplPurgeQueue may not be enough, as it leaves
                      // a job that is being sent.
                      if (queue.jobs) return SPLERR_QUEUE_STATE;
                      store.db.Run("DELETE FROM queue WHERE name = ?", queue.name);
                      return SPLERR_NONE;
                  }));
}

// With PRQ_ALL, replaces all settings and the driver data; with any other parameter, only the
// driver data. The queue keeps its name in both cases, whatever name `info` contains.
SPLERR SplSetQueue(const char* computer, const char* name, const PrintQueueInfo* info,
                   QueueParameter parameter) {
    return Change(
        computer, OnQueue(name, [=](Store& store, const PrintQueueInfo& queue) {
            if (parameter == PRQ_ALL) {
                // Returns before the first write, so that invalid settings leave the driver data
                // unchanged too.
                if (const SPLERR error = CheckSettings(store, *info)) return error;
                store.db.Run(
                    "UPDATE queue SET priority = ?, start_time = ?, until_time = ?, type = ?, separator = ?,"
                    " processor = ?, parameters = ?, comment = ?, printers = ?, driver = ? WHERE name = ?",
                    info->priority, info->startTime, info->untilTime, info->type, info->separatorFile,
                    info->processor, info->parameters, info->comment, info->printers, info->driverName,
                    queue.name);
            }
            store.db.Run("UPDATE queue SET driver_data = ? WHERE name = ?", info->driverData, queue.name);
            return SPLERR_NONE;
        }));
}

SPLERR SplHoldQueue(const char* computer, const char* queue) { return PauseQueue(computer, queue, true); }
SPLERR SplReleaseQueue(const char* computer, const char* queue) { return PauseQueue(computer, queue, false); }

void SplSendReadyJobs() {
    RunApart(
        [] {
            // Looks for job files first, so that no Store is created when there is nothing to
            // send. The result of SendReadyJobs is dropped here, but the message of a failed job
            // is stored with the job.
            if (HasJobFiles()) Store().SendReadyJobs();
        },
        [] { return false; });
}

// Skips a job that is being sent and still reports success, so the queue may not be empty
// afterwards.
SPLERR SplPurgeQueue(const char* computer, const char* name) {
    return Change(computer, OnQueue(name, [](Store& store, const PrintQueueInfo& queue) {
                      for (const PrintJobInfo& job : store.Jobs(queue.name))
                          if (!IsBeingSent(job)) store.DeleteJob(job.id);
                      return SPLERR_NONE;
                  }));
}

SPLERR SplEnumJob(const char* computer, const char* name, std::vector<PrintJobInfo>* jobs) {
    return Ask(computer, OnQueue(name, [=](Store& store, const PrintQueueInfo& queue) {
                   *jobs = store.Jobs(queue.name);
                   return SPLERR_NONE;
               }));
}

SPLERR SplQueryJob(const char* computer, const char* queue, uint32_t id, PrintJobInfo* info) {
    return Ask(computer, OnJob(queue, id, [=](Store&, const PrintJobInfo& job) {
                   *info = job;
                   return SPLERR_NONE;
               }));
}

SPLERR SplHoldJob(const char* computer, const char* queue, uint32_t job) {
    return HoldJob(computer, queue, job, true);
}
SPLERR SplReleaseJob(const char* computer, const char* queue, uint32_t job) {
    return HoldJob(computer, queue, job, false);
}

SPLERR SplDeleteJob(const char* computer, const char* queue, uint32_t id) {
    return Change(computer, OnJob(queue, id, [](Store& store, const PrintJobInfo& job) {
                      // The port is still working with this job. SendReadyJobs deletes it after a
                      // successful transfer, or puts it back in the queue, where it can then be
                      // deleted.
                      if (IsBeingSent(job)) return SPLERR_JOB_STATE;
                      store.DeleteJob(job.id);
                      return SPLERR_NONE;
                  }));
}

// `info` needs a valid value only in the field that `parameter` selects.
SPLERR SplSetJob(const char* computer, const char* queue, uint32_t id, const PrintJobInfo* info,
                 JobParameter parameter) {
    return Change(computer, OnJob(queue, id, [=](Store& store, const PrintJobInfo& job) {
                      return SetJob(store, job, *info, parameter);
                  }));
}
