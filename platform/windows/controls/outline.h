// The text format of menus and dialogs among a module's resources: one item per line, with its
// children indented.
//
//   kind word word "text" word      # a comment
//
// In a text \" \\ \t and \n stand for themselves, a tab and a new line.
// Internal to platform/windows/controls.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct OutlineNode {
    std::vector<std::string> words; // without the text; the first one is the kind
    std::string text;               // in the process code page
    std::vector<OutlineNode> children;

    const std::string& Kind() const { return words[0]; }
    bool Has(std::string_view word) const;
    int Number(size_t word, int otherwise) const;          // the word at a place
    int After(std::string_view word, int otherwise) const; // the number behind a word
};

// The text is UTF-8. What can't be read is left out.
std::vector<OutlineNode> ParseOutline(std::string_view utf8);

} // namespace platform
