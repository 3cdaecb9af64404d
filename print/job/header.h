// Writes the comments at the beginning of a print job, which describe the job for spoolers.
// Internal to print.
#pragma once

#include "print/job/survey.h"

namespace print {

void WriteHeader(RTStm* stm, const PDPrintClient& client, const Survey& survey,
                 std::span<const int32_t> pages);

} // namespace print
