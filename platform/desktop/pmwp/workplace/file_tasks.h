// Copying, moving and deleting the files of objects so that a kill at any moment loses nothing.
//
// First the host's files change, then what is stored about them: handles, and the objects in folders. So a
// task is written down before it begins, and crossed off by the commit that stores its results. The next
// start of the shell completes what it finds written down, or a later one if a drive is missing.
//
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/desktop/pmwp/workplace/workplace.h"

namespace platform::desktop {

// A move becomes an `EndOfMove` when a folder was copied to another file system and its original is being
// deleted.
enum class Task : char { Copy = 'C', Move = 'M', EndOfMove = 'E', Delete = 'D' };

class TaskNote {
public:
    // `path` is where the file will be, or `from` again if that is deleted. A file of which nothing is stored
    // needs no note.
    TaskNote(Task task, const std::string& from, const std::string& path);
    ~TaskNote(); // crosses it off, whether it has succeeded or not
    TaskNote(const TaskNote&) = delete;

    // Turns the note of a move into an `EndOfMove`. May be called on any thread.
    void NoteEndOfMove();

private:
    Profile& profile_;
    const std::string from_;
    std::string path_; // empty if there is no note
};

void CompleteTasks();

// What follows when the files of an object have been copied. Null if the copy is not there.
WPObject* SettleCopy(const std::string& source, const std::string& path);

} // namespace platform::desktop
