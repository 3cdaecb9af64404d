// Setup strings: "KEYWORD=value;KEYWORD=first,second;".
//
// The case of a keyword does not matter. A caret before a semicolon, a comma, a double quote or another caret
// makes that an ordinary character. Any other caret stands for itself, but in a title it stands for a line
// break.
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
        std::string written; // the value, including the carets that escape characters

        bool Is(std::string_view name) const;
        std::string Value(char loneCaret = '^') const;
        std::vector<std::string> List() const; // the parts between the commas
    };

    SetupString(std::string_view text = {});

    const std::vector<Entry>& Entries() const { return entries_; }
    const Entry* Find(std::string_view keyword) const; // the last entry with this keyword, or null
    std::optional<std::string> Value(std::string_view keyword) const;
    std::vector<std::string> List(std::string_view keyword) const;

    // Returns "KEYWORD=value;". Carets are added, so that `value` may contain any characters.
    static std::string Key(std::string_view keyword, std::string_view value);

private:
    std::vector<Entry> entries_;
};

namespace platform::desktop {
VELX_TYPE bool SameWord(std::string_view a, std::string_view b); // ignores the case of ASCII letters
}
