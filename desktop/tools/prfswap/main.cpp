// prfswap: replaces the desktop's user and system profile by another pair while the desktop is running. See
// docs/desktop-tools.md.
//
// First, the shell is restarted with the new profiles. Then the old ones are renamed, and copies of the new
// ones get their names. Finally, the shell is restarted with these copies. So it always has a complete pair
// of profiles.
#include "desktop/tools/common/numbered_pair.h"
#include "desktop/tools/common/whole_profile.h"
#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/desktop/reset.h"
#include "platform/ipc/semaphores.h"

#include <csignal>
#include <filesystem>

using namespace desktools;
using namespace platform;

namespace {

constexpr char kExplanation[] = "This program will replace OS2.INI and OS2SYS.INI in the \\OS2 directory\n"
                                "with a version of these files in the specified directory.\n\n"
                                "It will do so by restarting the workplace shell two times. The first time\n"
                                "the workplace shell will be restarted with the new ini's.\n"
                                "The original ini's will be renamed and the new ini's will be copied to \n"
                                "the \\OS2 directory.\n"
                                "Then the workplace shell will be restarted with the copied ini's in the \n"
                                "\\OS2 directory.\n\n"
                                "WARNING: Make sure you have closed *ALL* applications before replacing the\n"
                                "         ini's!\n";

using Pair = ProfilePair;
using Backups = std::array<std::string, 3>; // both profiles and the extended attributes

// Copies a profile with its modification time, and flushes the copy to the disk. If copying or flushing
// fails, deletes the copy.
//
// The copy is never write-protected, even if the original is, for example in a protected backup. Otherwise
// the desktop could not save anything from then on.
APIRET CopyProfile(const std::string& source, const std::string& target) {
    namespace fs = std::filesystem;
    std::error_code error;
    APIRET code = DosCopy(source.c_str(), target.c_str(), DCPY_EXISTING);
    if (!code) fs::permissions(*HostPath(target), fs::perms::owner_write, fs::perm_options::add, error);
    if (FileHandle file = 0; !code && OpenFile(target, Access::Read, &file) == 0) {
        if (const int failure = FlushFile(file)) code = ReturnCodeOf(failure);
        CloseFile(file);
    }
    if (code) return RemoveFile(target), code;
    const auto date = fs::last_write_time(*HostPath(source), error);
    if (!error) fs::last_write_time(*HostPath(target), date, error);
    return NO_ERROR;
}

bool Reset(const Pair& pair) {
    const PRFPROFILE profiles = {pair[0], pair[1]};
    const bool done = PrfReset(&profiles);
    Print(done ? "Done\n" : "Error while resetting profile\n");
    return done;
}

bool Succeeded(APIRET code) {
    if (code) Print("\aSYS%4.4u\n", code);
    return !code;
}

bool Undone(APIRET code) {
    if (code) Print("Failed, returncode %d\n", code);
    return !code;
}

// Makes the program ignore signals that would end it. While the profiles are being replaced, the shell
// temporarily uses the new ones in the folder that the user has specified. If the program ended then, the
// shell would keep using this folder, which the user may delete.
void IgnoreInterruptions() {
    for (int signal : {SIGINT, SIGQUIT, SIGTERM, SIGHUP, SIGPIPE}) std::signal(signal, SIG_IGN);
}

class Swap {
public:
    Swap(Pair fresh, Pair current, Backups backup) : fresh_(fresh), current_(current), backup_(backup) {}

    // Replaces the old profiles by copies of the new ones, and restarts the shell with these copies. The
    // shell must already be using the new profiles. Returns false at the first failure. The caller must then
    // call Undo.
    bool Run() {
        for (; renamed_ < current_.size(); renamed_++) {
            Print("Renaming original %s to %s\n", current_[renamed_].c_str(), backup_[renamed_].c_str());
            if (!Succeeded(Rename(current_[renamed_], backup_[renamed_]))) return false;
        }
        for (; copied_ < current_.size(); copied_++) {
            Print("Copying %s to %s..", fresh_[copied_].c_str(), current_[copied_].c_str());
            if (!Succeeded(CopyProfile(fresh_[copied_], current_[copied_]))) return false;
            Print("OK\n");
        }
        return MoveBack();
    }

