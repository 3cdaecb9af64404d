// The values of objects in the details view.
#include "platform/control/files/drives.h"
#include "platform/control/files/volumes.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/pmwp/classes/references.h"
#include "platform/desktop/pmwp/resources.h"
#include "platform/desktop/pmwp/workplace/workplace.h"
#include "platform/profile/national.h"
#include "platform/windows/drawing/text.h"

#include <ctime>

using namespace platform;
using namespace platform::desktop;

namespace {

// Returns an empty text if the time cannot be converted to local time.
std::string TimeText(time_t time) {
    tm local = {};
    if (!localtime_r(&time, &local)) return "";
    const auto national = NationalSettings::Load();
    const std::string half = national.HalfOfDay(local.tm_hour);
    // `tm` counts years from 1900 and months from 0, so 124 and 0 become 2024 and 1.
    return national.Date(local.tm_year + 1900, local.tm_mon + 1, local.tm_mday) + "  " +
           national.Time(local.tm_hour, local.tm_min) + (half.empty() ? "" : ' ' + half);
}

} // namespace

std::string platform::desktop::SizeText(uint64_t bytes) {
    constexpr uint64_t kStep = 1024;
    if (bytes < kStep) return Text(kTextBytes, std::to_string(bytes));
    int unit = kTextKilobytes;
    // Stops one step early, so that `bytes` still counts 1024ths of the final unit and a decimal
    // can be computed. 5242880 becomes 5120 here, and then "5.0". The unit texts must have
    // consecutive numbers.
    for (; bytes >= kStep * kStep && unit < kTextTerabytes; unit++) bytes /= kStep;
    const uint64_t tenths = (bytes * 10 + kStep / 2) / kStep;
    // The limit is checked after rounding, so 10189 bytes give 100 tenths and are shown as "10",
    // not "10.0".
    return Text(TextId(unit), tenths < 100 ? std::to_string(tenths / 10) + '.' + std::to_string(tenths % 10)
                                           : std::to_string((bytes + kStep / 2) / kStep));
}

std::vector<DETAILSCOLUMN> M_WPObject::wpclsQueryDetailsInfo() {
    std::vector<DETAILSCOLUMN> columns = {{Text(kTextType), 16}};
    // Columns of the parent class come first, so descendants of WPFileSystem inherit the two
    // columns below. The values from wpQueryDetailsData must have the same order.
    if (parent_) columns = parent_->wpclsQueryDetailsInfo();
    if (name_ == "WPFileSystem")
        columns.insert(columns.end(), {{Text(kTextSize), 9, true}, {Text(kTextChanged), 19}});
    return columns;
}

std::vector<DETAIL> WPObject::wpQueryDetailsData() { return {{class_->wpclsQueryTitle()}}; }

std::vector<DETAIL> WPFileSystem::wpQueryDetailsData() {
    std::vector<DETAIL> details = WPObject::wpQueryDetailsData();
    std::string type = wpQueryType(), name = SplitPath(path_).second;
    // Only for exactly this class: "letter.txt" is described by "TXT", while objects of derived
    // classes keep their class title.
    if (const size_t dot = name.rfind('.');
        type.empty() && dot != name.npos && somGetClass()->somGetName() == "WPDataFile") {
        type = Text(kTextKindOfFile, Upper(name.substr(dot + 1)));
    }
    if (!type.empty()) details[0].text = type;
    SeenFile now;
    // Reads the status from the drive only if none is stored.
    if (!seen_) DescribeStatus(HostPath(FilePath(path_)).value_or(""), &now);
    const SeenFile& file = seen_ ? *seen_ : now;
    if (!file.changed) return details;
    // An empty value holds the place of an unknown size, so that the time stays in its own column.
    details.push_back(file.size ? DETAIL{SizeText(*file.size), *file.size} : DETAIL());
    details.push_back({TimeText(*file.changed), *file.changed});
    return details;
}

std::vector<DETAIL> WPDisk::wpQueryDetailsData() {
    std::vector<DETAIL> details = WPObject::wpQueryDetailsData();
    // Drive 1 is A, so 3 gives 'C'.
    const std::optional<Volume> volume = VolumeOfDrive(char('A' + wpQueryLogicalDrive() - 1));
    if (!volume || !volume->ready || !volume->formatted) return details;
    details[0].text = volume->fileSystem + ' ' + volume->label;
    details.push_back({SizeText(volume->totalBytes), int64_t(volume->totalBytes)});
    return details;
}
