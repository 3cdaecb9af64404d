#include "desktop/tools/deskkit/saved_object_data.h"

#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "platform/control/bytes.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/whole_file.h"
#include "platform/desktop/handle_table.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>
#include <cstring>

using namespace deskkit;
using namespace platform;
using namespace platform::desktop;

namespace {

constexpr size_t kLengthSize = 4, kHeaderSize = 16, kTrailerSize = 6;

std::string_view Take(std::string_view* bytes, size_t count) {
    const std::string_view taken = bytes->substr(0, count);
    bytes->remove_prefix(taken.size());
    return taken;
}

std::string TakeName(std::string_view* bytes) {
    const std::string name(Take(bytes, bytes->find('\0')));
    Take(bytes, 1);
    return name;
}

SavedClassBlock TakeBlock(std::string_view* bytes) {
    SavedClassBlock block;
    Take(bytes, 2);
    block.dataLength = ByteReader(Take(bytes, 2)).Number(2);
    block.name = TakeName(bytes);
    for (ByteReader tags(Take(bytes, block.dataLength)); tags.HasMore();) {
        SavedClassTag tag = {uint16_t(tags.Number(2)), uint16_t(tags.Number(2))};
        tag.value = tags.Take(tags.Number(2));
        if (tags) block.tags.push_back(std::move(tag));
    }
    return block;
}

// A list of texts, which is the value of some tags. It consists of pairs of a 16-bit key and a text, and ends
// with the key -1.
struct SubValueList {
    std::string_view bytes;

    std::optional<std::string> Find(int16_t key) const {
        constexpr int16_t kEndOfList = -1;
        for (ByteReader reader(bytes);;) {
            const int16_t next = int16_t(reader.Number(2));
            const std::string text = reader.Text();
            if (next == kEndOfList || !reader) return std::nullopt;
            if (next == key) return text;
        }
    }
};

const SavedClassBlock* BlockWithTag(const SavedObjectData& record, std::string_view name, uint16_t tag) {
    for (const SavedClassBlock& block : record.blocks)
        if (SameWord(block.name, name) && block.Find(tag)) return &block;
    return nullptr;
}

bool Fits(const SavedClassTag& tag, size_t room, const char* block, const char* caller) {
    if (tag.value.size() <= room) return true;
    MessageBox("Error", "%s - tag %u, buffer too small in %s", block, tag.number, caller);
    return false;
}

bool IsNetworkDrive(const std::string& drive) {
    FSQBUFFER attached;
    const APIRET code = DosQueryFSAttach(drive.c_str(), &attached);
    if (code) MessageBox("GetClassInfo", "DosQueryFSAttach returned %d!", code);
    return !code && attached.iType & FSAT_REMOTEDRV;
}

// Returns the record of a file or folder, with the 4 bytes that are stored before it. The record is an
// extended attribute. But the root folder of a drive or share has its record in a file. If this file is
// missing, as in the host's root folder, the extended attribute is read.
std::string StoredRecordOfFile(const std::string& path) {
    constexpr size_t kMaxRootFile = 1 << 20;
    const bool isDrive = path.size() == 2;
    const bool isShare = path.starts_with("\\\\") && std::ranges::count(path, '\\') == 3;
    std::string bytes;
    if (isDrive || isShare) {
        const char* name = isShare || IsNetworkDrive(path) ? "\\WP SHARE. SF" : "\\WP ROOT. SF";
        if (platform::ReadWholeFile(path + name, kMaxRootFile, &bytes) == 0) return bytes;
    }
    return GetEAValue(FilePath(path).c_str(), ".CLASSINFO", &bytes)
               ? bytes
               : platform::KeptAttributeData(FilePath(path), ".CLASSINFO");
}

} // namespace

const SavedClassTag* SavedClassBlock::Find(uint16_t tag) const {
    const auto found = std::ranges::find(tags, tag, &SavedClassTag::number);
    return found == tags.end() ? nullptr : &*found;
}

SavedObjectData::SavedObjectData(std::string_view bytes) {
    const size_t size = bytes.size();
    size_t length = ByteReader(Take(&bytes, kLengthSize)).Number(kLengthSize);
    if (length >= size) length = size - std::min(size, kTrailerSize);
    className = TakeName(&bytes);
    header = Take(&bytes, kHeaderSize);
    while (size - bytes.size() < length) blocks.push_back(TakeBlock(&bytes));
    additional = bytes;
}

bool GetClassInfo(HINI profile, HOBJECT object, SavedObjectData* record) {
    std::string bytes, path;
    if (IsObjectAbstract(object))
        bytes = ProfileValue(profile, kAbstractObjects, HexKey(NumberOf(object)));
    else if (PathFromObject(profile, object, &path))
        bytes = StoredRecordOfFile(path).erase(0, 4);
    *record = SavedObjectData(bytes);
    return !bytes.empty();
}

bool fGetObjectClass(HOBJECT object, std::string* className) {
    SavedObjectData record;
    const bool found = GetClassInfo(HINI_PROFILE, object, &record);
    *className = record.className;
    return found;
}

uint16_t GetGenObjectValue(const SavedObjectData& record, const char* block, uint16_t tag, void* buffer,
                           uint16_t size) {
    memset(buffer, 0, size);
    const SavedClassBlock* holder = BlockWithTag(record, block, tag);
    const SavedClassTag* found = holder ? holder->Find(tag) : nullptr;
    if (!found || !Fits(*found, size, block, "GetGenObjectValue")) return 0;
    found->value.copy(static_cast<char*>(buffer), size);
    return found->type;
}

bool GetGenObjectValueSubValue(const SavedObjectData& record, const char* block, uint16_t tag, int16_t key,
                               char* buffer, uint16_t size) {
    memset(buffer, 0, size);
    const SavedClassBlock* holder = BlockWithTag(record, block, tag);
    const std::optional<std::string> text = holder ? GetObjectValueSubValue(*holder, tag, key) : std::nullopt;
    if (text) text->copy(buffer, size);
    return text.has_value();
}

bool GetObjectID(const SavedObjectData& record, std::string* id) {
    id->clear();
    for (const SavedClassBlock& block : record.blocks)
        if (id->empty() && SameWord(block.name, "WPObject")) *id = GetObjectIdValue(block);
    return !id->empty();
}

std::optional<std::string> deskkit::GetObjectValue(const SavedClassBlock& block, uint16_t tag, size_t room) {
    const SavedClassTag* found = block.Find(tag);
    if (!found || !Fits(*found, room, block.name.c_str(), "GetObjectValue")) return std::nullopt;
    return found->value;
}

std::optional<std::string> deskkit::GetObjectValueSubValue(const SavedClassBlock& block, uint16_t tag,
                                                           int16_t key) {
    const SavedClassTag* list = block.Find(tag);
    return list ? SubValueList{list->value}.Find(key) : std::nullopt;
}

std::string deskkit::GetObjectIdValue(const SavedClassBlock& objectBlock) {
    constexpr uint16_t kIdTag = 6, kTextsTag = 12, kIdKey = 1;
    constexpr size_t kMaxId = 260;
    if (const auto older = GetObjectValue(objectBlock, kIdTag, kMaxId)) return older->c_str();
    return GetObjectValueSubValue(objectBlock, kTextsTag, kIdKey).value_or("");
}
