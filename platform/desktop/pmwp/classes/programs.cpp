// Programs: their settings, their associations with files, and starting them.
#include "platform/desktop/pmwp/classes/programs.h"

#include "platform/control/bytes.h"
#include "platform/control/descriptor.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/desktop/pmwp/classes/fields.h"
#include "platform/desktop/pmwp/workplace/own_starts.h"
#include "platform/desktop/pmwp/workplace/targets.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/ipc/pipes.h"

#include <algorithm>
#include <fcntl.h>

using namespace platform;
using namespace platform::desktop;

namespace {

struct ProgramFields {
    Field directory, parameters;
    uint16_t environmentTag;
};
constexpr ProgramFields kOfReference = {{&kProgramBlock, 4, 4}, {&kProgramBlock, 3, 1}, 6};
constexpr ProgramFields kOfFile = {{&kProgramFileBlock, kNone, 0}, {&kProgramFileBlock, kNone, 0}, 5};
// A program is stored by the handle of its file, so that it is found after the file has moved. If the setup
// string names it without a path, or the file has no handle, this name or path is stored instead.
constexpr Field kExecutable = {&kProgramBlock, 2, 0}, kExecutableName = {&kProgramBlock, 9, 0};
constexpr uint32_t kCommandProcessor = 0xFFFF; // "*" in setup strings
constexpr uint16_t kWindowTag = 7, kWindowSize = 40;
constexpr size_t kMaxEnvironment = 2048;

std::string PathOfHandle(uint32_t handle) {
    return FilePath(TheWorkplace().handles.PathOf(NumberOf(handle)));
}

void SetWindowFlags(WPObject* program, const char* block, const SetupString& setup) {
    constexpr std::pair<const char*, uint16_t> kFlags[] = {
        {"NOAUTOCLOSE", 0x8000}, {"MINIMIZED", 0x0400}, {"MAXIMIZED", 0x0800}};
    for (const auto& [keyword, flag] : kFlags) {
        const std::optional<uint32_t> on = ValueOfWord(kYesOrNo, setup.Value(keyword).value_or(""));
        if (!on) continue;
        std::string bytes = program->wpRestoreData(block, kWindowTag).value_or("");
        bytes.resize(kWindowSize);
        const uint32_t flags = (ByteReader(bytes).Number(2) & ~flag) | (*on & flag);
        program->wpSaveData(block, kWindowTag, bytes.replace(0, 2, Bytes(flags, 2)));
    }
}

// Stores the environment variables from all keywords of the form "SET NAME=value". A comma in a value stands
// for a line break. Returns false if the variables are too long.
bool SetEnvironment(WPObject* program, const char* block, uint16_t tag, const SetupString& setup) {
    std::string texts;
    for (const SetupString::Entry& entry : setup.Entries()) {
        if (!SameWord(entry.keyword.substr(0, 4), "SET ")) continue;
        texts += entry.keyword.substr(4) + '=';
        for (const std::string& line : entry.List()) texts += line + '\n';
        texts.back() = '\0';
    }
    if (texts.size() >= kMaxEnvironment) return false;
    if (!texts.empty()) program->wpSaveData(block, tag, Terminated(texts));
    return true;
}

bool SetUpProgram(WPObject* program, const ProgramFields& fields, const SetupString& setup) {
    const Layout& layout = *fields.directory.layout;
    SavedData* record = &program->Record();
    AddBlock(record, layout);
    if (const auto directory = setup.Value("STARTUPDIR"); directory && directory->empty())
        SetNumber(record, fields.directory, 0);
    else if (WPObject* folder = directory ? TargetOfSetting(*directory) : nullptr)
        dynamic_cast<WPDataFile*>(folder) ? NoteMissingTarget(*directory)
                                          : SetNumber(record, fields.directory, folder->wpQueryHandle());
    SetWindowFlags(program, layout.block, setup);
    if (setup.Find("ASSOCTYPE"))
        Associate(kTypeAssociations, program->wpQueryHandle(), setup.List("ASSOCTYPE"));
    if (setup.Find("ASSOCFILTER"))
        Associate(kFilterAssociations, program->wpQueryHandle(), setup.List("ASSOCFILTER"));
    const std::optional<std::string> parameters = setup.Value("PARAMETERS");
    return SetEnvironment(program, layout.block, fields.environmentTag, setup) &&
           (!parameters || SetText(record, fields.parameters, *parameters));
}

PROGDETAILS DetailsOf(WPObject* program, const ProgramFields& fields, std::string executable) {
    const SavedData& record = program->Record();
    return {
        std::move(executable), GetText(record, fields.parameters),
        PathOfHandle(GetNumber(record, fields.directory)),
        Texts(program->wpRestoreData(fields.directory.layout->block, fields.environmentTag).value_or(""))};
}

// Returns the path of `file` as an argument for `executable`. The suite's own programs take drive paths, and
// programs of the host take the host's paths.
std::string FileArgument(const std::string& executable, const std::string& file) {
    const std::string ownFolder = SplitPath(ModulePath(ProgramModule())).first,
                      folder = SplitPath(executable).first;
    if (folder == ownFolder ||
        (folder.empty() && FileExists(ownFolder + '\\' + executable.substr(0, executable.rfind('.')))))
        return QuotedArgument(file);
    return QuotedArgument(TextShownAs(HostPath(file).value_or("")));
}

// Returns the parameters with `argument` in place of each "%*", or at their end if there is none. `argument`
// has its own quotes, so quotes directly around "%*" are left out. If "%*" is inside a longer text in quotes,
// the quotes of that text are closed before the argument and opened again after it.
std::string TailWith(const std::string& argument, std::string_view parameters) {
    constexpr std::string_view kMark = "%*", kQuotedMark = "\"%*\"";
    std::string tail;
    bool inQuotes = false, hasMark = false;
    while (!parameters.empty()) {
        const std::string_view mark = !inQuotes && parameters.starts_with(kQuotedMark) ? kQuotedMark : kMark;
        if (parameters.starts_with(mark)) {
            const char* quote = inQuotes ? "\"" : "";
            tail += quote + argument + quote;
            parameters.remove_prefix(mark.size());
            hasMark = true;
        } else {
            inQuotes ^= parameters[0] == '"';
            tail += parameters[0];
            parameters.remove_prefix(1);
        }
    }
    return hasMark || argument.empty() ? tail : tail + ' ' + argument;
}

// Returns the file of a program. A name without a path is looked up in the program's working folder last.
// Such a folder can contain files from strangers, for example if it is the folder for downloads.
std::string ProgramFileOf(const PROGDETAILS& details) {
    const std::string& name = details.executable;
    const size_t mark = name.find_first_of(":\\/");
    const bool isBare = mark == name.npos, isFullPath = !isBare && (mark == 0 || name[mark] == ':');
    const std::string file = isBare || isFullPath ? FindProgramFile(name) : "";
    if (!file.empty() || isFullPath) return file;
    const std::string there = SearchPath(details.startupDirectory, name);
    return FindProgramFile(there.empty() ? name : there);
}

// Changes the host's current folder while a program is being started.
class WorkingFolder {
public:
    explicit WorkingFolder(const std::string& path)
        : before_(path.empty() ? -1 : open(".", O_PATH | O_CLOEXEC)) {
        entered = path.empty() || chdir(HostPath(path).value_or("").c_str()) == 0;
    }
    ~WorkingFolder() { entered = before_ && fchdir(*before_) != 0; }
    bool entered;

private:
    Descriptor before_;
};

WPFileSystem* DroppedFile(WPObject* dragged) {
    auto* file = dynamic_cast<WPDataFile*>(dragged->Target());
    return dynamic_cast<Startable*>(file) ? nullptr : file;
}

std::string TextsOf(const std::vector<HOBJECT>& handles) {
    std::string texts;
    for (HOBJECT handle : handles) texts += Terminated(std::to_string(handle));
    return texts;
}

} // namespace

