// Returns texts of the language library as strings, and inserts values into them.
//
//     std::string message = Format(Text(kPageOfPages), {page, count});
#pragma once

#include "viewer/base/types.h"

#include <initializer_list>
#include <string>
#include <string_view>

namespace viewer {

// Returns the text with this number, or an empty string if there is none.
VELX_TYPE std::string Text(TextId id);

struct FormatArgument {
    FormatArgument(const char* value) : text(value ? value : "") {}
    FormatArgument(std::string_view value) : text(value) {}
    FormatArgument(const std::string& value) : text(value) {}
    template <class Number, class = std::enable_if_t<std::is_integral_v<Number>>>
    FormatArgument(Number value) : number(int64_t(value)), isNumber(true) {}

    std::string_view text;
    int64_t number = 0;
    bool isNumber = false;
};

// Returns `format` with the arguments inserted, like printf. It supports %s, %c, %d, %i, %u, %x and %X, and
// is safe with any format: an argument is printed according to its own type, and a conversion without an
// argument prints nothing.
VELX_TYPE std::string Format(std::string_view format, std::initializer_list<FormatArgument> arguments);

// Copies `text` to `buffer`, cut to `size` bytes including a null byte. Returns the length of the copy, or 0
// if `buffer` is null.
VELX_TYPE int32_t CopyText(std::string_view text, char* buffer, int32_t size);

} // namespace viewer
