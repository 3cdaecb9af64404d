// Passes one input to all functions that read the stored data of the desktop and its backups.
#include "desktop/tools/backup/object_record.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/keys/builders.h"
#include "desktop/tools/deskkit/settings.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/desktop/setup_string.h"
#include "tools/fuzz/use.h"

#include <algorithm>
#include <cstdlib>

namespace {

void UseRecord(std::string_view bytes) {
    const SavedObjectData record(bytes);
    std::string id;
    char text[8];
    GetObjectID(record, &id);
    GetGenObjectValueSubValue(record, "WPObject", 12, 1, text, sizeof text);
    deskkit::SetupStringOf(0, record);
    deskkit::DumpOf(record);
}

void UseTable(std::string_view bytes) {
    const deskkit::HandleIndex index(bytes);
    std::string path;
    for (uint16_t number : index.Numbers()) index.Path(number, &path);
}

// Writes an object's title and a key with a value to the text of a backup, and reads that text again. Aborts
// the program if the title or the value has changed, or if the text contains other keys.
void UseAsTexts(std::string_view bytes) {
    std::string value(bytes.substr(0, std::min<size_t>(bytes.find_first_of(std::string("\0\r\n", 3)), 40)));
    desktools::ObjectRecord record = {"Class"};
    ConvertTitle(&record.title, bytes.substr(0, 40));
    record.setup = "TITLE=" + record.title + ';';
    deskkit::AppendKey(&record.setup, "KEY", value);
    const std::string file = desktools::RecordText(record);
    const auto again = desktools::ParseObjectRecord(desktools::RecordReader(file).ReadObjectRecord()->text);
    const SetupString keys(again ? again->setup : "");
    if (!again || again->title != record.title || keys.Entries().size() != 2 || keys.Value("KEY") != value)
        abort();
}

void UseBackup(std::string_view bytes) {
    for (desktools::RecordReader reader(bytes); const auto joined = reader.ReadObjectRecord();)
        if (const auto record = desktools::ParseObjectRecord(joined->text))
            desktools::SplitKeys(record->setup);
}

} // namespace

void UseDesktopData(std::string_view bytes) {
    // Some of the functions below can show a message and wait for a key. If VIO_SCRIPT is set, the console
    // exists only in memory, and reads the keys from a file. /dev/null contains no keys, so the functions do
    // not wait.
    [[maybe_unused]] static const int unattended = setenv("VIO_SCRIPT", "/dev/null", true);
    std::string tray;
    UseRecord(bytes);
    UseTable(bytes);
    deskkit::DecodeAttribute(bytes);
    deskkit::AppendTray(&tray, bytes);
    UseAsTexts(bytes);
    UseBackup(bytes);
}
