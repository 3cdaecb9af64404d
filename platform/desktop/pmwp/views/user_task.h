// What the user has asked for, with one object or with thousands: one task, with one window and one message.
//
// If it takes longer than a moment, the shell's windows work meanwhile, and one of them shows the progress
// and can cancel the rest. At the end one message names what has failed.
//
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/workplace/seen_files.h"
#include "platform/desktop/setup_string.h"
#include "platform/windows/types.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class Startable;
class WPFileSystem;
class WPObject;

namespace platform::desktop {

struct Chore {
    TextId name;    // with the title of an object, while it is being done; none shows the title alone
    TextId failure; // with the titles of those for which it has failed
    // For a chore that starts a program for each object. If these are many, the user is asked first, and they
    // start slowly enough to be canceled.
    TextId question = {};
};
inline constexpr Chore kPrinting = {kTextPrinting, kTextCannotPrint, kTextConfirmPrintMany};

// Calls `work` for each object, which returns false if it fails. A chore within another one is a part of it.
void DoForUser(const std::vector<WPObject*>& objects, HWND owner, const Chore& chore,
               const std::function<bool(WPObject*)>& work);

// Files that the user waits for. The constructor waits until their drives have answered, while the shell's
// windows work. Then these are asked for the true state as long as this exists. False if the user has
// canceled the wait.
class AwaitedFiles {
public:
    AwaitedFiles(WPObject* object, const std::vector<std::string>& paths, TextId what = {});
    explicit operator bool() const { return awaiting_.has_value(); }

private:
    std::optional<Awaiting> awaiting_;
};
Startable* ProgramFor(WPObject* target); // that opens it, or itself if it is one; null if there is none
std::vector<std::string> PathsToOpen(WPObject* object);
std::vector<std::string> PathsToChange(WPObject* object); // none of a shadow
std::vector<std::string> PathsIn(const SetupString& setup);

// Runs a dialog that belongs to the work. What the user does in other windows meanwhile is not a part of the
// task.
bool AskWithinTask(const std::function<bool()>& dialog);

// Does work on the files of an object, as a part of the task that is under way. `target` is the path that
// they get, or their own. When this returns, anything may have changed, but an object stays in memory. After
// a failure the last error is the code of the work, or kWorkHalfDone.
using FileWork = std::function<APIRET(FileProgress*)>;
bool WorkOnFiles(TextId what, WPFileSystem* object, const std::string& target, const FileWork& work);
std::vector<FileProgress::Trouble> TakeTroubles(); // what the works since the last call could not copy
bool IsNeededByTask(WPObject* object);             // which still has to copy, move, print or open it
bool IsWorking();                                  // long enough for a window
// Whether a task is under way that the user has not canceled, or the message at its end is open. Any thread
// can call this.
bool HasUnfinishedTask();
std::string RunningWork(); // such as: Copying "Letters"; empty if there is none

// These say it at once, or at the end of the task that is under way.
void Tell(HWND owner, const std::string& warning);
void Complain(HWND owner, TextId text, WPObject* object);

} // namespace platform::desktop
