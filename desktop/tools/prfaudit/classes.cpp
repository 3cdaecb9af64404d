// Checks that the modules of the registered object classes can be loaded, and keeps the list of startup
// classes, whose folders are startup folders.
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/control/files/files.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/modules/load_module.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/foreign_objects.h"
#include "platform/desktop/objects.h"

#include <algorithm>
#include <sstream>

namespace prfaudit {
namespace {

constexpr char kStartupFile[] = "STARTUP.CLS";
constexpr char kStartupFileHeader[] =
    "; In this file PRFAUDIT stores class names for startup classes\n"
    "; other then WPStartup.\n"
    "; You might need this file if you have added an add-on to the workplace\n"
    "; shell that uses startup folders of its own class.\n"
    "; Object-Desktop is an example of such a add-on.\n"
    ";\n"
    "; Please note that the class names are case-sensitive.\n";
// The limit counts the entry that `startupClasses` begins with, so 19 classes can be added.
constexpr size_t kMostStartupClasses = 20, kLargestStartupFile = 1 << 20;
constexpr std::string_view kNeverStartup[] = {kFolderClass, "WPDrives", "WPDesktop", "WPTemplates"};

// Empty until CheckClassTable has run. IsRegisteredClass takes an empty list to mean that nothing
// is known yet, and accepts every name.
std::vector<OBJCLASS> registered;
std::vector<std::string> startupClasses = {kStartupClass};

// Checks that a module can be loaded. But loading a module runs its code, which may come from somebody else,
// for example with a restored backup. So if the desktop may contain objects from somebody else, and `module`
// is a path, only checks that the file exists.
APIRET TryToLoad(const std::string& module, std::string* failed) {
    platform::Module* loaded = nullptr;
    // A bare module name contains none of these characters, so it is passed to DosLoadModule. A
    // path whose file FindModuleFile does not find is passed on too, which is how the caller gets
    // an error code and the name in `failed`. A class without a module name counts as loadable.
    const bool mayBeForeign =
        module.find_first_of(":\\/") != module.npos && platform::MayHaveForeignObjects();
    return module.empty() || (mayBeForeign && !platform::FindModuleFile(module).empty())
               ? APIRET(NO_ERROR)
               : DosLoadModule(failed, module.c_str(), &loaded);
}

void CheckClass(const OBJCLASS& each) {
    const char* name = each.className.c_str();
    const std::string module = platform::Upper(each.moduleName);
    std::string failed;
    const APIRET code = TryToLoad(each.moduleName, &failed);
    if (code == NO_ERROR) return void(LogMessage(kListing, "Class %s in Module %s\n", name, module.c_str()));

    LogMessage(kImportant, "Class %s in Module %s (%s CANNOT be loaded: SYS%4.4u)\n", name, module.c_str(),
               failed.c_str(), code);
    ShowFinding(Format("Module %s of class %s cannot be loaded!", module.c_str(), name));
    // Deregistering is offered only if the error says that a file or path is missing. After any
    // other error, the class is reported and stays registered.
    if ((code != ERROR_FILE_NOT_FOUND && code != ERROR_PATH_NOT_FOUND) ||
        !OfferCorrection(Format("Deregister class %s because %s cannot be loaded?", name, module.c_str()),
                         kNo)) // because the module may come back later
        return;
    if (!WinDeregisterObjectClass(name)) return void(ShowBox(Format("Unable to deregister class %s", name)));
    LogMessage(kImportant, "Class %s succesfully deregistered!\n", name);
}

bool AppendToStartupFile(const std::string& path, const std::string& name) {
    std::string text = kStartupFileHeader;
    // If the file exists but cannot be read, gives up, because the replacement below would
    // otherwise lose its contents. If it does not exist, `text` is still the header, which starts
    // the new file.
    if (platform::FileExists(path) && platform::ReadWholeFile(path, kLargestStartupFile, &text)) return false;
    // Without this, a last line "ClassA" and the new name "ClassB" would become "ClassAClassB".
    if (!text.empty() && !text.ends_with('\n')) text += '\n';
    return platform::ReplaceWholeFile(path, text + name + '\n') == 0;
}

} // namespace

void CheckClassTable() {
    const bool wanted =
        BeginCheck("PM_Objects:ClassTable", "The workplace shell keeps a list of all registered classes. /"
                                            "This routine checks if all these classes can be loaded.");
    // The list is read even if BeginCheck has returned false, because IsRegisteredClass needs it.
    if (!WinEnumObjectClasses(&registered))
        Fatal("WinEnumObjectClasses failed: %s", GetPMErrorText().c_str());
    if (wanted) std::ranges::for_each(registered, CheckClass);
}

bool IsRegisteredClass(const std::string& name) {
    return name == "WPProgramGroup" || registered.empty() ||
           std::ranges::count(registered, name, &OBJCLASS::className);
}

bool IsStartupClass(const std::string& name) { return std::ranges::count(startupClasses, name); }

bool AddStartupClass(const std::string& name, bool write) {
    if (std::ranges::count(kNeverStartup, name))
        return ShowBox("ERROR: Class " + name + " cannot be a startup class!", kLowerRow), true;
    // A full list gives false, as an added class does. The result is true just for the names in
    // kNeverStartup.
    if (startupClasses.size() == kMostStartupClasses)
        return ShowBox("ERROR: Too many startup classes!", kLowerRow), false;
    LogMessage(kImportant, "Folders of class %s will be regarded as startup folders.\n", name.c_str());
    startupClasses.push_back(name);
    const std::string path = OwnFile(kStartupFile);
    // The class already counts for this run, even if the file cannot be written.
    if (write && !AppendToStartupFile(path, name)) ShowBox("Error: Cannot open " + path, kLowerRow);
    return false;
}

void LoadStartupClasses() {
    const std::string path = OwnFile(kStartupFile);
    std::string text;
    if (platform::ReadWholeFile(path, kLargestStartupFile, &text))
        return void(LogMessage(kImportant, "%s not found!\n", path.c_str()));
    std::istringstream lines(text);
    for (std::string line, name; std::getline(lines, line);) {
        // Takes the first word of a line, so "ClassA ; note" gives ClassA. Blank lines and lines
        // that begin with a semicolon, such as the header, are skipped. The names come from the
        // file, so `write` is false; otherwise each run would append them again.
        if (std::istringstream(line) >> name && name[0] != ';') AddStartupClass(name, false);
    }
}

} // namespace prfaudit
