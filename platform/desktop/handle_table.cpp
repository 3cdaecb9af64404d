/*
 * Keeps the tree of numbered names in two maps: from a number to its parent and name, and from a
 * parent and name back to the number. The constructor fills them from the blocks in the profile.
 * Paths are resolved by recursion from the drive down, and rebuilt by following parents up to 0.
 * Changes stay in memory and set `changed_`, until Save encodes the whole tree and switches the
 * profile to it. Callers should pass paths in the spelling of ObjectPath, because Find compares
 * names exactly.
 */
#include "platform/desktop/handle_table.h"

#include "platform/control/bytes.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/files/redirector.h"
#include "platform/control/text/code_page.h"

#include <filesystem>
#include <set>
#include <unistd.h>

namespace platform::desktop {

namespace {

constexpr char kActive[] = "PM_Workplace:ActiveHandles", kActiveKey[] = "HandlesAppName";
const std::string kHandles = "PM_Workplace:Handles";
// `kMaxBlocks` blocks of `kBlockSize` hold 99 * 65024 = 6437376 bytes, the limit for an encoded
// table.
constexpr size_t kBlockSize = 0xFE00, kMaxBlocks = 99, kDriveGap = 16, kNodeGap = 20, kMaxDepth = 256;
constexpr uint16_t kHighestNumber = 0xFFFE;

std::string ActiveApplication(const Profile& system) {
    // Save stores the name with a terminator. Going through c_str() cuts it off, so that the name
    // can be used as an application and compared by its last character.
    const std::string name = system.Read(kActive, kActiveKey).c_str();
    return name.empty() ? kHandles : name;
}

std::string BlockKey(size_t index) { return "BLOCK" + std::to_string(index + 1); }

// Reading ends at the first missing or empty block. Save must therefore clear the old keys, or
// blocks of a longer earlier table would be appended to a shorter new one.
std::string JoinedBlocks(const Profile& system) {
    const std::string application = ActiveApplication(system);
    std::string bytes, block;
    for (size_t i = 0; i < kMaxBlocks && !(block = system.Read(application, BlockKey(i))).empty(); i++)
        bytes += block;
    return bytes;
}

} // namespace

std::string ObjectPath(std::string_view path) {
    if (path.empty()) return "";
    const std::string full =
        path.size() == 2 && path[1] == ':' ? FilePath(std::string(path)) : std::string(path);
    const std::optional<std::string> host = HostPath(full);
    if (!host || access(host->c_str(), F_OK) != 0) return "";
    // A path through a share is not replaced by the path of the shared folder, because the permissions of the
    // share apply only to paths through it.
    if (const std::optional<RemotePath> remote = AsRemotePath(full)) {
        // `top` is the length of the host path of the share itself. What follows it are the names
        // below the share as the disk spells them, so only this part is taken from the host path.
        const size_t top = HostPath(remote->use + '\\').value_or("").size();
        std::string spelled = Upper(remote->use);
        for (const std::filesystem::path& name : std::filesystem::path(host->substr(top)).relative_path())
            spelled += '\\' + DriveName(name);
        return spelled;
    }
    const std::string spelled = DrivePath(*host);
    // A root folder comes back as "C:\", three characters, and is cut to "C:", the form in which
    // the table stores drives.
    return spelled.size() == 3 ? spelled.substr(0, 2) : spelled;
}

// "C:\A\B" gives "C:\A" and "B", and "C:" gives "" and "C:". A backslash at position 0 does not
// split, so "\\S" gives "\" and "S", and "\" is a root of its own. PathOf joins these to "\\S"
// again.
std::pair<std::string, std::string> SplitPath(const std::string& path) {
    size_t last = 0;
    // Steps by whole characters, because the second byte of a double-byte character can have the
    // value of a backslash.
    for (size_t at = 0; at < path.size(); at += CharLength(std::string_view(path).substr(at)))
        if (path[at] == '\\') last = at;
    return {path.substr(0, last), path.substr(last ? last + 1 : 0)};
}

HandleTable::HandleTable(const Profile& system) {
    const std::string bytes = JoinedBlocks(system);
    if (bytes.empty()) return;
    ByteReader reader(bytes);
    last_ = uint16_t(reader.Number(4));
    while (reader.HasMore() && !damaged_) {
        const std::string_view tag = reader.Take(4);
        if (tag == "DRIV") {
            // Nothing is kept from this record, because the NODE of the drive repeats its name.
            reader.Take(kDriveGap);
            reader.Text();
        } else if (tag == "NODE") {
            reader.Take(2);
            const uint16_t number = reader.Number(2), parent = reader.Number(2);
            reader.Take(kNodeGap);
            const std::string name(reader.Take(reader.Number(2)));
            reader.Take(1);
            // A record that was cut off is not added, nor is number 0, which means "no parent" and
            // "not found".
            if (reader && number) Add(number, {parent, name});
        } else {
            // The length of an unknown record cannot be told, so reading cannot go on behind it.
            // The nodes read so far remain usable.
            damaged_ = true;
        }
    }
    damaged_ |= !reader;
}

// The first entry wins in both maps. A second number for the same parent and name is kept in
// `nodes_` and noted in `further_`, so the order of the records decides which number Find returns.
void HandleTable::Add(uint16_t number, Node node) {
    if (!nodes_.emplace(number, node).second) return;
    if (!numbers_.emplace(std::move(node), number).second) further_.insert(number);
}

uint16_t HandleTable::Find(const std::string& path) const {
    const auto [folder, name] = SplitPath(path);
    const uint16_t parent = folder.empty() ? 0 : Find(folder);
    // Without this check, a file in an unknown folder would be looked up with parent 0, as if it
    // were a drive.
    if (!parent && !folder.empty()) return 0;
    if (const auto found = numbers_.find({parent, name}); found != numbers_.end()) return found->second;
    const std::string former = FormerDriveName(name);
    const auto found = former.empty() ? numbers_.end() : numbers_.find({parent, former});
    // Earlier versions stored some files under another name, `former`. The handle number stored under that
    // name belongs to this file only if both names lead to the same file.
    return found != numbers_.end() && HostPath(folder + '\\' + former) == HostPath(path) ? found->second : 0;
}

uint16_t HandleTable::FindInAnyCase(const std::string& path) const {
    if (const uint16_t exact = Find(path)) return exact;
    const auto [folder, name] = SplitPath(path);
    const uint16_t parent = folder.empty() ? 0 : FindInAnyCase(folder);
    if (!parent && !folder.empty()) return 0;
    // `numbers_` is sorted by parent and then by name, so the children of a folder are adjacent
    // and begin at the empty name.
    for (auto at = numbers_.lower_bound({parent, ""}); at != numbers_.end() && at->first.first == parent;
         ++at)
        if (Upper(at->first.second) == Upper(name)) return at->second;
    return 0;
}

std::string HandleTable::PathOf(uint16_t number) const {
    std::string path;
    // The limit ends the walk if damaged data makes parents form a circle. Then, as with a missing
    // parent, the result is empty and not a partial path.
    for (size_t depth = 0; depth < kMaxDepth; depth++) {
        const auto found = nodes_.find(number);
        if (found == nodes_.end()) break;
        path.insert(0, found->second.second);
        number = found->second.first;
        if (!number) return path;
        path.insert(0, "\\");
    }
    return "";
}

std::vector<uint16_t> HandleTable::Subtree(uint16_t number) const {
    std::vector<uint16_t> all;
    if (nodes_.contains(number)) all.push_back(number);
    // `all` grows while it is scanned, which visits the tree level by level. It is indexed because
    // push_back can invalidate iterators.
    for (size_t i = 0; i < all.size(); i++)
        for (auto at = numbers_.lower_bound({all[i], ""}); at != numbers_.end() && at->first.first == all[i];
             ++at)
            if (at->second != number) all.push_back(at->second);
    return all;
}

uint16_t HandleTable::Enter(const std::string& path) {
    if (const uint16_t known = Find(path)) return known;
    const auto [folder, name] = SplitPath(path);
    const uint16_t parent = folder.empty() ? 0 : Enter(folder);
    // Known numbers are still returned from a damaged table, but no new ones are given out. The
    // check of the size also guarantees that the loop below finds a free number.
    if (damaged_ || (!parent && !folder.empty()) || nodes_.size() >= kHighestNumber) return 0;
    // Counts on from the last number and wraps from 0xFFFE to 1, so 0 is never given out. The
    // number of a removed file is thus not reused at once.
    do last_ = last_ % kHighestNumber + 1;
    while (nodes_.contains(last_));
    Add(last_, {parent, name});
    changed_ = true;
    return last_;
}

void HandleTable::Move(uint16_t number, const std::string& path) {
    if (!nodes_.contains(number) || Find(path) == number) return;
    const auto [folder, name] = SplitPath(path);
    const uint16_t parent = Enter(folder);
    // The new folder got no number, so the new path cannot be stored. Nodes below a moved object
    // otherwise need no change, since they refer to it by number.
    if (!parent) return Remove(number);
    // If another handle number already has the path `path`, that number remains valid. But from now on, Find
    // returns `number` for this path. If the file is moved again, both numbers move with it.
    const Node before = nodes_[number], after = {parent, name};
    for (uint16_t other : further_)
        if (nodes_[other] == before) nodes_[other] = after;
    if (const auto former = numbers_.find(after); former != numbers_.end()) further_.insert(former->second);
    nodes_[number] = after;
    // Must come before the next line. If `number` already shares this path with the number that
    // Find returned, `before` equals `after`, and erasing later would delete the new entry.
    numbers_.erase(before);
    numbers_[after] = number;
    changed_ = true;
}

void HandleTable::Remove(uint16_t number) {
    for (uint16_t gone : Subtree(number)) {
        // The entry may belong to another number with the same path, which must still be found.
        if (const auto found = numbers_.find(nodes_[gone]); found != numbers_.end() && found->second == gone)
            numbers_.erase(found);
        nodes_.erase(gone);
        further_.erase(gone);
        changed_ = true;
    }
}

bool HandleTable::IsNearlyFull() const {
    // A NODE record takes 33 bytes plus the name, so 35 is slightly more than needed. The result
    // is true from 60535 nodes on, or earlier if the names are long.
    constexpr size_t kReservedNumbers = 5000, kReservedBytes = 500'000, kNodeBytes = 35;
    size_t bytes = kReservedBytes;
    for (const auto& [number, node] : nodes_) bytes += kNodeBytes + node.second.size();
    return nodes_.size() + kReservedNumbers > kHighestNumber || bytes > kMaxBlocks * kBlockSize;
}

// Two handle numbers can have the same path. Both are written, because objects may refer to either of them.
// The number that Find returns comes first, so that Find still returns it later.
std::string HandleTable::Encode() const {
    std::multimap<uint16_t, uint16_t> children;
    for (const auto& [node, number] : numbers_) children.emplace(node.first, number);
    // Entries with equal keys keep their order of insertion in a multimap, so these further
    // numbers follow those from `numbers_`.
    for (const auto& [number, node] : nodes_)
        if (const auto first = numbers_.find(node); first == numbers_.end() || first->second != number)
            children.emplace(node.first, number);

    std::vector<uint16_t> waiting;
    const auto addChildren = [&](uint16_t parent) {
        // Pushes the children backwards, because `waiting` is a stack and the first child has to
        // be popped first.
        for (auto [first, at] = children.equal_range(parent); at != first;) waiting.push_back((--at)->second);
    };
    std::string bytes = Bytes(last_, 4);
    // Writes each node before its children. Nodes whose parents do not lead up to 0 are not
    // reached; PathOf has no path for them either.
    for (addChildren(0); !waiting.empty();) {
        const uint16_t number = waiting.back();
        waiting.pop_back();
        const auto& [parent, name] = nodes_.at(number);
        if (!parent) bytes += "DRIV" + std::string(kDriveGap, '\0') + Terminated(name);
        bytes += "NODE" + Bytes(1, 2) + Bytes(number, 2) + Bytes(parent, 2) + std::string(kNodeGap, '\0') +
                 Bytes(name.size(), 2) + Terminated(name);
        addChildren(number);
    }
    return bytes;
}

// Two applications (sections) of the profile store the table in turn, and `kActive` names the one with the
// latest table. So a program that is just reading the earlier table still finds all of it.
bool HandleTable::Save(Profile* system) {
    if (!changed_) return true;
    const std::string bytes = Encode(), old = ActiveApplication(*system);
    if (damaged_ || bytes.size() > kMaxBlocks * kBlockSize) return false;
    // A name without a digit, as in a profile without an active name, is followed by the one
    // ending in 0.
    const std::string application = kHandles + (old.ends_with('0') ? '1' : '0');
    for (const std::string& key : system->Keys(application)) system->Write(application, key, "");
    // A table of 70000 bytes becomes BLOCK1 with 65024 bytes and BLOCK2 with 4976.
    for (size_t i = 0; i * kBlockSize < bytes.size(); i++)
        system->Write(application, BlockKey(i), bytes.substr(i * kBlockSize, kBlockSize));
    // Written after all the blocks, so that the name never leads to a table that is only partly
    // written.
    system->Write(kActive, kActiveKey, Terminated(application));
    // After a failed Commit the table still counts as changed, so the next Save tries again.
    changed_ = !system->Commit();
    return !changed_;
}

} // namespace platform::desktop
