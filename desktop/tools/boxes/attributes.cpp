// The attribute table, which contains the colors of everything that this library draws.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/internals.h"
#include "desktop/tools/boxes/screen.h"
#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/whole_file.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Both words before the attributes are 0. Since box_beep needs a beep word of 1, it makes no sound
// until a file or box_set_beep changes that word.
constexpr BoxAttributeFile kColor = {0, 0, {0x07, 0x40, 0x07, 0x07, 0x0F, 0x07, 0x0F, 0x0F,
                                            0x07, 0x07, 0x0F, 0x0F, 0x70, 0x07, 0x71, 0x09,
                                            0x70, 0x07, 0x07, 0x0F, 0x07, 0x07, 0x07}};
constexpr BoxAttributeFile kMono = {0, 0, {0x07, 0x70, 0x07, 0x07, 0x01, 0x07, 0x0F, 0x07,
                                           0x07, 0x07, 0x0F, 0x0F, 0x70, 0x07, 0x00, 0x09,
                                           0x70, 0x07, 0x07, 0x0F, 0x70, 0x70, 0x70}};
// A file consists of two words of two bytes each, followed by one byte for each attribute.
constexpr size_t kWordBytes = 4, kFileBytes = kWordBytes + kAttrCount;
constexpr size_t kLongestDirectory = 127, kMostSaved = 10;

BoxAttributeFile table;
bool tableChosen = false;
std::string configDirectory;
// Contains only values of kAttrPlain, with the latest at the end.
std::vector<uint8_t> savedPlain;

std::string Within(std::string directory, const std::string& name) {
    if (!directory.ends_with('\\')) directory += '\\';
    return directory + name;
}

// The configured directory comes first and so wins over PATH. PATH is split at colons and its
// empty entries are skipped: "/a::/b" gives two directories.
std::vector<std::string> SearchedDirectories() {
    std::vector<std::string> directories;
    if (!configDirectory.empty()) directories.push_back(configDirectory);
    const char* variable = getenv("PATH");
    for (std::string_view rest = variable ? variable : ""; !rest.empty();) {
        const std::string_view host = rest.substr(0, rest.find(':'));
        if (!host.empty()) directories.push_back(platform::DrivePath(std::string(host)));
        // The last entry has no colon after it, so the length is limited to what is left. For
        // "/bin" this removes 4 characters, not 5.
        rest.remove_prefix(std::min(host.size() + 1, rest.size()));
    }
    return directories;
}

std::string FindAttributeFile() {
    const std::string name = box_is_colour() ? "KBXCOLOR.CFG" : "KBXMONO.CFG";
    for (const std::string& directory : SearchedDirectories()) {
        if (platform::FileExists(Within(directory, name))) return Within(directory, name);
    }
    return name;
}

} // namespace

// A file of any other size is ignored, and the table keeps its present colors.
void boxes::ReadAttributeFile() {
    const std::string bytes = platform::ReadWholeFile(FindAttributeFile(), kFileBytes);
    if (bytes.size() != kFileBytes) return;
    // The setters call box_attr_table, which fills in the defaults if needed. They must run before
    // the copy below, which writes to the table directly and would otherwise be overwritten by a
    // later first use.
    box_set_first_word(uint16_t(*platform::NumberAt(bytes, 0, 2)));
    box_set_beep(uint16_t(*platform::NumberAt(bytes, 2, 2)));
    std::copy_n(bytes.begin() + kWordBytes, kAttrCount, table.attributes);
}

// The directory must not be null. An empty one leaves only PATH to be searched.
void box_set_config_dir(const char* directory) {
    configDirectory = std::string_view(directory).substr(0, kLongestDirectory);
}

// Replaces the whole table, including both words, so anything read from a file before this call is
// lost.
void box_video_init() {
    table = box_is_colour() ? kColor : kMono;
    tableChosen = true;
}

BoxAttributeFile* box_attr_table() {
    if (!tableChosen) box_video_init();
    return &table;
}

void box_set_first_word(uint16_t word) { box_attr_table()->firstWord = word; }
void box_set_beep(uint16_t word) { box_attr_table()->beep = word; }

uint8_t box_attr(int attribute) {
    return box_attr_table()->attributes[attribute >= 0 && attribute < kAttrCount ? attribute : kAttrPlain];
}

bool box_push_attr() {
    if (savedPlain.size() == kMostSaved) return false;
    savedPlain.push_back(box_attr(kAttrPlain));
    return true;
}

// Can write to the table directly, because the push that filled the stack has already made sure
// that the table is set.
bool box_pop_attr() {
    if (savedPlain.empty()) return false;
    table.attributes[kAttrPlain] = savedPlain.back();
    savedPlain.pop_back();
    return true;
}

// Overwrites the plain attribute, so a caller that needs the old one must call box_push_attr
// first. A number out of range changes nothing, because box_attr then returns the plain attribute
// itself.
void box_use_attr(int attribute) { box_attr_table()->attributes[kAttrPlain] = box_attr(attribute); }
