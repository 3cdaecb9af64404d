// Notes that the files of an object are being copied, moved or deleted, so that nothing is lost if the shell
// is killed.
//
// Such a task first changes the host's files, and then what is stored about them. So the task is noted in a
// profile before it begins. The commit that stores its results also removes the note. At its start, the shell
// completes the noted tasks whose files have already been copied, moved or deleted. If a drive is missing, it
// keeps the note for a later start.
//
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/workplace/workplace.h"

namespace platform::desktop {

// The kinds of tasks. EndOfMove is the last part of a move to another file system: the folder has been copied
// completely, and only the original must still be deleted.
enum class Task : char { Copy = 'C', Move = 'M', EndOfMove = 'E', Delete = 'D' };

class TaskNote {
public:
    // Stores a note about the task, so that the next shell can complete it if this one is killed. A file that
    // has neither a handle nor attributes needs no note. `path` is the new path of the file, or the same as
    // `from` for a deletion.
    TaskNote(Task task, const std::string& from, const std::string& path);
    ~TaskNote(); // removes the note, even if the task has failed
    TaskNote(const TaskNote&) = delete;

    // Changes the noted task from `Move` to `EndOfMove`. Call this when a folder has been copied completely
    // to another file system, and only its original must still be deleted. May be called on any thread.
    void NoteEndOfMove();

private:
    Profile& profile_;
    const std::string from_;
    std::string path_; // empty if there is no note
};

// Completes the tasks that were interrupted because an earlier shell was killed. The notes about these tasks
// are in the profiles (see TaskNote).
void CompleteTasks();

// Completes the copy of an object after its files have been copied from `source` to `path`: also copies the
// objects inside it that are not files. Returns the new object, or null if there is no copy.
WPObject* SettleCopy(const std::string& source, const std::string& path);

} // namespace platform::desktop
