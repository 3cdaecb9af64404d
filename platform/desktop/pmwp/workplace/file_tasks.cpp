#include "platform/desktop/pmwp/workplace/file_tasks.h"

#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/bytes.h"
#include "platform/control/files/files.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/pmwp/classes/fields.h"

#include <sstream>

namespace platform::desktop {

namespace {

constexpr char kTasks[] = "PM_Workplace:FileTasks"; // path: the letter of the task, and where it came from

// That in which the results are stored: handles in the system profile, objects in the user's.
Profile& ProfileOf(Task task) { return task == Task::Move ? TheWorkplace().system : TheWorkplace().user; }

// An identifier stays with the original, and a startup folder joins the list of them.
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
    for (const std::string& name : NamesWithAttributes(path))
        if (WPObject* inner = TheWorkplace().ByPath(path + '\\' + name)) SettleObject(inner, depth + 1);
}

// The objects of the profile that lie in a folder, or in those inside it, get copies in its copy.
void CopyAbstractContent(const std::string& from, const std::string& to) {
    Workplace& workplace = TheWorkplace();
    const uint16_t top = workplace.handles.Find(from);
    const size_t length = workplace.handles.PathOf(top).size(); // its names can be older than those in `from`
    for (uint16_t number : workplace.handles.Subtree(top))
        for (WPAbstract* object : workplace.AbstractContent(number))
            object->wpCopyObject(FolderNamed(to + workplace.handles.PathOf(number).substr(length)));
}

// The numbers of a folder and of those inside it.
std::string NumbersIn(const std::string& path) {
    const Workplace& workplace = TheWorkplace();
    std::string numbers;
    for (uint16_t number : workplace.handles.Subtree(workplace.handles.Find(path)))
        numbers += HexKey(number) + ' ';
    return numbers;
}

// The handles may have gone already, and then only the numbers lead to the objects.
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

// A folder can hold objects, so its note has to be on the disk. To wait for that with each of many files
// would take too long.
TaskNote::TaskNote(Task task, const std::string& from, const std::string& path)
    : profile_(ProfileOf(task)), from_(from) {
    const bool isFolder = KindOfFile(FilePath(from)) == FileKind::Folder;
    const auto [folder, name] = SplitPath(from);
    if (!isFolder && !TheWorkplace().handles.Find(from) &&
        !NamesWithAttributes(FilePath(folder)).contains(name))
        return;
    // On a drive that ignores case, the file itself can be found by its new name, even with another number.
    if (task == Task::Move && FileExists(path) && !SameFile(from, path) && Upper(from) != Upper(path))
        return; // it will be refused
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
            // What a drive that does not answer has cannot be decided yet.
            if (!task.empty() && !(AnswersSoon(path) && AnswersSoon(task.substr(1)))) continue;
            if (task.empty() || Complete(Task(task[0]), task.substr(1), path) != Outcome::Unknown)
                profile->Write(kTasks, path, "");
        }
}

} // namespace platform::desktop
