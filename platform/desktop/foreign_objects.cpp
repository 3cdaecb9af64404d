#include "platform/desktop/foreign_objects.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/stored_file.h"

namespace platform {

std::string ForeignObjectsFile() { return BootDrive() + std::string(":\\OS2\\FOREIGN.TXT"); }

// Only the existence of the file counts, so damage to its contents does no harm.
bool MayHaveForeignObjects() {
    return FileExists(ForeignObjectsFile()) || FileExists(GoodCopyPath(ForeignObjectsFile()));
}

bool NoteForeignObjects() {
    return FileExists(ForeignObjectsFile()) ||
           WriteStoredFile(ForeignObjectsFile(),
                           "Objects may come from a backup or from another profile.\n") == 0;
}

} // namespace platform
