// What the checks do with objects: describing them, and the corrections that several checks make.
//
// Inspecting an object never calls the shell, because that could start it, and it might then repair or add
// things on its own.
#pragma once

#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/prfaudit/run.h"

namespace prfaudit {

using OptionalText = std::optional<std::string>;

inline constexpr char kRecordAttribute[] = ".CLASSINFO", kFolderClass[] = "WPFolder",
                      kStartupClass[] = "WPStartup";

// Where records name files and other objects.
inline constexpr char kShadowBlock[] = "WPShadow", kProgramBlock[] = "WPProgramRef";
inline constexpr uint16_t kLinkTag = 104, kOlderProgramTag = 2, kOlderDirectoryTag = 4;
inline constexpr uint16_t kProgramNumbersTag = 11; // the program, then its working directory
inline constexpr uint32_t kCommandPrompt = 0xFFFF;

// The path of a file or folder; the top of a drive with its backslash. Marking says that it is in use.
enum class Mark { kNo, kInUse };
OptionalText ResolveDiskHandle(Mark mark, HINI profile, HOBJECT object);
// The same with marking; for an abstract object, its program.
OptionalText DescribeHandle(HOBJECT object);
OptionalText GetAbstractProgram(HOBJECT object);

// Titles come on one line.
OptionalText TitleOf(const SavedObjectData& record);
OptionalText GetAbstractTitle(HOBJECT object);
OptionalText TitleOrDescription(HOBJECT object);

std::string IdentifierOf(const SavedObjectData& record); // empty if none
std::optional<uint32_t> NumberIn(const SavedObjectData& record, const char* block, uint16_t tag,
                                 size_t offset = 0);
bool IsTemplate(const SavedObjectData& record);
std::optional<SavedObjectData> RecordOfFolder(const std::string& path);

struct Description {
    std::string text;
    bool usable = true; // otherwise the text describes the error
};
Description GetProgramExe(const SavedObjectData& record);
Description GetProgramCurDir(const SavedObjectData& record);

bool IsListedElsewhere(HOBJECT folder, HOBJECT object);
void AddToFolderContent(HOBJECT folder, HOBJECT object);
bool RemoveFromFolderContent(HOBJECT folder, HOBJECT object); // false if it was not listed
bool DeleteAbstractObject(HOBJECT folder, HOBJECT object);

bool SetIdentifier(HOBJECT object, const std::string& identifier);
// Gives a folder the record of a new one of that class.
bool ChangeFolderClass(const std::string& path, const char* className);

} // namespace prfaudit
