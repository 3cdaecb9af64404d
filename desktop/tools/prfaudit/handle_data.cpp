/*
 * Turns the stored handle table into drives with lists of nodes, and writes the edited table back.
 * The constructor of HandleData reads the records in order and adds each NODE to the last DRIV
 * before it; Records does the reverse and also returns the bytes that were not understood. Callers
 * find drives with BuildDrivList, edit `drives`, for example with RemoveDriv, and then call Store.
 * The counts of handles in use come from the shared `run`, whose table must be filled before.
 */
#include "desktop/tools/prfaudit/handle_data.h"

#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/control/bytes.h"

#include <algorithm>
#include <set>

namespace prfaudit {
namespace {

// A NODE record is the tag, 2 unread bytes, number, parent, 20 unread bytes, the length, the name
// and a zero byte. For the name "A.TXT", that is 4+2+2+2+20+2+5+1 = 38 bytes. Node::unread holds
// both gaps, so its default size of 22 must change with them.
constexpr size_t kHeaderSize = 4, kTagSize = 4, kDriveGap = 16, kBeforeNumber = 2, kNodeGap = 20;
constexpr size_t kLargestBlock = 65535, kLongestName = 63;

Driv TakeDriv(ByteReader* reader) {
    Driv drive;
    drive.unread = reader->Take(kDriveGap);
    drive.name = reader->Text();
    return drive;
}

Node TakeNode(ByteReader* reader) {
    Node node;
    node.unread = reader->Take(kBeforeNumber);
    node.number = uint16_t(reader->Number(2));
    node.parent = uint16_t(reader->Number(2));
    node.unread += reader->Take(kNodeGap);
    node.name = reader->Take(reader->Number(2));
    reader->Take(1);
    return node;
}

std::string RecordOf(const Node& node) {
    return "NODE" + node.unread.substr(0, kBeforeNumber) + Bytes(node.number, 2) + Bytes(node.parent, 2) +
           node.unread.substr(kBeforeNumber) + Bytes(uint32_t(node.name.size()), 2) + Terminated(node.name);
}

// Writes the records of a handle table to blocks of the profile, without splitting a record. The same write
// also deletes the blocks that are no longer needed, so the profile always contains a complete table.
void WriteHandlesBlocks(HINI profile, const std::string& application,
                        const std::vector<std::string>& records) {
    std::vector<std::string> blocks(1);
    for (const std::string& record : records) {
        if (blocks.back().size() + record.size() > kLargestBlock) blocks.emplace_back();
        blocks.back() += record;
    }
    std::vector<std::string> surplus = deskkit::ProfileKeys(profile, application.c_str());
    std::vector<PrfChange> changes;
    for (const std::string& block : blocks) {
        changes.push_back(Entry(application, Format("BLOCK%zu", changes.size() + 1), block));
        // If the old table had three blocks and the new one needs two, BLOCK3 stays in `surplus`
        // and is deleted below.
        std::erase(surplus, changes.back().entry.key);
    }
    for (const std::string& key : surplus) changes.push_back(Entry(application, key, ""));
    WriteProfileEntries(profile, changes);
}

DrivEntry RowOf(const Driv& drive, size_t place) {
    DrivEntry row = {place, drive.name.substr(0, kLongestName)};
    row.firstNode = drive.nodes.empty() ? row.name : drive.nodes[0].name.substr(0, kLongestName);
    // The first node of a drive must have the drive's name and parent 0. A drive without nodes is
    // not marked. Both names were cut to the same length, so long ones still match.
    row.wrongFirstNode = row.firstNode != row.name || (!drive.nodes.empty() && drive.nodes[0].parent != 0);
    for (const Node& node : drive.nodes) {
        row.handles++;
        row.inUse += run.HandleInUseTable[node.number];
        row.holdsDesktop |= run.desktop && node.number == NumberOf(run.desktop);
    }
    return row;
}

} // namespace

HandleData::HandleData() {
    GetActiveHandles(run.system, &application_);
    if (!fReadAllBlocks(run.system, application_.c_str(), &stored_))
        Fatal("FATAL ERROR: %s not found in profile!\n", application_.c_str());
    ByteReader reader(stored_);
    reader.Take(kHeaderSize);
    bool known = true;
    while (known && reader.HasMore()) {
        const std::string_view tag = reader.Take(kTagSize);
        known = tag == "DRIV" || (tag == "NODE" && !drives.empty());
        if (tag == "DRIV")
            drives.push_back(TakeDriv(&reader));
        else if (known)
            drives.back().nodes.push_back(TakeNode(&reader));
    }
    // The loop ends at an unknown tag or at a NODE before the first DRIV. If no drive was read by
    // then, the damage is AtStart. After a drive it is Inside, as it is if the reader has failed.
    damage_ = drives.empty() ? Damage::AtStart : known && reader ? Damage::None : Damage::Inside;
}

std::vector<std::string> HandleData::Records(size_t firstDrive) const {
    std::vector<std::string> records = {stored_.substr(0, kHeaderSize)};
    for (size_t i = firstDrive; i < drives.size(); i++) {
        records.push_back("DRIV" + drives[i].unread + Terminated(drives[i].name));
        for (const Node& node : drives[i].nodes) records.push_back(RecordOf(node));
    }
    return records;
}

std::string HandleData::Joined(size_t firstDrive) const {
    std::string bytes;
    for (const std::string& record : Records(firstDrive)) bytes += record;
    return bytes;
}

bool HandleData::Store() {
    // `stored_` is not updated by the write below, so after a Store that changed the table,
    // another one on the same object returns false.
    if (HandleData().stored_ != stored_) {
        const std::string text = "The desktop has changed its handles meanwhile. Please run PRFAUDIT again.";
        LogMessage(kImportant, "%s\n", text.c_str());
        ShowBox(text);
        return false;
    }
    // Must come before the calls of Records, because it may add a handle to `drives` again.
    KeepReferences(stored_, this);
    // A set, because `application_` may be one of the other two names.
    const std::set<std::string> applications = {application_, "PM_Workplace:Handles0",
                                                "PM_Workplace:Handles1"};
    for (const std::string& application : applications)
        WriteHandlesBlocks(run.system, application, Records());
    ResetBlockBuffer();
    run.needsReset = true;
    return true;
}

std::vector<DrivEntry> BuildDrivList(const HandleData& data) {
    if (data.GetDamage() == HandleData::Damage::AtStart) Fatal("BuildDrivList: Incorrect block start!");
    if (data.GetDamage() == HandleData::Damage::Inside)
        Fatal("FATAL CORRUPTION DETECTED in PM_Workplace:Handles!");
    std::vector<DrivEntry> rows;
    for (const Driv& drive : data.drives) rows.push_back(RowOf(drive, rows.size()));
    // Drives C:, D:, C: at places 0, 1, 2 are sorted to places 0, 2, 1, and the row with place 2
    // becomes the duplicate. The sort must be stable so that the first one in the table stays
    // unmarked.
    std::ranges::stable_sort(rows, {}, &DrivEntry::name);
    for (size_t i = 1; i < rows.size(); i++) rows[i].duplicate = rows[i].name == rows[i - 1].name;
    return rows;
}

// Later drives move down by one, so the places in an existing list from BuildDrivList no longer
// fit. Build the list again, or remove the highest place first.
void RemoveDriv(HandleData* data, size_t place) {
    data->drives.erase(data->drives.begin() + ptrdiff_t(place));
}

} // namespace prfaudit
