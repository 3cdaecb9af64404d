// Remembers what remote drives have told about their files and folders.
//
// A thread that asks a remote drive can wait for minutes. So another thread asks for everything that the
// desktop shows of an object, and the answer is remembered. The class Awaiting determines how long the
// desktop waits for a new answer:
// - If the user is waiting for a task with files on this drive, the desktop waits until the drive answers.
// - If nobody is waiting, the desktop waits for at most 0.1 s, and then uses the remembered answer.
// - In all other cases, the desktop waits for up to 3 s, and then uses the remembered answer.
//
// A shell without windows always waits until the drive answers. But LookAtContents never waits for more than
// 0.1 s. Files on the drives of this machine are read directly.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/attributes/file_kind.h"
#include "platform/control/files/remote_drives.h"
#include "platform/control/files/volumes.h"

#include <ctime>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace platform::desktop {

struct SeenFile {
    std::string path; // spelled as ObjectPath returns it; empty if there is no such file
    FileKind kind = FileKind::None;
    std::map<std::string, std::string> attributes; // those that objects use
    std::optional<int64_t> size;                   // none for a folder
    std::optional<time_t> changed;
};

// Fills in the size and the date of the file.
void DescribeStatus(const std::string& hostPath, SeenFile* file);

struct SeenFolder {
    bool isThere = false, isReadable = false;
    std::optional<uint64_t> freeBytes; // only for the root folder of a drive
    std::vector<SeenFile> files;
};

bool IsOnRemoteDrive(const std::string& path);

// These functions return what is known about a file or folder on a remote drive, or null if the drive has
// never answered.
std::shared_ptr<const SeenFile> LookAtFile(const std::string& path);
std::shared_ptr<const SeenFolder> LookAtFolder(const std::string& path);

// The state of a folder on any drive. StateOfFolder returns nothing if the drive has never answered.
struct FolderState {
    bool isThere, isReadable;
    std::optional<uint64_t> freeBytes;
};
std::optional<FolderState> StateOfFolder(const std::string& path);
// Returns the numbers that identify a file (see IdentityOfFile). If a remote drive does not answer in time,
// returns the last known numbers. Returns nothing if the drive has never answered.
std::optional<std::vector<int64_t>> LookAtIdentity(const std::string& path);
// Returns the contents of a picture file, or an empty text if it cannot be read or has more than `most`
// bytes. Returns nothing if the drive has never answered.
std::optional<std::string> LookAtContents(const std::string& path, size_t most);
// Returns the properties of a drive, or nothing if there is no such drive or it has never answered.
std::optional<Volume> VolumeOfDrive(char letter);

// Marks everything that is remembered about files on remote drives as outdated. When the desktop shows such a
// file the next time, it asks the drive again.
void LookAgain();

// While an Awaiting object exists, it determines how long the desktop waits for answers from remote drives.
class Awaiting {
public:
    // Declares that the user is waiting for a task with the files in `paths`. The desktop then waits without
    // a limit for answers from the drives of these files. So first make sure that the drives answer, for
    // example with WhenDriveAnswers.
    explicit Awaiting(const std::vector<std::string>& paths);
    // Declares that the user is not waiting for any files, even if there are earlier Awaiting objects. The
    // desktop then waits for at most 0.1 s for an answer from a remote drive. But a shell without windows
    // still waits until the drive answers. Use this where the desktop must not wait for long, for example
    // while a window is painted.
    Awaiting();
    ~Awaiting();
    Awaiting(const Awaiting&) = delete;

private:
    const std::optional<std::set<std::string>> before_;
};

// Calls `answered` on another thread as soon as the drive of `path` has answered. Returns false without
// calling `answered` if the drive belongs to this machine.
bool WhenDriveAnswers(const std::string& path, std::function<void()> answered,
                      Patience patience = Patience::Later);
// Calls `listed` on another thread as soon as the drive has told which files are in the folder `path`.
// Returns false without calling `listed` if the drive belongs to this machine.
bool WhenFolderIsListed(const std::string& path, std::function<void()> listed);
bool AnswersSoon(const std::string& path); // within 3 s; always true for a drive of this machine

} // namespace platform::desktop
