// Remembers the texts of a script before their conversion to the code page. The script sees "?" instead of
// "ř", but a password that was typed with "ř" must still be recognized.
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/utf8.h"
#include "platform/rexx/rexx.h"

#include <algorithm>
#include <cctype>
#include <vector>

namespace platform {
namespace {

std::vector<std::u32string> originals;

bool IsInWord(const std::u32string& text, size_t at) {
    return at < text.size() && (text[at] >= 0x80 || std::isalnum(int(text[at])));
}

// Compares `text` with the part of `original` that begins at `start`. If they match, returns this part in
// UTF-8, otherwise an empty text. `text` must be in upper case, and in the code page, where a "?" stands for
// each character that the code page lacks. The case of `original` is ignored, because ARG and PULL convert to
// upper case. A part that ends inside a word does not match.
std::string OriginalAt(const std::u32string& original, size_t start, const std::string& text) {
    std::string utf8;
    size_t length = 0, end = start;
    while (length < text.size() && end < original.size()) {
        const std::string own = FromUnicode(original[end]), byte = own.empty() ? "?" : Upper(own);
        if (text.compare(length, byte.size(), byte) != 0) return "";
        AppendUtf8(&utf8, original[end++]);
        length += byte.size();
    }
    return length < text.size() || (IsInWord(original, end - 1) && IsInWord(original, end)) ? "" : utf8;
}

} // namespace

void KeepOriginal(std::string_view utf8, std::string_view text) {
    // This function is called for the script itself, for its arguments, and for each line that the script
    // reads. There may be any number of lines, so only 100 texts are remembered. The first two are never
    // dropped, because they can be the script and its arguments.
    constexpr size_t kMost = 100, kScriptAndArguments = 2;
    if (std::ranges::count(text, '?') <= std::ranges::count(utf8, '?')) return;
    if (originals.size() == kMost) originals.erase(originals.begin() + kScriptAndArguments);
    originals.push_back(Utf8ToUnicode(utf8));
}

std::string OriginalOf(const std::string& text) {
    const std::string upper = Upper(text);
    const auto marks = std::ranges::count(text, '?');
    std::string found = text;
    if (marks == 0) return text;
    for (const std::u32string& original : originals)
        for (size_t start = 0; start < original.size(); start++) {
            if (start > 0 && IsInWord(original, start - 1) && IsInWord(original, start)) continue;
            const std::string utf8 = OriginalAt(original, start, upper);
            if (std::ranges::count(utf8, '?') == marks) return text; // no character was replaced
            if (!utf8.empty()) found = TextShownAs(utf8);
        }
    return found;
}

} // namespace platform
