// The stored handle table, which contains the paths of files and folders, in a form that can be repaired.
// Errors and bytes without a known meaning are kept. platform/desktop/handle_table.h describes the layout.
#pragma once

#include "desktop/tools/prfaudit/run.h"

#include <vector>

namespace prfaudit {

struct Node {
    uint16_t number = 0, parent = 0;
    std::string name;
    std::string unread = std::string(22, '\0');
};

struct Driv {
    std::string name, unread;
    std::vector<Node> nodes;
};

class HandleData {
public:
    // Reads the current handle table from the system profile. Ends the program if there is none.
    HandleData();

    const std::string& Application() const { return application_; }
    enum class Damage { None, AtStart, Inside };
    Damage GetDamage() const { return damage_; } // if there is any, `drives` is incomplete

    // These functions return the stored records of the handle table, separately or joined.
    std::vector<std::string> Records(size_t firstDrive = 0) const;
    std::string Joined(size_t firstDrive = 0) const;

    // Writes this handle table to all applications (sections) of the system profile from which the shell may
    // read it. If the table there has changed since this object was created, returns false and writes
    // nothing.
    //
    // If one of two handles of a file was removed, references to it are changed to the remaining handle.
    bool Store();

    std::vector<Driv> drives;

private:
    std::string application_, stored_;
    Damage damage_ = Damage::None;
};

// A summary of one drive in the handle table. BuildDrivList returns one for each drive, sorted by the names
// of the drives, and then by their positions in the table.
struct DrivEntry {
    size_t place; // the index in HandleData::drives
    std::string name, firstNode;
    uint32_t handles = 0, inUse = 0;
    bool holdsDesktop = false;
    bool duplicate = false; // has the same name as the row before
    bool wrongFirstNode = false;
};
std::vector<DrivEntry> BuildDrivList(const HandleData& data); // ends the program if the table is damaged

void RemoveDriv(HandleData* data, size_t place); // removes the records of a drive and its files

// Changes references in the user profile from removed handles to other handles of the same files. `oldTable`
// is the stored handle table, and `data` the new one. If a file in use would have no handle left, its old
// handle is added to `data` again.
void KeepReferences(const std::string& oldTable, HandleData* data);

} // namespace prfaudit
