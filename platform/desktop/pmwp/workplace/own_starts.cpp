// In the file each command, or the path of a library, follows its length.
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

// The data folder can be moved. Its place on the host, which is in the parameters of the host's programs, is
// therefore left out.
std::string WithoutOwnPlace(std::string text) {
    const std::string top = BootDrive() + std::string(":\\"), place = TextShownAs(*HostPath(top)) + '/';
    for (size_t at = 0; (at = text.find(place, at)) != text.npos;) text.replace(at, place.size(), top);
    return text;
}

// All texts end with a zero byte, so two commands never have the same key.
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
    // After a failure the user is only asked again.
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

// Never destroyed, like the workplace.
Memory& TheMemory() {
    static auto* memory = new Memory;
    return *memory;
}

int startsByItself = 0;
std::vector<HeldStart>& held = *new std::vector<HeldStart>;

// What is new is the user's own as long as nothing can have come from elsewhere.
bool IsAllowed(const HeldStart& start) {
    const std::string key = KeyOf(start);
    if (TheMemory().Has(key)) return true;
    if (MayHaveForeignObjects()) return false;
    TheMemory().Add(key);
    return true;
}

// The file of a library that is not looked for beside the suite's programs. Empty if there is none.
std::string ForeignLibrary(const std::string& module) {
    return module.find_first_of(":\\/") == module.npos ? "" : FindModuleFile(module);
}

// The suite's browser loads the plug-ins and starts the helpers of a folder that the profile names. So that
// is a part of its command.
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

// One that is loaded remains usable when all has been forgotten.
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

// A library is asked about even if no object has needed it so far.
std::vector<HeldStart> TakeHeldStarts() {
    std::vector<HeldStart> starts = std::exchange(held, {});
    std::set<std::string> libraries;
    for (const OBJCLASS& each : AllClasses())
        if (!MayLoadLibrary(each.moduleName)) libraries.insert(ForeignLibrary(each.moduleName));
    for (const std::string& file : libraries) starts.push_back({{file}, true});
    return starts;
}

void AllowStarts(const std::vector<HeldStart>& starts) {
    for (const HeldStart& start : starts) TheMemory().Add(KeyOf(start));
    TheMemory().Save();
}

} // namespace platform::desktop
