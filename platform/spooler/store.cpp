#include "platform/spooler/store.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/spooler/apart.h"
#include "platform/spooler/host_printers.h"
#include "platform/spooler/ports.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/waiting_input.h"

#include <algorithm>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <strings.h>
#include <sys/file.h>

namespace platform::spooler {

namespace {

// The tables of the spooler's database. The column `origin` determines the order of queues in a list, and
// `place` the order of jobs in a queue. The state of a job is PRJ_QS_QUEUED, PRJ_QS_SPOOLING or
// PRJ_QS_PRINTING.
//
// Existing databases keep their tables, and programs of an earlier version may still use them after an
// update. So do not change these tables. Put new data into a new table, such as aliased_name.
enum Origin { kHostDefault, kHost, kOwn, kHostGone };
constexpr char kTables[] = R"(
    CREATE TABLE queue (name TEXT PRIMARY KEY COLLATE NOCASE, priority, start_time, until_time, type, separator,
                        processor, parameters, comment, printers, driver, driver_data, paused DEFAULT 0, origin);
    CREATE TABLE device (name TEXT PRIMARY KEY COLLATE NOCASE, port, comment, drivers, time_out,
                         paused DEFAULT 0, origin);
    CREATE TABLE job (id INTEGER PRIMARY KEY, queue TEXT COLLATE NOCASE REFERENCES queue, place DEFAULT 0,
                      priority, user, state, held DEFAULT 0, submitted, size DEFAULT 0, comment, document,
                      notify_name, data_type, problem DEFAULT '', processor, parameters, driver, driver_data,
                      printer TEXT COLLATE NOCASE);
    CREATE INDEX job_order ON job (queue, place);
    CREATE TABLE last_job (id);
    INSERT INTO last_job VALUES (0);
    PRAGMA user_version = 1)";

constexpr char kJobData[] = ".SPL";

std::string MakeSpoolFolder() {
    const std::string folder = HostPath("C:\\SPOOL").value_or("");
    std::error_code error; // an error is reported when the database is opened
    if (std::filesystem::create_directories(folder, error)) chmod(folder.c_str(), 0700);
    return folder;
}

uint16_t Short(const Statement& row, int column) { return uint16_t(row.Number(column)); }

// Replaces C:\PRINTED in a comment by the host path that the user knows. The stored comment does not contain
// the host path, because the data folder can be moved.
std::string WithFolderForUser(std::string comment) {
    const size_t place = comment.find(kFolder);
    return place == comment.npos ? comment : comment.replace(place, strlen(kFolder), FolderForUser());
}

uint16_t StatusOf(uint16_t state, bool isHeld, bool hasFailed) {
    if (state != PRJ_QS_QUEUED) return state;
    return uint16_t((isHeld ? PRJ_QS_PAUSED : 0) | (hasFailed ? PRJ_ERROR : 0));
}

} // namespace

Store::Store() : folder_(MakeSpoolFolder()), db(folder_ + "/SPOOLER.DB") {
    Transaction change(db);
    if (db.Has("SELECT 1 FROM pragma_user_version WHERE user_version = 0")) Furnish();
    ClearUp();
    change.Commit();
}

void Store::Furnish() {
    db.Execute(kTables);
    // The database is new and contains no jobs, so the data of earlier jobs is deleted.
    std::error_code ignored;
    for (const auto& file : std::filesystem::directory_iterator(folder_, ignored))
        if (file.path().extension() == kJobData) std::filesystem::remove(file, ignored);
    const auto add = [&](const char* name, Driver driver, SystemTextId what, SystemTextId whatAndWhere) {
        const char* driverName = kDriverNames[int(driver)];
        AddDevice({.name = name,
                   .logicalAddress = kFolderPort,
                   .comment = SystemText(what),
                   .drivers = driverName});
        AddQueue({.name = name,
                  .comment = SystemText(whatAndWhere, {kFolder}),
                  .printers = name,
                  .driverName = driverName});
    };
    add(kFilesQueue, Driver::PostScript, kTextPostScriptFiles, kTextPostScriptFilesIn);
    add("PICTURES", Driver::Raster, kTextPdfFiles, kTextPdfFilesIn);
}

