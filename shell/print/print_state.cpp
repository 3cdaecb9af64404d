/*
 * Looks up the print queue for a job and opens a device context for it. RefreshQueues must succeed
 * before Queue is called, because Queue takes an element of the list without checking that there
 * is one. The user's choice is kept as a name and looked up again in Queue, so it survives a new
 * list, while the default is an index that is valid only for the list it was computed from.
 */
#include "shell/print/print_state.h"

#include "platform/control/text/code_page.h"
#include "platform/profile/profile.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/system_texts.h"
#include "shell/language.h"
#include "shell/utilities.h"

#include <algorithm>
#include <strings.h>

namespace shell {

namespace {

std::string DefaultQueueName() {
    char name[65];
    PrfQueryProfileString(HINI_PROFILE, "PM_SPOOLER", "QUEUE", "", name, sizeof name);
    const std::string text = name;
    // The entry may hold more text after a semicolon: "FILES;" gives "FILES". Without a semicolon,
    // `find` returns npos and the whole text is the name.
    return text.substr(0, text.find(';'));
}

} // namespace

bool PrintState::RefreshQueues() {
    const bool isSpoolerUsable = SplEnumQueue(nullptr, &queues) == SPLERR_NONE;
    if (!isSpoolerUsable) queues.clear();
    const PrintQueueInfo* standard = FindQueue(DefaultQueueName());
    // Subtracting the start of the array turns the pointer into an index. An unknown default name
    // gives 0, the first queue.
    defaultQueue = standard ? size_t(standard - queues.data()) : 0;
    if (!FindQueue(chosenQueue)) chosenQueue.clear();
    if (!isSpoolerUsable)
        WvAlert(platform::DataFolderProblem().c_str(), 0, MB_OK | MB_ERROR);
    else if (queues.empty())
        PrintAlert(kTextNoQueue, 0);
    return !queues.empty();
}

PrintQueueInfo* PrintState::FindQueue(const std::string& name) {
    const auto found = std::ranges::find_if(queues, [&](const PrintQueueInfo& queue) {
        // Names match regardless of case. The returned pointer refers into `queues`, so it must
        // not be kept across RefreshQueues.
        return strcasecmp(queue.name.c_str(), name.c_str()) == 0;
    });
    return found == queues.end() ? nullptr : &*found;
}

PrintQueueInfo& PrintState::Queue() {
    PrintQueueInfo* chosen = FindQueue(chosenQueue);
    return chosen ? *chosen : queues[defaultQueue];
}

const std::string& NameForUser(const PrintQueueInfo& queue) {
    return queue.comment.empty() ? queue.name : queue.comment;
}

bool IsPostScriptQueue(const PrintQueueInfo& queue) {
    const DEVOPENSTRUC open = {queue.name, queue.driverName, queue.driverData};
    const HDC device = DevOpenPrinterDC(OD_INFO, &open);
    // A queue whose driver cannot be opened counts as not PostScript.
    if (!device) return false;
    const bool isPostScript = DevQueryCaps(device, CAPS_TECHNOLOGY) == CAPS_TECH_POSTSCRIPT;
    DevCloseDC(device);
    return isPostScript;
}

bool CheckQueue(const PrintQueueInfo& queue, HWND owner) {
    PrintQueueInfo now;
    const SPLERR error = SplQueryQueue(nullptr, queue.name.c_str(), &now);
    if (error == SPLERR_NO_QUEUE)
        PrintAlert(kTextPrinterUnreachable, owner);
    else if (error) // for example, the disk is full
        WvAlert(platform::DataFolderProblem().c_str(), owner, MB_OK | MB_ERROR);
    return error == SPLERR_NONE;
}

bool MakesFiles(const PrintQueueInfo& queue) {
    PrintDeviceInfo device;
    return SplQueryDeviceOfQueue(nullptr, &queue, &device) == SPLERR_NONE && device.logicalAddress == "FILE";
}

HDC OpenPrinterDC(PrintState& state) {
    const PrintQueueInfo& queue = state.Queue();
    const bool isPdfFile = state.toFile && platform::Upper(state.outputPath).ends_with(".PDF");
    // With three copies, the processor gets "COP=3 " followed by the queue's own parameters.
    const DEVOPENSTRUC open = {
        .logicalAddress = state.toFile ? state.outputPath : queue.name,
        .driverName = isPdfFile ? "RASTER" : queue.driverName, // RASTER writes PDF files
        .driverData = queue.driverData,
        .processor = queue.processor,
        .processorParameters = "COP=" + std::to_string(state.copies) + " " + queue.parameters,
    };
    return DevOpenPrinterDC(state.toFile ? OD_DIRECT : OD_QUEUED, &open);
}

void PrintAlert(TextId text, HWND owner, const std::string& detail) {
    WvAlert((Text(text) + (detail.empty() ? "" : "\n\n" + detail)).c_str(), owner, MB_OK | MB_ERROR);
}

} // namespace shell
