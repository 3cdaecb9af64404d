// Print devices, jobs and queues as stems, for the functions with codes and for those of the spooler.
// Internal to rexx/lan.
#pragma once

#include "platform/spooler/spooler.h"
#include "rexx/lan/call.h"

namespace lan {

// A computer's name as the spooler takes it, which knows this machine by none. It points into `computer`.
const char* SpoolerOf(Text computer);

std::string DeviceStatus(const Value& status);

void readPrintDevice(StemState& stem, Text computer, Text device);
void readPrintJob(StemState& stem, Text computer, Text queue, uint32_t job);
void readPrintQueue(StemState& stem, Text computer, Text queue);
void listPrintJobs(StemState& stem, Text computer, Text queue);

} // namespace lan
