// The checks, in the order in which they run. Each reports its findings and, if corrections are
// enabled, offers to fix them.
#pragma once

#include "platform/desktop/objects.h"

#include <string>

namespace prfaudit {

// desktop_check.cpp. Only in a run that corrects; false ends it.
bool CheckDesktop();

// handles_integrity.cpp. The first call repairs the first nodes of drives. The second, which knows the
// handles in use, removes duplicate drives. False: no further check is to run.
enum class Pass { kFirst, kLater };
bool CheckHandlesIntegrity(Pass pass);
bool HasWrongFirstNode();

// classes.cpp
void LoadStartupClasses();
void CheckClassTable();
bool IsRegisteredClass(const std::string& name); // any is, until the class table has been read
bool IsStartupClass(const std::string& name);
bool AddStartupClass(const std::string& name, bool write); // true if it is refused

// abstract_objects.cpp
void CheckAbstractObjects();

// reference_records.cpp: applications whose keys name objects.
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

// associations.cpp
enum class Associations { kByFilter, kByType };
void CheckAssociations(Associations which);

// startup_folders.cpp
void ReadArchiveBase();
void CheckStartupFolders();
// For a folder of a startup class. `folder` is 0 if it has no handle yet.
void CheckStartupEntry(HOBJECT folder, const std::string& path, bool usualAnswer);
void ScanLocalDisks();

// locations.cpp: all identifiers, or the one that an object claims.
void CheckLocation();
void CheckLocation(const std::string& identifier, HOBJECT object, const std::string& description);

// handles_paths.cpp. It comes last, because it needs to know the handles in use.
void CheckHandlesPaths();

} // namespace prfaudit
