// Converts the record of an object to text: the setup string that would recreate the object, or a dump.
//
// The texts that these return lie in one buffer of the library, and are valid until the next call.
#pragma once

#include "platform/desktop/objects.h"

#include <string>
#include <string_view>
#include <vector>

struct SavedObjectData;

// Null for an object without a record. `className` may be null. With `dump` there are lines between
// the keys that name class, blocks and location, and a missing record gives a line that says so.
VELX_API const char* pszGetObjectSettings(HOBJECT object, std::string* className, bool dump);

// Every tag of every block, up to some 32 KB.
VELX_API const char* DumpObjectData(HOBJECT object);

// Appends a title as a setup string has it: a line break is a caret, and a caret stands before a double
// quote, a semicolon or a caret. Blanks at the end are dropped.
VELX_API void ConvertTitle(std::string* output, std::string_view title);

// The shadows in the last launch pad, and in the tray bars queried since; a zero ends the list
// early. The setup strings of their holders recreate them.
inline constexpr size_t kMaxLaunchPadObjects = 200;
VELX_API HOBJECT _rgLaunchPadObjects[kMaxLaunchPadObjects];

namespace deskkit {

VELX_TYPE const std::vector<HOBJECT>& LaunchPadObjects(); // the same, however many they are

// What the first two make of a record.
VELX_TYPE std::string SetupStringOf(HOBJECT object, const SavedObjectData& record, bool nameBlocks = false);
VELX_TYPE std::string DumpOf(const SavedObjectData& record);

// Appends "KEYWORD=value;", with carets only where the value would otherwise be misread.
VELX_TYPE void AppendKey(std::string* setup, std::string_view keyword, std::string_view value);

} // namespace deskkit
