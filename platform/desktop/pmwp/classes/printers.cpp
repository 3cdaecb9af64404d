#include "platform/desktop/pmwp/classes/printers.h"

#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/views/user_task.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/spooler/printer.h"

#include <algorithm>
#include <mutex>

using namespace platform::desktop;

namespace {

constexpr char kFilePort[] = "FILE", kUsualDriver[] = "PSCRIPT";

constexpr std::pair<const char*, uint16_t> kTypeKeys[] = {{"APPDEFAULT", PRQ3_TYPE_APPDEFAULT},
                                                          {"PRINTERSPECIFICFORMAT", PRQ3_TYPE_RAW},
                                                          {"PRINTWHILESPOOLING", PRQ3_TYPE_BYPASS}};
constexpr std::pair<const char*, uint16_t PrintQueueInfo::*> kTimeKeys[] = {
    {"QSTARTTIME", &PrintQueueInfo::startTime}, {"QSTOPTIME", &PrintQueueInfo::untilTime}};
constexpr std::pair<const char*, std::string PrintQueueInfo::*> kTextKeys[] = {
    {"SEPARATORFILE", &PrintQueueInfo::separatorFile},
    {"QUEUEDRIVER", &PrintQueueInfo::processor},
    {"PRINTDRIVER", &PrintQueueInfo::driverName}};

// Copies the settings for a queue from a setup string to `queue`. Returns false if there are none.
bool ReadQueueKeys(const SetupString& setup, PrintQueueInfo* queue) {
    bool any = false;
    for (const auto& [keyword, bit] : kTypeKeys)
        if (const auto on = ValueOfWord(kYesOrNo, setup.Value(keyword).value_or("")))
            any = true, queue->type = uint16_t((queue->type & ~bit) | (*on & bit));
    for (const auto& [keyword, time] : kTimeKeys)
        if (unsigned hours, minutes;
            sscanf(setup.Value(keyword).value_or("").c_str(), "%2u:%2u", &hours, &minutes) == 2)
            any = true, queue->*time = uint16_t(hours * 60 + minutes);
    for (const auto& [keyword, text] : kTextKeys)
        if (const auto value = setup.Value(keyword)) any = true, queue->*text = *value;
    if (const auto priority = ValueOfWord("", setup.Value("PRIORITY").value_or("")))
        any = true, queue->priority = uint16_t(std::min(*priority, 0xFFFFu));
    return any;
}

std::optional<std::string> WantedPort(const SetupString& setup) {
    return SameWord(setup.Value("OUTPUTTOFILE").value_or(""), "YES") ? kFilePort : setup.Value("PORTNAME");
}

bool MakeQueue(const PrintQueueInfo& queue, const std::string& port) {
    const PrintDeviceInfo device = {
        .name = queue.name, .logicalAddress = port, .comment = queue.comment, .drivers = queue.driverName};
    const SPLERR made = SplCreateDevice(nullptr, &device);
    if (made && made != SPLERR_DEVICE_EXISTS) return false;
    if (!SplCreateQueue(nullptr, &queue)) return true;
    if (!made) SplDeleteDevice(nullptr, device.name.c_str());
    return false;
}

bool FindDevice(const PrintQueueInfo& queue, PrintDeviceInfo* device) {
    return !SplQueryDeviceOfQueue(nullptr, &queue, device);
}

// Returns the title for the icon of a queue: its comment, or its name if it has no comment. If the queue's
// comment begins with the comment of its device, returns the device's comment, because it is shorter.
std::string TitleOf(const PrintQueueInfo& queue) {
    PrintDeviceInfo device;
    if (FindDevice(queue, &device) && !device.comment.empty() && queue.comment.starts_with(device.comment))
        return device.comment;
    return queue.comment.empty() ? queue.name : queue.comment;
}

bool SetPort(const PrintQueueInfo& queue, const std::string& port) {
    PrintDeviceInfo device;
    if (!FindDevice(queue, &device)) return false;
    return std::exchange(device.logicalAddress, port) == port ||
           !SplSetDevice(nullptr, device.name.c_str(), &device);
}

bool SetUpQueue(const std::string& name, const std::string& title, const SetupString& setup) {
    PrintQueueInfo queue;
    const std::optional<std::string> port = WantedPort(setup);
    if (!setup.Find("QUEUENAME") && !port && !ReadQueueKeys(setup, &queue)) return true;
    if (SplQueryQueue(nullptr, name.c_str(), &queue)) {
        queue = {.name = name, .comment = title, .printers = name, .driverName = kUsualDriver};
        ReadQueueKeys(setup, &queue);
        return MakeQueue(queue, port.value_or(kFilePort));
    }
    if (ReadQueueKeys(setup, &queue) && SplSetQueue(nullptr, name.c_str(), &queue, PRQ_ALL)) return false;
    return !port || SetPort(queue, *port);
}

// Asks the user for the job properties of a queue, and stores them. Returns false if the user has canceled.
bool AskForJobProperties(const std::string& name) {
    PrintQueueInfo queue;
    if (SplQueryQueue(nullptr, name.c_str(), &queue)) return true;
    if (!AskWithinTask([&] {
            return DevPostDeviceModes(&queue.driverData, queue.driverName.c_str(), DPDM_POSTJOBPROP);
        }))
        return false;
    SplSetQueue(nullptr, name.c_str(), &queue, PRQ_DRIVERDATA);
    return true;
}

std::vector<PrintQueueInfo> AllQueues() {
    std::vector<PrintQueueInfo> queues;
    SplEnumQueue(nullptr, &queues);
    return queues;
}

} // namespace

