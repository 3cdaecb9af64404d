// Converts the settings of program objects and of program files to setup strings.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/keys/key_writer.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/control/bytes.h"
#include "platform/desktop/handle_table.h"

#include <algorithm>

using namespace deskkit;
using namespace platform;
using namespace platform::desktop;

namespace {

// Several numbers share a word: 10, 11, 12 and 20 all become WIN. The exact number can therefore
// not be recovered from the setup string.
constexpr Word kProgramTypes[] = {{1, "FULLSCREEN"},
                                  {2, "WINDOWABLEVIO"},
                                  {3, "PM"},
                                  {4, "VDM"},
                                  {7, "WINDOWEDVDM"},
                                  {10, "WIN"},
                                  {11, "WIN"},
                                  {12, "WIN"},
                                  {13, "SEPARATEWIN"},
                                  {14, "WINDOWEDWIN"},
                                  {15, "SEPARATEWIN"},
                                  {16, "WINDOWEDWIN"},
                                  {17, "PROG_31_ENHSEAMLESSVDM"},
                                  {18, "PROG_31_ENHSEAMLESSCOMMON"},
                                  {19, "PROG_31_ENH"},
                                  {20, "WIN"}};
constexpr Word kWindowFlags[] = {{0x8000, "NOAUTOCLOSE"}, {0x0400, "MINIMIZED"}, {0x0800, "MAXIMIZED"}};

// The settings of a program, as read from its record. Program objects store them in an older or a newer
// layout, and program files in a third one.
struct Program {
    // Empty for a program file, because the object is itself the executable. No EXENAME is written
    // then.
    std::string executable;
    uint32_t directory = 0, type = 0;
    std::string parameters;
    // The tag differs between program objects (6) and program files (5), so the reader passes it
    // on and WriteProgram fetches the texts.
    uint16_t environmentTag = 0;
};

// Converts the number of a file or folder, as stored in a record, to a path. The number must first
// become a disk handle, since PathFromObject takes whole handles. For 0 there is no lookup, and
// the path starts out empty.
std::string PathOfNumber(uint32_t handle) {
    std::string path;
    if (handle) PathFromObject(SystemProfile(), MakeDiskHandle(NumberOf(handle)), &path);
    return FilePath(path);
}

// 0xFFFF is not the number of a file here. It stands for the command processor, which a setup
// string names with an asterisk.
std::string ExecutableOf(uint32_t handle) {
    constexpr uint32_t kCommandProcessor = 0xFFFF;
    return handle == kCommandProcessor ? "*" : PathOfNumber(handle);
}

// Reads a program object. The newer layout, with all numbers in one record, is tried first. If
// that record cannot be read, each value is taken from a tag of its own.
Program ReadReference(const KeyWriter& keys) {
    constexpr uint16_t kNumbersTag = 11, kNumbersSize = 28, kTextsTag = 10, kEnvironmentTag = 6;
    enum { kExecutableOffset = 0, kDirectoryOffset = 4, kTypeOffset = 12, kNameKey = 0, kParametersKey = 1 };
    enum { kTypeTag = 1, kExecutableTag = 2, kParametersTag = 3, kDirectoryTag = 4, kNameTag = 9 };
    if (const FixedRecord numbers = keys.Record(kNumbersTag, kNumbersSize)) {
        const uint32_t executable = numbers.Long(kExecutableOffset);
        // An executable of 0 means that the record has no number for it, so its name is taken from
        // the list of texts.
        return {executable ? ExecutableOf(executable) : keys.Listed(kTextsTag, kNameKey),
                numbers.Long(kDirectoryOffset), numbers.Long(kTypeOffset),
                keys.Listed(kTextsTag, kParametersKey), kEnvironmentTag};
    }
    // In the older layout, a stored name takes precedence over the number, even if the name is
    // empty.
    const std::optional<std::string> name = keys.Text(kNameTag);
    return {name ? *name : ExecutableOf(keys.Long(kExecutableTag).value_or(0)),
            keys.Long(kDirectoryTag).value_or(0), keys.Long(kTypeTag).value_or(0),
            keys.Text(kParametersTag).value_or(""), kEnvironmentTag};
}

// Tags 10 and 11 have the opposite roles to those in ReadReference: here 10 contains the numbers
// and 11 the texts. There is no older layout to fall back on.
Program ReadProgramFile(const KeyWriter& keys) {
    constexpr uint16_t kNumbersTag = 10, kNumbersSize = 20, kTextsTag = 11, kEnvironmentTag = 5;
    enum { kDirectoryOffset = 0, kTypeOffset = 4, kParametersKey = 0 };
    const FixedRecord numbers = keys.Record(kNumbersTag, kNumbersSize);
    return {"", numbers.Long(kDirectoryOffset), numbers.Long(kTypeOffset),
            keys.Listed(kTextsTag, kParametersKey), kEnvironmentTag};
}

// Returns the keys of `application` in the user profile whose values list the handle `program`.
// Each value is a list of handles written as decimal texts.
std::vector<std::string> KeysThatList(const char* application, HOBJECT program) {
    const auto isIt = [&](const std::string& number) {
        // Comparing numbers instead of texts means that leading zeros do not matter, and that 12
        // does not match 123.
        return strtoul(number.c_str(), nullptr, 10) == program;
    };
    std::vector<std::string> keys = ProfileKeys(UserProfile(), application);
    std::erase_if(keys, [&](const std::string& key) {
        return std::ranges::none_of(Texts(ProfileValue(UserProfile(), application, key)), isIt);
    });
    return keys;
}

std::vector<std::string> GetAssocFilters(HOBJECT program) {
    return KeysThatList(kFilterAssociations, program);
}
std::vector<std::string> GetAssocTypes(HOBJECT program) { return KeysThatList(kTypeAssociations, program); }

// The names are followed by two commas. Without names, the key is left out altogether.
void WriteAssociations(KeyWriter& keys, const char* keyword, const std::vector<std::string>& names) {
    if (!names.empty()) keys.Raw(keyword, Joined(names) + ",,");
}

// `setup` must be the string that `keys` was created with, because the SET entries are appended to
// it directly and not through the writer.
void WriteProgram(KeyWriter& keys, std::string* setup, HOBJECT object, const Program& program) {
    constexpr uint16_t kEnvironmentSize = 2048, kWindowTag = 7, kWindowSize = 40;
    keys.KeyIfNotEmpty("EXENAME", program.executable);
    keys.KeyIfNotEmpty("STARTUPDIR", PathOfNumber(program.directory));
    keys.KeyIfNotEmpty("PROGTYPE", WordFor(program.type, kProgramTypes, ""));
    keys.KeyIfNotEmpty("PARAMETERS", program.parameters);
    // Each text of the environment, such as A=B, becomes an entry of its own that starts with SET
    // and ends with a semicolon.
    for (const std::string& setting : Texts(keys.Record(program.environmentTag, kEnvironmentSize).From(0)))
        *setup += "SET " + ConvertEnvString(setting) + ';';
    // The flags are the first 16 bits of the record. For example, 0x8400 gives NOAUTOCLOSE and
    // MINIMIZED.
    const uint16_t window = keys.Record(kWindowTag, kWindowSize).Short(0);
    for (const auto& [flag, keyword] : kWindowFlags)
        if (window & flag) keys.Key(keyword, "YES");
    // Associations are not in the object's record. They are found in the user profile by the whole
    // handle of the object, which is why the handle is passed down to here.
    WriteAssociations(keys, "ASSOCFILTER", GetAssocFilters(object));
    WriteAssociations(keys, "ASSOCTYPE", GetAssocTypes(object));
}

} // namespace

void GetWPProgramOptions(HOBJECT object, std::string* setup, const SavedClassBlock& block) {
    KeyWriter keys(setup, block);
    WriteProgram(keys, setup, object, ReadReference(keys));
}

void GetWPProgramFileOptions(HOBJECT object, std::string* setup, const SavedClassBlock& block) {
    KeyWriter keys(setup, block);
    WriteProgram(keys, setup, object, ReadProgramFile(keys));
}
