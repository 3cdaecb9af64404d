#include "platform/desktop/pmwp/workplace/file_tasks.h"

#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/pmwp/classes/fields.h"

#include <filesystem>
#include <sstream>

namespace platform::desktop {

namespace {

// The application (section) of both profiles that contains the notes about unfinished tasks (see
// file_tasks.h). The key of a note is the new path of the file. The value is the letter of the task, followed
// by the old path.
//
// For a deletion, the key is the path of the deleted file. Instead of the old path, the value then has the
// handle numbers of everything that is deleted (NumbersIn).
constexpr char kTasks[] = "PM_Workplace:FileTasks";

// Returns the profile in which the results of a task are stored: the system profile for a move, which changes
// handles, otherwise the user profile.
Profile& ProfileOf(Task task) { return task == Task::Move ? TheWorkplace().system : TheWorkplace().user; }

// Completes the copy of an object, and of everything inside it. Removes the identifier from the copy, because
// only the original keeps it. If the copy is a startup folder, adds it to the list of startup folders.
//
// Does not enter the folder to which a symbolic link leads, because its contents are originals.
void SettleObject(WPObject* copy, int depth = 0) {
    constexpr int kMaxDepth = 32;
    if (!copy->wpQueryObjectID().empty()) {
        SetText(&copy->Record(), kObjectId, "");
        copy->wpSaveDeferred();
    }
    if (auto* startup = dynamic_cast<WPStartup*>(copy)) startup->EnterInList();
    auto* folder = dynamic_cast<WPFolder*>(copy);
    if (!folder || depth == kMaxDepth) return;
    const std::string& path = folder->wpQueryRealName();
    std::error_code error;
    if (std::filesystem::is_symlink(HostPath(path).value_or(""), error)) return;
    for (const std::string& name : NamesWithAttributes(path))
        if (WPObject* inner = TheWorkplace().ByPath(path + '\\' + name)) SettleObject(inner, depth + 1);
}

// Copies the WPAbstract objects in the folder `from`, at any depth, to the same places in the folder `to`.
void CopyAbstractContent(const std::string& from, const std::string& to) {
    Workplace& workplace = TheWorkplace();
    const uint16_t top = workplace.handles.Find(from);
    const size_t length = workplace.handles.PathOf(top).size(); // the table may have older names than `from`
    for (uint16_t number : workplace.handles.Subtree(top))
        for (WPAbstract* object : workplace.AbstractContent(number))
            object->wpCopyObject(FolderNamed(to + workplace.handles.PathOf(number).substr(length)));
}

std::string NumbersIn(const std::string& path) {
    const Workplace& workplace = TheWorkplace();
    std::string numbers;
    for (uint16_t number : workplace.handles.Subtree(workplace.handles.Find(path)))
        numbers += HexKey(number) + ' ';
    return numbers;
}

// Completes an interrupted deletion of the file or folder `path`: removes what is still stored about it, and
// the objects that were inside it. `numbers` are the handle numbers that the deleted files and folders had.
// They are needed to find the objects inside a deleted folder, and the table of handles may no longer contain
// them.
Outcome CompleteDeletion(const std::string& path, const std::string& numbers) {
    if (FileExists(FilePath(path))) return Outcome::NotDone;
    if (!FileExists(FilePath(SplitPath(path).first))) return Outcome::Unknown;
    Workplace& workplace = TheWorkplace();
    workplace.Removed(path);
    std::istringstream words(numbers);
    for (uint16_t number; words >> std::hex >> number;)
        if (workplace.handles.PathOf(number).empty())
            for (WPAbstract* object : workplace.AbstractContent(number)) object->wpFree();
    return Outcome::Done;
}

Outcome Complete(Task task, const std::string& from, const std::string& path) {
    if (task == Task::Delete) return CompleteDeletion(path, from);
    const Outcome outcome =
        task == Task::Copy ? CompleteCopy(from, path) : CompleteMove(from, path, task == Task::EndOfMove);
    if (outcome != Outcome::Done) return outcome;
    if (task == Task::Copy)
        SettleCopy(from, ObjectPath(path));
    else
        TheWorkplace().Renamed(from, ObjectPath(path));
    return Outcome::Done;
}

} // namespace

// Stores the note about the task in a profile. For a folder, waits until the note is on the disk, because all
// objects inside the folder depend on it. For a single file, does not wait, because this would take too long
// if there are many.
TaskNote::TaskNote(Task task, const std::string& from, const std::string& path)
    : profile_(ProfileOf(task)), from_(from) {
    const bool isFolder = KindOfFile(FilePath(from)) == FileKind::Folder;
    const auto [folder, name] = SplitPath(from);
    if (!isFolder && !TheWorkplace().handles.Find(from) &&
        !NamesWithAttributes(FilePath(folder)).contains(name))
        return;
    // If another file has the new name, the move will be refused. But on a drive that ignores case, the file
    // with the new name can be the moved file itself, even if the two inode numbers differ.
    if (task == Task::Move && FileExists(path) && !SameFile(from, path) && Upper(from) != Upper(path))
        return; // the move needs no note
    path_ = path;
    Profile own(task == Task::Move ? HINI_SYSTEMPROFILE : HINI_USERPROFILE,
                isFolder ? PRF_SYNC_NOW : PRF_SYNC_LATER);
    own.Write(kTasks, path_, Terminated(char(task) + (task == Task::Delete ? NumbersIn(from) : from)));
    if (!own.Commit()) path_.clear();
}

void TaskNote::NoteEndOfMove() {
    if (path_.empty()) return;
    Profile own(HINI_SYSTEMPROFILE, PRF_SYNC_LATER);
    own.Write(kTasks, path_, Terminated(char(Task::EndOfMove) + from_));
    own.Commit();
}

TaskNote::~TaskNote() {
    if (!path_.empty()) profile_.Write(kTasks, path_, "");
}

WPObject* SettleCopy(const std::string& source, const std::string& path) {
    TheWorkplace().Reread(path);
    if (SplitPath(path).second != SplitPath(source).second) SetAttribute(path, kTitleAttribute, "");
    WPObject* copy = TheWorkplace().ByPath(path);
    if (!copy) return nullptr;
    SettleObject(copy);
    CopyAbstractContent(source, path);
    TheWorkplace().onChange(true);
    return copy;
}

void CompleteTasks() {
    for (Profile* profile : {&TheWorkplace().system, &TheWorkplace().user})
        for (const std::string& path : profile->Keys(kTasks)) {
            const std::string task = profile->Read(kTasks, path).c_str();
            // If a drive does not answer, nobody can tell how much of the task was done. So the note about
            // the task is kept for the next start.
            if (!task.empty() && !(AnswersSoon(path) && AnswersSoon(task.substr(1)))) continue;
            if (task.empty() || Complete(Task(task[0]), task.substr(1), path) != Outcome::Unknown)
                profile->Write(kTasks, path, "");
        }
}

} // namespace platform::desktop
