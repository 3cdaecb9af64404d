/*
 * Collects the bytes of a job in a buffer, writes them to a file in blocks, and hands the complete
 * file over in Finish. The order there is fixed: flush, sync to the disk, then Deliver, which the
 * two job classes define differently. A queued job also has an entry in the spooler's database,
 * and its delivery marks the entry as queued and starts sending. A direct job fills a temporary
 * file, and its delivery puts this file in the place of the target.
 */
#include "platform/spooler/job_file.h"

#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/spooler/store.h"
#include "platform/windows/controls/system_texts.h"

#include <fcntl.h>
#include <pwd.h>

namespace platform::spooler {

namespace {

[[noreturn]] void FailWith(int error) { throw JobError(FromUtf8(std::generic_category().message(error))); }

// The name is empty if the user has no entry or if the entry does not fit into the buffer, because
// getpwuid_r then leaves the pointer null.
std::string UserName() {
    passwd entry, *user = nullptr;
    char texts[4096];
    getpwuid_r(getuid(), &entry, texts, sizeof texts, &user);
    return user ? FromUtf8(user->pw_name) : "";
}

class QueuedJob : public JobFile {
public:
    QueuedJob(const DEVOPENSTRUC& open, const std::string& title) {
        Transaction change(store_.db);
        const std::vector<PrintQueueInfo> queues = store_.Queues(open.logicalAddress.c_str());
        if (queues.empty()) throw JobError(SystemText(kTextPrinterGone));
        const PrintQueueInfo& queue = queues[0];
        number_ = NextNumber();
        const std::string user = UserName();
        // A queue with a smaller priority number gives its jobs a larger one: 1 becomes 90, and 9
        // becomes 10.
        store_.db.Run(
            "INSERT INTO job (id, queue, priority, user, state, submitted, document, notify_name, data_type,"
            " processor, parameters, driver, driver_data, printer) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, "
            "?, ?, ?)",
            number_, queue.name, 100 - 10 * queue.priority, user, PRJ_QS_SPOOLING, Seconds(),
            ShownUtf8(title), user, open.dataType, open.processor.empty() ? queue.processor : open.processor,
            open.processorParameters, open.driverName, open.driverData, store_.DeviceOf(queue));
        store_.PlaceByPriority(queue.name, number_);
        file_ = store_.LockJob(number_, O_WRONLY | O_CREAT | O_TRUNC);
        if (!file_) FailWith(errno);
        // The commit comes after the file is open, so an error in creating the file is thrown
        // before the entry is permanent.
        change.Commit();
    }

    // Deletes the data of an incomplete job. The job's entry in the database is deleted when the spooler's
    // data is next opened.
    ~QueuedJob() override {
        if (!file_) return;
        unlink(store_.JobPath(number_).c_str());
    }

private:
    // Goes round the numbers 1 to 65535: 65534 becomes 65535, and 65535 becomes 1, so 0 is not
    // used. The query finds no row while the new number belongs to an existing job. After 65535
    // tries, each number has been tested once.
    uint16_t NextNumber() {
        for (int tried = 0; tried < UINT16_MAX; tried++) {
            store_.db.Run("UPDATE last_job SET id = id % ? + 1", UINT16_MAX);
            Statement row = store_.db.Query("SELECT id FROM last_job WHERE id NOT IN (SELECT id FROM job)");
            if (row.Next()) return uint16_t(row.Number(0));
        }
        throw JobError(SystemText(kTextTooManyJobs));
    }

    void Deliver(const std::atomic<bool>* isCanceled) override {
        if (!store_.db.Run("UPDATE job SET state = ?, size = ? WHERE id = ?", PRJ_QS_QUEUED, int64_t(Size()),
                           number_))
            throw JobError(SystemText(kTextJobDeleted));
        // The empty descriptor also tells the destructor to keep the data. An error above still
        // deletes the file, but an error in sending does not.
        file_ = Descriptor(-1);
        const std::optional<std::string> problem = store_.SendReadyJobs(number_, isCanceled);
        // If the user has canceled this job, SendReadyJobs has ended without sending the jobs behind it.
        if (problem && problem->empty()) SendSoon(store_);
        if (problem) throw JobError(*problem);
    }

    Store store_;
};

// A job that is written to a temporary file, which finally replaces the target.
class DirectJob : public JobFile {
public:
    explicit DirectJob(const std::string& path) : target_(FullPath(path)) {
        const std::string old = HostPath(target_).value_or("");
        // A missing target passes, because stat fails for it. An existing one must be a regular
        // file with write access, so a folder or a device is refused before any data is written.
        struct stat status;
        if (stat(old.c_str(), &status) == 0 && (!S_ISREG(status.st_mode) || access(old.c_str(), W_OK) != 0))
            FailWith(EACCES);
        const std::string folder = target_.substr(0, target_.rfind('\\') + 1);
        if (const int error = MakeTemporaryFile(folder, "print", &partial_)) FailWith(error);
        file_ = Descriptor(open(HostPath(partial_).value_or("").c_str(), O_WRONLY | O_CLOEXEC));
        if (!file_) FailWith(errno);
    }
    ~DirectJob() override { RemoveFile(partial_); }

private:
    void Deliver(const std::atomic<bool>*) override {
        if (const int error = ReplaceFile(partial_, target_)) FailWith(error);
    }

    const std::string target_;
    std::string partial_;
};

} // namespace

std::unique_ptr<JobFile> JobFile::InQueue(const DEVOPENSTRUC& open, const std::string& title) {
    return std::make_unique<QueuedJob>(open, title);
}

std::unique_ptr<JobFile> JobFile::AtPath(const std::string& path) {
    return std::make_unique<DirectJob>(path);
}

void JobFile::Write(std::string_view bytes) {
    constexpr size_t kBuffer = 64 << 10;
    buffer_ += bytes;
    // The size includes the bytes that are still in the buffer.
    size_ += bytes.size();
    if (buffer_.size() >= kBuffer) Flush();
}

void JobFile::Flush() {
    size_t done = 0;
    const int error =
        MoveAll([&](size_t at, size_t count) { return write(*file_, buffer_.data() + at, count); },
                buffer_.size(), &done);
    // If writing stops early without an error code, the disk is taken to be full.
    if (done < buffer_.size()) FailWith(error ? error : ENOSPC);
    buffer_.clear();
}

void JobFile::Finish(const std::atomic<bool>* isCanceled) {
    Flush();
    // Wait until the data is on the disk. Otherwise, a power failure could leave a complete job without its
    // data.
    if (fsync(*file_) != 0) FailWith(errno);
    Deliver(isCanceled);
}

} // namespace platform::spooler
