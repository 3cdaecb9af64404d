// The two printer drivers, which write the data of a job.
// Internal to platform/spooler.
#pragma once

#include "platform/spooler/job_file.h"
#include "platform/spooler/settings.h"
#include "platform/windows/controls/system_texts.h"
#include "platform/windows/drawing/surface.h"

namespace platform::spooler {

// Writes the data of one job in the format of a printer driver. Functions that the driver does not support
// throw a JobError.
class JobWriter {
public:
    virtual ~JobWriter() = default;
    virtual void RawData(std::string_view) { throw JobError(SystemText(kTextNoPostScript)); }
    virtual void Page(const Pixels&) { throw JobError(SystemText(kTextOnlyPostScript)); }
    virtual void End() = 0;
};

std::unique_ptr<JobWriter> NewPostScriptWriter(JobFile& file, const Settings& settings);
std::unique_ptr<JobWriter> NewRasterWriter(JobFile& file, const Settings& settings);

} // namespace platform::spooler
