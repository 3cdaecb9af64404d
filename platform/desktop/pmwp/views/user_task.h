// Runs the work that the user has started on one object or on thousands. All of it is one task.
//
// If a task takes longer than 0.3 s, the shell's windows handle messages meanwhile, and a progress window
// appears, in which the user can cancel the rest. When the task ends, one message reports all failures.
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

// The texts for one kind of work, such as printing.
struct TaskTexts {
    // The text in the progress window. The title of the object on which the task is working is inserted into
    // this text. If `name` is 0, the window shows only the title. If the work calls WorkOnFiles, the text of
    // that call replaces this one.
    TextId name;
    // The message about the objects for which the work has failed.
    TextId failure;
    // The question that the user must confirm if there are more than 10 objects. Set only for work that can
    // start a program for each object. After the user has confirmed, there is a short pause after each
    // object, in which the user can cancel the rest.
    TextId question = {};
};
inline constexpr TaskTexts kPrinting = {kTextPrinting, kTextCannotPrint, kTextConfirmPrintMany};

// Calls `work` for each object until the user cancels the task. Deleted objects are skipped. If `work`
// returns false, it has failed for this object, and the task continues with the next one. When the task ends,
// a message box reports all failures. `owner` is the owner window for message boxes. If `work` calls
// DoForUser again, that belongs to the same task.
void DoForUser(const std::vector<WPObject*>& objects, HWND owner, const TaskTexts& texts,
               const std::function<bool(WPObject*)>& work);

// Waits for the drives of files that the user needs now. While an AwaitedFiles object exists, the shell waits
// for answers from these drives, and does not use outdated cached data about the files.
class AwaitedFiles {
public:
    // Returns when the drives of all `paths` have answered, or when the user has canceled the wait. The
    // shell's windows handle messages meanwhile. If this call is not part of a task, the progress window
    // shows the text `what`, with the title of `object` inserted. `object` may be null.
    AwaitedFiles(WPObject* object, const std::vector<std::string>& paths, TextId what = {});
    // Returns false if the user has canceled the wait.
    explicit operator bool() const { return awaiting_.has_value(); }

private:
    std::optional<Awaiting> awaiting_;
};

// Returns `target` itself if it is a program, otherwise the program that opens it, or null.
Startable* ProgramFor(WPObject* target);

// Returns the paths that are needed to open `object`: its file or drive, the program that opens it, and that
// program's working folder. For a shadow, these are the paths for the object to which it leads.
std::vector<std::string> PathsToOpen(WPObject* object);
// Returns the paths whose drives must answer before `object` can be copied, moved, deleted or changed. This
// is the path of its file or folder. The list is empty if `object` has none, for example because it is a
// program object.
std::vector<std::string> PathsToChange(WPObject* object);
// Returns all values in a setup string that are drive paths.
std::vector<std::string> PathsIn(const SetupString& setup);

// Runs a dialog of the present task, and returns its result. Work that the user starts meanwhile is not a
// part of the task.
bool AskWithinTask(const std::function<bool()>& dialog);

using FileWork = std::function<APIRET(FileProgress*)>;
// Copies, moves or deletes the file or folder of `object` by calling `work`, usually on another thread. The
// progress window shows the text `what`, with the title of `object` inserted. `target` is the new path of
// what is copied or moved, or the present path of what is deleted.
//
// The shell's windows may handle messages before this function returns, so any object can have been changed
// or deleted (WPObject::IsFreed).
//
// Returns false if `work` fails. The last error is then the return code of `work`, or kWorkHalfDone
// (task_failures.h) if some files were changed. If the drive of the target folder was removed during the
// task, the last error is ERROR_NOT_READY.
bool WorkOnFiles(TextId what, WPFileSystem* object, const std::string& target, const FileWork& work);
// Returns the files that WorkOnFiles could not copy since the last call of TakeTroubles.
std::vector<FileProgress::Trouble> TakeTroubles();

// Whether a print job or a task with a progress window still needs `object`, something inside it, or a folder
// that contains it.
bool IsNeededByTask(WPObject* object);
// Whether any task has a progress window.
bool IsWorking();
// Whether there is a task that has neither ended nor been canceled. A task with failures ends when the user
// has closed the message about them. Any thread can call this function.
bool HasUnfinishedTask();
// Returns what the latest task with a progress window is doing, such as: Copying "Letters". Returns an empty
// string if there is none.
std::string RunningWork();

// Shows `warning` in a message box. During the work of a task, adds it to the message at the end of the task
// instead.
void Tell(HWND owner, const std::string& warning);
// Like Tell, but the warning is the text `text`, with the title of `object` inserted.
void Complain(HWND owner, TextId text, WPObject* object);

} // namespace platform::desktop
