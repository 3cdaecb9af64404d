#include "desktop/tools/backup/desksave/survey.h"

#include "desktop/tools/backup/desksave/backup.h"
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/bytes.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>

using namespace deskkit;
using namespace platform;
using namespace platform::desktop;

namespace desktools {

namespace {

std::vector<std::string> RequiredKeys(const char* application) {
    std::vector<std::string> keys;
    if (!GetAllProfileNames(application, HINI_USERPROFILE, &keys))
        throw BackupFailure{Format("Cannot find %s in userprofile\n", application)};
    return keys;
}

void AddAbstractObjects(std::vector<ObjectEntry>* entries) {
    std::map<uint16_t, HOBJECT> folders; // the folder of each object, by the number of the object
    for (const std::string& key : RequiredKeys(kAbstractObjects)) folders[NumberOfKey(key)] = 0;
    for (const std::string& key : RequiredKeys(kFolderContents))
        for (uint32_t number : Numbers(ProfileValue(HINI_USERPROFILE, kFolderContents, key)))
            if (const auto found = folders.find(NumberOf(number)); found != folders.end() && !found->second)
                found->second = MakeDiskHandle(NumberOfKey(key));
    for (const auto& [number, folder] : folders) {
        ObjectEntry entry = {folder, MakeAbstractHandle(number)};
        if (fGetObjectClass(entry.object, &entry.className)) entries->push_back(entry);
    }
}

void AddWebAddresses(std::vector<ObjectEntry>* entries) {
    std::string application, table, path, className;
    GetActiveHandles(HINI_SYSTEMPROFILE, &application);
    fReadAllBlocks(HINI_SYSTEMPROFILE, application.c_str(), &table);
    const HandleIndex index(table);
    for (uint16_t number : index.Numbers()) {
        uint16_t parent = 0;
        if (index.Path(number, &path, &parent) && parent &&
            fGetObjectClass(MakeDiskHandle(number), &className) && SameWord(className, "WPUrl"))
            entries->push_back({MakeDiskHandle(parent), MakeDiskHandle(number), className});
    }
}

// Returns the names under which the desktop may have stored the position of an icon. A name contains an A for
// an object without a file, a D for a folder, and an F for any other file. If the object has a file, the
// names with D and F are both returned, because it is unknown whether a missing file was a folder.
std::vector<std::string> PositionNames(const std::string& className, HOBJECT object) {
    std::string path;
    if (!PathFromObject(HINI_PROFILE, object, &path)) return {className + ":A" + HexKey(NumberOf(object))};
    const std::string name = SplitPath(path).second;
    return {className + ":D" + name, className + ":F" + name};
}

} // namespace

std::vector<ObjectEntry> BuildObjectArray() {
    std::vector<ObjectEntry> entries;
    AddAbstractObjects(&entries);
    AddWebAddresses(&entries);
    std::ranges::sort(entries);
    return entries;
}

// Reads the positions of the icons from an extended attribute of the desktop. After a header, which the
// oldest system omits, the attribute contains x, y and the name of each icon. It can be too long for
// GetEAValue.
IconPositions::IconPositions(HOBJECT desktop) {
    constexpr size_t kHeaderSize = 21;
    std::string path;
    if (!PathFromObject(HINI_PROFILE, desktop, &path)) return;
    const std::string bytes = platform::AttributeData(FilePath(path), ".ICONPOS");
    const ScreenExtent screen = StoredScreenSize(Profile(HINI_USERPROFILE));
    ByteReader reader(bytes);
    for (reader.Take(Is21() ? kHeaderSize : 0); reader.HasMore();) {
        const int64_t x = int32_t(reader.Number(4)), y = int32_t(reader.Number(4));
        const std::string name = platform::Upper(reader.Text());
        if (reader)
            places_.emplace(name, std::to_string(x * 100 / screen.width) + ',' +
                                      std::to_string(y * 100 / screen.height));
    }
}

std::optional<std::string> IconPositions::GetIconPos(const std::string& className, HOBJECT object) const {
    for (const std::string& name : PositionNames(className, object))
        if (const auto found = places_.find(platform::Upper(name)); found != places_.end())
            return found->second;
    return std::nullopt;
}

} // namespace desktools
