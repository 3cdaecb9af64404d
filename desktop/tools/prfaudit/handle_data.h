// The stored table of handles, record by record and including its errors, for editing.
// platform/desktop/handle_table.h shows the layout. Bytes without a known meaning are kept.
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
    // Reads the active application of the system profile. It is fatal if that has no blocks.
    HandleData();

    const std::string& Application() const { return application_; }
    enum class Damage { kNone, kAtStart, kInside };
    Damage GetDamage() const { return damage_; } // `drives` then ends before it

    // As they are stored, from one drive on.
    std::vector<std::string> Records(size_t firstDrive = 0) const;
    std::string Joined(size_t firstDrive = 0) const;

    // Stores it in both of the shell's applications. References to a removed handle whose file exists
    // are changed to that file's other handle, if it has one. Refuses if the stored table has changed
    // since it was read.
    bool Store();

    std::vector<Driv> drives;

private:
    std::string application_, stored_;
    Damage damage_ = Damage::kNone;
};

// One row for each drive, sorted by name and then by place.
struct DrivEntry {
    size_t place; // in HandleData::drives
    std::string name, firstNode;
    uint32_t handles = 0, inUse = 0;
    bool holdsDesktop = false;
    bool duplicate = false; // of the row before
    bool wrongFirstNode = false;
};
std::vector<DrivEntry> BuildDrivList(const HandleData& data); // damage is fatal

void RemoveDriv(HandleData* data, size_t place); // with its nodes

// Makes the user profile and the new table agree, as HandleData::Store promises.
void KeepReferences(const std::string& oldTable, HandleData* data);

} // namespace prfaudit
