// Converts the record of an object to the setup string that would recreate the object, or to a dump.
//
// The result of a function that returns a `const char*` is valid until the next call of any such function.
#pragma once

#include "platform/control/api.h"
#include "platform/desktop/object_handle.h"

#include <string>
#include <string_view>
#include <vector>

struct SavedObjectData;

// Returns the setup string of an object, or null if no record of the object is found. Sets `className`, which
// may be null. If `dump` is true, adds lines with the class and the location of the object and the name of
// each block in its record, and returns a message instead of null.
VELX_API const char* pszGetObjectSettings(HOBJECT object, std::string* className, bool dump);

// Returns a dump of all tags in the record of an object, cut at about 32 KB.
VELX_API const char* DumpObjectData(HOBJECT object);

// Appends `title` to `output` as setup strings require it. A caret is inserted before each double quote,
// semicolon and caret. A line break becomes a caret, and a blank follows if the caret would otherwise escape
// the next character. Blanks and line breaks at the end are removed.
VELX_API void ConvertTitle(std::string* output, std::string_view title);

// Each button of a launch pad or tray bar has a shadow object, which links it to the object that it opens.
// This list contains the shadow objects of the launch pad that was last converted to a setup string, and of
// all tray bars that were converted after it. A 0 ends the list unless it is full.
inline constexpr size_t kMaxLaunchPadObjects = 200;
VELX_API HOBJECT _rgLaunchPadObjects[kMaxLaunchPadObjects];

namespace deskkit {

// Returns the same shadow objects as _rgLaunchPadObjects contains, but without a limit to their number.
VELX_TYPE const std::vector<HOBJECT>& LaunchPadObjects();

// Returns the setup string that would recreate `object`. The record has a named block for each class that has
// saved settings. If `nameBlocks` is true, a line with the name of the block comes before the keys from it.
VELX_TYPE std::string SetupStringOf(HOBJECT object, const SavedObjectData& record, bool nameBlocks = false);
// Returns a dump of all tags in a record, cut at about 32 KB.
VELX_TYPE std::string DumpOf(const SavedObjectData& record);

// Appends "KEYWORD=value;" to `setup`. Adds carets only where the value would otherwise be misread.
VELX_TYPE void AppendKey(std::string* setup, std::string_view keyword, std::string_view value);

} // namespace deskkit
