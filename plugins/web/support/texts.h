// Functions for texts and drive paths. The size of a buffer always includes the terminator.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

bool PlugSupStrEqual(const char* a, const char* b); // true if both are null
bool PlugSupEqualsIgnoringCase(std::string_view a, std::string_view b);

// These functions truncate the result if it does not fit into `destination`, and return false in this case.
bool PlugSupStrCopy(char* destination, std::string_view source, int32_t size);
bool PlugSupStrCat(char* destination, std::string_view source, int32_t size);

constexpr bool PlugSupIsSpace(int byte) { return byte == ' ' || (byte >= '\t' && byte <= '\r'); }
bool PlugSupTrim(std::string* text); // returns whether any text is left

// Copies the text up to `delimiter` to `field`, but at most `limit` bytes. If `start` is not 0, the field
// begins behind the first `start`. Returns the text behind the delimiter, or nothing if `start` was not
// found.
std::optional<std::string_view> PlugSupNextField(std::string_view text, char start, char delimiter,
                                                 std::string* field, size_t limit = SIZE_MAX);

// An argument for PlugSupFormat. A number is converted to text.
struct PlugSupArgument {
    PlugSupArgument(const char* value) : text(value) {}
    PlugSupArgument(std::string value) : text(std::move(value)) {}
    PlugSupArgument(int32_t value) : text(std::to_string(value)) {}
    std::string text;
};
// Replaces each %s, %d and %ld in `format` by the next argument, whatever its type. If there are too few
// arguments, the rest of the format is copied, so that a wrong translation can't cause a crash.
std::string PlugSupFormat(std::string_view format, std::initializer_list<PlugSupArgument> arguments);

// Returns the local time. `format` is as for strftime.
std::string PlugSupTimeStamp(const char* format = nullptr);
int32_t PlugSupFloor(double value);

// --- Drive paths -------------------------------------------------------------------

struct PlugSupPathParts {
    std::string directory, name, extension; // without the "\" and the "." between them
};
PlugSupPathParts PlugSupSplitPath(std::string_view path);

// Copies the first element of `path` to `element`, and returns the rest.
std::string_view PlugSupPathElement(std::string_view path, std::string* element);

// Joins `relative`, which must begin with ".", to `base`, which must not begin with ".". Returns nothing if
// one of them is wrong, or if ".." would remove the first element of `base`.
std::optional<std::string> PlugSupJoinRelativePath(std::string_view base, std::string_view relative);
