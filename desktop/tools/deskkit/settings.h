// Converts the record of an object to text: the setup string that would recreate the object, or a dump.
//
// All functions that return a `const char*` use the same buffer. Their result is valid until the next call of
// any of them.
#pragma once

#include "platform/desktop/objects.h"

#include <string>
#include <string_view>
#include <vector>

struct SavedObjectData;

// Returns the setup string of an object, or null if the object has no record. Sets `className`, which may be
// null. If `dump` is true, the text also has lines that name the class, the blocks and the location, and a
// missing record gives a message instead of null.
VELX_API const char* pszGetObjectSettings(HOBJECT object, std::string* className, bool dump);

// Returns a dump of all tags in the record of an object, cut at about 32 KB.
VELX_API const char* DumpObjectData(HOBJECT object);

// Appends `title` to `output` as setup strings require it. A caret is inserted before each double quote,
// semicolon and caret. A line break becomes a caret, and a blank follows if the caret would otherwise escape
// the next character. Blanks and line breaks at the end are removed.
VELX_API void ConvertTitle(std::string* output, std::string_view title);

// The shadow objects behind the buttons of the launch pad that was last converted to a setup string, and of
// tray bars that were converted since then. If there are fewer than the maximum, a 0 ends the list. These
// shadows need no setup string of their own, because that of the launch pad or tray bar recreates them.
inline constexpr size_t kMaxLaunchPadObjects = 200;
VELX_API HOBJECT _rgLaunchPadObjects[kMaxLaunchPadObjects];

namespace deskkit {

// Returns all shadow objects behind the buttons of the launch pad that was last converted to a setup string,
// and of tray bars that were converted since then. _rgLaunchPadObjects contains only the first 200 of them.
VELX_TYPE const std::vector<HOBJECT>& LaunchPadObjects();

// These functions return the setup string and the dump of a record. If `nameBlocks` is true, a line with the
// name of the block comes before the keys of each block.
VELX_TYPE std::string SetupStringOf(HOBJECT object, const SavedObjectData& record, bool nameBlocks = false);
VELX_TYPE std::string DumpOf(const SavedObjectData& record);

// Appends "KEYWORD=value;" to `setup`. Adds a caret before a character only where the value would otherwise
// be misread.
VELX_TYPE void AppendKey(std::string* setup, std::string_view keyword, std::string_view value);

} // namespace deskkit
