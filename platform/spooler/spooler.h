// The print spooler: queues, the devices behind them, and jobs.
//
// A job is made with the functions of printer.h, and waits in a queue. The queue passes it to a device, which
// sends it to its port: a printer of the host or a folder. All processes that use the same data folder share
// the spooler, without a daemon. The process that completes or releases a job also sends all others that are
// ready.
//
// Every printer of the host has a queue and a device, which usually have its name. The queue "FILES" always
// exists. Names are not case-sensitive. `computer` must be null or empty. Each function returns 0 or an error
// code.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <string>
#include <vector>

enum SPLERR : uint32_t {
    SPLERR_NONE = 0,
    SPLERR_ACCESS_DENIED = 5, // the host's printers and "FILES" cannot be deleted
    SPLERR_NO_COMPUTER = 53,
    SPLERR_INVALID_PARAMETER = 87,
    SPLERR_DISK_FULL = 112,
    SPLERR_INVALID_NAME = 123,
    SPLERR_NO_QUEUE = 2150,
    SPLERR_NO_JOB = 2151,
    SPLERR_NO_DEVICE = 2152,
    SPLERR_DEVICE_EXISTS = 2153,
    SPLERR_QUEUE_EXISTS = 2154,
    SPLERR_DEVICE_IDLE = 2158,
    SPLERR_NOT_LOADED = 2161,   // the spooler's files cannot be used
    SPLERR_DEVICE_STATE = 2162, // a queue needs the device
    SPLERR_QUEUE_STATE = 2163,  // the queue has jobs
    SPLERR_JOB_STATE = 2164,    // the job is being sent
    SPLERR_NO_DRIVER = 2166,
};

// The encoded job properties of a printer driver; see printer.h.
using DRIVDATA = std::vector<uint8_t>;
inline constexpr uint32_t kDriverDataVersion = 1; // the version of the layout; the same for all drivers

// --- Queues --------------------------------------------------------------------

enum : uint16_t { PRQ3_TYPE_RAW = 1, PRQ3_TYPE_BYPASS = 2, PRQ3_TYPE_APPDEFAULT = 4 };
enum : uint16_t { PRQ3_PAUSED = 1 };

struct PrintQueueInfo {
    std::string name;
    uint16_t priority = 5;
    uint16_t startTime = 0, untilTime = 0; // minutes after midnight; when equal, jobs go at any time
    uint16_t type = PRQ3_TYPE_BYPASS;
    std::string separatorFile; // only stored; no separator page is printed
    std::string processor = "PMPRINT";
    std::string parameters; // of the queue processor
    std::string comment;    // the name that the user sees
    uint16_t status = 0;
    uint16_t jobs = 0;
    std::string printers;   // names of devices, with commas between them; the first one is used
    std::string driverName; // "DRIVER" or "DRIVER.device"
    DRIVDATA driverData;
};

// Lists the queues. The queue of the host's default printer comes first, then the queues of the host's other
// printers, and then all others.
VELX_API SPLERR SplEnumQueue(const char* computer, std::vector<PrintQueueInfo>* queues);
VELX_API SPLERR SplQueryQueue(const char* computer, const char* queue, PrintQueueInfo* info);
VELX_API SPLERR SplCreateQueue(const char* computer, const PrintQueueInfo* info);
VELX_API SPLERR SplDeleteQueue(const char* computer, const char* queue);

// What SplSetQueue changes: all fields except the name, the status and the job count, or only the driver
// data.
enum QueueParameter { PRQ_ALL = 0, PRQ_DRIVERDATA = 14 };
VELX_API SPLERR SplSetQueue(const char* computer, const char* queue, const PrintQueueInfo* info,
                            QueueParameter parameter);

VELX_API SPLERR SplHoldQueue(const char* computer, const char* queue);
VELX_API SPLERR SplReleaseQueue(const char* computer, const char* queue);
// Deletes all jobs of a queue, except one that is being sent.
VELX_API SPLERR SplPurgeQueue(const char* computer, const char* queue);

// Sends the jobs that are ready, without keeping the caller waiting. The desktop calls this every minute,
// because some queues send jobs only at certain times of the day.
VELX_API void SplSendReadyJobs();

// --- Jobs ----------------------------------------------------------------------

enum : uint16_t {
    PRJ_QS_QUEUED = 0,
    PRJ_QS_PAUSED = 1,
    PRJ_QS_SPOOLING = 2,
    PRJ_QS_PRINTING = 3,
    PRJ_QSTATUS = 3,  // the mask of the four values above
    PRJ_ERROR = 0x10, // the port refused the job, which is paused; releasing it tries again
};

