#include "platform/desktop/pmwp/answers.h"

#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/last_error.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/views/views.h"
#include "platform/desktop/pmwp/workplace/own_starts.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <filesystem>

namespace platform::desktop {

namespace {

Message Outcome(uint32_t error) { return {error, error == 0}; }
Message Done(bool done) { return Outcome(done ? 0u : WPERR_INVALID_OBJECT); }

Message HandleOf(WPObject* object, uint32_t error) {
    if (!object) return {error};
    const HOBJECT handle = object->wpQueryHandle();
    return {handle ? 0u : WPERR_INI_FILE_WRITE, handle};
}

// Returns the answer to a request that has created or changed `object` with a setup string. If the string
// refers to something that was not found, the answer contains an error in addition to the handle of the
// object.
Message HandleAfterSetup(WPObject* object, const TargetWatch& targets) {
    Message answer = HandleOf(object, WPERR_INVALID_OBJECT);
    if (!answer.code && !targets.HasFoundAll()) answer.code = WPERR_OBJECT_NOT_FOUND;
    return answer;
}

void LearnNames(const Message& request, size_t ownTexts) {
    for (size_t i = ownTexts; i < request.texts.size(); i++) LearnName(request.texts[i]);
}

Message SetData(WPObject* object, const Message& request) {
    LearnNames(request, 1);
    const SetupString setup(request.Text(0));
    const TargetWatch targets;
    const bool done = ApplySetup(object, setup);
    return targets.HasFoundAll() ? Done(done) : Message{WPERR_OBJECT_NOT_FOUND};
}

Message PathOf(WPObject* object) {
    if (auto* file = dynamic_cast<WPFileSystem*>(object))
        return {0, true, 0, {FilePath(file->wpQueryRealName())}};
    WPFolder* folder = object->wpQueryFolder();
    if (!folder) return {WPERR_INVALID_FOLDER};
    return {0, true, 0, {folder->wpQueryRealName() + '\\' + object->wpQueryTitle()}};
}

// Returns the folder that contains `old`, an object that is to be replaced or updated. It is used if the
// request names no existing folder. Returns null if `old` is a file or folder that is to be replaced, so that
// a wrong request deletes no file.
WPFolder* FolderForSuccessor(WPObject* old, uint32_t ifExists) {
    if (auto* file = dynamic_cast<WPFileSystem*>(old))
        return ifExists == CO_REPLACEIFEXISTS ? nullptr : file->wpQueryFolder();
    auto* abstract = dynamic_cast<WPAbstract*>(old);
    const uint16_t number = abstract ? TheWorkplace().FolderOf(abstract) : 0;
    return dynamic_cast<WPFolder*>(TheWorkplace().Known(MakeHandle(Kind::FileSystem, number)));
}

// Returns the object to update instead of creating a new one, or null if its class does not fit. This
// function is called if a program wants to create an object of the class `objectClass`, but the existing
// object `file` has the path or the identifier of the new one.
//
// A web address is an empty file with attributes, and its class is stored in one of them. If the attributes
// are lost, only an empty file of another class remains. So the class of an empty file is changed to
// `objectClass`, and the file can then be updated.
WPObject* AsWanted(WPFileSystem* file, M_WPObject* objectClass) {
    if (objectClass->somDescendedFrom("WPFolder")) return file->somIsA("WPFolder") ? file : nullptr;
    if (file->somIsA(objectClass->somGetName())) return file;
    std::error_code error;
    const bool isEmpty =
        file_size(std::filesystem::path(HostPath(file->wpQueryRealName()).value_or("")), error) == 0;
    return isEmpty ? TheWorkplace().ChangeClass(file, objectClass) : nullptr;
}

// Creates an object, or replaces or updates an existing one. A folder is never replaced, because that would
// delete everything inside it.
Message Create(const Message& request) {
    LearnNames(request, 4);
    const uint32_t ifExists = request.first;
    const std::string title = request.Text(1);
    const SetupString setup(request.Text(2));
    const std::string identifier = setup.Value("OBJECTID").value_or("");
    M_WPObject* objectClass = somFindClass(request.Text(0));
    WPFolder* folder = FolderNamed(request.Text(3));
    if (ifExists > CO_UPDATEIFEXISTS) return {WPERR_INVALID_FLAGS};
    if (!objectClass) return {WPERR_INVALID_CLASS};
    if (!identifier.empty() && !IsIdentifier(identifier)) return {WPERR_INVALID_OBJECTID};
    const std::string place = folder ? folder->wpQueryRealName() + '\\' + FileNameFor(title) : "";
    const bool isBack = objectClass->somDescendedFrom("WPFolder") && folder && !identifier.empty() &&
                        !ReplaceIfMissing(identifier, place).empty();

    WPObject* old = wpclsQueryObjectFromName(identifier);
    if (!folder) folder = FolderForSuccessor(old, ifExists);
    if (!folder) return {WPERR_INVALID_FOLDER};
    const TargetWatch targets;
    const bool isByName = !old;
    if (!old && objectClass->somDescendedFrom("WPFileSystem")) old = TheWorkplace().ByPath(place);
    if (old && ifExists == CO_FAILIFEXISTS && !isBack) return {WPERR_ALREADY_EXISTS};
    auto* file = dynamic_cast<WPFileSystem*>(old);
    if (file && ifExists == CO_UPDATEIFEXISTS && objectClass->somDescendedFrom("WPFileSystem") &&
        !(old = AsWanted(file, objectClass)))
        return {WPERR_ALREADY_EXISTS};
    // If an existing file was found by its path, its real name may be spelled differently, such as "Letter"
    // instead of "LETTER". The file keeps its real name then.
    const bool isRenamed = !title.empty() && !(isByName && file && file->wpQueryRealName() != place);
    if (old && (ifExists == CO_UPDATEIFEXISTS || old->somIsA("WPFolder"))) {
        const bool updated = (!isRenamed || old->wpSetTitle(title)) &&
                             (ApplySetup(old, setup) || !targets.HasFoundAll()) && old->wpSaveDeferred();
        return HandleAfterSetup(updated ? old : nullptr, targets);
    }
    // An old file must be deleted first, because the new one may get its name. Any other object is deleted
    // only after the new one has been created.
    if (old && old->somIsA("WPFileSystem") && !old->wpFree()) return {WPERR_ALREADY_EXISTS};
    WPObject* made = objectClass->wpclsNew(title, setup, folder);
    if (!made) return {TakeLastError()};
    if (old) {
        TheWorkplace().Succeed(old, made);
        old->wpFree();
    }
    return HandleAfterSetup(made, targets);
}

Message ListClasses() {
    Message answer = {0, true};
    for (const OBJCLASS& each : AllClasses())
        answer.texts.insert(answer.texts.end(), {each.className, each.moduleName});
    return answer;
}

// Returns true if the drive of the object `name` has never answered, so that nobody knows whether the object
// exists.
bool IsUnknown(const std::string& name) {
    const Workplace& workplace = TheWorkplace();
    const HOBJECT handle =
        name.starts_with('<') ? ByteReader(workplace.user.Read(kIdentifiers, name)).Number(4) : 0;
    const std::string path = !name.starts_with('<')               ? name
                             : IsOfKind(handle, Kind::FileSystem) ? workplace.handles.PathOf(NumberOf(handle))
                                                                  : "";
    return !path.empty() && IsOnRemoteDrive(path) && !LookAtFile(path);
}

// Returns the handles of the named objects. When only few handles are left, this function gives no new ones
// to files. Otherwise a program that asks for many files could keep the user from creating folders.
Message Query(const std::vector<std::string>& names) {
    const bool isNearlyFull = TheWorkplace().handles.IsNearlyFull();
    Message answer;
    for (const std::string& name : names) {
        const bool isUnknown = IsUnknown(name); // before the next call, in which the drive may answer
        WPObject* object = wpclsQueryObjectFromName(name);
        if (!object && isUnknown) object = FindTarget(name);
        auto* file = dynamic_cast<WPFileSystem*>(object);
        const bool needsHandle = file && !TheWorkplace().handles.Find(file->wpQueryRealName());
        const HOBJECT handle = object && !(needsHandle && isNearlyFull) ? object->wpQueryHandle() : 0;
        if (!handle) answer.code = object ? WPERR_INI_FILE_WRITE : WPERR_OBJECT_NOT_FOUND;
        if (answer.texts.empty()) answer.first = handle;
        answer.texts.push_back(std::to_string(handle));
    }
    return answer;
}

Message PutIntoFolder(Operation operation, WPObject* object, WPFolder* folder) {
    if (!folder) return {WPERR_INVALID_FOLDER};
    TakeTroubles();
    WPObject* result = operation == Operation::Shadow ? object->wpCreateShadowObject(folder)
                       : operation == Operation::Copy ? object->wpCopyObject(folder)
                       : object->wpMoveObject(folder) ? object
                                                      : nullptr;
    Message answer = HandleOf(result, WPERR_INVALID_OBJECT);
    if (!answer.code && !TakeTroubles().empty()) answer.code = ERROR_ACCESS_DENIED;
    return answer;
}

// Whether programs may delete an object. Returns false for the desktop, and for objects with the setting
// NODELETE=YES. A program can remove this setting first, with a setup string.
//
// The class of an object can also forbid the deletion, but that applies only to the user. No setup string can
// change what a class forbids, so programs could otherwise never delete such objects.
bool MayGo(WPObject* object) {
    return !object->somIsA("WPDesktop") && !(GetNumber(object->Record(), kStyle) & OBJSTYLE_NODELETE);
}

Message AnswerForObject(const Message& request) {
    WPObject* object = wpclsQueryObject(request.first);
    if (!object) return {WPERR_OBJECT_NOT_FOUND};
    switch (const auto operation = Operation(request.code)) {
    case Operation::QueryPath: return PathOf(object);
    case Operation::SetData: return SetData(object, request);
    case Operation::Open: return Done(object->wpViewObject(request.second));
    case Operation::Save: return Done(object->wpSaveDeferred());
    case Operation::Destroy:
        return Done(MayGo(object) && !TheWorkplace().FindProtectedIn(object, MayGo) &&
                    !IsNeededByTask(object) && object->wpFree());
    case Operation::Shadow:
    case Operation::Copy:
    case Operation::Move: return PutIntoFolder(operation, object, AsFolder(wpclsQueryObject(request.second)));
    default: return {WPERR_INVALID_FLAGS};
    }
}

Message Work(const Message& request) {
    switch (Operation(request.code)) {
    case Operation::Query: return Query(request.texts);
    case Operation::Create: return Create(request);
    case Operation::Register: return Outcome(RegisterClass(request.Text(0), request.Text(1)));
    case Operation::Deregister: return Outcome(DeregisterClass(request.Text(0)));
    case Operation::ListClasses: return ListClasses();
    default: return AnswerForObject(request);
    }
}

} // namespace

Message Answer(const Message& request) {
    const uint32_t renames = TheWorkplace().renames;
    const Message answer = Work(request);
    if (TheWorkplace().renames != renames) ForgetStarts();
    return TheWorkplace().Commit() || answer.code ? answer : Message{WPERR_INI_FILE_WRITE};
}

} // namespace platform::desktop

VELX_ORDINALS = {{287, reinterpret_cast<void*>(WinMoveObject)}, {}};
