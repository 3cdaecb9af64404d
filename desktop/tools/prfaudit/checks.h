// The checks of PRFAUDIT. Each check reports its findings and, if corrections are enabled, offers to fix
// them.
#pragma once

#include "platform/desktop/object_handle.h"

#include <string>

namespace prfaudit {

// Finds the desktop's object and checks its data. Called only if corrections are enabled. If it returns
// false, the program must not run the other checks.
bool CheckDesktop();

// CheckHandlesIntegrity checks the structure of the handle table. The first pass repairs the first record of
// each drive. The later pass removes duplicate drives, for which it must know which handles are in use. If
// CheckHandlesIntegrity returns false, the program must not run any other check.
enum class Pass { First, Later };
bool CheckHandlesIntegrity(Pass pass);
bool HasWrongFirstNode();

// LoadStartupClasses reads the list of startup classes. Objects in a folder of such a class are opened when
// the desktop starts. CheckClassTable checks that the modules of all registered object classes can be loaded.
void LoadStartupClasses();
void CheckClassTable();
bool IsRegisteredClass(const std::string& name); // true for every class before CheckClassTable has run
bool IsStartupClass(const std::string& name);
bool AddStartupClass(const std::string& name, bool write); // true if the class cannot have startup folders

// Reports errors in the abstract objects, which have no files, and in the folders that contain them. For
// example, the program that an object starts may be missing. If corrections are enabled, offers to correct
// the errors.
void CheckAbstractObjects();

// The sections of the profiles that CheckReferenceRecords can check. Each key in them refers to an object.
// CheckReferenceRecords reports the keys of one section that refer to missing objects. If corrections are
// enabled, it offers to remove these keys.
enum class References {
    Icons,
    Checksums,
    FolderPlaces,
    JobPlaces,
    PalettePlaces,
    StatusPlaces,
    PrintObjects,
    Templates,
    WorkAreas,
};
void CheckReferenceRecords(References which);

// Reports associations of file name patterns (ByFilter) or file types (ByType) with programs that do not
// exist. If corrections are enabled, offers to remove these associations.
enum class Associations { ByFilter, ByType };
void CheckAssociations(Associations which);

// Finds the folder in which old desktops are archived. Folders inside it must not be in the list of startup
// folders.
void ReadArchiveBase();
// Reports the wrong entries in the list of startup folders. An entry is wrong, for example, if the folder is
// missing or belongs to an archived desktop. If corrections are enabled, offers to remove the entry.
void CheckStartupFolders();
// Reports a folder of a startup class if it is not in the list of startup folders. If corrections are
// enabled, offers to add the folder to the list. `usualAnswer` is the default answer to this question.
// `folder` is 0 if the folder has no handle yet.
void CheckStartupEntry(HOBJECT folder, const std::string& path, bool usualAnswer);
void ScanLocalDisks();

// These functions check that identifiers such as <WP_DESKTOP> lead to the right objects. The first one checks
// all identifiers, and the second one only `identifier`, which the record of `object` contains.
void CheckLocation();
void CheckLocation(const std::string& identifier, HOBJECT object, const std::string& description);

// Checks that each file handle leads to an existing file. This must be the last check, because the others
// find out which handles are in use.
void CheckHandlesPaths();

} // namespace prfaudit
