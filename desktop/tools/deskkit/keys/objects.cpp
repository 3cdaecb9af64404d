// Creates setup strings from the settings that all objects have, and from those of classes with at most one
// setting.
#include "desktop/tools/deskkit/keys/key_writer.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/names.h"

using namespace deskkit;

namespace {

// The settings of an object have two layouts. In the newer one, a single tag contains all numbers. In the
// older one, each number has a tag of its own.
constexpr uint16_t kNumbersTag = 11, kNumbersSize = 32, kTextsTag = 12;
constexpr size_t kDefaultViewOffset = 0, kMenusOffset = 28;
struct Setting {
    size_t offset;
    uint16_t olderTag;
};
constexpr Setting kHelpPanel = {4, 2}, kStyle = {12, 7}, kMinimize = {16, 8}, kConcurrentViews = {20, 9},
                  kHideButton = {24, 10};

constexpr Word kStyleBits[] = {{0x2, "NOMOVE"},       {0x4, "NOLINK"},       {0x8, "NOCOPY"},
                               {0x20, "TEMPLATE"},    {0x40, "NODELETE"},    {0x80, "NOPRINT"},
                               {0x100, "NODRAG"},     {0x200, "NOTVISIBLE"}, {0x800, "NORENAME"},
                               {0x400, "NOSETTINGS"}, {0x3000, "NODROP"}};
constexpr uint32_t kLockedInPlace = 0x20000, kLongMenus = 0x1, kDefaultMenus = 0x2;

constexpr Word kYesOrNo[] = {{1, "YES"}, {2, "NO"}};
constexpr Word kMinimizeWords[] = {{1, "HIDE"}, {2, "VIEWER"}, {3, "DESKTOP"}};
constexpr Word kViews[] = {{1, "ICON"}, {2, "SETTINGS"}, {101, "TREE"}, {102, "DETAILS"}};
constexpr uint32_t kLastSystemView = 256;

void WriteVersion4Keys(KeyWriter& keys, uint32_t style, uint32_t menus) {
    if (style & kLockedInPlace) keys.Key("LOCKEDINPLACE", "YES");
    if (menus == 0) keys.Key("MENUS", "SHORT");
    if (menus & kLongMenus) keys.Key("MENUS", "LONG");
    if (menus & kDefaultMenus) keys.Key("MENUS", "DEFAULT");
}

} // namespace

void GetWPObjectOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    KeyWriter keys(setup, block);
    const FixedRecord numbers =
        block.Find(kTextsTag) ? keys.Record(kNumbersTag, kNumbersSize) : FixedRecord({});
    const auto value = [&](Setting setting) {
        return numbers ? numbers.Long(setting.offset) : keys.Long(setting.olderTag).value_or(0);
    };
    const uint32_t style = value(kStyle);
    for (const auto& [bits, keyword] : kStyleBits)
        if (style & bits) keys.Key(keyword, "YES");
    if (IsKite4()) WriteVersion4Keys(keys, style, numbers.Long(kMenusOffset));
    if (const uint32_t panel = value(kHelpPanel)) keys.Number("HELPPANEL", panel);
    keys.Key("HIDEBUTTON", WordFor(value(kHideButton), kYesOrNo, "DEFAULT"));
    keys.Key("MINWIN", WordFor(value(kMinimize), kMinimizeWords, "DEFAULT"));
    keys.Key("CCVIEW", WordFor(value(kConcurrentViews), kYesOrNo, "DEFAULT"));
    if (const uint32_t view = numbers.Long(kDefaultViewOffset); numbers)
        keys.Key("DEFAULTVIEW",
                 view > kLastSystemView ? std::to_string(view) : WordFor(view, kViews, "DEFAULT"));
    keys.KeyIfNotEmpty("OBJECTID", GetObjectIdValue(block));
}

void GetWPAbstractOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr uint16_t kTitleTag = 1;
    KeyWriter keys(setup, block);
    keys.Title(keys.Text(kTitleTag).value_or(""));
}

// Appends nothing, because a WPFileSystem block contains no settings for a setup string. The title of a file
// is appended by the function for another block of the same record, such as GetWPDataFileOptions.
void GetWPFsysOptions(HOBJECT, std::string*, const SavedClassBlock&) {}

void GetWPDataFileOptions(HOBJECT object, std::string* setup, const SavedClassBlock& block) {
    KeyWriter(setup, block).Title(GetFileSystemTitle(object));
}

void GetWPShadowOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr uint16_t kLinkTag = 104;
    KeyWriter keys(setup, block);
    keys.KeyIfNotEmpty("SHADOWID", GetObjectIdOrPath(keys.Long(kLinkTag).value_or(0)));
}

void GetWPDiskOptions(HOBJECT, std::string* setup, const SavedClassBlock& block) {
    constexpr uint16_t kDriveTag = 1;
    KeyWriter keys(setup, block);
    keys.Number("DRIVENUM", keys.Long(kDriveTag));
}
