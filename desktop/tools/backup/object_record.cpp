#include "desktop/tools/backup/object_record.h"

#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>

namespace desktools {

namespace {

constexpr std::string_view kKeyword = "OBJECT";
constexpr std::string_view kNameComment = "* NAME ";
constexpr size_t kIndent = 13;

bool BeginsRecord(std::string_view line) {
    return platform::desktop::SameWord(line.substr(0, kKeyword.size()), kKeyword);
}

std::string_view Trimmed(std::string_view line) {
    constexpr std::string_view kWhite = " \t\r\f\v\x1A"; // old editors write \x1A at the end of a file
    line.remove_prefix(std::min(line.find_first_not_of(kWhite), line.size()));
    return line.substr(0, line.find_last_not_of(kWhite) + 1);
}

// Returns the position of the first `wanted` that is not escaped by a caret, or npos.
size_t FindUnescaped(std::string_view text, char wanted) {
    for (size_t at = 0; at < text.size(); at += std::max(1, platform::CharLength(text.substr(at)))) {
        if (text[at] == wanted) return at;
        if (text[at] == '^' && text.substr(at + 1, 1).find_first_of(";,\"^") == 0) at++;
    }
    return text.npos;
}

// Whether a line ends a setup string. Such a line ends with the semicolon of the last key and a quotation
// mark.
bool ClosesSetup(std::string_view line) {
    if (!line.ends_with(";\"")) return false;
    for (size_t end; (end = FindUnescaped(line, ';')) != line.npos;) line.remove_prefix(end + 1);
    return line == "\"";
}

bool SkipPastQuote(std::string_view* text) {
    const size_t quote = text->find('"');
    if (quote != text->npos) text->remove_prefix(quote + 1);
    return quote != text->npos;
}

bool ReadQuotedField(std::string_view* text, std::string* field) {
    const size_t end = SkipPastQuote(text) ? FindUnescaped(*text, '"') : text->npos;
    if (end == text->npos) return false;
    *field = text->substr(0, end);
    text->remove_prefix(end + 1);
    return true;
}

// Replaces line breaks by blanks, because a value in a backup must be on one line.
std::string OneLine(std::string text) {
    std::ranges::replace_if(
        text, [](char c) { return c == '\r' || c == '\n'; }, ' ');
    return text;
}

} // namespace

std::vector<std::string> SplitKeys(std::string_view setup) {
    std::vector<std::string> keys;
    while (!setup.empty()) {
        const std::string_view key = setup.substr(0, FindUnescaped(setup, ';'));
        keys.push_back(std::string(key) + ';');
        setup.remove_prefix(std::min(setup.size(), key.size() + 1));
    }
    return keys;
}

std::string RecordText(const ObjectRecord& record) {
    std::string text(kKeyword), before = std::string(kIndent, ' ') + '"';
    for (const std::string* field : {&record.className, &record.title, &record.location})
        text += " \"" + OneLine(*field) + '"';
    text += '\n';
    for (const std::string& key : SplitKeys(record.setup)) {
        text += before + OneLine(key);
        before = '\n' + std::string(kIndent + 1, ' ');
    }
    return text + "\"\n\n";
}

// A record ends with its setup string, even if the next line does not begin a new record. Otherwise, if the
// first line of the next record were damaged, the keys of that record would be added to this one.
std::optional<JoinedRecord> RecordReader::ReadObjectRecord() {
    JoinedRecord record;
    while (!rest_.empty()) {
        const std::string_view line = rest_.substr(0, rest_.find('\n')), text = Trimmed(line);
        if (record.line && BeginsRecord(line)) break;
        rest_.remove_prefix(std::min(rest_.size(), line.size() + 1));
        line_++;
        if (text.empty() || line[0] == '*') continue;
        if (!record.line) record.line = line_;
        record.text += text;
        if (!BeginsRecord(record.text) || ClosesSetup(text)) break;
    }
    return record.line ? std::optional(record) : std::nullopt;
}

std::optional<ObjectRecord> ParseObjectRecord(std::string_view text) {
    ObjectRecord record;
    if (!BeginsRecord(text) || text.find('\0') != text.npos) return std::nullopt;
    for (std::string* field : {&record.className, &record.title, &record.location})
        if (!ReadQuotedField(&text, field)) return std::nullopt;
    if (!SkipPastQuote(&text)) return std::nullopt;
    if (text.empty()) return record;
    if (!text.ends_with('"')) return std::nullopt;
    record.setup = text.substr(0, text.size() - 1);
    return record;
}

std::string NameComments(std::string_view backup) {
    std::string comments;
    for (const std::string& name : platform::NamesBehind(backup))
        if (OneLine(name) == name) comments += std::string(kNameComment) + name + '\n';
    return comments;
}

void LearnNames(std::string_view file) {
    while (!file.empty()) {
        std::string_view line = file.substr(0, file.find('\n'));
        file.remove_prefix(std::min(file.size(), line.size() + 1));
        if (line.ends_with('\r')) line.remove_suffix(1);
        if (line.starts_with(kNameComment))
            platform::LearnName(std::string(line.substr(kNameComment.size())));
    }
}

} // namespace desktools
