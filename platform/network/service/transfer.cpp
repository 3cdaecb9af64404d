// Copies and moves files, which can be on shares, with the caller's rights.
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/whole_file.h"
#include "platform/network/service/shared.h"

#include <filesystem>
#include <set>
#include <sys/stat.h>

namespace platform::network {

namespace {

struct Step {
    std::string from, to;
    bool appends;
};

void Permit(Text path, uint16_t permissions) {
    Require(HostPath(path).has_value(), ERROR_PATH_NOT_FOUND);
    if (const std::optional<RemotePath> remote = AsRemotePath(path))
        Check(ReturnCodeOf(NetRedirector()->Permit(*remote, permissions)));
}

struct stat StatusOf(Text path) {
    struct stat status = {};
    stat(HostPath(path).value_or("").c_str(), &status);
    return status;
}

uint64_t SizeOf(Text path) { return uint64_t(StatusOf(path).st_size); }

std::vector<Step> Plan(const Transfer& transfer, bool moves) {
    Require(HostPath(ParentOf(transfer.source) + '\\') && HostPath(transfer.target), ERROR_PATH_NOT_FOUND);
    const Names names = FindFiles(transfer.source);
    const bool intoFolder = KindOfFile(transfer.target) == FileKind::Folder;
    Require(!names.empty(), ERROR_FILE_NOT_FOUND);
    Require(intoFolder ? !(transfer.flags & REM_MUST_BE_FILE) : names.size() == 1, ERROR_INVALID_PARAMETER);

    const std::string folder = transfer.source.substr(0, transfer.source.find_last_of("\\/:") + 1);
    std::vector<Step> steps;
    uint64_t growth = 0;
    for (Text name : names) {
        Step step = {folder + name, intoFolder ? transfer.target + '\\' + name : transfer.target};
        const bool exists = FileExists(step.to);
        step.appends = exists && (transfer.openFlags & REM_OPEN_APPEND);
        Permit(step.from, ACCESS_READ | (moves ? ACCESS_DELETE : 0));
        Permit(step.to, exists ? ACCESS_WRITE : ACCESS_CREATE);
        Require(exists || (transfer.openFlags & REM_OPEN_CREATE), ERROR_FILE_NOT_FOUND);
        Require(!exists || (transfer.openFlags & (REM_OPEN_APPEND | REM_OPEN_OVERWRITE)), ERROR_FILE_EXISTS);
        Require(!SameFile(step.from, step.to) && KindOfFile(step.to) != FileKind::Folder,
                ERROR_ACCESS_DENIED);
        growth += SizeOf(step.from) - (step.appends ? 0 : std::min(SizeOf(step.from), SizeOf(step.to)));
        steps.push_back(step);
    }
    const std::optional<RemotePath> remote = AsRemotePath(transfer.target);
    Require(!remote || NetRedirector()->HasRoom(*remote, growth), ERROR_DISK_FULL);
    return steps;
}

void Copy(const Step& step) {
    constexpr size_t kMostAppended = size_t(1) << 30;
    if (!step.appends) return Check(DosCopy(step.from.c_str(), step.to.c_str(), DCPY_EXISTING));
    std::string bytes;
    Check(ReturnCodeOf(ReadWholeFile(step.from, kMostAppended, &bytes)));
    Check(ReturnCodeOf(AppendToFile(step.to, bytes)));
}

// Moves a file. If it has to be copied, the original is deleted only if nobody has changed it meanwhile. If
// `step` names a link, copies the file to which the link leads. A copy of the link would lead nowhere if that
// file is moved next.
void Move(const Step& step) {
    std::error_code error;
    const bool isLink = std::filesystem::is_symlink(HostPath(step.from).value_or(""), error);
    if (!isLink && !FileExists(step.to)) return Check(DosMove(step.from.c_str(), step.to.c_str()));
    const struct stat before = StatusOf(step.from);
    Copy(step);
    const struct stat now = StatusOf(step.from);
    Require(now.st_size == before.st_size && now.st_mtim.tv_sec == before.st_mtim.tv_sec &&
                now.st_mtim.tv_nsec == before.st_mtim.tv_nsec,
            ERROR_ACCESS_DENIED);
    Check(DosDelete(step.from.c_str()));
}

// Copies or moves files. The database is not locked meanwhile, because a transfer can take a long time.
APIRET Carry(const Transfer& transfer, bool moves, uint16_t* count) {
    *count = 0;
    try {
        Check(Ask("", [](Store&) {}));
        std::set<std::string> targets;
        bool areAllDone = true;
        for (const Step& step : Plan(transfer, moves)) {
            // On the host, the names of two files can differ only in case. At the target, the second file
            // must not replace the first.
            const bool isFree = targets.insert(Upper(step.to)).second || step.appends;
            areAllDone = areAllDone && isFree;
            if (!isFree) continue;
            moves ? Move(step) : Copy(step);
            ++*count;
        }
        return areAllDone ? NO_ERROR : ERROR_FILE_EXISTS;
    } catch (const Refusal& refusal) {
        return refusal.code;
    }
}

} // namespace

APIRET NetRemoteCopy(const Transfer& transfer, uint16_t* count) { return Carry(transfer, false, count); }
APIRET NetRemoteMove(const Transfer& transfer, uint16_t* count) { return Carry(transfer, true, count); }

} // namespace platform::network
