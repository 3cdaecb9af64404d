// Reads complete values from profiles and extended attributes. If a function returns false, its output
// parameter is empty.
#pragma once

#include "platform/attributes/attributes.h"
#include "platform/profile/profile.h"

#include <string>
#include <vector>

VELX_API bool GetProfileData(const char* application, const char* key, HINI profile, std::string* value);
// Gets the names of the keys in the section `application` of a profile, in stored order. If `application` is
// null, gets the names of all sections. Returns false if there are none.
VELX_API bool GetAllProfileNames(const char* application, HINI profile, std::vector<std::string>* names);

// Gets the data of an extended attribute, without type and length. A zero-terminated text keeps its zero
// byte, and with the type EAT_MVMT (several values), a zero byte is added after each value. Data of more than
// 20,000 bytes and attributes of the types EAT_MVST and EAT_ASN1 count as missing.
VELX_API bool GetEAValue(const char* path, const char* name, std::string* value);
// Sets an extended attribute. `type` is EAT_BINARY or another type for a single value. An empty value removes
// the attribute.
VELX_API bool SetEAValue(const char* path, const char* name, uint16_t type, std::string_view value);

namespace deskkit {

// Returns the data of an extended attribute in the same form as GetEAValue. `stored` contains all bytes of
// the attribute, beginning with its type. Returns an empty string where GetEAValue returns false.
VELX_TYPE std::string DecodeAttribute(std::string_view stored);

// These functions are GetProfileData and GetAllProfileNames for callers that do not distinguish missing
// values from empty ones.
VELX_TYPE std::string ProfileValue(HINI profile, const char* application, const std::string& key);
VELX_TYPE std::vector<std::string> ProfileKeys(HINI profile, const char* application);

VELX_TYPE uint16_t NumberOfKey(const std::string& key); // the lower 16 bits of a hexadecimal handle

} // namespace deskkit
