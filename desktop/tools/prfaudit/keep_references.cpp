// Keeps references to files valid when handles are removed from the handle table.
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/handle_data.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/paths.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "platform/control/bytes.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/saved_data.h"

#include <algorithm>
#include <set>

using namespace deskkit;

namespace prfaudit {
namespace {

class Successors {
public:
    Successors(const std::string& oldTable, HandleData* data);

    void MendParents();

    // Returns the new number of the file that has `number` in the old handle table. Usually, both numbers are
    // the same.
    uint16_t OfNumber(uint16_t number);
    HOBJECT OfHandle(HOBJECT object) {
        return IsObjectDisk(object) ? MakeDiskHandle(OfNumber(NumberOf(object))) : object;
    }

private:
    struct Place {
        uint16_t number;
        size_t drive;
    };
    const Place* Find(const std::string& path) const;

    HandleIndex old_;
    HandleData* data_;
    std::set<uint16_t> kept_;
    std::map<std::string, Place> places_; // the files in the new table, by path
};

Successors::Successors(const std::string& oldTable, HandleData* data) : old_(oldTable), data_(data) {
    const HandleIndex index(data->Joined());
    std::string path;
    for (size_t drive = 0; drive < data->drives.size(); drive++) {
        for (const Node& node : data->drives[drive].nodes) {
            kept_.insert(node.number);
            if (index.Path(node.number, &path) || old_.Path(node.number, &path))
                places_.emplace(path, Place{node.number, drive});
        }
    }
}

// Corrects the number of the parent folder in the record of each file. The record of the parent folder may
// have been removed with a duplicate drive. If the folder has another record, the file gets the number from
// that record. Otherwise, OfNumber can add the removed record again.
//
// The loop uses an index, because OfNumber can add elements to `drive.nodes`.
void Successors::MendParents() {
    for (Driv& drive : data_->drives) {
        for (size_t i = 0; i < drive.nodes.size(); i++) {
            const uint16_t parent = drive.nodes[i].parent ? OfNumber(drive.nodes[i].parent) : 0;
            if (parent != drive.nodes[i].number) drive.nodes[i].parent = parent;
        }
    }
}

const Successors::Place* Successors::Find(const std::string& path) const {
    auto found = places_.find(ObjectPath(path));
    if (found == places_.end() || found->first.empty()) found = places_.find(path);
    return found == places_.end() ? nullptr : &found->second;
}

uint16_t Successors::OfNumber(uint16_t number) {
    std::string path;
    uint16_t parent = 0;
    if (kept_.contains(number) || !old_.Path(number, &path, &parent) || PathMissing(path)) return number;
    if (const Place* other = Find(path)) return other->number;
    if (parent) OfNumber(parent);
    const auto [folder, name] = SplitPath(path);
    if (const Place* above = parent ? Find(folder) : nullptr) {
        data_->drives[above->drive].nodes.push_back({number, above->number, name});
        places_.emplace(path, Place{number, above->drive});
        kept_.insert(number);
    }
    return number;
}

// Replaces removed handles in the user profile by other handles of the same files.
class Redirection {
public:
    explicit Redirection(Successors* successors) : successors_(*successors) {}

    void InValues(const char* application, std::string (Redirection::*redirect)(const std::string&));
    void InKeys(const char* application, bool joinValues);
    void InPlaces();
    void Write() const;

    std::string InIdentifier(const std::string& value);
    std::string InAssociation(const std::string& value);
    std::string InRecord(const std::string& value);

private:
    std::string Read(const char* application, const std::string& key) const;
    bool InTag(SavedData* record, const char* block, uint16_t tag, size_t offset, bool isHandle);