void Store::ClearUp() {
    std::vector<std::pair<uint16_t, uint16_t>> busy;
    for (Statement row = db.Query("SELECT id, state FROM job WHERE state <> ?", PRJ_QS_QUEUED); row.Next();)
        busy.emplace_back(Short(row, 0), Short(row, 1));
    for (const auto& [job, state] : busy) {
        const Descriptor file = LockJob(job, O_RDWR);
        if (!file && errno != ENOENT) continue;
        if (file && state == PRJ_QS_PRINTING)
            db.Run("UPDATE job SET state = ? WHERE id = ?", PRJ_QS_QUEUED, job);
        else
            DeleteJob(job);
    }
}

void Store::FollowHostPrinters() {
    const std::optional<std::vector<HostPrinter>> printers = HostPrinters();
    // If the code page cannot express the name of a printer, the printer's queue has an alias as its name.
    // The full name is stored here, so that the user sees it even while the print system does not answer.
    db.Execute("CREATE TABLE IF NOT EXISTS aliased_name (name PRIMARY KEY)");
    // The last known usual paper of each printer is stored here. If the print system has found a printer in
    // the network, it knows the printer's paper only for about a minute after a job.
    db.Execute("CREATE TABLE IF NOT EXISTS usual_paper (name PRIMARY KEY, paper)");
    if (!printers) { // The print system does not answer, so the queues remain as they are.
        for (Statement row = db.Query("SELECT name FROM aliased_name"); row.Next();) TextShownAs(row.Text(0));
        return;
    }
    Transaction change(db);
    db.Run("UPDATE queue SET origin = ? WHERE origin <> ?", kHostGone, kOwn);
    db.Run("UPDATE device SET origin = ? WHERE origin <> ?", kHostGone, kOwn);
    for (const HostPrinter& printer : *printers) {
        for (const std::string& text : {printer.name, printer.description})
            if (AliasLength(text)) db.Run("INSERT OR IGNORE INTO aliased_name VALUES (?)", ShownUtf8(text));
        std::string name = printer.name;
        while (db.Has("SELECT 1 FROM queue WHERE name = ?1 AND origin = ?2 UNION "
                      "SELECT 1 FROM device WHERE name = ?1 AND origin = ?2",
                      name, kOwn))
            name += '_';
        const char* driver = kDriverNames[int(Driver::PostScript)];
        if (!db.Has("SELECT 1 FROM queue WHERE name = ?", name)) {
            AddDevice({.name = name,
                       .logicalAddress = std::string(kHostPort) + printer.name,
                       .comment = printer.description,
                       .drivers = driver});
            AddQueue({.name = name, .comment = printer.description, .printers = name, .driverName = driver});
        }
        db.Run("UPDATE queue SET origin = ? WHERE name = ?", printer.isDefault ? kHostDefault : kHost, name);
        // If the user has given the queue another description, this description is kept.
        db.Run("UPDATE queue SET comment = ?1 WHERE name = ?2 AND"
               " comment = (SELECT comment FROM device WHERE name = ?2)",
               printer.description, name);
        db.Run("UPDATE device SET origin = ?, comment = ? WHERE name = ?", kHost, printer.description, name);
        if (printer.usualPaper)
            db.Run("INSERT OR REPLACE INTO usual_paper (name, paper) VALUES (?, ?)", name,
                   EncodePaper(*printer.usualPaper));
        DRIVDATA paper;
        if (printer.ownPaper)
            paper = EncodePaper(*printer.ownPaper);
        else if (Statement row = db.Query("SELECT paper FROM usual_paper WHERE name = ?", name); row.Next())
            paper = row.Bytes(0);
        db.Run("UPDATE queue SET driver_data = ? WHERE name = ? AND length(driver_data) <= ?", paper, name,
               kPaperData);
    }
    change.Commit();
}

