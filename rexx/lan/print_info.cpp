#include "rexx/lan/print_info.h"

#include "rexx/lan/elements.h"

namespace lan {

namespace {

// The texts for the status bits of print devices and print jobs. The last four bits are set only for jobs.
constexpr Meaning kConditions[] = {{0x0004, kJobComplete},
                                   {0x0008, kInterventionRequired},
                                   {PRJ_ERROR, kErrorOccurred},
                                   {0x0020, kPrintDeviceOffline},
                                   {0x0040, kPrintDevicePaused},
                                   {0x0080, kRaiseAlert},
                                   {0x0100, kPrintDeviceOutOfPaper},
                                   {0x0200, kPrinterWaitingForFormChange},
                                   {0x0400, kPrinterWaitingForCartridgeChange},
                                   {0x0800, kPrinterWaitingForPenChange},
                                   {0x8000, kJobDeleted}};
constexpr uint16_t kDeviceConditions = 0x01FC;
constexpr Meaning kJobStates[] = {
    {PRJ_QS_QUEUED, kQueued}, {PRJ_QS_PAUSED, kPaused}, {PRJ_QS_SPOOLING, kJobBeingCreated}};

std::string JobStatus(const Value& status) {
    const uint64_t state = status.number & PRJ_QSTATUS;
    return state == PRJ_QS_PRINTING ? getMessage(LastThatApplies(kConditions, status.number, kPrinting))
                                    : TextOf(kJobStates, state);
}

template <class Info> std::string DriverVersion(const Info& info) {
    return info.driverData.empty() ? getMessage(kNotApplicable) : Plain(kDriverDataVersion);
}

// Returns the device in a driver name "DRIVER.DEVICE", or the driver if there is no device. Without driver
// data, returns the text kNotApplicable.
template <class Info> std::string DriverDevice(const Info& info) {
    return info.driverData.empty() ? getMessage(kNotApplicable)
                                   : info.driverName.substr(info.driverName.find('.') + 1);
}

using Device = PrintDeviceInfo;
using Job = PrintJobInfo;
using Queue = PrintQueueInfo;

std::string WhilePrinting(const Device& device, Text text) { return device.job ? text : getMessage(kNone); }

// The properties of a print device. StatusComment and TIME never report any progress, because a job is sent
// to its port in one piece.
constexpr Element<Device> kDevice[] = {
    {"PrinterName", &Device::name},
    {"UserName", [](const Device& device) { return WhilePrinting(device, Or<kLocalUser>(device.user)); }},
    {"LogAddr", &Device::logicalAddress, Or<kPrinterNotConnected>},
    {"Status", &Device::status, DeviceStatus},
    {"StatusComment", [](const Device& device) { return WhilePrinting(device, ""); }},
    {"Comment", &Device::comment, Or<kNone>},
    {"Drivers", &Device::drivers, Or<kNone>},
    {"JobId", &Device::job},
    {"time", [](const Device& device) { return WhilePrinting(device, "0"); }},
    {"TimeOut", &Device::timeOut},
};

constexpr Element<Job> kJob[] = {
    {"JobId", &Job::id},
    {"Priority", &Job::priority},
    {"UserName", &Job::user, Or<kLocalJob>},
    {"Position", &Job::position, Unless<1, kNext>},
    {"Status", &Job::status, JobStatus},
    {"Submitted", &Job::submitted, Date},
    {"Size", &Job::size},
    {"Comment", &Job::comment, Or<kNone>},
    {"Document", &Job::document, Or<kNone>},
    {"NotifyName", &Job::notifyName, Or<kLocalJob>},
    {"DataType", &Job::dataType, Or<kNone>},
    {"Parms", [](const Job&) { return getMessage(kNone); }}, // only the queue processor has parameters
    {"StatusComment", &Job::statusText, Or<kNone>},
    {"Queue", &Job::queue, Or<kNone>},
    {"QProcName", &Job::processor, Or<kNone>},
    {"QProcParms", &Job::processorParameters, Or<kNone>},
    {"DriverName", &Job::driverName, Or<kNone>},
    {"PrinterName", &Job::printer, Or<kNone>},
    {"Version", DriverVersion<Job>},
    {"DeviceName", DriverDevice<Job>},
};

constexpr Element<Job> kListedJob[] = {
    {"JobId", &Job::id},
    {"Priority", &Job::priority},
    {"Position", &Job::position},
    {"Size", &Job::size},
    {"Status", &Job::status, JobStatus},
    {"UserName", &Job::user, Or<kLocal>},
    {"Document", &Job::document, Or<kUnknown>},
    {"Comment", &Job::comment, Or<kUnknown>},
};

std::string NeverRemote(const Queue&) { return getMessage(kNotApplicable); }

constexpr Element<Queue> kQueue[] = {
    {"Priority", &Queue::priority},
    {"StartTime", &Queue::startTime, Unless<0, kNoRestriction>},
    {"UntilTime", &Queue::untilTime, Unless<0, kNoRestriction>},
    {"Type", &Queue::type, Hex4},
    {"SepFile", &Queue::separatorFile, Or<kNoSeparatorFile>},
    {"PrProc", &Queue::processor, Or<kNotApplicable>},
    {"Parms", &Queue::parameters, Or<kNone>},
    {"Comment", &Queue::comment, Or<kNone>},
    {"Status", &Queue::status, Hex4},
    {"Jobs", &Queue::jobs},
    {"Printers", &Queue::printers, Or<kNone>},
    {"DriverName", &Queue::driverName, Or<kNone>},
    {"RemoteComputerName", NeverRemote},
    {"RemoteQueueName", NeverRemote},
    {"Version", DriverVersion<Queue>},
    {"DeviceName", DriverDevice<Queue>},
};

} // namespace

const char* SpoolerOf(Text computer) { return IsThisServer(computer) ? nullptr : computer.c_str(); }

std::string DeviceStatus(const Value& status) {
    return getMessage(LastThatApplies(kConditions, status.number & kDeviceConditions,
                                      status.number & PRD_PAUSED ? kNotProcessingOrPaused : kProcessing));
}

void readPrintDevice(StemState& stem, Text computer, Text device) {
    WriteNamed(stem, kDevice, Get(SplQueryDevice, SpoolerOf(computer), device.c_str()));
}

void readPrintJob(StemState& stem, Text computer, Text queue, uint32_t job) {
    WriteNamed(stem, kJob, Get(SplQueryJob, SpoolerOf(computer), queue.c_str(), job));
}

void readPrintQueue(StemState& stem, Text computer, Text queue) {
    WriteNamed(stem, kQueue, Get(SplQueryQueue, SpoolerOf(computer), queue.c_str()));
}

void listPrintJobs(StemState& stem, Text computer, Text queue) {
    const std::vector<Job> jobs = Get(SplEnumJob, SpoolerOf(computer), queue.c_str());
    stem.Set("count", Plain(jobs.size()));
    WriteNumbered(stem, kListedJob, jobs);
}

} // namespace lan
