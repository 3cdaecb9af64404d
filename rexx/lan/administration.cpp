// Script functions for complete tasks: changing a user's assignments, moving a directory alias, and copying
// an access control profile.
#include "platform/attributes/file_operations.h"
#include "platform/network/server.h"
#include "rexx/lan/forms.h"
#include "rexx/lan/lists.h"

namespace lan {

namespace {

std::string Controller() {
    std::string name;
    Insist(NetGetDCName("", "", &name), kCannotGetDomainControllerName);
    return name;
}

bool IsKind(Text kind, Message prefix) { return Upper(kind).starts_with(getMessage(prefix)); }

// --- The lines of GetLogonAsnAcp ---

class AccessReport {
public:
    AccessReport(StemState& stem, Text user) : stem_(stem), user_(user), controller_(Controller()) {}

    // Lists the user's applications. If one of them cannot be read, lists the others before the error is
    // reported.
    void ListApplications() {
        Assignments selected;
        APIRET code = NetUserGetAppSel(controller_, user_, &selected);
        if (HasNoLists(code)) return stem_.setStemNext(getMessage(kNoApplications));
        for (const Assignment& entry : selected) {
            AppInfo app;
            if (const APIRET failure = NetAppGetInfo(controller_, entry.type == APP_OS2_PRIVATE ? user_ : "",
                                                     entry.name, &app)) {
                code = failure;
                continue;
            }
            WritePlace(app.name, app.programAlias, app.programPath);
            if (app.workAlias.empty())
                WriteRemark(app.name, kNoWorkingDirectorySpecified);
            else
                WritePlace(app.name, app.workAlias, app.workPath);
        }
        Check(code);
    }

    void ListAssignments() {
        Assignments assigned;
        if (const APIRET code = NetUserGetLogonAsn(controller_, user_, &assigned); !HasNoLists(code))
            Check(code);
        for (const Assignment& entry : assigned) WriteResource(kDevicePrefix, entry.name, "");
    }

private:
    static std::string ResourceOf(const AliasInfo& alias, Text suffix) {
        if (alias.type == ALIAS_TYPE_PRINTER) return "\\PRINT\\" + alias.queue;
        if (alias.type == ALIAS_TYPE_SERIAL) return "\\COMM\\" + alias.queue;
        return suffix.empty() || suffix[0] == '\\' ? alias.path : alias.path + '\\' + suffix;
    }

    void WriteRemark(Text application, Message remark) {
        stem_.setStemNext(
            formatTextMessage(remark, getMessage(kApplicationPrefix) + AlignedRight(application, 8)));
    }

    void WritePlace(Text application, Text aliasOrDrive, Text path) {
        if (aliasOrDrive.find(':') != std::string::npos) return WriteRemark(application, kLocalDrive);
        WriteResource(kApplicationPrefix, aliasOrDrive, path);
    }

    void WriteResource(Message prefix, Text name, Text suffix) {
        const std::string start = getMessage(prefix) + "     " + AlignedRight(name, 8) + ' ';
        AliasInfo alias;
        uint16_t permissions = 0;
        if (NetAliasGetInfo(controller_, name, &alias))
            stem_.setStemNext(start + ' ');
        else if (alias.location != ALIAS_LOCATION_INTERNAL)
            stem_.setStemNext(start + getMessage(kExternalResource));
        else if (NetAccessGetUserPerms("\\\\" + alias.server, user_, ResourceOf(alias, suffix), &permissions))
            stem_.setStemNext(start + ' ' + getMessage(kErrorObtainingAcp));
        else
            stem_.setStemNext(start + ' ' + AlignedRight(formatPermissions(permissions), 16));
    }

