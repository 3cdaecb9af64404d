// Converts the settings of a printer to a setup string. The printer's record contains the name of its queue,
// and the spooler provides most settings.
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/keys/key_writer.h"
#include "desktop/tools/deskkit/library.h"
#include "platform/desktop/setup_string.h"
#include "platform/spooler/spooler.h"

using namespace deskkit;

namespace {

// Whether a call of the spooler has succeeded. Shows a message if it has failed, except if there is no
// queue or device with this name.
bool Answered(SPLERR error, const char* call) {
    if (error && error != SPLERR_NO_QUEUE && error != SPLERR_NO_DEVICE && error != SPLERR_INVALID_NAME)
        MessageBox("DESKKIT", "%s returned %d", call, int(error));
    return !error;
}

bool QueryPrintQueue(const std::string& name, PrintQueueInfo* queue) {
    return Answered(SplQueryQueue(nullptr, name.c_str(), queue), "SplQueryQueue");
}

bool QueryPrinterDevice(const PrintQueueInfo& queue, PrintDeviceInfo* device) {
    return Answered(SplQueryDeviceOfQueue(nullptr, &queue, device), "SplQueryDevice");
}

std::string TimeOfDay(int minutes) { return desktools::Format("%2.2d:%2.2d", minutes / 60, minutes % 60); }

void WriteQueue(KeyWriter& keys, const PrintQueueInfo& queue) {
    keys.Switch("APPDEFAULT", queue.type & PRQ3_TYPE_APPDEFAULT);
    keys.Switch("PRINTERSPECIFICFORMAT", queue.type & PRQ3_TYPE_RAW);
    keys.Switch("PRINTWHILESPOOLING", queue.type & PRQ3_TYPE_BYPASS);
    keys.Key("QSTARTTIME", TimeOfDay(queue.startTime));
    keys.Key("QSTOPTIME", TimeOfDay(queue.untilTime));
    keys.KeyIfNotEmpty("SEPARATORFILE", queue.separatorFile);
    keys.KeyIfNotEmpty("QUEUEDRIVER", queue.processor);
    keys.KeyIfNotEmpty("PRINTDRIVER", queue.driverName);
    keys.Number("PRIORITY", queue.priority);

    PrintDeviceInfo device;
    if (queue.printers.empty() || !QueryPrinterDevice(queue, &device)) return;
    const bool toFile = platform::desktop::SameWord(device.logicalAddress, "FILE");
    keys.Switch("OUTPUTTOFILE", toFile);
    if (!toFile) keys.Key("PORTNAME", device.logicalAddress);
}

} // namespace

void GetPrintDestOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    enum { kQueueTag = 3, kRemoteTag = 5, kJobDialogTag = 9, kRemoteQueueTag = 13, kNameSize = 128 };
    KeyWriter keys(setup, block);
    const bool isRemote = !block.Find(kQueueTag) && block.Find(kRemoteTag);
    const std::string name = keys.Text(isRemote ? kRemoteQueueTag : kQueueTag, kNameSize).value_or("");
    if (name.empty()) return;
    keys.Key("QUEUENAME", name);
    keys.Switch("JOBDIALOGBEFOREPRINT", keys.Long(kJobDialogTag));
    if (PrintQueueInfo queue; QueryPrintQueue(name, &queue)) WriteQueue(keys, queue);
}
