// Texts and drive paths. Sizes of buffers count the terminator.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

bool PlugSupStrEqual(const char* a, const char* b); // two nulls are equal
bool PlugSupEqualsIgnoringCase(std::string_view a, std::string_view b);

// These cut what doesn't fit, and return whether all of it did.
bool PlugSupStrCopy(char* destination, std::string_view source, int32_t size);
bool PlugSupStrCat(char* destination, std::string_view source, int32_t size);

constexpr bool PlugSupIsSpace(int byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r'); }
bool PlugSupTrim(std::string* text); // returns whether something is left

// Reads up to a delimiter, at most `limit` bytes, from behind the first `start` unless that is 0.
// Returns the rest of the text, or nothing when there is no such start.
std::optional<std::string_view> PlugSupNextField(std::string_view text, char start, char delimiter,
                                                 std::string* field, size_t limit = SIZE_MAX);

// What a format takes: a text, or a number as text.
struct PlugSupArgument {
    PlugSupArgument(const char* value) : text(value) {}
    PlugSupArgument(std::string value) : text(std::move(value)) {}
    PlugSupArgument(int32_t value) : text(std::to_string(value)) {}
    std::string text;
};
// Puts the arguments in the places of %s, %d and %ld, one after the other. No translation of a format
// can make it read what isn't there.
std::string PlugSupFormat(std::string_view format, std::initializer_list<PlugSupArgument> arguments);

std::string PlugSupTimeStamp(const char* format = nullptr); // local time; the format is strftime's
int32_t PlugSupFloor(double value);

// --- Drive paths -------------------------------------------------------------------

struct PlugSupPathParts {
    std::string directory, name, extension; // without the "\" and the "." between them
};
PlugSupPathParts PlugSupSplitPath(std::string_view path);

std::string_view PlugSupPathElement(std::string_view path, std::string* element); // returns the rest

// `relative` begins with "." and the base doesn't. Nothing when that isn't so, or ".." leaves the base.
std::optional<std::string> PlugSupJoinRelativePath(std::string_view base, std::string_view relative);
