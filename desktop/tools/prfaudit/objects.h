// Functions with which the checks of PRFAUDIT describe objects, and corrections that several checks make.
//
// Functions that only examine an object never call the shell, because that might repair or add data by
// itself.
#pragma once

#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/prfaudit/run.h"

namespace prfaudit {

using OptionalText = std::optional<std::string>;

inline constexpr char kRecordAttribute[] = ".CLASSINFO", kFolderClass[] = "WPFolder",
                      kStartupClass[] = "WPStartup";

// The blocks and tags of object records that contain references to files and other objects.
inline constexpr char kShadowBlock[] = "WPShadow", kProgramBlock[] = "WPProgramRef";
inline constexpr uint16_t kLinkTag = 104, kOlderProgramTag = 2, kOlderDirectoryTag = 4;
inline constexpr uint16_t kProgramNumbersTag = 11; // the program, then its working directory
inline constexpr uint32_t kCommandPrompt = 0xFFFF;

// ResolveDiskHandle returns the path of a file or folder, or nullopt if it is not in the handle table. The
// path of the root folder of a drive ends with a backslash. Mark::InUse also notes that the handle is in use.
enum class Mark { No, InUse };
OptionalText ResolveDiskHandle(Mark mark, HINI profile, HOBJECT object);
// Returns the path of a file or folder, and notes that its handle is in use. For an abstract object, returns
// the result of GetAbstractProgram.
OptionalText DescribeHandle(HOBJECT object);
// Returns the program that an abstract object starts. Returns nullopt if there is none, or if the object's
// record has the newer layout, in which this function does not find the program.
OptionalText GetAbstractProgram(HOBJECT object);

// These functions return the title of an object on one line. If there is none, TitleOrDescription returns the
// result of DescribeHandle.
OptionalText TitleOf(const SavedObjectData& record);
OptionalText GetAbstractTitle(HOBJECT object);
OptionalText TitleOrDescription(HOBJECT object);

std::string IdentifierOf(const SavedObjectData& record); // empty if there is none
std::optional<uint32_t> NumberIn(const SavedObjectData& record, const char* block, uint16_t tag,
                                 size_t offset = 0);
bool IsTemplate(const SavedObjectData& record);
std::optional<SavedObjectData> RecordOfFolder(const std::string& path);

struct Description {
    std::string text;
    bool usable = true; // false if `text` describes an error
};
Description GetProgramExe(const SavedObjectData& record);
Description GetProgramCurDir(const SavedObjectData& record);

bool IsListedElsewhere(HOBJECT folder, HOBJECT object);
void AddToFolderContent(HOBJECT folder, HOBJECT object);
bool RemoveFromFolderContent(HOBJECT folder, HOBJECT object); // false if the folder did not list the object
bool DeleteAbstractObject(HOBJECT folder, HOBJECT object);

bool SetIdentifier(HOBJECT object, const std::string& identifier);
// Changes the class of the folder at `path` to `className`. To get a record for this class, creates a
// temporary object of the class, and copies its record to the folder. The settings in the folder's old record
// are lost.
bool ChangeFolderClass(const std::string& path, const char* className);

} // namespace prfaudit
