// Implements the script functions whose names begin with RxSpl. They return the return code of the spooler.
#include "platform/spooler/printer.h"
#include "rexx/lan/elements.h"
#include "rexx/lan/print_info.h"

namespace lan {

namespace {

using Device = PrintDeviceInfo;
using Queue = PrintQueueInfo;

// Lets scripts list, query, create, change, control and delete print queues, jobs and devices.
// Queries fetch spooler structures and write them to the stem through tables of elements. Changes
// go the other way: tables of inputs read the stem into a structure, with defaults for what is
// missing and a length limit for most texts, and the structure goes to the spooler. Small helpers
// share the handling of computer, queue and job arguments. Most functions return the spooler's
// code as decimal text.
constexpr size_t kLongestComputer = 17;

// Returns `text`, cut if it is longer than its field. A text that is cut leaves room for a terminator.
template <size_t field> Value Within(Text text) { return text.size() > field ? Cut(text, field - 1) : text; }

std::string ComputerOf(const Call& call) { return Cut(call[0], kLongestComputer); }
// A queue name of 64 characters passes whole, but one of 65 is cut to 63.
std::string QueueOf(const Call& call) { return Within<64>(call[1]).text; }

// --- Queries ---

std::string QueueType(const Value& type) {
    // The order here is the order of the names in the text. Each name brings its own trailing
    // blank, which stays at the end of the result.
    constexpr std::pair<uint16_t, const char*> kFlags[] = {{PRQ3_TYPE_RAW, "PRQ3_TYPE_RAW "},
                                                           {PRQ3_TYPE_BYPASS, "PRQ3_TYPE_BYPASS "},
                                                           {PRQ3_TYPE_APPDEFAULT, "PRQ3_TYPE_APPDEFAULT "}};
    // The number always comes first, so bits without a name are not lost. A type of 0 gives "0, "
    // with no name after it.
    std::string text = Plain(type) + ", ";
    for (const auto& [flag, name] : kFlags)
        if (type.number & flag) text += name;
    return text;
}

constexpr Element<Queue> kQueue[] = {
    {"Priority", &Queue::priority},
    {"StartTime", &Queue::startTime},
    {"Jobs", &Queue::jobs},
    {"Status", &Queue::status},
    {"UntilTime", &Queue::untilTime},
    {"Type", &Queue::type, QueueType},
    {"SepFile", &Queue::separatorFile, Or<kNoSeparatorFileAssigned>},
    {"PrProc", &Queue::processor, Or<kNoDefaultQueueProcessorSpecified>},
    {"Parms", &Queue::parameters, Or<kNoQueueProcessorParametersSpecified>},
    {"Comment", &Queue::comment, Or<kNoDescriptionSpecified>},
    {"Printers", &Queue::printers, Or<kNoPrinterDevicesSpecified>},
    {"DriverName", &Queue::driverName, Or<kNoDefaultPrinterDeviceSpecified>},
};

// Used for lists, where each entry also needs its name. Its texts for empty members differ from
// those in kQueue, so the two tables can't be merged without changing what scripts see.
constexpr Element<Queue> kListedQueue[] = {
    {"Name", &Queue::name},
    {"Priority", &Queue::priority},
    {"StartTime", &Queue::startTime},
    {"UntilTime", &Queue::untilTime},
    {"Jobs", &Queue::jobs},
    {"Status", &Queue::status},
    {"Type", &Queue::type, QueueType},
    {"SepFile", &Queue::separatorFile, Or<kNoSeparatorFile>},
    {"PrProc", &Queue::processor, Or<kNoDefaultQueueProcessor>},
    {"Parms", &Queue::parameters, Or<kNoQueueProcessorParameters>},
    {"Comment", &Queue::comment, Or<kNoQueueDescription>},
    {"Printers", &Queue::printers, Or<kNoPrintersConnectedToQueue>},
    {"DriverName", &Queue::driverName, Or<kNoDefaultPrinterDriver>},
};

// Returns the name of a printer type. Scripts expect the wrong spelling of the last name.
std::string PrinterType(const Value& type) {
    // The whole value is compared, not single bits, so a type that combines two of the constants
    // gets the last name.
    switch (type.number) {
    case SPL_PR_QUEUE: return "SPL_PR_QUEUE";
    case SPL_PR_DIRECT_DEVICE: return "SPL_PR_DIRECT_DEVICE";
    case SPL_PR_QUEUED_DEVICE: return "SPL_PR_QUEUED_DEVICE";
    default: return "SPL_PR_UNKWOWN";
    }
}

// "LocalName" has a fixed text, whatever the printer.
constexpr Element<PrinterInfo> kListedPrinter[] = {
    {"Type", &PrinterInfo::type, PrinterType},
    {"PrintDestinationName", &PrinterInfo::name, Or<kNoPrinterDestinationNameAvailable>},
    {"Description", &PrinterInfo::description, Or<kNoPrinterDescriptionAvailable>},
    {"LocalName",
     [](const PrinterInfo&) { return std::string("No print destination local name available"); }},
};

constexpr Element<PrintPortInfo> kListedPort[] = {
    {"PortName", &PrintPortInfo::name, Or<kNoPrinterPortNameAvailable>},
    {"PortDriverName", &PrintPortInfo::driverName, Or<kNoPrinterPortDriverNameAvailable>},
    {"PortDriverPathName", &PrintPortInfo::path, Or<kNoPrinterPortPathNameAvailable>},
};

// The entries of this list are plain strings without members, so the element takes the whole entry
// through a function.
constexpr Element<std::string> kListedDriver[] = {
    {"DrivName", [](Text name) { return Or<kNoPrinterPresentationDriverNameAvailable>(name); }}};

constexpr Element<Device> kListedDevice[] = {
    {"PrinterName", &Device::name, Or<kNoPrinterDeviceName>},
    {"LogAddr", &Device::logicalAddress, Or<kNone>},
    {"Comment", &Device::comment, Or<kNoPrinterDeviceComment>},
    {"Drivers", &Device::drivers, Or<kNoPrintDrivers>},
};

// Fetches a list with the given spooler function and writes its entries and their "count" to the
// stem. Arguments in `more` follow the computer name, as the printer types do. Success is the only
// result returned here, so an error has to leave through Get.
template <class Elements, class List, class... More>
std::string Enumerate(Call& call, const Elements& elements, List list, More... more) {
    // ComputerOf returns a temporary string that lives until the end of this statement, so the
    // spooler has to be called within it.
    WriteEntries(call.stem, "count", elements, Get(list, SpoolerOf(ComputerOf(call)), more...));
    return kSuccess;
}

// --- Changes ---

constexpr Input<Queue> kQueueNumbers[] = {{"Priority", &Queue::priority},
                                          {"StartTime", &Queue::startTime},
                                          {"UntilTime", &Queue::untilTime},
                                          {"Type", &Queue::type}};

// The limits for a new queue differ from those in kChangedQueue: a processor name may have 12
// characters here and 63 there.
constexpr Input<Queue> kNewQueue[] = {
    {"Name", &Queue::name, UpTo<12>},
    {"SepFile", &Queue::separatorFile, UpTo<kLongestPath>},
    {"PrProc", &Queue::processor, UpTo<12>},
    {"Parms", &Queue::parameters, UpTo<kLongestPath>},
    {"Comment", &Queue::comment, UpTo<kLongestRemark>},
    {"Printers", &Queue::printers, ListUpTo<528>},
    {"DriverName", &Queue::driverName, UpTo<40>},
};

// There is no "Name" here, because RxSplSetQueue takes the name from its arguments. Within<256>
// keeps 256 characters whole and cuts longer texts to 255.
constexpr Input<Queue> kChangedQueue[] = {
    {"SepFile", &Queue::separatorFile, Within<256>}, {"PrProc", &Queue::processor, UpTo<63>},
    {"Parms", &Queue::parameters, Within<256>},      {"Comment", &Queue::comment, UpTo<kLongestRemark>},
    {"Printers", &Queue::printers, ListUpTo<256>},   {"DriverName", &Queue::driverName, Within<32>},
};

// Returns the queue that the elements of a stem describe. Missing elements get default values, not those of
// an existing queue.
template <class Inputs> Queue QueueIn(const StemState& stem, const Inputs& texts, Parse deviceName) {
    // The inner Read runs first and puts the numbers over the defaults; the outer one then adds
    // the texts. "Name" and "Comment" in the stem thus replace PRQUEUE and the default comment, if
    // the table in use has them.
    Queue queue =
        Read(stem, texts,
             Read(stem, kQueueNumbers, {.name = "PRQUEUE", .comment = getMessage(kQueueCreatedViaRexx)}));
    // The device is joined to the driver with a dot: driver PLOTTER and device A4 give
    // "PLOTTER.A4". Its length is limited separately by `deviceName`, so the joined name can be
    // longer than the limit for the driver alone.
    if (const std::string device = stem.getStemValue("DeviceName"); !device.empty())
        queue.driverName += '.' + deviceName(device).text;
    // The default job properties are requested from the driver, so this has to follow the step
    // that completes the driver name. If it fails, the thrown answer ends the script function
    // before the spooler is asked to create or change anything.
    if (!DevPostDeviceModes(&queue.driverData, queue.driverName.c_str(), DPDM_QUERYJOBPROP))
        throw Answer{formatCodeMessage(kBufferErrorInDevPostDeviceModes, 0)};
    return queue;
}

// Used when the stem names no device, both in creating and in controlling one.
constexpr char kDefaultDevice[] = "PRINTER";
constexpr size_t kLongestDevice = 32;

constexpr Input<Device> kNewDevice[] = {
    {"PrinterName", &Device::name, UpTo<kLongestDevice>},
    {"LogAddr", &Device::logicalAddress, UpTo<kLongestPath>},
    {"Comment", &Device::comment, UpTo<kLongestRemark>},
    {"Drivers", &Device::drivers, ListUpTo<512>},
    {"TimeOut", &Device::timeOut},
};

// The device name is missing because it comes from the arguments. The driver list may have 256
// characters here, but 512 for a new device.
constexpr Input<Device> kChangedDevice[] = {
    {"LogAddr", &Device::logicalAddress, UpTo<32>},
    {"Comment", &Device::comment, UpTo<32>},
    {"Drivers", &Device::drivers, ListUpTo<256>},
    {"TimeOut", &Device::timeOut},
};

// Checks the arguments of RxSplSetQueue and RxSplSetDevice: a stem, and a name, which is returned.
std::string NameToChange(Call& call) {
    // Decides which error a script gets. Two empty arguments, or a name without a stem, count as a
    // missing stem. A single empty argument, or a stem without a name, counts as wrong parameters.
    if (call[0].empty() && (call.Count() == 2 || !call[1].empty())) setNoStem();
    if (call[1].empty()) setWrongParms();
    // The stem is attached only here, so callers must run this function before they read elements
    // from `call.stem`.
    call.stem.initStem(call[0]);
    return Cut(call[1], 63);
}

// Replaces a number outside 1 to 99 with `otherwise`. With OneTo99<99>, 50 stays 50, while 0 and
// 150 both become 99.
template <uint32_t otherwise> Value OneTo99(Text text) {
    const int32_t number = NumberOf(text);
    return number >= 1 && number <= 99 ? uint32_t(number) : otherwise;
}

// Links the item a script names to the member it fills and to the parameter code that tells the
// spooler which member to use. The names must be in upper case, because RxSplSetJob converts the
// script's word before it compares.
constexpr std::pair<JobParameter, Input<PrintJobInfo>> kJobItems[] = {
    {PRJ_NOTIFYNAME, {"NOTIFYNAME", &PrintJobInfo::notifyName, Within<32>}},
    {PRJ_COMMENT, {"COMMENT", &PrintJobInfo::comment, Within<kLongestRemark>}},
    {PRJ_DOCUMENT, {"DOCUMENT", &PrintJobInfo::document, UpTo<kLongestPath>}},
    {PRJ_POSITION, {"POSITION", &PrintJobInfo::position, OneTo99<0>}},
    {PRJ_PRIORITY, {"PRIORITY", &PrintJobInfo::priority, OneTo99<99>}},
};

std::string OnQueue(Call& call, SPLERR (*operation)(const char*, const char*)) {
    return Plain(operation(SpoolerOf(call[0]), QueueOf(call).c_str()));
}

// The computer is a separate parameter because the callers differ: holding and releasing pass the
// argument whole, while deleting passes it cut to 17 characters. The job number is argument 2.
std::string OnJob(Call& call, SPLERR (*operation)(const char*, const char*, uint32_t), Text computer) {
    return Plain(operation(SpoolerOf(computer), QueueOf(call).c_str(), uint32_t(call.Number(2))));
}

} // namespace

std::string RxSplEnumQueue(Call& call) { return Enumerate(call, kListedQueue, SplEnumQueue); }
std::string RxSplEnumPort(Call& call) { return Enumerate(call, kListedPort, SplEnumPort); }
std::string RxSplEnumDriver(Call& call) { return Enumerate(call, kListedDriver, SplEnumDriver); }
std::string RxSplEnumDevice(Call& call) { return Enumerate(call, kListedDevice, SplEnumDevice); }

std::string RxSplEnumPrinter(Call& call) {
    // The three constants are combined into one mask, so that printers of all three types are
    // listed.
    return Enumerate(call, kListedPrinter, SplEnumPrinter,
                     SPL_PR_QUEUE | SPL_PR_DIRECT_DEVICE | SPL_PR_QUEUED_DEVICE);
}

std::string RxSplEnumJob(Call& call) {
    // The return code comes from Counted, which runs the listing, and not from a fixed success
    // value as in Enumerate.
    return Plain(Counted(call.stem, [&] { listPrintJobs(call.stem, call[1], call[2]); }));
}

std::string RxSplQueryQueue(Call& call) {
    WriteNamed(call.stem, kQueue, Get(SplQueryQueue, SpoolerOf(ComputerOf(call)), call[2].c_str()));
    return kSuccess;
}

std::string RxSplQueryJob(Call& call) {
    return Plain(
        Counted(call.stem, [&] { readPrintJob(call.stem, call[1], call[2], uint32_t(call.Number(3))); }));
}

std::string RxSplQueryDevice(Call& call) {
    return Plain(Counted(call.stem, [&] { readPrintDevice(call.stem, ComputerOf(call), call[2]); }));
}

std::string RxSplCreateQueue(Call& call) {
    const Queue queue = QueueIn(call.stem, kNewQueue, UpTo<kLongestDevice>);
    return Plain(SplCreateQueue(SpoolerOf(ComputerOf(call)), &queue));
}

std::string RxSplSetQueue(Call& call) {
    // This comes first because it also attaches the stem that QueueIn reads.
    const std::string name = NameToChange(call);
    const Queue queue = QueueIn(call.stem, kChangedQueue, Within<kLongestDevice>);
    // PRQ_ALL submits all attributes at once, so a script that sets just one element replaces the
    // others with defaults. The null computer name stands for the local computer.
    return Plain(SplSetQueue(nullptr, name.c_str(), &queue, PRQ_ALL));
}

std::string RxSplHoldQueue(Call& call) { return OnQueue(call, SplHoldQueue); }
std::string RxSplReleaseQueue(Call& call) { return OnQueue(call, SplReleaseQueue); }
std::string RxSplPurgeQueue(Call& call) { return OnQueue(call, SplPurgeQueue); }
std::string RxSplDeleteQueue(Call& call) {
    return Plain(SplDeleteQueue(SpoolerOf(ComputerOf(call)), call[1].c_str()));
}

std::string RxSplHoldJob(Call& call) { return OnJob(call, SplHoldJob, call[0]); }
std::string RxSplReleaseJob(Call& call) { return OnJob(call, SplReleaseJob, call[0]); }
std::string RxSplDeleteJob(Call& call) { return OnJob(call, SplDeleteJob, ComputerOf(call)); }

// Changes one property of a job. The arguments are the item, its new value, the computer, the
// queue and the job number.
std::string RxSplSetJob(Call& call) {
    for (const auto& [parameter, item] : kJobItems)
        if (Upper(call[0]) == item.name) {
            PrintJobInfo job;
            // Just this one member is filled, and `parameter` names it to the spooler, so the
            // defaults in the rest of the structure are not applied to the job. "priority" with
            // "150" sets the priority to 99 and passes PRJ_PRIORITY.
            item.field.Set(job, item.parse(call[1]));
            return Plain(
                SplSetJob(SpoolerOf(call[2]), call[3].c_str(), uint32_t(call.Number(4)), &job, parameter));
        }
    // Reached when the item is not in the table; the spooler is then not called.
    return Plain(SPLERR_INVALID_PARAMETER);
}

std::string RxSplCreateDevice(Call& call) {
    // "PrinterName" in the stem replaces the default name.
    const Device device = Read(call.stem, kNewDevice, {.name = kDefaultDevice});
    return Plain(SplCreateDevice(SpoolerOf(ComputerOf(call)), &device));
}

std::string RxSplSetDevice(Call& call) {
    const std::string name = NameToChange(call);
    const Device device = Read(call.stem, kChangedDevice);
    return Plain(SplSetDevice(nullptr, name.c_str(), &device));
}

std::string RxSplDeleteDevice(Call& call) {
    return Plain(SplDeleteDevice(SpoolerOf(ComputerOf(call)), call[1].c_str()));
}

std::string RxSplControlDevice(Call& call) {
    constexpr std::pair<const char*, uint32_t> kControls[] = {{"PRD_DELETE", PRD_DELETE},
                                                              {"PRD_PAUSE", PRD_PAUSE},
                                                              {"PRD_CONT", PRD_CONT},
                                                              {"PRD_RESTART", PRD_RESTART}};
    // Means that no control word matched. It is still passed on, so the spooler decides what code
    // the script gets for an unknown word.
    constexpr uint32_t kNoControl = 100;
    const std::string device = Cut(call.stem.getStemValue("PrintDeviceName"), kLongestDevice);
    uint32_t control = kNoControl;
    // The words are compared exactly, so "prd_pause" does not match.
    for (const auto& [name, code] : kControls)
        if (call.stem.getStemValue("Control") == name) control = code;
    return Plain(SplControlDevice(SpoolerOf(ComputerOf(call)),
                                  device.empty() ? kDefaultDevice : device.c_str(), control));
}

} // namespace lan
