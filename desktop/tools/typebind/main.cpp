// typebind: shows and changes the programs that are associated with a file type or a file name pattern. See
// docs/desktop-tools.md.
//
// The user profile has a key for each type and pattern. Its value lists the programs' object handles as
// zero-terminated decimal numbers. The first program is the default.
#include "desktop/tools/common/command_line.h"
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/control/bytes.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/profiles.h"
#include "platform/profile/changes.h"

using namespace deskkit;
using namespace desktools;
using namespace platform;
using namespace platform::desktop;

namespace {

constexpr char kUsage[] = R"(USAGE: TYPEBIND assoctype [filter|type [associated_program [/R]]]
 assoctype must be F(ilter) or T(ype)
 use /R to remove an association

Example:
TYPEBIND F *.HTM E:\NETSCAPE\NETSCAPE.EXE

NOTE 1: If an argument contains blanks or is like <xxx>
        embed it with double quotes.
NOTE 2: filters or type are CASE SENSITIVE!
)";

using Programs = std::vector<HOBJECT>;

Programs ProgramsOf(const std::string& value) {
    Programs programs;
    for (const std::string& text : Texts(value)) {
        // Text that is not a number converts to 0, and 0 is never kept as a handle.
        if (const HOBJECT program = HOBJECT(strtoul(text.c_str(), nullptr, 10))) programs.push_back(program);
    }
    return programs;
}

std::string ValueOf(const Programs& programs) {
    // An empty list is stored as a single zero byte rather than as an empty value, and ProgramsOf
    // reads it back as no programs. The handles 70 and 81 become the texts 70 and 81, each
    // followed by a zero byte.
    std::string value = programs.empty() ? Terminated("") : "";
    for (HOBJECT program : programs) value += Terminated(std::to_string(program));
    return value;
}

Programs ReadPrograms(const char* application, const std::string& key) {
    return ProgramsOf(ProfileValue(HINI_USERPROFILE, application, key));
}

// Tries the path of the object first. If there is none, an abstract object is named by the
// identifier in its saved data, and any other object by its path in the system profile, marked as
// doubtful. The last resort is the handle in hexadecimal, so handle 4660 shows as Object 1234.
// ProgramNamed compares user input with this text, so a change here also changes what users can
// type.
std::string DisplayName(HOBJECT object) {
    char path[4096];
    if (WinQueryObjectPath(object, path, sizeof path)) return path;
    std::string name;
    if (IsObjectAbstract(object)) {
        SavedObjectData record;
        GetClassInfo(HINI_USERPROFILE, object, &record);
        return GetObjectID(record, &name) ? name : Format("Object %X", object);
    }
    if (!PathFromObject(HINI_SYSTEMPROFILE, object, &name)) name = Format("Object %X", object);
    return name + " (might be invalid)";
}

void PrintPrograms(const Programs& programs, const char* indent) {
    for (size_t i = 0; i < programs.size(); i++)
        Print("%s%s%s\n", indent, DisplayName(programs[i]).c_str(), i == 0 ? " (default)" : "");
    if (programs.empty()) Print("%snothing.\n", indent);
}

ExitCode ListAll(const char* application) {
    Print("The following types/filters are defined:\n");
    for (const std::string& key : ProfileKeys(HINI_USERPROFILE, application)) {
        Print("  '%s' is associated with:\n", key.c_str());
        PrintPrograms(ReadPrograms(application, key), "      ");
    }
    return kExitDone;
}

ExitCode ListOne(const char* application, const std::string& key) {
    Print("'%s' is associated with : \n", key.c_str());
    PrintPrograms(ReadPrograms(application, key), "  ");
    return kExitDone;
}

// Finds a program by its identifier, its path, or the name that typebind shows for it.
HOBJECT ProgramNamed(const char* application, const std::string& name) {
    // The search through the stored lists can also find programs whose object no longer exists. So
    // a user can copy a name such as Object 1234 from the listing and remove that entry. The text
    // must match exactly.
    if (const HOBJECT program = WinQueryObject(name.c_str())) return program;
    for (const std::string& key : ProfileKeys(HINI_USERPROFILE, application))
        for (HOBJECT program : ReadPrograms(application, key))
            if (DisplayName(program) == name) return program;
    return 0;
}

ExitCode Change(const char* application, const std::string& key, const std::string& name,
                const Argument* option) {
    const HOBJECT program = ProgramNamed(application, name);
    if (!program) return Fail("ERROR: %s not found\n", name.c_str());
    if (option && option->Upper() != "/R")
        return Fail("Invalid argument %s found!\n", option->Text().c_str());
    bool wasListed = false;
    // Another process can change the same list at the same time, so it is read and written in one step.
    const auto change = [&](const PrfValues& stored) -> std::vector<PrfEntry> {
        Programs programs = ProgramsOf(stored(key).value_or(""));
        // Removes every occurrence, so the insertion below moves a listed program to the front
        // without a duplicate: with 5, 7, 9 stored, adding 9 gives 9, 5, 7.
        wasListed = std::erase(programs, program);
        // No entries means no change: the stored list stays as it is when there is nothing to
        // remove.
        if (option && !wasListed) return {};
        if (!option) programs.insert(programs.begin(), program);
        return {{key, ValueOf(programs)}};
    };
    // A key with an empty name would end the list of keys for every program that reads it.
    const bool isWritten = !key.empty() && PrfUpdateProfile(HINI_USERPROFILE, application, change);
    // `wasListed` is set while the update runs, so it can be tested only after PrfUpdateProfile
    // returns.
    if (isWritten && option && !wasListed)
        return Fail("%s is not associated with %s\n", name.c_str(), key.c_str());
    if (option)
        Print("Removing %s as an associated program for %s\n", name.c_str(), key.c_str());
    else if (wasListed)
        Print("Makeing %s the default assocation for %s\n", name.c_str(), key.c_str());
    else
        Print("Adding default assocation for %s with %s\n", key.c_str(), name.c_str());
    return isWritten ? kExitDone : Fail("ERROR: PrfWriteProfileData failed!\n");
}

} // namespace

int main(int count, char** words) {
    enum { kKind, kKey, kProgram, kOption };
    if (!DeskKitInitTerm(nullptr, kDeskKitLoad)) return kExitFailed;
    Print("TYPEBIND version 1.0 for OS/2 32 bits.\n"
          "A program to inspect associations or set the default association.\n");
    const std::vector<Argument> arguments = Arguments(count, words);
    if (arguments.empty()) return Fail("%s", kUsage);
    // Only the first letter counts, in either case, so f, F and FILTER mean the same. An empty
    // argument gives a zero character and is refused below.
    const char kind = arguments[kKind].Upper()[0];
    if (kind != 'F' && kind != 'T') return Fail("ERROR: assoctype should be F or T\n");
    const char* application = kind == 'T' ? kTypeAssociations : kFilterAssociations;
    // The number of arguments selects the action: one lists everything, two list a single key,
    // three make a program the default, and a fourth must be /R, which removes it. The key is
    // passed on as typed, because filters and types are case sensitive.
    if (arguments.size() <= kKey) return ListAll(application);
    if (arguments.size() <= kProgram) return ListOne(application, arguments[kKey].Text());
    return Change(application, arguments[kKey].Text(), arguments[kProgram].Path(),
                  arguments.size() > kOption ? &arguments[kOption] : nullptr);
}
