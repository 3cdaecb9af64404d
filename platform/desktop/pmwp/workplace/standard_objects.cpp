// Creates the objects of a new desktop, each only once, so that objects do not come back after the user has
// deleted them.
#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/stored_file.h"
#include "platform/desktop/pmwp/classes/looks.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <filesystem>
#include <sys/stat.h>
#include <unistd.h>

namespace platform::desktop {

namespace {

constexpr char kFurnished[] = "Furnished";

std::string IconKey(Icon icon) { return "ICONRESOURCE=" + std::to_string(icon) + ",PMWP;"; }
std::string BootRoot() { return {BootDrive(), ':'}; }

// Creates an object in the folder `location`, unless its identifier exists already. If the new object is a
// folder, and a folder of this name exists already, the existing folder becomes the object. Such a folder can
// remain from a start that was interrupted, or from a desktop whose profiles were lost.
void Make(const char* className, TextId title, const std::string& location, const char* identifier,
          const std::string& keys = "") {
    WPFolder* folder = FolderNamed(location);
    if (!folder || wpclsQueryObjectFromName(identifier)) return;
    const SetupString setup(keys + SetupString::Key("OBJECTID", identifier));
    M_WPObject* objectClass = somFindClass(className);
    WPObject* left = FolderNamed(folder->wpQueryRealName() + '\\' + FileNameFor(Text(title)));
    if (!left || !objectClass->somDescendedFrom("WPFolder"))
        return void(objectClass->wpclsNew(Text(title), setup, folder));
    if (left->somGetClass() != objectClass)
        left = TheWorkplace().ChangeClass(static_cast<WPFolder*>(left), objectClass);
    if (left && left->wpSetupOnce(setup)) left->wpSaveDeferred();
}

void MakeShadow(TextId title, const std::string& path, const char* location, const char* identifier,
                const std::string& keys = "") {
    if (FileExists(path))
        Make("WPShadow", title, location, identifier,
             keys + SetupString::Key("SHADOWID", path) + SetupString::Key("TITLE", Text(title)));
}

constexpr struct {
    TextId title;
    const char *file, *identifier;
} kGuides[] = {{kTextGuide, "\\guide.pdf", "<VELLIXA_PERUSA_README>"},
               {kTextKeys, "\\keys.pdf", "<VELLIXA_PERUSA_KEYS>"},
               {kTextDesktop, kGuideFile, "<WP_GUIDE>"}};

// Returns the path of the file or folder to which a shadow leads, even if that is missing. Returns an empty
// string for any other shadow.
std::string PathBehind(const char* identifier) {
    const auto* shadow = dynamic_cast<WPShadow*>(wpclsQueryObjectFromName(identifier));
    const HOBJECT target = shadow ? shadow->LinkHandle() : 0;
    return IsOfKind(target, Kind::FileSystem) ? TheWorkplace().handles.PathOf(NumberOf(target)) : "";
}

void Lead(const char* identifier, const std::string& path) {
    ApplySetup(wpclsQueryObjectFromName(identifier), SetupString(SetupString::Key("SHADOWID", path)));
}

// Updates the background pictures of folders after their files have moved from `from` to `to`. Backgrounds
// are stored by their paths, and not by handles.
void UpdatePicturePaths(const std::string& from, const std::string& to) {
    for (const std::string& top : {BootRoot() + '\\', to})
        for (const std::string& path : FilesWithAttribute(top, kRecordAttribute))
            if (WPFileSystem* file = TheWorkplace().ByPath(path);
                file && UpdatePicturePath(&file->Record(), from, to))
                file->wpSaveDeferred();
}

// Whether `old` was probably the user's home folder before `home`. This is assumed in two cases:
// - Both are in the same folder. The account may have been renamed.
// - Both have the same name, and the desktop has not used `home` before. The home folder may have been moved,
//   or the desktop's data may come from another computer.
bool WasHome(const std::string& old, const std::string& home) {
    const auto [oldPlace, oldName] = SplitPath(old);
    const auto [place, name] = SplitPath(home);
    return oldPlace == place || (oldName == name && !TheWorkplace().handles.Find(home));
}

// Makes the shadow "Home" lead to the user's home folder, if its target is an earlier home folder that cannot
// be used any more.
void LeadHome(const std::string& home) {
    const std::string old = PathBehind("<WP_HOME>");
    if (old.empty() || !AnswersSoon(old)) return;
    // The shadow continues to lead to `old` if this folder is still usable:
    // - The user can write to it.
    // - The user can read it, and root owns it. It is then probably a common folder.
    //
    // If the user can only read the folder, and it belongs to another user, it may be that user's home
    // folder. So it does not count as usable.
    const std::string host = HostPath(old).value_or("");
    struct stat status = {};
    const bool isCommon = stat(host.c_str(), &status) == 0 && status.st_uid == 0 && CanReadFolder(old);
    const bool isUsable = isCommon || access(host.c_str(), W_OK | X_OK) == 0;
    if (isUsable || !WasHome(old, home)) return;
    // If the user cannot enter the old home folder, all references to files in it are changed to lead to the
    // new home folder. This is not done if the desktop has used the new home folder before.
    if (access(host.c_str(), X_OK) != 0 && FileExists(home) && !TheWorkplace().handles.Find(home)) {
        const std::string present = HostPath(home).value_or("");
        // An earlier start of the desktop may have moved the attributes already, before it was interrupted.
        if (!HasAttributes(present)) MoveAttributes(host, present);
        TheWorkplace().Renamed(old, home);
        UpdatePicturePaths(old, home);
    }
    Lead("<WP_HOME>", home);
}

// Corrects the shadows that lead to the guides of the suite. If the guide to which a shadow leads is missing,
// makes the shadow lead to the same guide in `programs`, the folder of the running program, if it is there.
void LeadToGuides(const std::string& programs) {
    for (const auto& guide : kGuides) {
        const std::string old = PathBehind(guide.identifier), path = programs + guide.file;
        if (old.ends_with(guide.file) && AnswersSoon(old) && !FileExists(old) && FileExists(path))
            Lead(guide.identifier, path);
    }
}

// Creates the folder for command prompts, with a terminal program of the host, if there is one.
void MakePrompts() {
    Make("WPFolder", kTextPrompts, "<WP_CONFIG>", "<WP_PROMPTS>", "NODELETE=YES;" + IconKey(kIconPrompts));
    for (const char* name :
         {"x-terminal-emulator", "konsole", "xfce4-terminal", "gnome-terminal", "kgx", "xterm"})
        if (const std::string path = DrivePath(std::string("/usr/bin/") + name);
            KindOfFile(path) == FileKind::Program)
            return Make("WPProgram", kTextTerminal, "<WP_PROMPTS>", "<WP_TERMINAL>",
                        SetupString::Key("EXENAME", path));
}

// Replaces missing folders that the desktop needs by empty ones. If the desktop's main folder is missing, the
// folders inside it are created only at the next start. Until then, somebody may restore the main folder.
void ReplaceMissingFolders() {
    ReplaceIfMissing(kNowhereId); // this folder never contains files
    if (const std::string path = ReplaceIfMissing(kDesktopId); !path.empty())
        return NoteDamage({path, "", false});
    for (const char* identifier : {"<WP_DRIVES>", "<WP_ASSISTANCE>", "<WP_PRINTERSFOLDER>", "<WP_CONFIG>",
                                   "<WP_START>", kTemplatesId, "<WP_PROMPTS>"})
        ReplaceIfMissing(identifier);
}

} // namespace

std::string ReplaceIfMissing(const std::string& identifier, const std::string& place) {
    const Workplace& workplace = TheWorkplace();
    const HOBJECT folder = ByteReader(workplace.user.Read(kIdentifiers, identifier)).Number(4);
    const std::string path =
        IsOfKind(folder, Kind::FileSystem) ? workplace.handles.PathOf(NumberOf(folder)) : "";
    std::error_code error;
    const bool isReplaced = !path.empty() && (place.empty() || path == place) && !FileExists(path) &&
                            std::filesystem::create_directory(HostPath(path).value_or(""), error);
    return isReplaced ? path : "";
}

void MakeStandardObjects() {
    Profile& user = TheWorkplace().user;
    EnterBaseClasses(&user);
    const std::string fixed = "NODELETE=YES;", programs = SplitPath(ModulePath(ProgramModule())).first;
    ReplaceMissingFolders();
    Make("WPDesktop", kTextDesktop, BootRoot(), kDesktopId);
    Make("WPFolder", kTextNowhere, BootRoot(), kNowhereId, fixed + "NOTVISIBLE=YES;");
    const char* home = getenv("HOME");
    if (home && *home) LeadHome(DrivePath(home));
    LeadToGuides(programs);
    if (!user.Read(kBaseClasses, kFurnished).empty()) return;

    // The program is named without a path, so that each build of the desktop finds the viewer in its own
    // folder.
    Make("WPProgram", kTextViewer, kDesktopId, "<VELLIXA_PERUSA>",
         IconKey(kIconViewer) + "EXENAME=VELLIXA.EXE;PARAMETERS=/s %*;PROGTYPE=PM;"
                                "ASSOCFILTER=*.PDF,*.FDF;ASSOCTYPE=Vellixa Document;");
    if (home && *home) MakeShadow(kTextHome, DrivePath(home), kDesktopId, "<WP_HOME>", IconKey(kIconHome));
    Make("WPDrives", kTextDrives, kDesktopId, "<WP_DRIVES>", fixed);
    // Reading the folder of the drives creates their objects. They are needed now, because a backup that is
    // restored may contain shadows of them.
    if (WPFolder* drives = FolderNamed("<WP_DRIVES>")) drives->wpQueryContent();
    Make("WPFolder", kTextHelp, kDesktopId, "<WP_ASSISTANCE>", fixed + IconKey(kIconHelp));
    for (const auto& guide : kGuides)
        MakeShadow(guide.title, programs + guide.file, "<WP_ASSISTANCE>", guide.identifier);
    Make("WPFolder", kTextSetup, kDesktopId, "<WP_CONFIG>", fixed + IconKey(kIconSetup));
    Make("WPStartup", kTextStartup, "<WP_CONFIG>", "<WP_START>", fixed);
    Make("WPTemplates", kTextTemplates, "<WP_CONFIG>", kTemplatesId, fixed);
    Make("WPFolder", kTextFolder, kTemplatesId, "<WP_FOLDERTEMPLATE>", "TEMPLATE=YES;");
    Make("WPProgram", kTextProgram, kTemplatesId, "<WP_PROGRAMTEMPLATE>", "TEMPLATE=YES;");
    Make("WPUrl", kTextAddress, kTemplatesId, "<WP_URLTEMPLATE>", "TEMPLATE=YES;");
    Make("WPPrinters", kTextPrinters, kDesktopId, "<WP_PRINTERSFOLDER>", fixed);
    Make("WPColorPalette", kTextColors, "<WP_CONFIG>", "<WP_CLRPAL>");
    Make("WPFontPalette", kTextFonts, "<WP_CONFIG>", "<WP_FNTPAL>");
    Make("WPSchemePalette", kTextSchemes, "<WP_CONFIG>", "<WP_SCHPAL>");
    Make("WPProgram", kTextClipboard, "<WP_CONFIG>", "<WP_CLIPV>", "EXENAME=CLIPOS2.EXE;PROGTYPE=PM;");
    MakePrompts();
    Make("WPLaunchPad", kTextLaunchPad, "<WP_CONFIG>", "<WP_LAUNCHPAD>",
         "LPCLOSEDRAWER=YES;LPACTIONSTYLE=NORMAL;FPOBJECTS=<VELLIXA_PERUSA>,<WP_HOME>,<WP_DRIVES>,<WP_"
         "PRINTERSFOLDER>;");
    user.Write(kBaseClasses, kFurnished, Terminated("Y"));
}

} // namespace platform::desktop