    Successors& successors_;
    std::map<std::pair<std::string, std::string>, std::string> changes_;
};

std::string Redirection::Read(const char* application, const std::string& key) const {
    const auto changed = changes_.find({application, key});
    return changed != changes_.end() ? changed->second : ProfileValue(run.user, application, key);
}

void Redirection::InValues(const char* application,
                           std::string (Redirection::*redirect)(const std::string&)) {
    for (const std::string& key : ProfileKeys(run.user, application)) {
        const std::string value = Read(application, key), redirected = (this->*redirect)(value);
        if (redirected != value) changes_[{application, key}] = redirected;
    }
}

void Redirection::InKeys(const char* application, bool joinValues) {
    for (const std::string& key : ProfileKeys(run.user, application)) {
        const uint16_t successor = successors_.OfNumber(NumberOfKey(key));
        if (successor == NumberOfKey(key)) continue;
        const std::string there = joinValues ? Bytes(Numbers(Read(application, HexKey(successor)))) : "";
        changes_[{application, HexKey(successor)}] = there + Read(application, key);
        changes_[{application, key}] = "";
    }
}

// Replaces removed handles in the keys under which the positions of folder windows are stored. Such a key
// begins with the handle of the folder. If there already is a position under the new key, it is newer than
// the one under the old key, and is kept.
void Redirection::InPlaces() {
    for (const std::string& key : ProfileKeys(run.user, kFolderPlaces)) {
        const HOBJECT folder = HOBJECT(strtoll(key.c_str(), nullptr, 10)),
                      successor = successors_.OfHandle(folder);
        if (successor == folder) continue;
        const std::string newKey =
            std::to_string(successor) + key.substr(std::min(key.find('@'), key.size()));
        if (Read(kFolderPlaces, newKey).empty()) changes_[{kFolderPlaces, newKey}] = Read(kFolderPlaces, key);
        changes_[{kFolderPlaces, key}] = "";
    }
}

std::string Redirection::InIdentifier(const std::string& value) {
    return value.size() == sizeof(HOBJECT) ? Bytes(successors_.OfHandle(Numbers(value)[0]), sizeof(HOBJECT))
                                           : value;
}

std::string Redirection::InAssociation(const std::string& value) {
    std::string redirected;
    bool changed = false;
    for (const std::string& text : Texts(value)) {
        const HOBJECT program = HOBJECT(strtoul(text.c_str(), nullptr, 10)),
                      successor = successors_.OfHandle(program);
        redirected += Terminated(std::to_string(successor));
        changed |= successor != program;
    }
    return changed ? redirected : value;
}

// If a tag of an object's record contains a removed handle, replaces it by another handle of the same file,
// and returns true. The upper half of both handles is the same, and some tags do not contain it. So only the
// lower 16 bits are changed.
bool Redirection::InTag(SavedData* record, const char* block, uint16_t tag, size_t offset, bool isHandle) {
    const std::string* found = record->Find(block, tag);
    if (!found || found->size() < offset + sizeof(HOBJECT)) return false;
    const HOBJECT object = Numbers(found->substr(offset))[0];
    const uint16_t successor =
        isHandle ? NumberOf(successors_.OfHandle(object)) : successors_.OfNumber(NumberOf(object));
    if (successor == NumberOf(object)) return false;
    const SavedData::Type type = found->size() == sizeof(HOBJECT) ? SavedData::kNumber : SavedData::kBytes;
    record->Set(block, tag, type, std::string(*found).replace(offset, 2, Bytes(successor, 2)));
    return true;
}

std::string Redirection::InRecord(const std::string& value) {
    constexpr std::pair<uint16_t, size_t> kProgramFiles[] = {
        {kOlderProgramTag, 0}, {kOlderDirectoryTag, 0}, {kProgramNumbersTag, 0}, {kProgramNumbersTag, 4}};
    std::optional<SavedData> record = SavedData::Decode(value);
    if (!record) return value;
    bool changed = InTag(&*record, kShadowBlock, kLinkTag, 0, true);
    for (const auto& [tag, offset] : kProgramFiles)
        changed |= InTag(&*record, kProgramBlock, tag, offset, false);
    return changed ? record->Encode().value_or(value) : value;
}

void Redirection::Write() const {
    std::vector<PrfChange> all;
    for (const auto& [place, value] : changes_) all.push_back(Entry(place.first, place.second, value));
    WriteProfileEntries(run.user, all);
}

} // namespace

// Replaces removed handles in the user profile by other handles of the same files. After that, the caller
// writes the new handle table.
//
// If the program is interrupted before the new table is written, the old table stays in use. The changed
// references are valid in the old table, too, except for references to handles that this program has just
// added.
void KeepReferences(const std::string& oldTable, HandleData* data) {
    Successors successors(oldTable, data);
    successors.MendParents();
    Redirection redirection(&successors);
    redirection.InKeys(kFolderContents, true);
    redirection.InKeys(kStartupFolders, false);
    redirection.InPlaces();
    redirection.InValues(kIdentifiers, &Redirection::InIdentifier);
    redirection.InValues(kTypeAssociations, &Redirection::InAssociation);
    redirection.InValues(kFilterAssociations, &Redirection::InAssociation);
    redirection.InValues(kAbstractObjects, &Redirection::InRecord);
    redirection.Write();
}

} // namespace prfaudit
