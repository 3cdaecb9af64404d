// Checks that each file handle leads to an existing file, and that no two handles have the same number or
// file. A missing file may be on a disk or share that is not connected. So its handle is removed only if all
// checks have run and none has found a reference to it.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/handle_data.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/desktop/handle_table.h"

#include <algorithm>
#include <set>
#include <unistd.h>
#include <utility>

using deskkit::HandleIndex;

namespace prfaudit {
namespace {

struct Verdict {
    std::string text;
    bool error = false, duplicate = false;
    std::string spelled; // the path as spelled on the disk; empty if no file was found
};

bool IsDrivInUse(const Driv& drive) {
    return std::ranges::any_of(drive.nodes,
                               [](const Node& node) { return run.HandleInUseTable[node.number]; });
}

bool WantsPathsTested(const std::string& drive) {
    if (settings.alternateDirectory) return false;
    if (!IsNetworkPath(drive) && IsFixedDrive(drive.c_str()[0])) return true;
    if (settings.onlyExistingDrives) return false;
    return settings.silent || AskCorrection("Check " + drive + " for obsolete handles?", kYes);
}

// Examines all records of the handle table. Bad records are removed only at the end.
class Walk {
public:
    explicit Walk(HandleData* data);

    bool Run(); // true if the data has changed

private:
    void CheckDrive(size_t place);
    void CheckNode(const Node& node, const HandleIndex& fromItsDrive, bool testsPaths);
    Verdict Locate(const Node& node, const HandleIndex& fromItsDrive, bool testsPaths) const;
    void LookForSameNumber(const Node& node, Verdict* verdict);
    void LookForSamePath(const Node& node, Verdict* verdict) const;
    void RemoveNode(const Node& node);

