/*
 * Builds the message about the data folder with the boot drive's folder, or with no name without
 * such a drive.
 */
#include "platform/windows/controls/system_texts.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"

namespace platform {

std::string DataFolderProblem() {
    const std::optional<Drive> drive = FindDrive(BootDrive());
    return SystemText(kTextDataFolderFails, {TextShownAs(drive ? drive->folder : "")});
}

} // namespace platform
