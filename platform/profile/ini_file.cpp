#include "platform/profile/ini_file.h"

#include "platform/control/bytes.h"

#include <algorithm>
#include <zlib.h>

namespace platform {

namespace {

constexpr size_t kHeaderSize = 20, kCheckPlace = 12, kApplicationSize = 20, kKeySize = 24;
constexpr uint32_t kSignature = 0xFFFFFFFF;

// Reads the records of an INI file, and remembers where the first damage is.
class Reader {
public:
    explicit Reader(std::string_view bytes) : bytes_(bytes), steps_(bytes.size() / kApplicationSize) {}

    // Returns the record at an offset, or null if it is outside the file, or if so many records have been
    // read that they must refer to each other in a circle.
    const char* Record(uint32_t offset, size_t size) {
        record_ = std::min<size_t>(offset, bytes_.size());
        if (offset > bytes_.size() || bytes_.size() - offset < size || steps_ == 0) return Fault(), nullptr;
        steps_--;
        return bytes_.data() + offset;
    }

    // Returns a name or value from the file. `place` points to three numbers: the length of this text, the
    // length again, and the offset of the text. If the two lengths differ, the second one is used.
    std::string_view Bytes(const char* place) {
        const uint16_t length = Number16(place + 2);
        const uint32_t offset = Number32(place + 4);
        if (Number16(place) != length) Fault();
        if (offset > bytes_.size() || bytes_.size() - offset < length) Fault();
        return bytes_.substr(std::min(size_t(offset), bytes_.size()), length);
    }

    // Returns a name without its zero byte. `place` points to the length and the offset of the name (see
    // Bytes).
    std::string_view Name(const char* place) {
        const std::string_view name = Bytes(place);
        const size_t end = name.find('\0');
        if (end == name.npos || end + 1 != name.size()) Fault();
        return name.substr(0, end);
    }

    void Fault() { damage_ = damage_.value_or(record_); }
    std::optional<size_t> Damage() const { return damage_; }

    static uint16_t Number16(const char* place) { return uint16_t(FromBytes({place, 2})); }
    static uint32_t Number32(const char* place) { return uint32_t(FromBytes({place, 4})); }

private:
    std::string_view bytes_;
    size_t steps_, record_ = 0;
    std::optional<size_t> damage_;
};

void Put16(std::string* out, size_t number) { out->append(Bytes(number, 2)); }
void Put32(std::string* out, size_t number) { out->append(Bytes(number, 4)); }
void PutLengthAndPlace(std::string* out, size_t length, size_t place) {
    Put16(out, length);
    Put16(out, length);
    Put32(out, place);
}

// A recorded change consists of an operation, the lengths of three texts, and the texts: the application, the
// key and the value.
constexpr char kSet = 'S', kAppend = 'P', kRemoveKey = 'K', kRemoveApplication = 'A';
constexpr size_t kLengths = 3 * sizeof(uint16_t);

uint32_t CheckOf(std::string_view file) {
    const auto* bytes = reinterpret_cast<const Bytef*>(file.data());
    constexpr Bytef kZeros[sizeof(uint32_t)] = {};
    const size_t after = kCheckPlace + sizeof kZeros;
    const uLong start = crc32_z(crc32_z(0, bytes, kCheckPlace), kZeros, sizeof kZeros);
    return uint32_t(crc32_z(start, bytes + after, file.size() - after));
}

} // namespace

bool IniFile::Decode(std::string_view bytes) {
    *this = {};
    if (bytes.size() < kHeaderSize || Reader::Number32(bytes.data()) != kSignature) return false;
    Reader reader(bytes);

    // If several keys of an application have the same name, the first one is used.
    uint32_t next = Reader::Number32(bytes.data() + 4);
    while (next) {
        const char* record = reader.Record(next, kApplicationSize);
        if (!record) break;
        NamedList<Key>& keys = applications_.At(reader.Name(record + 12)).keys;
        uint32_t nextKey = Reader::Number32(record + 4);
        while (nextKey) {
            const char* key = reader.Record(nextKey, kKeySize);
            if (!key) break;
            const std::string_view name = reader.Name(key + 8), value = reader.Bytes(key + 16);
            if (!keys.Find(name)) keys.At(name).value = value;
            nextKey = Reader::Number32(key);
        }
        next = Reader::Number32(record);
    }
    damage_ = reader.Damage();
    if (const size_t claimed = Reader::Number32(bytes.data() + 8); !damage_ && claimed != bytes.size())
        damage_ = std::min(claimed, bytes.size());
    check_ = Reader::Number32(bytes.data() + kCheckPlace);
    if (!damage_ && check_ && check_ != CheckOf(bytes)) damage_ = kCheckPlace;
    return true;
}

std::string IniFile::Encode() {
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
    std::string check;
    Put32(&check, check_ = CheckOf(out));
    return out.replace(kCheckPlace, check.size(), check);
}

const std::string* IniFile::Find(std::string_view application, std::string_view key) const {
    const Application* keys = Find(application);
    const Key* found = keys ? keys->keys.Find(key) : nullptr;
    return found ? &found->value : nullptr;
}

// Sets a value. If the new value begins with the old one, as usual for long lists, only the addition is
// recorded, which keeps the recorded changes small.
bool IniFile::Set(std::string_view application, std::string_view key, std::string_view value) {
    const std::string* old = Find(application, key);
    if (old && *old == value) return false;
    if (old && !old->empty() && value.starts_with(*old))
        Note(kAppend, application, key, value.substr(old->size()));
    else
        Note(kSet, application, key, value);
    applications_.At(application).keys.At(key).value = value;
    return true;
}

bool IniFile::Remove(std::string_view application, std::string_view key) {
    Application* keys = applications_.Find(application);
    if (!keys || !keys->keys.Remove(key)) return false;
    Note(kRemoveKey, application, key);
    return true;
}

bool IniFile::Remove(std::string_view application) {
    if (!applications_.Remove(application)) return false;
    Note(kRemoveApplication, application);
    return true;
}

void IniFile::Note(char operation, std::string_view application, std::string_view key,
                   std::string_view value) {
    changes_ += operation;
    for (const std::string_view text : {application, key, value}) Put16(&changes_, text.size());
    changes_.append(application).append(key).append(value);
}

bool IniFile::Redo(std::string_view changes) {
    while (!changes.empty()) {
        if (changes.size() < 1 + kLengths) return false;
        const char operation = changes[0];
        std::string_view texts[3], rest = changes.substr(1 + kLengths);
        for (size_t i = 0; i < std::size(texts); i++) {
            const size_t length = Reader::Number16(&changes[1 + i * sizeof(uint16_t)]);
            if (length > rest.size()) return false;
            texts[i] = rest.substr(0, length);
            rest.remove_prefix(length);
        }
        if (operation == kSet) Set(texts[0], texts[1], texts[2]);
        if (operation == kAppend) applications_.At(texts[0]).keys.At(texts[1]).value += texts[2];
        if (operation == kRemoveKey) Remove(texts[0], texts[1]);
        if (operation == kRemoveApplication) Remove(texts[0]);
        changes = rest;
    }
    changes_.clear();
    return true;
}

} // namespace platform
