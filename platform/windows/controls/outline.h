// Reads the text format of menus, dialogs and other resources. Each line is an item. Its children follow, and
// are indented.
//
//   kind word word "text" word      # a comment
//
// In a text, \" and \\ stand for a quotation mark and a backslash, \t for a tab and \n for a new line.
// Internal to platform/windows/controls.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct OutlineNode {
    std::vector<std::string> words; // all words outside the text; the first one is the kind of item
    std::string text;               // in the process code page
    std::vector<OutlineNode> children;

    const std::string& Kind() const { return words[0]; }
    bool Has(std::string_view word) const;
    // Returns words[word] as a number. Returns `otherwise` if there is no such word, or if it is not a
    // number.
    int Number(size_t word, int otherwise) const;
    // Looks for `word` in `words`, and returns the number that follows it. Returns `otherwise` if there is
    // none.
    int After(std::string_view word, int otherwise) const;
};

// Parses the UTF-8 text of a menu, a dialog or another resource. Returns the outermost items, which contain
// the others as their children. Skips lines that name no kind of item, such as empty lines and comments.
std::vector<OutlineNode> ParseOutline(std::string_view utf8);

} // namespace platform