std::vector<HOBJECT> platform::desktop::AssociatedHandles(const char* application, const std::string& key) {
    std::vector<HOBJECT> handles;
    if (key.empty()) return handles;
    for (const std::string& text : Texts(TheWorkplace().user.Read(application, key)))
        handles.push_back(HOBJECT(strtoul(text.c_str(), nullptr, 10)));
    return handles;
}

std::string platform::desktop::AssociationsOf(const char* application, HOBJECT program) {
    std::string keys;
    for (const std::string& key : TheWorkplace().user.Keys(application))
        if (std::ranges::count(AssociatedHandles(application, key), program))
            keys += (keys.empty() ? "" : ",") + key;
    return keys;
}

void platform::desktop::Associate(const char* application, HOBJECT program, std::vector<std::string> wanted) {
    for (std::string& key : wanted) { // users write a blank after a comma
        key.erase(0, key.find_first_not_of(' '));
        key.erase(key.find_last_not_of(' ') + 1);
    }
    Profile& user = TheWorkplace().user;
    std::vector<std::string> keys = user.Keys(application);
    keys.insert(keys.end(), wanted.begin(), wanted.end());
    for (const std::string& key : keys) {
        std::vector<HOBJECT> handles = AssociatedHandles(application, key);
        const bool isWanted = std::ranges::count(wanted, key);
        if (key.empty() || isWanted == bool(std::ranges::count(handles, program))) continue;
        std::erase(handles, program);
        if (isWanted) handles.push_back(program);
        user.Write(application, key, TextsOf(handles));
    }
}

void platform::desktop::PassOnAssociations(const char* application, HOBJECT from, HOBJECT to) {
    Profile& user = TheWorkplace().user;
    for (const std::string& key : user.Keys(application)) {
        std::vector<HOBJECT> handles = AssociatedHandles(application, key);
        if (!std::ranges::count(handles, from) || !std::erase(handles, to)) continue;
        std::ranges::replace(handles, from, to);
        user.Write(application, key, TextsOf(handles));
    }
}

