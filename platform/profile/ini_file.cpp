#include "platform/profile/ini_file.h"

#include <algorithm>
#include <cstddef>

namespace platform {

namespace {

constexpr size_t kHeaderSize = 20, kApplicationSize = 20, kKeySize = 24;
constexpr uint32_t kSignature = 0xFFFFFFFF;

// Reads a file's records and notes the damage in them.
class Reader {
public:
    explicit Reader(std::string_view bytes) : bytes_(bytes), steps_(bytes.size() / kApplicationSize) {}

    // The record at an offset, or null: outside the file, or more records than fit into it,
    // which a ring of them would give.
    const char* Record(uint32_t offset, size_t size) {
        record_ = std::min<size_t>(offset, bytes_.size());
        if (offset > bytes_.size() || bytes_.size() - offset < size || steps_ == 0) return Fault(), nullptr;
        steps_--;
        return bytes_.data() + offset;
    }

    // A length, given twice, and the offset of that many bytes. Where the two lengths
    // disagree, the second counts.
    std::string_view Bytes(const char* place) {
        const uint16_t length = Number16(place + 2);
        const uint32_t offset = Number32(place + 4);
        if (Number16(place) != length) Fault();
        if (offset > bytes_.size() || bytes_.size() - offset < length) Fault();
        return bytes_.substr(std::min(size_t(offset), bytes_.size()), length);
    }

    // The same for a name, without its zero byte.
    std::string_view Name(const char* place) {
        const std::string_view name = Bytes(place);
        const size_t end = name.find('\0');
        if (end + 1 != name.size()) Fault();
        return name.substr(0, end);
    }

    void Fault() { damage_ = damage_.value_or(record_); }
    std::optional<size_t> Damage() const { return damage_; }

    static uint16_t Number16(const char* place) {
        return uint16_t(uint8_t(place[0]) | uint8_t(place[1]) << 8);
    }
    static uint32_t Number32(const char* place) {
        return Number16(place) | uint32_t(Number16(place + 2)) << 16;
    }

private:
    std::string_view bytes_;
    size_t steps_, record_ = 0;
    std::optional<size_t> damage_;
};

void Put16(std::string* out, size_t number) {
    out->push_back(char(number));
    out->push_back(char(number >> 8));
}
void Put32(std::string* out, size_t number) {
    Put16(out, number);
    Put16(out, number >> 16);
}
void PutLengthAndPlace(std::string* out, size_t length, size_t place) {
    Put16(out, length);
    Put16(out, length);
    Put32(out, place);
}

std::string PlaceName(std::string_view application, std::string_view key) {
    std::string name;
    name.reserve(application.size() + key.size() + 1);
    return name.append(application).append(1, '\0').append(key);
}

} // namespace

bool IniFile::Decode(std::string_view bytes) {
    *this = {};
    if (bytes.size() < kHeaderSize || Reader::Number32(bytes.data()) != kSignature) return false;
    Reader reader(bytes);

    uint32_t next = Reader::Number32(bytes.data() + 4);
    while (next) {
        const char* record = reader.Record(next, kApplicationSize);
        if (!record) break;
        Application application{std::string(reader.Name(record + 12)), {}};
        uint32_t nextKey = Reader::Number32(record + 4);
        while (nextKey) {
            const char* key = reader.Record(nextKey, kKeySize);
            if (!key) break;
            application.keys.push_back(
                {std::string(reader.Name(key + 8)), std::string(reader.Bytes(key + 16))});
            nextKey = Reader::Number32(key);
        }
        applications_.push_back(std::move(application));
        next = Reader::Number32(record);
    }
    damage_ = reader.Damage();
    if (const size_t claimed = Reader::Number32(bytes.data() + 8); !damage_ && claimed != bytes.size())
        damage_ = std::min(claimed, bytes.size());
    Index();
    return true;
}

std::string IniFile::Encode() const {
    // Each record is followed by its name and value, and those by the next record.
    std::string out;
    size_t size = kHeaderSize;
    for (const Application& application : applications_) {
        size += kApplicationSize + application.name.size() + 1;
        for (const Key& key : application.keys) size += kKeySize + key.name.size() + 1 + key.value.size();
    }
    out.reserve(size);
    Put32(&out, kSignature);
    Put32(&out, applications_.empty() ? 0 : kHeaderSize);
    Put32(&out, size);
    Put32(&out, 0);
    Put32(&out, 0);

    for (const Application& application : applications_) {
        const size_t keys = out.size() + kApplicationSize + application.name.size() + 1;
        size_t end = keys;
        for (const Key& key : application.keys) end += kKeySize + key.name.size() + 1 + key.value.size();
        Put32(&out, &application == &applications_.back() ? 0 : end);
        Put32(&out, application.keys.empty() ? 0 : keys);
        Put32(&out, 0);
        PutLengthAndPlace(&out, application.name.size() + 1, out.size() + 8);
        out.append(application.name).push_back('\0');

        for (const Key& key : application.keys) {
            const size_t name = out.size() + kKeySize, value = name + key.name.size() + 1;
            Put32(&out, &key == &application.keys.back() ? 0 : value + key.value.size());
            Put32(&out, 0);
            PutLengthAndPlace(&out, key.name.size() + 1, name);
            PutLengthAndPlace(&out, key.value.size(), value);
            out.append(key.name).append(1, '\0').append(key.value);
        }
    }
    return out;
}

// The first of several keys with one name counts.
void IniFile::Index() {
    places_.clear();
    for (size_t i = 0; i < applications_.size(); i++)
        for (size_t k = 0; k < applications_[i].keys.size(); k++)
            places_.try_emplace(PlaceName(applications_[i].name, applications_[i].keys[k].name), Place{i, k});
}

const IniFile::Application* IniFile::Find(std::string_view application) const {
    const auto found = std::find_if(applications_.begin(), applications_.end(),
                                    [&](const Application& each) { return each.name == application; });
    return found == applications_.end() ? nullptr : &*found;
}

const std::string* IniFile::Find(std::string_view application, std::string_view key) const {
    const auto found = places_.find(PlaceName(application, key));
    if (found == places_.end()) return nullptr;
    return &applications_[found->second.application].keys[found->second.key].value;
}

bool IniFile::Set(std::string_view application, std::string_view key, std::string_view value) {
    if (std::string* old = const_cast<std::string*>(Find(application, key))) {
        if (*old == value) return false;
        *old = value;
        return true;
    }
    size_t place = size_t(std::find_if(applications_.begin(), applications_.end(),
                                       [&](const Application& each) { return each.name == application; }) -
                          applications_.begin());
    if (place == applications_.size()) applications_.push_back({std::string(application), {}});
    std::vector<Key>& keys = applications_[place].keys;
    places_[PlaceName(application, key)] = {place, keys.size()};
    keys.push_back({std::string(key), std::string(value)});
    return true;
}

bool IniFile::Remove(std::string_view application, std::string_view key) {
    const auto found = places_.find(PlaceName(application, key));
    if (found == places_.end()) return false;
    const Place place = found->second;
    std::vector<Key>& keys = applications_[place.application].keys;
    keys.erase(keys.begin() + std::ptrdiff_t(place.key));
    Index();
    return true;
}

bool IniFile::Remove(std::string_view application) {
    const size_t removed =
        std::erase_if(applications_, [&](const Application& each) { return each.name == application; });
    Index();
    return removed > 0;
}

} // namespace platform
