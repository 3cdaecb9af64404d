// What remote drives have last said about files and folders.
//
// The desktop shows many files by itself, and while a drive does not answer, whoever asks it waits, often for
// minutes. So all that the objects of a remote drive show is asked in one step, on another thread, and kept.
// What the user has just asked for waits for the true answer (`Awaiting`), and so does a shell without
// windows. Code that shows something by itself declares that nobody waits. Code that declares nothing waits
// for up to 3 s, so it can be slow, but not wrong. Files on the drives of this machine are asked directly,
// and nothing here is used.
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
    std::string path; // as ObjectPath has it. Empty if there is no such file
    FileKind kind = FileKind::None;
    std::map<std::string, std::string> attributes; // all that objects use
    std::optional<int64_t> size;                   // none for a folder
    std::optional<time_t> changed;
};

void DescribeStatus(const std::string& hostPath, SeenFile* file); // its size and date

struct SeenFolder {
    bool isThere = false, isReadable = false;
    std::optional<uint64_t> freeBytes; // at the top of a drive
    std::vector<SeenFile> files;
};

bool IsOnRemoteDrive(const std::string& path);

// For paths on remote drives. Null if the drive has never answered.
std::shared_ptr<const SeenFile> LookAtFile(const std::string& path);
std::shared_ptr<const SeenFolder> LookAtFolder(const std::string& path);

// For any folder. Nothing if its drive has never answered.
struct FolderState {
    bool isThere, isReadable;
    std::optional<uint64_t> freeBytes;
};
std::optional<FolderState> StateOfFolder(const std::string& path);
// Tells a file from a later one of the same name (IdentityOfFile). Nothing if the drive has never answered.
std::optional<std::vector<int64_t>> LookAtIdentity(const std::string& path);
std::optional<std::string> LookAtContents(const std::string& path, size_t most); // of a picture
std::optional<Volume> VolumeOfDrive(char letter); // nothing if there is none, or it has never answered

// From now on, drives are asked again for what is shown.
void LookAgain();

// While one exists, the user waits for what is being done with some files. Then their drives, which must have
// answered before, are asked for the true state. Without paths nobody waits, even if others exist: so for all
// that is painted or refreshed, and for messages that are handled during a task.
class Awaiting {
public:
    explicit Awaiting(const std::vector<std::string>& paths);
    Awaiting();
    ~Awaiting();
    Awaiting(const Awaiting&) = delete;

private:
    const std::optional<std::set<std::string>> before_;
};

// Calls `answered` on another thread when the drive of a path has certainly answered. Returns false if it is
// one of this machine, and does not call it then.
bool WhenDriveAnswers(const std::string& path, std::function<void()> answered,
                      Patience patience = Patience::Later);
// The same when its drive has told what is in a folder.
bool WhenFolderIsListed(const std::string& path, std::function<void()> listed);
bool AnswersSoon(const std::string& path); // within 3 s; true for a drive of this machine

} // namespace platform::desktop
