/*
 * Turns indented text into a tree of items. ParseOutline takes one line at a time, lets ReadLine
 * split it into words and text, and uses the indentation to choose the parent. The open levels
 * form a stack, whose last entry is the list that receives the next item.
 */
#include "platform/windows/controls/outline.h"

#include "platform/control/text/code_page.h"

#include <algorithm>
#include <cstdlib>

namespace platform {

namespace {

// Lines indented more deeply join the deepest level. This also limits the recursion when a tree is
// destroyed.
constexpr size_t kDeepest = 32;

// Base 0 accepts "0x10" as 16 and "010" as 8. The whole word must be a number, so "12a" gives
// `otherwise`.
int ToNumber(const std::string& word, int otherwise) {
    char* end = nullptr;
    long value = std::strtol(word.c_str(), &end, 0);
    return !word.empty() && !*end ? int(value) : otherwise;
}

void ReadText(std::string_view line, size_t* at, std::string* text) {
    while (*at < line.size() && line[*at] != '"') {
        char c = line[(*at)++];
        if (c == '\\' && *at < line.size()) {
            c = line[(*at)++];
            c = c == 't' ? '\t' : c == 'n' ? '\n' : c;
        }
        *text += c;
    }
    // Skips the closing quotation mark. If it is missing, `*at` ends up past the line, which also
    // ends the loop in ReadLine.
    ++*at;
}

OutlineNode ReadLine(std::string_view line) {
    OutlineNode node;
    for (size_t at = 0; at < line.size() && line[at] != '#';) {
        if (line[at] == ' ' || line[at] == '\t' || line[at] == '\r') {
            at++;
        } else if (line[at] == '"') {
            std::string text;
            ReadText(line, &++at, &text);
            node.text = FromUtf8(text);
        } else {
            size_t end = std::min(line.find_first_of(" \t\r\"#", at), line.size());
            node.words.emplace_back(line.substr(at, end - at));
            at = end;
        }
    }
    return node;
}

} // namespace

// Needs at least one word. ParseOutline ensures this by dropping items without words.
bool OutlineNode::Has(std::string_view word) const {
    return std::find(words.begin() + 1, words.end(), word) != words.end();
}

int OutlineNode::Number(size_t word, int otherwise) const {
    return word < words.size() ? ToNumber(words[word], otherwise) : otherwise;
}

int OutlineNode::After(std::string_view word, int otherwise) const {
    auto found = std::find(words.begin() + 1, words.end(), word);
    return found == words.end() || found + 1 == words.end() ? otherwise : ToNumber(*(found + 1), otherwise);
}

std::vector<OutlineNode> ParseOutline(std::string_view utf8) {
    OutlineNode root;
    struct Level {
        size_t indent;
        std::vector<OutlineNode>* children;
    };
    // Items are added only to the deepest list, so no list above it can grow and invalidate these
    // pointers.
    std::vector<Level> levels = {{0, &root.children}};
    while (!utf8.empty()) {
        size_t end = std::min(utf8.find('\n'), utf8.size());
        std::string_view line = utf8.substr(0, end);
        utf8.remove_prefix(std::min(end + 1, utf8.size()));
        size_t indent = line.find_first_not_of(" \t");
        OutlineNode node = ReadLine(line);
        if (node.words.empty()) continue;
        while (levels.size() > 1 && indent < levels.back().indent) levels.pop_back();
        std::vector<OutlineNode>* siblings = levels.back().children;
        // After lines indented by 0 and 4, a line indented by 2 leaves level 4 and becomes another
        // child of the first line.
        if (indent > levels.back().indent && !siblings->empty() && levels.size() < kDeepest) {
            levels.push_back({indent, &siblings->back().children});
            siblings = levels.back().children;
        }
        siblings->push_back(std::move(node));
    }
    return std::move(root.children);
}

} // namespace platform