std::string DefaultPrintQueue() {
    const std::vector<PrintQueueInfo> queues = AllQueues();
    const auto found =
        std::ranges::find_if(queues, [](auto& queue) { return queue.type & PRQ3_TYPE_APPDEFAULT; });
    return found != queues.end() ? found->name : queues.empty() ? "" : queues[0].name;
}

std::string WPPrinter::wpQueryQueueName() { return GetText(Record(), kQueueName); }

// Applies a setup string to the object, and then creates or changes the printer's queue as the string says.
// Leaves the queue unchanged if the printer is on another computer.
bool WPPrinter::wpSetup(const SetupString& setup) {
    if (!WPAbstract::wpSetup(setup)) return false;
    const std::string name = wpQueryQueueName();
    return name.empty() || somIsA("WPRPrinter") || SetUpQueue(name, wpQueryTitle(), setup);
}

bool WPPrinter::wpDragOver(WPObject* dragged, uint16_t) {
    WPObject* target = dragged->Target();
    return target && !wpQueryQueueName().empty() && target->wpFilterPopupMenu(WPMENUID_PRINT);
}

bool WPPrinter::wpDrop(WPObject* dragged, uint16_t operation) {
    if (GetNumber(Record(), kAsksBeforePrinting) && !AskForJobProperties(wpQueryQueueName())) return true;
    return wpDragOver(dragged, operation) && dragged->Target()->wpPrintObject(wpQueryQueueName());
}

// Returns the objects in the folder, and creates one for each queue that has none. The object of a missing
// queue is kept for its shadows, but not shown.
std::vector<WPObject*> WPPrinters::wpQueryContent() {
    std::vector<WPObject*> content = WPFolder::wpQueryContent();
    std::vector<PrintQueueInfo> unseen = AllQueues();
    const std::vector<PrintQueueInfo> queues = unseen;
    std::erase_if(content, [&](WPObject* object) {
        auto* printer = dynamic_cast<WPPrinter*>(object);
        if (!printer || printer->somIsA("WPRPrinter")) return false;
        const auto isItsQueue = [&](auto& queue) {
            return SameWord(queue.name, printer->wpQueryQueueName());
        };
        std::erase_if(unseen, isItsQueue);
        return std::ranges::none_of(queues, isItsQueue);
    });
    for (const PrintQueueInfo& queue : unseen) {
        const SetupString setup(SetupString::Key("QUEUENAME", queue.name) + "NODELETE=YES;NOMOVE=YES");
        WPObject* printer = somFindClass("WPPrinter")->wpclsNew(TitleOf(queue), setup, this);
        // If the new object cannot be stored, Commit removes it and returns false.
        if (printer && TheWorkplace().Commit()) content.push_back(printer);
    }
    return content;
}

// The list and its mutex are never destroyed, because threads may still print while the process ends.
static std::mutex& printedMutex = *new std::mutex;
static std::vector<PrintsDocument*>& printed = *new std::vector<PrintsDocument*>;

PrintsDocument::PrintsDocument(const std::string& path) : path_(path) {
    std::lock_guard lock(printedMutex);
    printed.push_back(this);
}

PrintsDocument::~PrintsDocument() {
    std::lock_guard lock(printedMutex);
    std::erase(printed, this);
}

std::string PrintsDocument::Path() const {
    std::lock_guard lock(printedMutex);
    return path_;
}

std::vector<std::string> PrintsDocument::Paths() {
    std::lock_guard lock(printedMutex);
    std::vector<std::string> paths;
    for (const PrintsDocument* one : printed) paths.push_back(one->path_);
    return paths;
}

bool PrintsDocument::Needs(const std::string& path) {
    std::lock_guard lock(printedMutex);
    return std::ranges::any_of(printed, [&](const PrintsDocument* one) { return IsIn(one->path_, path); });
}

void PrintsDocument::Renamed(const std::string& from, const std::string& to) {
    std::lock_guard lock(printedMutex);
    for (PrintsDocument* one : printed)
        if (IsIn(one->path_, from)) one->path_.replace(0, from.size(), to);
}