    void Undo() {
        Print("\n\aTrying to revert all changes....\n");
        while (copied_ > 0) {
            Print("Removing new %s\n", current_[--copied_].c_str());
            if (!Undone(DosDelete(current_[copied_].c_str()))) return;
        }
        while (renamed_ > 0) {
            renamed_--;
            Print("Renaming %s to %s\n", backup_[renamed_].c_str(), current_[renamed_].c_str());
            if (!Undone(Rename(backup_[renamed_], current_[renamed_]))) return;
        }
        if (!MoveBack()) return;
        RemoveFile(backup_.back());
        Print("All changes reverted with succes!\n");
    }

private:
    // Renames a file. Succeeds even if its extended attributes could not be moved.
    static APIRET Rename(const std::string& from, const std::string& to) {
        const APIRET code = DosMove(from.c_str(), to.c_str());
        return !FileExists(from) && FileExists(to) ? APIRET(NO_ERROR) : code;
    }

    bool MoveBack() {
        Print("Resetting ini-files location back to original location...");
        return Reset(current_);
    }

    const Pair fresh_, current_;
    const Backups backup_;
    size_t renamed_ = 0, copied_ = 0;
};

ExitCode ReplaceProfiles(const std::string& given, bool answersYes) {
    std::string directory = FullPath(given);
    if (!HostPath(directory)) return Fail("Error: Unable to locate %s\n", given.c_str());
    if (!directory.ends_with('\\')) directory += '\\';
    const Pair fresh = {directory + "OS2.INI", directory + "OS2SYS.INI"};
    for (const std::string& path : fresh)
        if (const HINI profile = OpenWholeProfile(path); !profile || !PrfCloseProfile(profile))
            return Fail("Unable to access %s\n", path.c_str());

    // Only one PRFSWAP can run at a time. For a moment, the shell uses the new profiles in the folder that
    // the user has specified. A second PRFSWAP would take them for the original ones. The mutex exists until
    // the process ends.
    HMTX mutex = 0;
    if (DosCreateMutexSem("\\SEM32\\PRFSWAP", &mutex, DC_SEM_SHARED, false) == ERROR_DUPLICATE_NAME)
        return Fail("Error: PRFSWAP is already running. Please wait until it has finished!\n");

    PRFPROFILE inUse;
    if (!PrfQueryProfile(&inUse)) return Fail("Error while retrieving current profile info!\n");
    const Pair current = {inUse.userName, inUse.systemName};
    if (SameFile(fresh[0], current[0]) || SameFile(fresh[1], current[1]))
        return Fail("Error: New ini-files should not be current ini-files!\n");
    const std::optional<Backups> backup =
        FreeNumberedNames<3>({current[0], current[1], AttributeFiles().front()});
    if (!backup)
        return Fail(
            "Error: unable to construct backup names.\nAll numeric extensions are in use! (.001-.999)\n");
    if (!answersYes) {
        Print("New ini's found in %s\nPress [Y] to proceed\n", directory.c_str());
        if (!KeyIsYes()) return kExitFailed;
    }

    const APIRET code = BackUpAttributes(backup->back());
    if (code && code != ERROR_FILE_NOT_FOUND)
        return Fail("Error: unable to create %s (SYS%4.4u)\n", backup->back().c_str(), code);

    if (!AnnounceForeignObjects()) return kExitFailed;
    IgnoreInterruptions();
    Print("Resetting ini-files location to %s ...", directory.c_str());
    if (!Reset(fresh)) return kExitFailed;
    Swap swap(fresh, current, *backup);
    if (swap.Run()) return kExitDone;
    swap.Undo();
    return kExitFailed;
}

} // namespace

int main(int count, char** words) {
    std::vector<Argument> arguments = Arguments(count, words);
    const bool answersYes = std::erase_if(arguments, [](auto& word) { return word.IsSwitch('Y'); });
    Print("PRFSWAP version 1.1 (%s)\n\n%s", "Sep  3 1999", answersYes ? "" : kExplanation);
    if (arguments.empty()) return Fail("USAGE: PRFSWAP location_of_new_inis [/y]\n");
    return ReplaceProfiles(arguments[0].UpperPath(), answersYes);
}