struct PrintJobInfo {
    uint16_t id = 0;
    uint16_t priority = 0; // 1 to 99; a new job is placed behind all jobs of the same or a higher priority
    std::string user;
    uint16_t position = 0; // 1 for the next job
    uint16_t status = 0;
    uint32_t submitted = 0; // seconds since 1970
    uint32_t size = 0;
    std::string comment, document, notifyName, dataType, statusText;
    std::string queue, processor, processorParameters, driverName, printer;
    DRIVDATA driverData;
};

VELX_API SPLERR SplEnumJob(const char* computer, const char* queue, std::vector<PrintJobInfo>* jobs);
VELX_API SPLERR SplQueryJob(const char* computer, const char* queue, uint32_t job, PrintJobInfo* info);
VELX_API SPLERR SplHoldJob(const char* computer, const char* queue, uint32_t job);
VELX_API SPLERR SplReleaseJob(const char* computer, const char* queue, uint32_t job);
VELX_API SPLERR SplDeleteJob(const char* computer, const char* queue, uint32_t job);

// The field of a job that SplSetJob changes. PRJ_POSITION moves the job to the given position in its queue,
// or does nothing if this is 0.
enum JobParameter {
    PRJ_NOTIFYNAME = 3,
    PRJ_POSITION = 6,
    PRJ_COMMENT = 11,
    PRJ_DOCUMENT = 12,
    PRJ_PRIORITY = 14
};
VELX_API SPLERR SplSetJob(const char* computer, const char* queue, uint32_t job, const PrintJobInfo* info,
                          JobParameter parameter);

// --- Devices, ports, drivers -----------------------------------------------------

enum : uint16_t { PRD_PAUSED = 1 };

struct PrintDeviceInfo {
    std::string name;
    std::string user;           // the owner of the job that is being sent
    std::string logicalAddress; // the port
    uint16_t job = 0;           // the number of the job that is being sent, or 0
    uint16_t status = 0;
    std::string comment;
    std::string drivers;   // with commas between them
    uint16_t timeOut = 45; // seconds
};

VELX_API SPLERR SplEnumDevice(const char* computer, std::vector<PrintDeviceInfo>* devices);
VELX_API SPLERR SplQueryDevice(const char* computer, const char* device, PrintDeviceInfo* info);
// Gets the device to which a queue passes its jobs.
VELX_API SPLERR SplQueryDeviceOfQueue(const char* computer, const PrintQueueInfo* queue,
                                      PrintDeviceInfo* info);
VELX_API SPLERR SplCreateDevice(const char* computer, const PrintDeviceInfo* info);
VELX_API SPLERR SplSetDevice(const char* computer, const char* device, const PrintDeviceInfo* info);
VELX_API SPLERR SplDeleteDevice(const char* computer, const char* device);

// The commands for SplControlDevice. PRD_PAUSE and PRD_CONT pause and continue the device. PRD_DELETE and
// PRD_RESTART, which are meant for the job that is being sent, are not supported. They return
// SPLERR_JOB_STATE while a job is being sent, otherwise SPLERR_DEVICE_IDLE.
enum : uint32_t { PRD_DELETE = 0, PRD_PAUSE = 1, PRD_CONT = 2, PRD_RESTART = 3 };
VELX_API SPLERR SplControlDevice(const char* computer, const char* device, uint32_t control);

struct PrintPortInfo {
    std::string name, driverName;
    std::string path; // the folder, or the host's name of the printer
};
VELX_API SPLERR SplEnumPort(const char* computer, std::vector<PrintPortInfo>* ports);
VELX_API SPLERR SplEnumDriver(const char* computer, std::vector<std::string>* drivers);
VELX_API SPLERR SplEnumQueueProcessor(const char* computer, std::vector<std::string>* processors);

// The kinds of printers in the list of SplEnumPrinter, which contains queues and devices. A direct device is
// one that no queue uses.
enum : uint32_t { SPL_PR_QUEUE = 1, SPL_PR_DIRECT_DEVICE = 2, SPL_PR_QUEUED_DEVICE = 4 };
struct PrinterInfo {
    uint32_t type;
    std::string name, description;
};
VELX_API SPLERR SplEnumPrinter(const char* computer, uint32_t types, std::vector<PrinterInfo>* printers);
