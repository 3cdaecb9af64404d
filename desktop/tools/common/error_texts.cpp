/*
 * Looks up an error code in a fixed table and combines the code and its message into one line for
 * the user.
 */
#include "desktop/tools/common/error_texts.h"

#include "desktop/tools/common/format.h"
#include "platform/desktop/objects.h"

#include <utility>

namespace desktools {

namespace {

// The table is searched from the top, and the first match wins, so a code needs just one entry.
// Entries can be in any order, and several codes may share a text.
constexpr std::pair<uint32_t, const char*> kErrorTexts[] = {
    {0x150F, "Error: file is read-only"},
    {0x1645, "A parameter is invalid (invalid class name?)"},
    {WPERR_PROTECTED_CLASS, "Objects class is protected"},
    {WPERR_INVALID_CLASS, "Objects class is invalid"},
    {0x170F, "Objects class is invalid"},
    {0x1702, "Objects superclass is invalid"},
    {WPERR_INVALID_OBJECT, "The object appears to be invalid"},
    {WPERR_INI_FILE_WRITE, "An error occured when writing to the ini-files"},
    {WPERR_INVALID_FOLDER, "The specified folder (location) is not valid"},
    {WPERR_OBJECT_NOT_FOUND, "The object was not found"},
    {WPERR_ALREADY_EXISTS, "The workplace shell claims that the object already exist.\n"
                           "Use PRFAUDIT to check for possible causes!"},
    {WPERR_INVALID_FLAGS, "Invalid flags were specified"},
    {WPERR_INVALID_OBJECTID, "The OBJECTID is invalid"},
};

} // namespace

// The code is printed with at least four hexadecimal digits, so 0x2A would appear as 0x002A.
std::string KnownErrorText(uint32_t code) {
    for (const auto& [known, text] : kErrorTexts)
        if (known == code) return Format("Error 0x%4.4X : %s", code, text);
    return "";
}

} // namespace desktools
