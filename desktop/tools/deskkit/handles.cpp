/*
 * Tells the base class of an object from its handle and, for an object on disk, its path.
 * GetBaseClasses has to succeed first: the upper half of a handle is a position in the list it
 * reads, and until then no handle counts as disk or abstract. PathFromObject gets the profile's
 * table from ActiveTable, which joins the stored blocks and has HandleIndex sort the nodes. The
 * result is kept for later calls until ResetBlockBuffer drops it or the profile names another
 * application.
 */
#include "desktop/tools/deskkit/handles.h"

#include "desktop/tools/deskkit/base_classes.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/control/bytes.h"
#include "platform/desktop/profiles.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>
#include <map>

using namespace deskkit;
using namespace platform;
using namespace platform::desktop;

namespace {

constexpr uint16_t kNoKind = 0xFFFF;

std::vector<std::string> baseClasses;
uint16_t abstractKind = kNoKind, diskKind = kNoKind;

uint16_t KindNamed(std::string_view name) {
    const auto found = std::ranges::find_if(baseClasses, [&](auto& each) { return SameWord(each, name); });
    return found == baseClasses.end() ? kNoKind : uint16_t(found - baseClasses.begin() + 1);
}

struct KeptTable {
    std::string application;
    HandleIndex index;
};
std::map<HINI, KeptTable> keptTables;

// The old index is erased before reading, so a failure leaves nothing outdated, and the next call
// tries again. A change of the blocks under the same application name goes unnoticed until
// ResetBlockBuffer, which also ends the life of the returned pointer.
const HandleIndex* ActiveTable(HINI profile) {
    std::string application, table;
    GetActiveHandles(profile, &application);
    auto kept = keptTables.find(profile);
    if (kept == keptTables.end() || kept->second.application != application) {
        keptTables.erase(profile);
        if (!fReadAllBlocks(profile, application.c_str(), &table)) return nullptr;
        kept = keptTables.emplace(profile, KeptTable{application, HandleIndex(table)}).first;
    }
    return &kept->second.index;
}

} // namespace

bool deskkit::GetBaseClasses() {
    std::string list;
    if (!GetProfileData(kBaseClasses, "ClassList", UserProfile(), &list))
        return MessageBox("ERROR!", "DESKKIT.DLL : Unable to read base Classes in GetBaseClasses!"), false;
    // KindNamed searches this list, so it must be replaced before the two kinds are looked up.
    baseClasses = Texts(list);
    abstractKind = KindNamed("WPAbstract");
    diskKind = KindNamed("WPFileSystem");
    return true;
}

// If WPFileSystem is third in the list, number 0x12 gives 0x30012.
HOBJECT MakeDiskHandle(uint16_t number) { return HOBJECT(diskKind) << 16 | number; }
HOBJECT MakeAbstractHandle(uint16_t number) { return HOBJECT(abstractKind) << 16 | number; }
bool IsObjectDisk(HOBJECT object) { return diskKind != kNoKind && object >> 16 == diskKind; }
bool IsObjectAbstract(HOBJECT object) { return abstractKind != kNoKind && object >> 16 == abstractKind; }

const char* GetBaseClassString(HOBJECT object) {
    // An upper half of 0 wraps around to 0xFFFFFFFF here, which the bounds check refuses.
    const uint32_t index = (object >> 16) - 1;
    return index < baseClasses.size() ? baseClasses[index].c_str() : "Unknow baseclass!";
}

bool GetActiveHandles(HINI profile, std::string* application) {
    *application = ProfileValue(profile, "PM_Workplace:ActiveHandles", "HandlesAppName").c_str();
    if (application->empty()) *application = "PM_Workplace:Handles";
    return true;
}