    HandleData& data_;
    const std::vector<DrivEntry> rows_;
    const HandleIndex index_;
    // Finds the handle that WinQueryObject would return for a path. WinQueryObject itself reads the whole
    // table at each call, and may add handles to it.
    const HandleTable shellView_{Profile(run.system)};
    NumberTable HandleSeenTable = {};
    std::multimap<uint16_t, const Node*> children_;
    std::set<const Node*> removedNodes_;
    std::set<size_t> removedDrives_;
};

Walk::Walk(HandleData* data) : data_(*data), rows_(BuildDrivList(*data)), index_(data->Joined()) {
    for (const Driv& drive : data_.drives) {
        for (const Node& node : drive.nodes) {
            if (node.parent) children_.emplace(node.parent, &node);
        }
    }
}

bool Walk::Run() {
    for (size_t place = 0; place < data_.drives.size(); place++) CheckDrive(place);
    for (size_t place = data_.drives.size(); place-- > 0;) {
        std::erase_if(data_.drives[place].nodes,
                      [&](const Node& node) { return removedNodes_.contains(&node); });
        if (removedDrives_.contains(place)) RemoveDriv(&data_, place);
    }
    return !removedNodes_.empty() || !removedDrives_.empty();
}

void Walk::CheckDrive(size_t place) {
    const Driv& drive = data_.drives[place];
    const DrivEntry& row = *std::ranges::find(rows_, place, &DrivEntry::place);
    const bool inUse = IsDrivInUse(drive), testsPaths = WantsPathsTested(drive.name);
    std::string text = FilePath(drive.name);
    const bool inaccessible = testsPaths && NoteIfMissing(&text, kUnableToAccess);
    LogMessage(kImportant, "\n%cDRIV: %s  (%u handles) %s\n", inUse ? '*' : ' ', text.c_str(), row.handles,
               row.duplicate ? " (DUPLICATE) " : "");
    if (inaccessible) ShowFinding("Object handles to non-locateable drive found!");
    if (inaccessible && !inUse && run.knowsUse &&
        OfferCorrection("Remove all references to non-locateable drive " + drive.name + "?", kYes))
        return void(removedDrives_.insert(place));

    std::optional<HandleIndex> ownIndex;
    if (place > 0) ownIndex.emplace(data_.Joined(place));
    for (const Node& node : drive.nodes) {
        if (!removedNodes_.contains(&node)) CheckNode(node, ownIndex ? *ownIndex : index_, testsPaths);
    }
}

void Walk::CheckNode(const Node& node, const HandleIndex& fromItsDrive, bool testsPaths) {
    Verdict verdict = Locate(node, fromItsDrive, testsPaths);
    const bool sharesNumber = HandleSeenTable[node.number];
    LookForSameNumber(node, &verdict);
    if (!verdict.spelled.empty()) LookForSamePath(node, &verdict);
    const bool inUse = run.HandleInUseTable[node.number];
    LogMessage(verdict.error, "%c%X:%-15s=>%s\n", inUse ? '*' : ' ', MakeDiskHandle(node.number),
               node.name.c_str(), verdict.text.c_str());
    if (!verdict.error) return;
    ShowFinding("Object handle to non-locateable path found!");
    if (((inUse || !run.knowsUse) && !verdict.duplicate) ||
        !OfferCorrection("Remove handle to faulty path/and all handles for lower paths?", kYes))
        return;
    // If an earlier node has the same number, the nodes below this one belong to the earlier node. So only
    // this node itself is removed.
    if (sharesNumber) return void(removedNodes_.insert(&node));
    RemoveNode(node);
}

Verdict Walk::Locate(const Node& node, const HandleIndex& fromItsDrive, bool testsPaths) const {
    std::string path;
    if (node.parent && !fromItsDrive.Path(node.parent, &path) && testsPaths)
        return {"UNABLE TO CONSTRUCT FILENAME!", true};
    path = FilePath((node.parent ? path + '\\' : "") + node.name.c_str());
    if (!testsPaths) return {path};
    // Most files exist, and ObjectPath finds them with a single access to the disk. NoteIfMissing is needed
    // only for the others.
    const std::string spelled = HasDriveLetter(path) ? ObjectPath(path) : "";
    const bool missing = spelled.empty() && NoteIfMissing(&path, kUnableToAccess);
    return {path, missing, false, spelled};
}

void Walk::LookForSameNumber(const Node& node, Verdict* verdict) {
    if (!std::exchange(HandleSeenTable[node.number], 1)) return;
    std::string first;
    if (!index_.Path(node.number, &first)) first = "UNABLE TO CONTSTRUCT NAME";
    *verdict = {verdict->text + "<- HANDLE ALREADY ASSIGNED TO " + FilePath(first), true, true};
}

void Walk::LookForSamePath(const Node& node, Verdict* verdict) const {
    const uint16_t known = shellView_.Find(verdict->spelled);
    if (known == 0 || known == node.number) return;
    *verdict = {verdict->text + Format("<-HAS MULTIPLE OBJECTHANDLES ASSIGNED! %X", MakeDiskHandle(known)),
                true, true};
}

void Walk::RemoveNode(const Node& top) {
    for (std::vector<const Node*> waiting = {&top}; !waiting.empty();) {
        const Node* node = waiting.back();
        waiting.pop_back();
        if (!removedNodes_.insert(node).second) continue;
        const auto [first, last] = children_.equal_range(node->number);
        for (auto child = first; child != last; ++child) waiting.push_back(child->second);
    }
}

// Discards keys that the user has typed during the check, because they must not answer the next question.
// Input from a pipe is kept: it contains the answers.
void DropWaitingKeys() {
    while (isatty(STDIN_FILENO) && box_peek_key()) {
        box_get_key();
        box_beep(1);
    }
}

} // namespace

void CheckHandlesPaths() {
    std::string application;
    GetActiveHandles(run.system, &application);
    if (!BeginCheck(
            application,
            "The workplace shell uses the following information to get/"
            "a physical pathname based on an object handle./"
            "Unfortunately LOTS of pathnames are kept in here that are no longer/"
            "valid or have never been valid./This routines checks the consistency of this information.//"
            "NOTE!/Do not delete handles of remote folders of which you have local shadows!"))
        return;
    HandleData data;
    if (data.GetDamage() != HandleData::Damage::None) {
        const std::string text = application + ":BLOCK1 appears to be corrupted";
        LogMessage(kImportant, "%s\n", text.c_str());
        if (!settings.silent) ShowBox(text + " !", kLowerRow);
        return;
    }
    const bool changed = Walk(&data).Run();
    DropWaitingKeys();
    if (changed && AskCorrection("Write all changes to/ " + application + ":BLOCK1", kYes)) data.Store();
}

} // namespace prfaudit
