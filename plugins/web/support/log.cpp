/*
 * Writes the debug log. The handle `logFile` is also the switch: while it is 0, PlugSupLogPrintf
 * and PlugSupCloseLog do nothing, so callers needn't ask whether logging is on.
 */
#include "plugins/web/support/log.h"

#include "platform/control/files/files.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/preferences.h"

#include <utility>

namespace {

constexpr size_t kLongestEntry = 1024;

platform::FileHandle logFile = 0;

} // namespace

bool PlugSupIsDebug() { return PlugSupPrefs(kPlugSupGeneral).Flag("Debug", false); }

std::string PlugSupModulePath(std::string_view name) {
    std::string path = PlugSupSplitPath(platform::ModulePath(gPlugIn.module)).directory;
    return name.empty() ? path : path.append("\\").append(name);
}

void PlugSupOpenLog() {
    if (logFile || !PlugSupIsDebug()) return;
    const std::string path = PlugSupModulePath(std::string(kPlugIn.name) + ".log");
    if (platform::OpenFile(path, platform::Access::Create, &logFile) != 0) return;
    // Drops what an existing file still holds from the previous run.
    platform::SetFileLength(logFile, 0);
    PlugSupLogPrintf("*** Starting Log at %s\n", {PlugSupTimeStamp()});
}

void PlugSupCloseLog() {
    if (!logFile) return;
    // Must come before the handle is set to 0, or the line would not be written.
    PlugSupLogPrintf("*** Closing Log at %s\n", {PlugSupTimeStamp()});
    platform::CloseFile(std::exchange(logFile, 0));
}

void PlugSupLogPrintf(std::string_view format, std::initializer_list<PlugSupArgument> arguments) {
    if (!logFile) return;
    // A longer entry is cut to 1024 bytes and so loses its line feed too.
    const std::string text = PlugSupFormat(format, arguments).substr(0, kLongestEntry);
    size_t done = 0;
    platform::WriteFile(logFile, text.data(), text.size(), &done);
}
