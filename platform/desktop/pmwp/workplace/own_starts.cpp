// The remembered commands and libraries are in the file STARTED.DAT. Each is a text that follows its length.
#include "platform/desktop/pmwp/workplace/own_starts.h"

#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/processes/processes.h"
#include "platform/desktop/foreign_objects.h"
#include "platform/desktop/pmwp/workplace/workplace.h"

#include <set>
#include <utility>

namespace platform::desktop {

namespace {

constexpr size_t kMaxFile = 16 << 20;

std::string OwnStartsFile() { return BootDrive() + std::string(":\\OS2\\STARTED.DAT"); }

std::optional<std::set<std::string>> Decode(std::string_view bytes) {
    std::set<std::string> known;
    ByteReader reader(bytes);
    while (reader.HasMore()) known.emplace(reader.Take(reader.Number(4)));
    return reader ? std::optional(known) : std::nullopt;
}

// Replaces the host's path of the data folder by the name of the boot drive. Otherwise a command with that
// path would not be recognized after the data folder has been moved.
std::string WithoutOwnPlace(std::string text) {
    const std::string top = BootDrive() + std::string(":\\"), place = TextShownAs(*HostPath(top)) + '/';
    for (size_t at = 0; (at = text.find(place, at)) != text.npos;) text.replace(at, place.size(), top);
    return text;
}

// Returns the text by which a command or a library is remembered. All its parts end with a zero byte, so
// different commands have different texts.
std::string KeyOf(const HeldStart& start) {
    const PROGDETAILS& command = start.command;
    std::string key = Terminated(command.executable);
    if (start.isLibrary) return key;
    key += Terminated(WithoutOwnPlace(command.parameters)) + Terminated(command.startupDirectory);
    for (const std::string& setting : command.environment) key += Terminated(setting);
    return key;
}

class Memory {
public:
    Memory() {
        std::string bytes;
        const auto isWhole = [](std::string_view read) { return Decode(read).has_value(); };
        ReadStoredFile(OwnStartsFile(), kMaxFile, isWhole, &bytes);
        known_ = Decode(bytes).value_or(std::set<std::string>());
    }

    bool Has(const std::string& key) const { return known_.contains(key); }
    void Add(const std::string& key) { hasChanged_ |= known_.insert(key).second; }
    void Clear() { hasChanged_ |= !std::exchange(known_, {}).empty(); }
    // Writes the file if something has changed. Errors are ignored, because they only mean that the user is
    // asked about the same programs again.
    void Save() {
        if (!std::exchange(hasChanged_, false)) return;
        std::string bytes;
        for (const std::string& key : known_) bytes += Bytes(key.size(), 4) + key;
        WriteStoredFile(OwnStartsFile(), bytes);
    }

private:
    std::set<std::string> known_;
    bool hasChanged_ = false;
};

// The list of allowed programs and libraries is never destroyed, because other threads may still use it while
// the process ends.
Memory& TheMemory() {
    static auto* memory = new Memory;
    return *memory;
}

int startsByItself = 0;
std::vector<HeldStart>& held = *new std::vector<HeldStart>;

// Whether the desktop may start a program or load a library by itself. As long as MayHaveForeignObjects
// returns false, every program and library is allowed and remembered. After that, only the remembered ones
// are allowed.
bool IsAllowed(const HeldStart& start) {
    const std::string key = KeyOf(start);
    if (TheMemory().Has(key)) return true;
    if (MayHaveForeignObjects()) return false;
    TheMemory().Add(key);
    return true;
}

// Returns the file of a library that is named with a path. Returns an empty string for a bare name, which is
// searched for only in the library path and beside the suite's programs.
std::string ForeignLibrary(const std::string& module) {
    return module.find_first_of(":\\/") == module.npos ? "" : FindModuleFile(module);
}

// If `command` starts the suite's browser, adds the browser's folder to the command. A profile names this
// folder, and the browser loads plug-ins and starts helper programs from it.
//
// If the user allows the desktop to start a command by itself, this permission applies only to exactly the
// same command. The folder is now a part of the command. So if the profile names another folder later, the
// user is asked again.
PROGDETAILS WithBrowserFolder(PROGDETAILS command) {
    constexpr char kBrowser[] = "Netscape", kVersion[] = "2.02";
    std::string folder;
    for (const Profile* profile : {&TheWorkplace().system, &TheWorkplace().user})
        if (const std::string named = profile->Read(kBrowser, kVersion).c_str(); !named.empty())
            folder = named;
    if (!folder.empty() && SameFile(command.executable, FindProgramFile(kBrowser)))
        command.environment.push_back(std::string(kBrowser) + '=' + folder);
    return command;
}

} // namespace

StartsByItself::StartsByItself() { startsByItself++; }
StartsByItself::~StartsByItself() {
    if (--startsByItself == 0) TheMemory().Save();
}

bool IsHeldBack(const PROGDETAILS& command) {
    if (!startsByItself) return false;
    const HeldStart start = {WithBrowserFolder(command)};
    if (IsAllowed(start)) return false;
    held.push_back(start);
    return true;
}

// Whether the desktop may load a library. A library that is already loaded is always allowed, because its
// code is running anyway. Without this rule, it could be refused after a call of ForgetStarts, because the
// desktop then no longer remembers that it was allowed.
bool MayLoadLibrary(const std::string& module) {
    const std::string file = ForeignLibrary(module);
    const bool isAllowed = file.empty() || FindModule(module) || IsAllowed({{file}, true});
    TheMemory().Save();
    return isAllowed;
}

void AllowLibrary(const std::string& module) {
    const std::string file = ForeignLibrary(module);
    if (!file.empty()) AllowStarts({{{file}, true}});
}

void ForgetStarts() {
    if (!MayHaveForeignObjects()) return;
    TheMemory().Clear();
    TheMemory().Save();
}

// Returns the programs that the desktop was not allowed to start, and all class libraries that it is not
// allowed to load. A library is returned only once, so that the user is not asked about it again.
std::vector<HeldStart> TakeHeldStarts() {
    static auto& libraries = *new std::set<std::string>;
    std::vector<HeldStart> starts = std::exchange(held, {});
    for (const OBJCLASS& each : AllClasses())
        if (!MayLoadLibrary(each.moduleName))
            if (const auto [file, isNew] = libraries.insert(ForeignLibrary(each.moduleName)); isNew)
                starts.push_back({{*file}, true});
    return starts;
}

void AllowStarts(const std::vector<HeldStart>& starts) {
    for (const HeldStart& start : starts) TheMemory().Add(KeyOf(start));
    TheMemory().Save();
}

} // namespace platform::desktop