std::vector<PrintQueueInfo> Store::Queues(const char* name) {
    std::vector<PrintQueueInfo> queues;
    Statement row =
        db.Query("SELECT name, priority, start_time, until_time, type, separator, processor, parameters,"
                 " comment, paused, (SELECT count(*) FROM job WHERE job.queue = name) AS jobs, printers,"
                 " driver, driver_data FROM queue WHERE (? OR name = ?) AND (origin <> ? OR jobs > 0)"
                 " ORDER BY origin, rowid",
                 !name, name ? name : "", kHostGone);
    while (row.Next())
        queues.push_back({row.Text(0), Short(row, 1), Short(row, 2), Short(row, 3), Short(row, 4),
                          row.Text(5), row.Text(6), row.Text(7), WithFolderForUser(row.Text(8)),
                          Short(row, 9), Short(row, 10), row.Text(11), row.Text(12), row.Bytes(13)});
    return queues;
}

std::vector<PrintDeviceInfo> Store::Devices(const char* name) {
    std::vector<PrintDeviceInfo> devices;
    Statement row =
        db.Query("SELECT name, user, port, id, paused, device.comment, drivers, time_out FROM device"
                 " LEFT JOIN job ON printer = name AND state = ? WHERE (? OR name = ?) AND"
                 " (origin <> ? OR name IN (SELECT printer FROM job)) ORDER BY origin, device.rowid",
                 PRJ_QS_PRINTING, !name, name ? name : "", kHostGone);
    while (row.Next())
        devices.push_back({row.Text(0), row.Text(1), row.Text(2), Short(row, 3), Short(row, 4), row.Text(5),
                           row.Text(6), Short(row, 7)});
    return devices;
}

std::vector<PrintJobInfo> Store::Jobs(const std::string& queue) {
    std::vector<PrintJobInfo> jobs;
    Statement row =
        db.Query("SELECT id, priority, user, state, held, submitted, size, comment, document, notify_name,"
                 " data_type, problem, queue, processor, parameters, driver, printer, driver_data"
                 " FROM job WHERE queue = ? ORDER BY place",
                 queue);
    while (row.Next())
        jobs.push_back({Short(row, 0), Short(row, 1), row.Text(2), uint16_t(jobs.size() + 1),
                        StatusOf(Short(row, 3), row.Number(4), !row.Text(11).empty()),
                        uint32_t(row.Number(5)), uint32_t(row.Number(6)), row.Text(7),
                        TextShownAs(row.Text(8)), row.Text(9), row.Text(10), row.Text(11), row.Text(12),
                        row.Text(13), row.Text(14), row.Text(15), row.Text(16), row.Bytes(17)});
    return jobs;
}

// Returns the first name in `queue.printers`, a list of devices with commas between them. A name can itself
// contain commas. So the result is the longest beginning of the list that is the name of a device, even of a
// hidden one. If there is no such device, returns the text before the first comma.
std::string Store::DeviceOf(const PrintQueueInfo& queue) {
    std::string name = queue.printers;
    while (name.find(',') != name.npos && !db.Has("SELECT 1 FROM device WHERE name = ?", name))
        name.resize(name.rfind(','));
    return name;
}

void Store::AddQueue(const PrintQueueInfo& queue) {
    db.Run(
        "INSERT INTO queue (name, priority, start_time, until_time, type, separator, processor, parameters,"
        " comment, printers, driver, driver_data, paused, origin) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?, ?, "
        "?, 0, ?)",
        queue.name, queue.priority, queue.startTime, queue.untilTime, queue.type, queue.separatorFile,
        queue.processor, queue.parameters, queue.comment, queue.printers, queue.driverName, queue.driverData,
        kOwn);
}

void Store::AddDevice(const PrintDeviceInfo& device) {
    db.Run("INSERT INTO device (name, port, comment, drivers, time_out, paused, origin) VALUES (?, ?, ?, ?, "
           "?, 0, ?)",
           device.name, device.logicalAddress, device.comment, device.drivers, device.timeOut, kOwn);
}

