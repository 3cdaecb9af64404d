// Writes the properties of print devices, jobs and queues to a stem.
// Internal to rexx/lan.
#pragma once

#include "platform/spooler/spooler.h"
#include "rexx/lan/call.h"

namespace lan {

// Returns the first argument for functions such as SplEnumQueue: null if `computer` is empty or this machine,
// otherwise a pointer to the text of `computer`.
const char* SpoolerOf(Text computer);

std::string DeviceStatus(const Value& status);

void readPrintDevice(StemState& stem, Text computer, Text device);
void readPrintJob(StemState& stem, Text computer, Text queue, uint32_t job);
void readPrintQueue(StemState& stem, Text computer, Text queue);
void listPrintJobs(StemState& stem, Text computer, Text queue);

} // namespace lan