    StemState& stem_;
    const std::string user_, controller_;
};

// Adds an entry to a user's list. Unlike AddToList, fails if the list already has an entry with the same
// name.
void Append(const UserList& list, Text server, Text user, const Assignment& entry, Message cannotRead,
            Message cannotWrite) {
    const auto append = [&] {
        Assignments entries;
        if (HasNoLists(list.get(server, user, &entries)))
            Insist(NetUserDCDBInit(server, user), kCannotInitiateUserDcdbInfo);
        Insist(list.get(server, user, &entries), cannotRead);
        entries.push_back(entry);
        Check(list.set(server, user, entries));
    };
    Insist(NetChangeTogether(append), cannotWrite);
}

AliasInfo DirectoryAlias(Text server, Text name) {
    AliasInfo alias;
    Insist(NetAliasGetInfo(server, name, &alias), kDirAliasCannotGetAlias);
    if (alias.type != ALIAS_TYPE_FILE) throw Answer{getMessage(kNotDirectoryAliasType)};
    return alias;
}

void CreateFolders(Text path) {
    constexpr size_t kTopOfDrive = 3;
    if (path.size() <= kTopOfDrive) return;
    for (size_t end = kTopOfDrive; (end = path.find('\\', end)) != path.npos; end++)
        DosCreateDir(path.substr(0, end).c_str());
    const APIRET code = DosCreateDir(path.c_str());
    if (platform::KindOfFile(path) != platform::FileKind::Folder) Check(code);
}

} // namespace

std::string GetDCName(Call&) { return "0 " + Get(NetGetDCName, "", ""); }

std::string GetLogonAsnAcp(Call& call) {
    AccessReport report(call.stem, call[0]);
    const bool all = Upper(call[1]).starts_with("ALL");
    const bool applications = all || IsKind(call[1], kApplicationPrefix),
               devices = all || IsKind(call[1], kDevicePrefix);
    if (!applications && !devices) return kSuccess;
    const auto list = [&] {
        if (applications) report.ListApplications();
        if (devices) report.ListAssignments();
    };
    return ResultOf(Counted(call.stem, list), kLogonAsnCannotGetApplication);
}

std::string GetLogonAsn(Call& call) {
    const std::string controller = Controller();
    Assignments selected, assigned;
    const bool hasLists = !HasNoLists(NetUserGetAppSel(controller, call[0], &selected));
    const APIRET code = hasLists ? NetUserGetLogonAsn(controller, call[0], &assigned) : NO_ERROR;
    if (selected.empty()) Insist(code, kCannotGetUserLogonAssignment);
    for (const Assignment& entry : selected)
        call.stem.setStemNext(getMessage(kApplicationPrefix) + ' ' + entry.name);
    for (const Assignment& entry : assigned)
        call.stem.setStemNext(getMessage(kDevicePrefix) + "     " + AlignedRight(entry.device, 8) + "  " +
                              AlignedRight(entry.name, 8));
    if (call.stem.counter == 0) call.stem.setStemNext(getMessage(kNone));
    call.stem.setStemCount();
    return kSuccess;
}

std::string SetLogonAsn(Call& call) {
    const std::string controller = Controller(), name = call[3];
    if (IsKind(call[1], kApplicationPrefix)) {
        AppInfo app;
        Insist(NetAppGetInfo(controller, "", name, &app), kLogonAsnCannotGetApplication);
        Append(kSelector, controller, call[0], {name, app.type}, kCannotGetUserDefinedApplications,
               kCannotDefineApplicationForUserid);
    } else if (IsKind(call[1], kDevicePrefix)) {
        AliasInfo alias;
        Insist(NetAliasGetInfo(controller, name, &alias), kLogonAsnCannotGetAlias);
        Append(kLogonList, controller, call[0], {name, alias.type, call[2].substr(0, call[2].find(':'))},
               kCannotGetUserLogonAssignment, kCannotSetUserLogonAssignment);
    } else {
        return getMessage(kInvalidTypeSpecification);
    }
    return kSuccess;
}

std::string DelLogonAsn(Call& call) {
    const std::string controller = Controller();
    const bool applications = IsKind(call[1], kApplicationPrefix);
    if (!applications && !IsKind(call[1], kDevicePrefix)) return getMessage(kInvalidTypeSpecification);
    return ResultOf(CodeOf([&] { ClearList(applications ? kSelector : kLogonList, controller, call[0]); }),
                    applications ? kCannotDeleteApplicationFromList : kCannotDeleteLogonAssignmentFromList);
}

std::string QueryDirAliasPath(Call& call) { return "0 " + DirectoryAlias(call[0], call[1]).path; }

// Deletes an alias, and adds it again with another server and path. This is one change, so that a failure
// does not lose the alias.
std::string MoveDirAlias(Call& call) {
    const auto move = [&] {
        AliasInfo alias = DirectoryAlias(call[0], call[1]);
        Check(NetAliasDel(call[0], alias.name));
        alias.server = call[2];
        alias.path = call[3];
        if (NetAliasAdd(call[0], alias)) throw Answer{getMessage(kAliasMoveFailed)};
    };
    return ResultOf(NetChangeTogether(move), kAliasDeleteFailed);
}

// Copies the access control profile of a folder to another folder. If that folder is missing, creates it, but
// only after its profile could be written.
std::string CopyDirAcls(Call& call) {
    Together([&] {
        AccessInfo profile = Get(NetAccessGetInfo, "", call[0]);
        profile.resource = call[1];
        const APIRET code = NetAccessSetInfo("", profile);
        Check(code == NERR_ResourceNotFound ? NetAccessAdd("", profile) : code);
        CreateFolders(call[1]);
    });
    return kSuccess;
}

} // namespace lan
