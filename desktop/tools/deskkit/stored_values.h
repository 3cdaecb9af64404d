// Complete values from profiles and extended attributes. The output is empty if the function returns false.
#pragma once

#include "platform/attributes/attributes.h"
#include "platform/profile/profile.h"

#include <string>
#include <vector>

VELX_API bool GetProfileData(const char* application, const char* key, HINI profile, std::string* value);
// The keys of an application, or for null the applications, in stored order. False if there is none.
VELX_API bool GetAllProfileNames(const char* application, HINI profile, std::vector<std::string>* names);

// The data of an attribute without type and length, up to 20,000 bytes. A terminated text keeps its
// zero byte; each of several values gets one.
VELX_API bool GetEAValue(const char* path, const char* name, std::string* value);
// `type` is EAT_BINARY or another type for a single value. An empty value removes the attribute.
VELX_API bool SetEAValue(const char* path, const char* name, uint16_t type, std::string_view value);

namespace deskkit {

// Converts a stored attribute to the value that GetEAValue returns; empty if there is none.
VELX_TYPE std::string DecodeAttribute(std::string_view stored);

// GetProfileData and GetAllProfileNames for callers that treat missing and empty values alike.
VELX_TYPE std::string ProfileValue(HINI profile, const char* application, const std::string& key);
VELX_TYPE std::vector<std::string> ProfileKeys(HINI profile, const char* application);

VELX_TYPE uint16_t NumberOfKey(const std::string& key); // the lower half of a hexadecimal handle

} // namespace deskkit