void platform::desktop::EndAssociations(const char* application,
                                        const std::function<bool(HOBJECT program)>& which) {
    Profile& user = TheWorkplace().user;
    for (const std::string& key : user.Keys(application))
        if (std::vector<HOBJECT> handles = AssociatedHandles(application, key); std::erase_if(handles, which))
            user.Write(application, key, TextsOf(handles));
}

std::string EnvironmentBlock(const PROGDETAILS& details) {
    const std::vector<std::string>& settings = details.environment;
    std::string block;
    for (const std::string& setting : settings) block += Terminated(setting);
    for (char** own = environ; *own; own++) {
        const std::string_view text = *own, name = text.substr(0, text.find('=') + 1);
        if (std::ranges::none_of(settings, [&](auto& setting) { return setting.starts_with(name); }))
            block += Terminated(TextShownAs(*own));
    }
    return Terminated(block);
}

// The program gets an empty standard input. Otherwise, an interpreter would read commands from the standard
// input of the shell.
bool platform::desktop::RunCommand(const PROGDETAILS& command) {
    const WorkingFolder folder(command.startupDirectory);
    StandardHandles handles;
    if (!folder.entered || DosOpen("NUL", &handles.input)) return false;
    RESULTCODES result;
    const APIRET error =
        DosExecPgm(nullptr, 0, EXEC_ASYNC, ArgumentBlock(command.executable, command.parameters).c_str(),
                   command.environment.empty() ? nullptr : EnvironmentBlock(command).c_str(), &result,
                   command.executable.c_str(), &handles);
    DosClose(handles.input);
    return error == NO_ERROR;
}

bool StartProgram(const PROGDETAILS& details, const std::string& argument) {
    const PROGDETAILS command = {ProgramFileOf(details), TailWith(argument, details.parameters),
                                 details.startupDirectory, details.environment};
    return !command.executable.empty() && (IsHeldBack(command) || RunCommand(command));
}

bool Startable::Start(const std::string& file) {
    const PROGDETAILS details = wpQueryProgDetails();
    return StartProgram(details, file.empty() ? "" : FileArgument(details.executable, file));
}

PROGDETAILS WPProgram::wpQueryProgDetails() {
    const uint32_t handle = GetNumber(Record(), kExecutable);
    return DetailsOf(this, kOfReference,
                     handle == kCommandProcessor ? "*"
                     : handle                    ? PathOfHandle(handle)
                                                 : GetText(Record(), kExecutableName));
}

bool WPProgram::wpSetup(const SetupString& setup) {
    if (const std::optional<std::string> name = setup.Value("EXENAME");
        name && (*name == GetText(Record(), kExecutableName) || AcceptsProgram(*name))) {
        const bool hasPath = name->find('\\') != name->npos;
        WPObject* file = hasPath ? FindTarget(*name) : nullptr;
        const uint32_t handle = *name == "*" ? kCommandProcessor : file ? file->wpQueryHandle() : 0;
        if (!SetText(&Record(), kExecutableName, handle ? "" : *name)) return false;
        SetNumber(&Record(), kExecutable, handle);
    }
    // Store the handle of the program's file even if it is 0. In a record with the older layout (fields.h),
    // the handle has a tag of its own. Without this tag, the record would count as damaged.
    SetNumber(&Record(), kExecutable, GetNumber(Record(), kExecutable));
    return SetUpProgram(this, kOfReference, setup) && WPAbstract::wpSetup(setup);
}

HWND WPProgram::wpOpen(uint32_t view) {
    return view != OPEN_RUNNING ? WPAbstract::wpOpen(view) : Start() ? HWND_DESKTOP : 0;
}
bool WPProgram::wpDragOver(WPObject* dragged, uint16_t) { return DroppedFile(dragged); }
bool WPProgram::wpDrop(WPObject* dragged, uint16_t) {
    return DroppedFile(dragged) && Start(DroppedFile(dragged)->wpQueryRealName());
}

PROGDETAILS WPProgramFile::wpQueryProgDetails() { return DetailsOf(this, kOfFile, wpQueryRealName()); }
bool WPProgramFile::wpSetup(const SetupString& setup) {
    return SetUpProgram(this, kOfFile, setup) && WPDataFile::wpSetup(setup);
}

HWND WPProgramFile::wpOpen(uint32_t view) {
    return view != OPEN_RUNNING ? WPDataFile::wpOpen(view) : Start() ? HWND_DESKTOP : 0;
}
bool WPProgramFile::wpDragOver(WPObject* dragged, uint16_t) { return DroppedFile(dragged); }
bool WPProgramFile::wpDrop(WPObject* dragged, uint16_t) {
    return DroppedFile(dragged) && Start(DroppedFile(dragged)->wpQueryRealName());
}
