// Checks the structure of the handle table. The table must not contain a drive twice. The first node (the
// record of a file or folder) of each drive must be its root folder.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/handle_data.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/report.h"

#include <algorithm>

namespace prfaudit {
namespace {

void ReportRow(const DrivEntry& row, Pass pass) {
    std::string line = Format("DRIV %s (%4u handles", row.name.c_str(), row.handles);
    line += pass == Pass::First ? ")" : Format(" %4u inuse)", row.inUse);
    if (row.duplicate) line += " => ERROR: duplicate DRIV";
    if (row.wrongFirstNode) line += Format(" => ERROR: Incorrect first NODE '%s'", row.firstNode.c_str());
    const bool error = row.duplicate || row.wrongFirstNode;
    LogMessage(error, "%s\n", line.c_str());
    if (error) ShowFinding("Problem found with DRIV block for drive " + row.name, kLowerRow);
}

std::vector<DrivEntry> Analyze(const HandleData& data, Pass pass) {
    const std::vector<DrivEntry> rows = BuildDrivList(data);
    LogMessage(kListing, "%zu DRIV blocks found.\n", rows.size());
    for (const DrivEntry& row : rows) {
        ReportRow(row, pass);
        run.recheck |= row.duplicate;
    }
    return rows;
}

bool NamesADrive(const std::string& name) {
    return name.size() == 2 && name[1] == ':' && IsLocalDrive(name[0]);
}

// Returns `wanted` if no file or folder has this number, otherwise a free number.
uint16_t FreeNumber(const HandleData& data, uint16_t wanted) {
    NumberTable taken = {1};
    for (const Driv& drive : data.drives) {
        for (const Node& node : drive.nodes) taken[node.number] = 1;
    }
    return taken[wanted] ? uint16_t(std::ranges::find(taken, 0) - taken.begin()) : wanted;
}

// Makes the root folder of a drive the first node in the drive's part of the handle table. This part begins
// with a record that contains the name of the drive. After it, there is a node for each file or folder with a
// handle. The first of these cases that applies decides what is done:
//
// - If any node is the root folder, moves it to the front.
// - The first node can have the name of a local drive, such as "C:", while the drive's record does not. If
//   this node has no parent, copies its name to the record.
// - If the first node has a parent and another name than the drive, it is another folder. Inserts a node for
//   the root folder before it. Renaming the other folder would make all paths below it wrong.
// - Otherwise, corrects the name and the parent of the first node, which usually is the root folder.
void FixFirstNode(HandleData* data, size_t place) {
    Driv& drive = data->drives[place];
    std::vector<Node>& nodes = drive.nodes;
    const auto top = std::ranges::find_if(
        nodes, [&](const Node& node) { return !node.parent && node.name == drive.name; });
    if (top != nodes.end()) {
        std::rotate(nodes.begin(), top, top + 1);
    } else if (!nodes[0].parent && NamesADrive(nodes[0].name) && !NamesADrive(drive.name)) {
        drive.name = nodes[0].name;
    } else if (nodes[0].parent && nodes[0].name != drive.name) {
        nodes.insert(nodes.begin(), {FreeNumber(*data, nodes[0].parent), 0, drive.name});
    } else {
        nodes[0].name = drive.name;
        nodes[0].parent = 0;
    }
}

bool FixAFirstNode(HandleData* data, const std::vector<DrivEntry>& rows) {
    for (const DrivEntry& row : rows) {
        if (!row.wrongFirstNode ||
            !AskCorrection("Fix the invalid first node for drive " + row.name + "?", kYes))
            continue;
        FixFirstNode(data, row.place);
        LogMessage(kImportant, "First node of %s corrected.\n", row.name.c_str());
        return true;
    }
    return false;
}

uint32_t Worth(const DrivEntry& row) { return row.holdsDesktop ? UINT32_MAX : row.inUse; }

bool RemoveADuplicate(HandleData* data, const std::vector<DrivEntry>& rows) {
    for (size_t i = 1; i < rows.size(); i++) {
        const DrivEntry &earlier = rows[i - 1], &later = rows[i];
        const std::string question = "Remove the least referenced DRIV block for drive " + later.name +
                                     " ?//PRFAUDIT can only determine this IF you have run ALL tests!/"
                                     "If you have skipped any then please anwer NO and rerun PRFAUDIT";
        if (!later.duplicate || !AskCorrection(question, run.knowsUse)) continue;
        RemoveDriv(data, Worth(earlier) < Worth(later) ? earlier.place : later.place);
        LogMessage(kImportant, "Duplicate block for drive %s removed.\n", later.name.c_str());
        return true;
    }
    return false;
}

} // namespace

bool HasWrongFirstNode() {
    return std::ranges::any_of(BuildDrivList(HandleData()), &DrivEntry::wrongFirstNode);
}

bool CheckHandlesIntegrity(Pass pass) {
    std::string application;
    GetActiveHandles(run.system, &application);
    ReportHeader("Checking integrity of " + application);
    HandleData data;
    const auto repairOne = pass == Pass::First ? FixAFirstNode : RemoveADuplicate;
    bool changed = false;
    for (auto rows = Analyze(data, pass); settings.correct && repairOne(&data, rows);
         rows = Analyze(data, pass)) {
        LogMessage(kImportant, "\nGoing to RECHECK all ...\n");
        changed = true;
    }
    if (!changed) return true;
    if (!Ask("Write all changes made in this check?//PRFAUDIT will terminate after this. /"
             "You should restart the WPS, and check if the WPS still functions,/Then run PRFAUDIT again./"
             "PLEASE NOTE: many object handles will be trashed. Better run DESKSAVE before doing this.",
             kYes))
        return Ask("Continue with PRFAUDIT?", kNo);
    data.Store();
    return false;
}

} // namespace prfaudit
