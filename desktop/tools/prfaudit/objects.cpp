/*
 * Turns the saved records of desktop objects into texts for the report, and makes the corrections
 * to objects and folder lists that other checks ask for. Values are looked up by block name and
 * tag through ValueIn, and TextIn and NumberIn give them a type. File numbers found this way go
 * through DescribeFile to ResolveDiskHandle, which marks them in run.HandleInUseTable, so
 * describing a program also records that its files are in use. The corrections to folder lists
 * work out the new lists first and then write them to the user profile.
 */
#include "desktop/tools/prfaudit/objects.h"

#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/attributes/attributes.h"
#include "platform/control/bytes.h"
#include "platform/control/clock.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>

using namespace deskkit;

namespace prfaudit {
namespace {

// A tag has a meaning only within its block. The number 11, for example, is read both from the
// block WPObject, for the style, and from the block of a program, for its files.
constexpr uint16_t kTitleTag = 1, kOlderStyleTag = 7, kObjectNumbersTag = 11, kOlderNameTag = 9,
                   kProgramTextsTag = 10;
// Both offsets count bytes. They select the fourth and the second 32-bit number in a value.
constexpr size_t kStyleOffset = 12, kDirectoryOffset = 4;
constexpr uint32_t kTemplateStyle = 0x20;

// The result points into `record`, so it must not outlive it. If a block has the right name but
// lacks the tag, the search goes on, because a later block may have the same name.
const std::string* ValueIn(const SavedObjectData& record, const char* name, uint16_t tag) {
    for (const SavedClassBlock& block : record.blocks) {
        if (const SavedClassTag* found = SameWord(block.name, name) ? block.Find(tag) : nullptr)
            return &found->value;
    }
    return nullptr;
}

// The text ends at the first zero byte of the value. A tag with an empty value gives an empty
// text, which callers must tell apart from nullopt.
OptionalText TextIn(const SavedObjectData& record, const char* block, uint16_t tag) {
    const std::string* value = ValueIn(record, block, tag);
    return value ? OptionalText(value->c_str()) : std::nullopt;
}

// Keeps the lower 16 bits of `number`. If the file is missing, the path is still returned with the
// note behind it, but marked as not usable. NoteIfMissing changes `path` itself, so it must run
// before `path` is copied into the result.
Description DescribeFile(uint32_t number) {
    const HOBJECT file = MakeDiskHandle(uint16_t(number));
    OptionalText path = ResolveDiskHandle(Mark::InUse, run.system, file);
    if (!path) return {Format("CANNOT RESOLVE HANDLE %X", file), false};
    const bool missing = NoteIfMissing(&*path, "<-UNABLE TO ACCESS!");
    return {*path, !missing};
}

// Reads the older layout, where a name stored as text takes precedence over a file number. A
// number 0 is a valid program without a file, whereas a missing number is an error unless the
// object is a template.
Description OlderProgramExe(const SavedObjectData& record) {
    if (const OptionalText name = TextIn(record, kProgramBlock, kOlderNameTag)) return {*name};
    const std::optional<uint32_t> number = NumberIn(record, kProgramBlock, kOlderProgramTag);
    if (!number) return IsTemplate(record) ? Description{"Template Program"} : Description{"", false};
    if (*number == kCommandPrompt) return {"*"};
    return *number ? DescribeFile(*number) : Description{"no program specified"};
}

// A folder's list with one object taken out: `key` belongs to the folder, and `others` is what the
// list must contain once the object is removed.
struct Listing {
    std::string key;
    std::vector<uint32_t> others;
};

// Finds the lists of folder contents that contain `object`. Returns the key of each list, and the other
// objects in the list.
std::vector<Listing> ListingsOf(HOBJECT object) {
    std::vector<Listing> listings;
    for (const std::string& key : ProfileKeys(run.user, kFolderContents)) {
        std::vector<uint32_t> numbers = Numbers(ProfileValue(run.user, kFolderContents, key));
        // This removes repeated entries of the object too, and the number of removed entries tells
        // whether the list contained it.
        if (std::erase_if(numbers, [&](uint32_t each) { return NumberOf(each) == NumberOf(object); }))
            listings.push_back({key, numbers});
    }
    return listings;
}

// Only prepares the changes, so that a caller can write them together with others in one step. The
// result is empty if `folder` does not list `object`.
std::vector<PrfChange> Unlisting(HOBJECT folder, HOBJECT object) {
    std::vector<PrfChange> changes;
    for (const auto& [key, others] : ListingsOf(object)) {
        if (NumberOfKey(key) == NumberOf(folder))
            changes.push_back(Entry(kFolderContents, key, Bytes(others)));
    }
    return changes;
}

// The shell saves the record in its own time, so this asks up to 500 times with pauses of 10 ms,
// about 5 seconds, before it gives up.
OptionalText AwaitRecord(const std::string& path) {
    constexpr uint32_t kStepMs = 10, kSteps = 500;
    std::string record;
    for (uint32_t step = 0; step < kSteps; step++, platform::Wait(kStepMs)) {
        if (GetEAValue(path.c_str(), kRecordAttribute, &record)) return record;
    }
    return std::nullopt;
}

} // namespace

// Without Mark::InUse, a null table is passed on and no handle is marked. Use that for a lookup
// that must not make a handle look needed.
OptionalText ResolveDiskHandle(Mark mark, HINI profile, HOBJECT object) {
    std::string path;
    uint8_t* marks = mark == Mark::InUse ? run.HandleInUseTable.data() : nullptr;
    if (!PathFromObject(profile, object, &path, nullptr, marks)) return std::nullopt;
    return FilePath(path);
}

OptionalText DescribeHandle(HOBJECT object) {
    return IsObjectAbstract(object) ? GetAbstractProgram(object)
                                    : ResolveDiskHandle(Mark::InUse, run.system, object);
}

OptionalText GetAbstractProgram(HOBJECT object) {
    SavedObjectData record;
    if (!GetClassInfo(run.user, object, &record)) return std::nullopt;
    if (const OptionalText name = TextIn(record, kProgramBlock, kOlderNameTag)) return name;
    const std::optional<uint32_t> number = NumberIn(record, kProgramBlock, kOlderProgramTag);
    if (!number) return std::nullopt;
    return *number == kCommandPrompt ? "*" : DescribeHandle(MakeDiskHandle(uint16_t(*number)));
}

// Each line break character becomes one space, so "Two", CR, LF, "lines" is returned with two
// spaces in the middle.
OptionalText TitleOf(const SavedObjectData& record) {
    OptionalText title = TextIn(record, "WPAbstract", kTitleTag);
    if (title)
        std::ranges::replace_if(
            *title, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return title;
}

OptionalText GetAbstractTitle(HOBJECT object) {
    SavedObjectData record;
    return IsObjectAbstract(object) && GetClassInfo(run.user, object, &record) ? TitleOf(record)
                                                                               : std::nullopt;
}

// An empty title still counts as a title here. The description is used only if the record has no
// title at all or cannot be read.
OptionalText TitleOrDescription(HOBJECT object) {
    const OptionalText title = GetAbstractTitle(object);
    return title ? title : DescribeHandle(object);
}

std::string IdentifierOf(const SavedObjectData& record) {
    std::string identifier;
    GetObjectID(record, &identifier);
    return identifier;
}

// `offset` is the number of bytes to skip before the four bytes of the number. A result of nullopt
// means that the tag is missing, which callers use to tell the layouts of a record apart.
std::optional<uint32_t> NumberIn(const SavedObjectData& record, const char* block, uint16_t tag,
                                 size_t offset) {
    const std::string* value = ValueIn(record, block, tag);
    if (!value) return std::nullopt;
    ByteReader reader(*value);
    reader.Take(offset);
    return reader.Number(4);
}

// The newer style takes precedence, even if it is 0. The older one counts if the newer tag is
// missing. A style of 0x60 makes a template, because 0x60 & 0x20 is 0x20, but a style of 0x40 does
// not.
bool IsTemplate(const SavedObjectData& record) {
    const std::optional<uint32_t> style = NumberIn(record, "WPObject", kObjectNumbersTag, kStyleOffset);
    return style.value_or(NumberIn(record, "WPObject", kOlderStyleTag).value_or(0)) & kTemplateStyle;
}

std::optional<SavedObjectData> RecordOfFolder(const std::string& path) {
    constexpr size_t kBeforeRecord = 4;
    std::string bytes;
    if (settings.alternateDirectory) return std::nullopt;
    // GetEAValue fails if a value has more than 20,000 bytes. The record can be longer, because the class of
    // the folder can store any data in it.
    if (!GetEAValue(path.c_str(), kRecordAttribute, &bytes))
        bytes = platform::AttributeData(path, kRecordAttribute);
    // This must come before the first four bytes are cut off, so that it detects a missing
    // attribute and not a record without content.
    if (bytes.empty()) return std::nullopt;
    return SavedObjectData(bytes.erase(0, kBeforeRecord));
}

// The presence of the numbers tag selects the layout. Its first number is 0xFFFF for the command
// prompt, another nonzero value for a file, or 0 if the program may be stored as a name, such as
// one without a folder.
Description GetProgramExe(const SavedObjectData& record) {
    const std::optional<uint32_t> number = NumberIn(record, kProgramBlock, kProgramNumbersTag);
    if (!number) return OlderProgramExe(record);
    if (*number == kCommandPrompt) return {"Command prompt"};
    if (*number) return DescribeFile(*number);
    // The last byte is not offered to the call and stays zero, so even a name of 259 bytes is
    // terminated.
    char name[260] = "";
    if (GetGenObjectValueSubValue(record, kProgramBlock, kProgramTextsTag, 0, name, sizeof name - 1))
        return {name};
    return {IsTemplate(record) ? "Template Program" : "No program specified"};
}

// Looks in the newer layout first, then in the older one. A 0 in the newer layout is final, and
// the older tag is then ignored.
Description GetProgramCurDir(const SavedObjectData& record) {
    const uint32_t number = NumberIn(record, kProgramBlock, kProgramNumbersTag, kDirectoryOffset)
                                .value_or(NumberIn(record, kProgramBlock, kOlderDirectoryTag).value_or(0));
    return number ? DescribeFile(number) : Description{"Not specified!"};
}

bool IsListedElsewhere(HOBJECT folder, HOBJECT object) {
    return std::ranges::any_of(
        ListingsOf(object), [&](const Listing& each) { return NumberOfKey(each.key) != NumberOf(folder); });
}

// Does nothing if the object is already listed, so it may be called repeatedly without creating
// duplicates. New objects go to the end.
void AddToFolderContent(HOBJECT folder, HOBJECT object) {
    const std::string key = HexKey(NumberOf(folder));
    std::vector<uint32_t> numbers = Numbers(ProfileValue(run.user, kFolderContents, key));
    if (std::ranges::count(numbers, NumberOf(object))) return;
    numbers.push_back(NumberOf(object));
    WriteProfileEntry(kFolderContents, key, run.user, Bytes(numbers));
}

bool RemoveFromFolderContent(HOBJECT folder, HOBJECT object) {
    const std::vector<PrfChange> changes = Unlisting(folder, object);
    WriteProfileEntries(run.user, changes);
    return !changes.empty();
}

// The shell is asked first, because it also updates its own lists. If it refuses, the record and
// the folder's entry are removed from the profile in one write, and the shell must be reset to
// notice this. Returns false if there was no record to remove.
bool DeleteAbstractObject(HOBJECT folder, HOBJECT object) {
    if (!WinDestroyObject(object)) {
        run.needsReset = true;
        const std::string key = HexKey(NumberOf(object));
        if (ProfileValue(run.user, kAbstractObjects, key).empty()) return false;
        std::vector<PrfChange> changes = Unlisting(folder, object);
        changes.insert(changes.begin(), Entry(kAbstractObjects, key, ""));
        WriteProfileEntries(run.user, changes);
    }
    LogMessage(kImportant, "  OBJECT %X DELETED!\n", object);
    return true;
}

bool SetIdentifier(HOBJECT object, const std::string& identifier) {
    return MySetObjectData(object, SetupString::Key("OBJECTID", identifier).c_str());
}

bool ChangeFolderClass(const std::string& path, const char* className) {
    constexpr char kTemporary[] = "@@@@@";
    const std::string parent = SplitPath(path).first;
    if (parent.empty()) return ShowBox(Format("ERROR: No \\ found in %s!", path.c_str())), false;
    LogMessage(kImportant, "Creating temporary object of class %s at %s\n", className, parent.c_str());
    // An object left over with the same name makes the call fail, so that its record is not
    // mistaken for the new one.
    const HOBJECT model = WinCreateObject(className, kTemporary, ";", parent.c_str(), CO_FAILIFEXISTS);
    if (!model) return ShowBox("ERROR: Creating a temporary object failed!"), false;
    WinSaveObject(model);
    LogMessage(kImportant, "Waiting for objectdata to be saved\n");
    // The value keeps the bytes before the record, which RecordOfFolder cuts off, because it is
    // written to the other folder unchanged.
    const OptionalText record = AwaitRecord(parent + '\\' + kTemporary);
    // The shell must delete the temporary object, because it has also added the object to its own lists.
    WinDestroyObject(model);
    ResetBlockBuffer();
    // Tested after the temporary object is destroyed, so that the object does not stay behind when
    // the wait was in vain.
    if (!record) return ShowBox("ERROR: Creating a temporary object failed!"), false;

    LogMessage(kImportant, "Applying object data to %s\n", path.c_str());
    if (!SetEAValue(path.c_str(), kRecordAttribute, EAT_BINARY, *record)) return false;
    run.needsReset = true;
    LogMessage(kImportant, "Done\n");
    return true;
}

} // namespace prfaudit
