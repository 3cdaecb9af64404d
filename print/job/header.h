// Writes the comments for spoolers at the beginning of a job.
// Internal to print.
#pragma once

#include "print/job/survey.h"

namespace print {

void WriteHeader(RTStm* stm, const PDPrintClient& client, const Survey& survey,
                 std::span<const int32_t> pages);

} // namespace print
