/*
 * Implements helpers for bounded buffers, fields, formatted texts and drive paths, none of which
 * keeps state between calls. PlugSupStrCat finishes in PlugSupStrCopy, which does the truncation
 * for both. PlugSupJoinRelativePath steps through a path with PlugSupPathElement, which is
 * PlugSupNextField with a backslash as the delimiter.
 */
#include "plugins/web/support/texts.h"

#include "platform/control/clock.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <ctime>

bool PlugSupStrEqual(const char* a, const char* b) { return a && b ? std::strcmp(a, b) == 0 : a == b; }

bool PlugSupEqualsIgnoringCase(std::string_view a, std::string_view b) {
    // Folds only A to Z, whatever the locale; other bytes must match exactly.
    const auto lower = [](char c) { return c >= 'A' && c <= 'Z' ? c - 'A' + 'a' : c; };
    return std::ranges::equal(a, b, {}, lower, lower);
}

bool PlugSupStrCopy(char* destination, std::string_view source, int32_t size) {
    if (size <= 0) return false;
    // copy() returns the number of bytes copied, which is where the terminator goes. With size 6,
    // "abcdef" is cut to "abcde" and the 0 goes to index 5.
    destination[source.copy(destination, size_t(size) - 1)] = 0;
    return source.size() < size_t(size);
}

bool PlugSupStrCat(char* destination, std::string_view source, int32_t size) {
    if (size <= 0) return false;
    // The bound leaves at least one byte for the terminator, even if `destination` had none. With
    // "abcd" in 6 bytes, 2 remain, so "ef" adds only "e".
    const size_t length = strnlen(destination, size_t(size) - 1);
    return PlugSupStrCopy(destination + length, source, size - int32_t(length));
}

bool PlugSupTrim(std::string* text) {
    while (!text->empty() && PlugSupIsSpace(text->back())) text->pop_back();
    text->erase(text->begin(), std::ranges::find_if_not(*text, PlugSupIsSpace));
    return !text->empty();
}

std::optional<std::string_view> PlugSupNextField(std::string_view text, char start, char delimiter,
                                                 std::string* field, size_t limit) {
    if (start) {
        const size_t at = text.find(start);
        if (at == text.npos) return std::nullopt;
        text.remove_prefix(at + 1);
    }
    // The limit shortens the field but not the step to the next one: "k=abc,d" with limit 2 gives
    // "ab" and returns "d".
    const size_t end = std::min(text.find(delimiter), text.size());
    *field = text.substr(0, std::min(end, limit));
    return text.substr(std::min(end + 1, text.size()));
}

std::string PlugSupFormat(std::string_view format, std::initializer_list<PlugSupArgument> arguments) {
    std::string text;
    auto next = arguments.begin();
    while (!format.empty()) {
        size_t taken = 0;
        for (std::string_view place : {"%s", "%d", "%ld"})
            if (format.starts_with(place) && next != arguments.end()) taken = place.size();
        // Inserted text is not scanned again, so a "%d" inside an argument stays as it is. Without
        // a match, one character is copied and `taken` becomes 1.
        if (taken)
            text += next++->text;
        else
            text += format[taken++];
        format.remove_prefix(taken);
    }
    return text;
}

std::string PlugSupTimeStamp(const char* format) {
    const std::time_t now = platform::Seconds();
    std::tm local;
    char buffer[133];
    // strftime returns 0 if the result does not fit, which makes the text empty.
    std::string text(buffer, std::strftime(buffer, sizeof buffer, format ? format : "%a %b %e %H:%M:%S %Y",
                                           localtime_r(&now, &local)));
    if (text.ends_with('\n')) text.pop_back();
    return text;
}

int32_t PlugSupFloor(double value) {
    // NaN and values outside the range are dealt with before the cast, whose result would be
    // undefined for them. -2.5 gives -3.
    return std::isnan(value) ? 0 : int32_t(std::clamp<double>(std::floor(value), INT32_MIN, INT32_MAX));
}

PlugSupPathParts PlugSupSplitPath(std::string_view path) {
    PlugSupPathParts parts;
    if (const size_t slash = path.rfind('\\'); slash != path.npos) {
        parts.directory = path.substr(0, slash);
        path.remove_prefix(slash + 1);
    }
    // The directory is already gone, so a dot in it is not mistaken for an extension: "C:\a.b\c"
    // has the name "c" and no extension.
    const size_t dot = path.rfind('.');
    parts.name = path.substr(0, dot);
    if (dot != path.npos) parts.extension = path.substr(dot + 1);
    return parts;
}

std::string_view PlugSupPathElement(std::string_view path, std::string* element) {
    // Without a start character PlugSupNextField has a result in every case, so it can be
    // dereferenced.
    return *PlugSupNextField(path, 0, '\\', element);
}

std::optional<std::string> PlugSupJoinRelativePath(std::string_view base, std::string_view relative) {
    if (base.starts_with('.') || !relative.starts_with('.')) return std::nullopt;
    std::string path(base), element;
    while (!relative.empty()) {
        relative = PlugSupPathElement(relative, &element);
        if (element == "..") {
            const size_t slash = path.rfind('\\');
            // Only the first element is left, such as "C:", and it must stay.
            if (slash == path.npos) return std::nullopt;
            path.resize(slash);
        } else if (element != ".") {
            path += '\\' + element;
        }
    }
    return path;
}