bool fReadAllBlocks(HINI profile, const char* application, std::string* table) {
    constexpr std::string_view kPrefix = "BLOCK";
    constexpr long kLastBlock = 99;
    table->clear();
    std::vector<std::string> keys;
    if (!GetAllProfileNames(application, profile, &keys)) return false;
    // Orders the blocks by number, since by name BLOCK10 would come before BLOCK2.
    std::map<long, std::string> keyOfBlock;
    for (const std::string& key : keys)
        if (SameWord(key.substr(0, kPrefix.size()), kPrefix))
            keyOfBlock.emplace(strtol(key.c_str() + kPrefix.size(), nullptr, 10), key);
    std::string block;
    // Stops at the first gap: BLOCK1, BLOCK2 and BLOCK4 give two blocks. Without BLOCK1 the table
    // is empty, and the result is still true.
    for (long number = 1; number <= kLastBlock && keyOfBlock.contains(number); number++) {
        if (!GetProfileData(application, keyOfBlock[number].c_str(), profile, &block))
            return table->clear(), false;
        *table += block;
    }
    return true;
}

bool PathFromObject(HINI profile, HOBJECT object, std::string* path, uint16_t* parent, uint8_t* inUse) {
    path->clear();
    const HandleIndex* table = IsObjectDisk(object) ? ActiveTable(profile) : nullptr;
    return table && table->Path(NumberOf(object), path, parent, inUse);
}

bool ResetBlockBuffer() {
    const bool kept = !keptTables.empty();
    keptTables.clear();
    return kept;
}

bool GetPartName(std::string_view table, uint16_t number, std::string* path, uint16_t* parent,
                 uint8_t* inUse) {
    return HandleIndex(table).Path(number, path, parent, inUse);
}

HandleIndex::HandleIndex(std::string_view table) {
    constexpr size_t kTableHeader = 4, kDriveGap = 16, kNodeGap = 20;
    ByteReader reader(table);
    for (reader.Take(kTableHeader); reader.HasMore();) {
        const std::string_view tag = reader.Take(4);
        if (tag == "DRIV") {
            reader.Take(kDriveGap);
            reader.Text();
            continue;
        }
        if (tag != "NODE") break;
        reader.Take(2);
        const uint16_t number = reader.Number(2), parent = reader.Number(2);
        reader.Take(kNodeGap);
        const std::string_view name = reader.Take(reader.Number(2));
        if (reader) nodes_.push_back({number, parent, std::string(name.substr(0, name.find('\0')))});
        reader.Take(1);
    }
    // Find needs this order. Because the sort is stable, Find returns the first of several nodes
    // with the same number.
    std::ranges::stable_sort(nodes_, {}, &Node::number);
}

const HandleIndex::Node* HandleIndex::Find(uint16_t number) const {
    const auto found = std::ranges::lower_bound(nodes_, number, {}, &Node::number);
    return found != nodes_.end() && found->number == number ? &*found : nullptr;
}

// Climbs from the object to the root, whose parent is 0, and then joins the names in reverse. With
// 3 "A.TXT" in 2 "DOCS" in 1 "C:", the path is C:\DOCS\A.TXT and the parent is 2. On failure the
// path is empty and the other results are untouched. `inUse` is indexed by number, so it needs
// room for 65536 entries.
bool HandleIndex::Path(uint16_t number, std::string* path, uint16_t* parent, uint8_t* inUse) const {
    constexpr size_t kMaxDepth = 256; // a longer chain of folders must be a loop
    const Node* chain[kMaxDepth];
    size_t depth = 0;
    path->clear();
    do {
        if (depth == kMaxDepth || !(chain[depth] = Find(number))) return false;
        number = chain[depth++]->parent;
    } while (number);
    if (parent) *parent = chain[0]->parent;
    while (depth--) {
        path->append(chain[depth]->name).append(depth ? "\\" : "");
        if (inUse) inUse[chain[depth]->number] = 1;
    }
    return true;
}

// Equal numbers are neighbours after the sort, so comparing with the last one is enough to drop
// duplicates.
std::vector<uint16_t> HandleIndex::Numbers() const {
    std::vector<uint16_t> numbers;
    for (const Node& node : nodes_)
        if (numbers.empty() || numbers.back() != node.number) numbers.push_back(node.number);
    return numbers;
}