bool Store::IsOwn(const char* name) {
    return !db.Has("SELECT 1 FROM queue WHERE name = ?1 AND origin <> ?2", name, kOwn) &&
           strcasecmp(name, kFilesQueue) != 0;
}

void Store::MoveJob(const std::string& queue, uint16_t job, size_t position) {
    PlaceBehind(queue, job,
                "SELECT place FROM (SELECT place FROM job WHERE queue = ? AND id <> ? ORDER BY place LIMIT ?)"
                " ORDER BY place DESC LIMIT 1",
                int64_t(std::min<size_t>(position - 1, UINT16_MAX)));
}

void Store::PlaceByPriority(const std::string& queue, uint16_t job) {
    PlaceBehind(queue, job,
                "SELECT place FROM job WHERE queue = ? AND id <> ? AND"
                " priority >= (SELECT priority FROM job WHERE id = ?) ORDER BY place DESC LIMIT 1",
                job);
}

// Moves `job` behind the job that the SQL query `before` finds, or to the front of the queue if it finds
// none. Each job that is then behind `job` moves back by one place.
void Store::PlaceBehind(const std::string& queue, uint16_t job, const char* before, int64_t parameter) {
    int64_t place = 0;
    if (Statement row = db.Query(before, queue, job, parameter); row.Next()) place = row.Number(0) + 1;
    db.Run("UPDATE job SET place = place + 1 WHERE queue = ? AND place >= ?", queue, place);
    db.Run("UPDATE job SET place = ? WHERE id = ?", place, job);
}

void Store::DeleteJob(uint16_t job) {
    db.Run("DELETE FROM job WHERE id = ?", job);
    unlink(JobPath(job).c_str());
}

std::string Store::JobPath(uint16_t job) const { return folder_ + "/" + std::to_string(job) + kJobData; }

Descriptor Store::LockJob(uint16_t job, int flags) const {
    Descriptor file(open(JobPath(job).c_str(), flags | O_CLOEXEC, 0600));
    return file && flock(*file, LOCK_EX | LOCK_NB) == 0 ? std::move(file) : Descriptor(-1);
}

bool HasJobFiles() {
    std::error_code error;
    std::filesystem::directory_iterator file(HostPath("C:\\SPOOL").value_or(""), error), end;
    for (; !error && file != end; file.increment(error))
        if (file->path().extension() == kJobData) return true;
    return false;
}

static SPLERR RunOnStore(const char* computer, const Operation& operation) {
    if (computer && *computer) return SPLERR_NO_COMPUTER;
    try {
        Store store;
        return operation(store);
    } catch (const DatabaseError& error) {
        return error.isDiskFull ? SPLERR_DISK_FULL : SPLERR_NOT_LOADED;
    }
}

SPLERR AskForAll(const char* computer, const Operation& operation) {
    return RunOnStore(computer, [&](Store& store) {
        store.FollowHostPrinters();
        return operation(store);
    });
}

SPLERR Ask(const char* computer, const Operation& operation) {
    const SPLERR error = RunOnStore(computer, operation);
    return error == SPLERR_NO_QUEUE || error == SPLERR_NO_DEVICE ? AskForAll(computer, operation) : error;
}

void SendSoon(Store& store) {
    constexpr std::chrono::milliseconds kPatience(1500);
    if (!HasMessageQueue()) return void(store.SendReadyJobs());
    const auto end = std::chrono::steady_clock::now() + kPatience;
    RunApart([] { Store().SendReadyJobs(); }, [=] { return std::chrono::steady_clock::now() < end; });
}

SPLERR Change(const char* computer, const Operation& operation) {
    return Ask(computer, [&](Store& store) {
        Transaction change(store.db);
        if (const SPLERR error = operation(store)) return error;
        change.Commit();
        SendSoon(store);
        return SPLERR_NONE;
    });
}

bool IsValidName(const std::string& name) {
    return !name.empty() &&
           std::ranges::none_of(name, [](char c) { return uint8_t(c) <= ' ' || c == ',' || c == ';'; });
}

} // namespace platform::spooler
