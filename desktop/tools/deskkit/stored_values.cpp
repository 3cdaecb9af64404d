// Reads and writes values of profiles and extended attributes.
//
// A stored attribute begins with its type. Depending on the type, there follows a length and that many bytes,
// a zero-terminated text, or a code page and several values, with their number before them and a type for
// each.
#include "desktop/tools/deskkit/stored_values.h"

#include "desktop/tools/deskkit/library.h"
#include "platform/control/bytes.h"

#include <cstring>

using namespace deskkit;
using namespace platform;

namespace {

enum class Form { Counted, Terminated, Mixed, Unsupported };

// A type that is not listed counts as a length followed by bytes, which covers EAT_BINARY and also
// types unknown to this code.
Form FormOf(uint32_t type) {
    switch (type) {
    case EAT_ASCIIZ:
    case EAT_ASCIIZ_FILE:
    case EAT_ASCIIZ_EA: return Form::Terminated;
    case EAT_MVMT: return Form::Mixed;
    case EAT_MVST:
    case EAT_ASN1: return Form::Unsupported;
    default: return Form::Counted;
    }
}

std::string TakeSingle(ByteReader* reader, Form form) {
    return form == Form::Terminated ? reader->Text() : std::string(reader->Take(reader->Number(2)));
}

// Joins the values into one string with a zero byte after each, so "ab" and "cd" become 6 bytes.
// One value of a nested or unsupported type discards those already read, so a caller does not get
// a partial list.
std::string TakeMixed(ByteReader* reader) {
    std::string values;
    // Skips the code page, which is not passed on to the caller.
    reader->Take(2);
    for (uint32_t count = reader->Number(2); count > 0 && *reader; count--) {
        const Form form = FormOf(reader->Number(2));
        if (form == Form::Mixed || form == Form::Unsupported) return "";
        values += Terminated(TakeSingle(reader, form));
    }
    return values;
}

bool Read(HINI profile, const char* application, const char* key, std::string* value) {
    // HINI_PROFILE stands for both profiles here. The user profile is asked first, so its value
    // hides one with the same key in the system profile. Without an application, the request is
    // for the section names and goes on with HINI_PROFILE itself.
    if (profile == HINI_PROFILE && application)
        return Read(UserProfile(), application, key, value) || Read(SystemProfile(), application, key, value);
    // Reading fails if another process has made the value longer since its size was queried. So reading is
    // tried several times.
    constexpr int kTries = 10;
    for (int tries = 0; tries < kTries; tries++) {
        uint32_t size = 0;
        value->clear();
        // A missing value ends the search without a message. The message below appears only when a
        // value has a size but could not be read in any of the tries.
        if (!PrfQueryProfileSize(profile, application, key, &size)) return false;
        value->resize(size);
        if (PrfQueryProfileData(profile, application, key, value->data(), &size))
            return value->resize(size), true;
    }
    value->clear();
    MessageBox(key ? "GetProfileData" : "GetAllProfileNames", "Error while retrieving profile data!");
    return false;
}

} // namespace

bool GetProfileData(const char* application, const char* key, HINI profile, std::string* value) {
    return Read(profile, application, key, value);
}

bool GetAllProfileNames(const char* application, HINI profile, std::vector<std::string>* names) {
    std::string list;
    // A null key requests the key names instead of a value. The result needs no check, because
    // Read leaves the list empty when it fails, and the function then returns false.
    Read(profile, application, nullptr, &list);
    *names = Texts(list);
    return !names->empty();
}

bool GetEAValue(const char* path, const char* name, std::string* value) {
    std::string stored;
    const APIRET code = platform::QueryAttribute(path, name, &stored);
    // These codes are ordinary outcomes, such as a missing or locked file, and are not worth a
    // message. The caller just gets false.
    if (code != NO_ERROR && code != ERROR_FILE_NOT_FOUND && code != ERROR_PATH_NOT_FOUND &&
        code != ERROR_ACCESS_DENIED && code != ERROR_SHARING_VIOLATION)
        MessageBox("GetEAValue", "Get %s for %s, Error : %d", name, path, code);
    *value = DecodeAttribute(stored);
    return !value->empty();
}

bool SetEAValue(const char* path, const char* name, uint16_t type, std::string_view value) {
    constexpr char kTitle[] = "SetEAValue";
    const Form form = FormOf(type);
    if (form == Form::Mixed || form == Form::Unsupported)
        return MessageBox(kTitle, "EA types not supported!"), false;
    // Cuts the text at its first zero byte, then fills it with zeros to one byte more than the
    // value had. So "abc" gets one terminating zero, and a 5-byte value with a zero after "ab"
    // becomes "ab" and four zeros.
    std::string text(value.substr(0, value.find('\0')));
    text.resize(value.size() + 1);
    // A zero-terminated text has no length field, so its bytes are put together here, type first.
    // An empty value takes the other path even for such a type; otherwise a type and a lone zero
    // would be written instead of the attribute being removed.
    const APIRET code = form == Form::Counted || value.empty()
                            ? platform::SetAttributeData(path, name, type, value)
                            : platform::SetAttribute(path, name, Bytes(type, 2) + text);
    if (code == ERROR_SHARING_VIOLATION)
        MessageBox(kTitle, "Sharing violation while writing %s for %s!", name, path);
    else if (code != NO_ERROR)
        MessageBox(kTitle, "Error %d while writing %s for %s!", code, name, path);
    return code == NO_ERROR;
}

std::string deskkit::DecodeAttribute(std::string_view stored) {
    constexpr size_t kMaxValue = 20'000;
    ByteReader reader(stored);
    const Form form = FormOf(reader.Number(2));
    if (form == Form::Unsupported) return "";
    std::string value = form == Form::Mixed ? TakeMixed(&reader) : TakeSingle(&reader, form);
    if (form == Form::Terminated && !value.empty()) value += '\0';
    // The added zero bytes count towards the limit, so a zero-terminated text may have at most
    // 19,999 characters.
    return reader && value.size() <= kMaxValue ? value : "";
}

std::string deskkit::ProfileValue(HINI profile, const char* application, const std::string& key) {
    std::string value;
    GetProfileData(application, key.c_str(), profile, &value);
    return value;
}

std::vector<std::string> deskkit::ProfileKeys(HINI profile, const char* application) {
    std::vector<std::string> keys;
    GetAllProfileNames(application, profile, &keys);
    return keys;
}

// Higher digits are dropped: "2F001" gives 0xF001. A key that does not begin with a hexadecimal
// number gives 0.
uint16_t deskkit::NumberOfKey(const std::string& key) { return uint16_t(strtoul(key.c_str(), nullptr, 16)); }
