// Setup strings: "KEYWORD=value;KEYWORD=first,second;".
//
// The case of a keyword does not matter. A caret takes the meaning from the semicolon, comma, double
// quote or caret after it; any other caret is itself, and in a title a line break.
#pragma once

#include "platform/control/api.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

class VELX_TYPE SetupString {
public:
    struct VELX_TYPE Entry {
        std::string keyword; // as it was written
        std::string written; // the value, with its carets

        bool Is(std::string_view name) const;
        std::string Value(char loneCaret = '^') const;
        std::vector<std::string> List() const; // cut at the commas
    };

    SetupString(std::string_view text = {});

    const std::vector<Entry>& Entries() const { return entries_; }
    const Entry* Find(std::string_view keyword) const; // the last of that name; null if none
    std::optional<std::string> Value(std::string_view keyword) const;
    std::vector<std::string> List(std::string_view keyword) const;

    // "KEYWORD=value;", for a value that may hold anything.
    static std::string Key(std::string_view keyword, std::string_view value);

private:
    std::vector<Entry> entries_;
};

namespace platform::desktop {
VELX_TYPE bool SameWord(std::string_view a, std::string_view b); // without regard to the case of ASCII
}
