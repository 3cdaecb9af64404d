// Decides which job is sent next, and what happens to it afterwards.
#include "platform/control/clock.h"
#include "platform/spooler/host_printers.h"
#include "platform/spooler/ports.h"
#include "platform/spooler/store.h"

#include <ctime>
#include <fcntl.h>

namespace platform::spooler {

namespace {

struct Claim {
    PrintJobInfo job;
    std::string port;
    Descriptor file;
};

bool IsOpenNow(const PrintQueueInfo& queue) {
    if (queue.status & PRQ3_PAUSED) return false;
    if (queue.startTime == queue.untilTime) return true;
    const time_t now = Seconds();
    tm local;
    tzset(); // the user may have traveled since the desktop was started
    localtime_r(&now, &local);
    const int minute = local.tm_hour * 60 + local.tm_min;
    const bool hasBegun = minute >= queue.startTime, hasEnded = minute >= queue.untilTime;
    return queue.startTime < queue.untilTime ? hasBegun && !hasEnded : hasBegun || !hasEnded;
}

// Finds the next job that may be sent, and marks it as being sent by this process. A device accepts one job
// at a time.
std::optional<Claim> ClaimNext(Store& store) {
    Transaction change(store.db);
    for (const PrintQueueInfo& queue : store.Queues()) {
        if (queue.jobs == 0 || !IsOpenNow(queue)) continue;
        const std::vector<PrintDeviceInfo> devices = store.Devices(store.DeviceOf(queue).c_str());
        if (devices.empty() || devices[0].job || (devices[0].status & PRD_PAUSED)) continue;
        for (const PrintJobInfo& job : store.Jobs(queue.name)) {
            if (job.status != PRJ_QS_QUEUED) continue;
            Descriptor file = store.LockJob(job.id, O_RDWR);
            // Skip a job whose file is locked. If the file is missing, the port will report an error.
            if (!file && errno != ENOENT) continue;
            store.db.Run("UPDATE job SET state = ?, printer = ? WHERE id = ?", PRJ_QS_PRINTING,
                         devices[0].name, job.id);
            change.Commit();
            return Claim{job, devices[0].logicalAddress, std::move(file)};
        }
    }
    return std::nullopt;
}

} // namespace

std::optional<std::string> Store::SendReadyJobs(uint16_t own, const std::atomic<bool>* isCanceled) {
    std::optional<std::string> ownProblem;
    while (const std::optional<Claim> claim = ClaimNext(*this)) {
        const uint16_t job = claim->job.id;
        const std::optional<std::string> problem =
            SendToPort(claim->port, claim->job, JobPath(job), isCanceled);
        if (job == own) ownProblem = problem;
        Transaction change(db);
        const bool isGivenUp = problem && problem->empty();
        if (problem && job != own)
            db.Run("UPDATE job SET state = ?, held = ?, problem = ? WHERE id = ?", PRJ_QS_QUEUED, !isGivenUp,
                   *problem, job);
        else
            DeleteJob(job);
        // If the user has canceled the job `own` while another job was being sent, the other job stays in the
        // queue, and `own` is deleted here.
        if (isGivenUp && db.Has("SELECT 1 FROM job WHERE id = ?", own)) {
            DeleteJob(own);
            ownProblem = problem;
        }
        change.Commit();
        if (isGivenUp) break;
        // If the print system has found a printer in the network, it knows the printer's paper only for about
        // a minute after a job. AskForAll requests the list of printers now, and stores the paper for later
        // jobs.
        if (const auto printer = LastKnownPrinter(claim->port); !problem && printer && !printer->usualPaper)
            AskForAll(nullptr, [](Store&) { return SPLERR_NONE; });
    }
    return ownProblem;
}

} // namespace platform::spooler
