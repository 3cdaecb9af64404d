// Replaces a module or program that is in use. The host keeps the old file for the processes that have loaded
// it, even if it is renamed or deleted. They would crash if its contents were overwritten, so the replacement
// is always a new file.
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/redirector.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/write_place.h"
#include "platform/control/processes/processes.h"

#include <filesystem>

using namespace platform;

namespace {

APIRET CopyOver(const char* from, const char* to) {
    namespace fs = std::filesystem;
    const auto source = HostPath(from), target = HostPath(to);
    if (!source || !target) return ERROR_PATH_NOT_FOUND;
    if (CheckPermission(from, ACCESS_READ) ||
        CheckPermission(to, FileExists(to) ? ACCESS_WRITE : ACCESS_CREATE))
        return ERROR_ACCESS_DENIED;
    if (const int refusal = CheckMedium(to, true)) return ReturnCodeOf(refusal);
    if (AnyDriveIsLimited() && !HasRoom(to, StoredBytes(*source))) return ERROR_DISK_FULL;
    WritePlace place;
    if (const int refusal = FindWritePlace(*target, &place)) return ReturnCodeOf(refusal);
    // The new file gets the permissions of the old one, so a program stays executable.
    std::error_code error, unheeded;
    const fs::file_status old = fs::status(place.Path(), unheeded);
    if (fs::is_other(old)) return ERROR_ACCESS_DENIED;
    const std::string copy = place.Path() + ".new" + std::to_string(CurrentProcess());
    fs::remove(copy, unheeded);
    error.assign(CopyHostFile(*source, copy), std::generic_category());
    if (!error) {
        if (fs::exists(old)) fs::permissions(copy, old.permissions(), error);
        if (!error) fs::rename(copy, place.Path(), error);
    }
    if (error) fs::remove(copy, unheeded);
    return ReturnCodeOf(error.value());
}

} // namespace

APIRET DosReplaceModule(const char* module, const char* replacement, const char* backup) {
    if (!FileExists(module)) return ERROR_FILE_NOT_FOUND;
    if (const APIRET code = backup ? CopyOver(module, backup) : NO_ERROR) return code;
    return CopyOver(replacement ? replacement : module, module);
}
