// The checks of PRFAUDIT. Each check reports its findings and, if corrections are enabled, offers to fix
// them.
#pragma once

#include "platform/desktop/objects.h"

#include <string>

namespace prfaudit {

// Finds the desktop's object and checks its data (desktop_check.cpp). Called only if corrections are enabled.
// If it returns false, the program must not run the other checks.
bool CheckDesktop();

// CheckHandlesIntegrity checks the structure of the handle table, which contains the paths of files and
// folders (handles_integrity.cpp). The first pass repairs the first record of each drive. The later pass
// removes duplicate drives, for which it must know which handles are in use. If the function returns false,
// the program must not run any other check.
enum class Pass { kFirst, kLater };
bool CheckHandlesIntegrity(Pass pass);
bool HasWrongFirstNode();

// These functions check the registered object classes, and read the list of startup classes (classes.cpp).
// The objects in a folder of a startup class are opened when the desktop starts.
void LoadStartupClasses();
void CheckClassTable();
bool IsRegisteredClass(const std::string& name); // true for every class before CheckClassTable has run
bool IsStartupClass(const std::string& name);
bool AddStartupClass(const std::string& name, bool write); // true if the class cannot have startup folders

// Checks the abstract objects, which have no files, and the folders that contain them (abstract_objects.cpp).
void CheckAbstractObjects();

// The applications (sections) of the profiles whose keys refer to objects. CheckReferenceRecords checks
// whether the objects of one application exist (reference_records.cpp).
enum class References {
    kIcons,
    kChecksums,
    kFolderPlaces,
    kJobPlaces,
    kPalettePlaces,
    kStatusPlaces,
    kPrintObjects,
    kTemplates,
    kWorkAreas,
};
void CheckReferenceRecords(References which);

// CheckAssociations checks that the programs exist that are associated with file name patterns or with file
// types (associations.cpp).
enum class Associations { kByFilter, kByType };
void CheckAssociations(Associations which);

// ReadArchiveBase finds out where old desktops are archived. CheckStartupFolders checks the list of startup
// folders, which must not contain archived ones (startup_folders.cpp).
void ReadArchiveBase();
void CheckStartupFolders();
// Checks that a folder of a startup class is in the list of startup folders. `folder` is 0 if the folder has
// no handle yet. `usualAnswer` is the default answer when the user is asked whether to add it.
void CheckStartupEntry(HOBJECT folder, const std::string& path, bool usualAnswer);
void ScanLocalDisks();

// These functions check that identifiers such as <WP_DESKTOP> lead to the right objects (locations.cpp). The
// first one checks all identifiers. The second one checks only `identifier`, which the record of `object`
// contains.
void CheckLocation();
void CheckLocation(const std::string& identifier, HOBJECT object, const std::string& description);

// Checks that each file handle leads to an existing file (handles_paths.cpp). This must be the last check,
// because the others find out which handles are in use.
void CheckHandlesPaths();

} // namespace prfaudit
