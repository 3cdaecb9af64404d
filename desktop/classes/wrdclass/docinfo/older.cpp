// Reads the older documents of Lettrix, which are texts. The name of a section is in brackets, and a tab
// precedes each value.
#include "desktop/classes/wrdclass/docinfo/formats.h"

#include <algorithm>

namespace wrdclass {

namespace {

constexpr size_t kMostImportFiles = 10'000;

class Lines {
public:
    explicit Lines(std::string_view file) : rest_(file.substr(0, file.find('\x1A'))) {}

    // Reads the next line, which ends with a line break or a zero byte. Throws Damaged if there is neither.
    const std::string& Next() {
        const auto end = std::ranges::find_if(rest_, [](char c) { return c == '\n' || c == '\0'; });
        if (end == rest_.end()) throw Damaged();
        line_.assign(rest_.begin(), end);
        rest_.remove_prefix(line_.size() + 1);
        std::erase(line_, '\r');
        line_.resize(std::min(line_.size(), kLongestText));
        return line_;
    }
    std::string Value() const { return line_.empty() ? "" : line_.substr(1); }
    std::string NextValue() { return Next(), Value(); }
    uint32_t NextNumber() { return uint32_t(strtoul(NextValue().c_str(), nullptr, 10)); }
    std::optional<std::string> NextIfValue() {
        return Next().size() > 1 && line_[0] == '\t' ? std::optional(Value()) : std::nullopt;
    }

    // Skips lines until the current line is one of `sections`, and returns it.
    std::string SkipTo(std::initializer_list<std::string_view> sections) {
        while (std::ranges::find(sections, line_) == sections.end()) Next();
        return line_;
    }

private:
    std::string_view rest_;
    std::string line_;
};

void ReadDescription(Lines& lines, DocInfoStruct* info) {
    info->description = lines.NextValue();
    for (size_t i = 0; i < 4; i++) info->fieldValues[i] = lines.NextValue();
    info->modified = lines.NextNumber();
    info->revisionsText = lines.NextValue();
    info->created = lines.NextNumber();
    info->editTimeText = lines.NextValue();
    for (int i = 0; i < 5; i++) lines.Next();
    info->keywords = lines.NextValue();
    if (const std::string author = lines.NextValue(); info->author.empty()) info->author = author;
    for (size_t i = 4; i < 8; i++) info->fieldValues[i] = lines.NextValue();
}

} // namespace

DocInfoStruct ReadOlderDocument(std::string_view file) {
    Lines lines(file);
    DocInfoStruct info;
    const std::string first = lines.Next();
    if (first == "[encrypt]") return info;
    if (first != "[ver]" || lines.Next() != "\t4") throw Damaged();
    info.kind = DocKind::Older;

    lines.SkipTo({"[sty]"});
    info.styleSheet = lines.NextIfValue();
    if (lines.Next() == "[files]")
        while (!lines.Next().starts_with('[')) {
            if (info.importFiles.size() == kMostImportFiles) throw Damaged();
            info.importFiles.push_back(lines.Value());
        }
    lines.SkipTo({"[revisions]"});
    if (lines.Next() == "\t2") info.author = lines.NextValue();
    if (lines.SkipTo({"[desc]", "[prn]", "[fldnames]"}) == "[prn]") info.printer = lines.NextIfValue();
    if (lines.SkipTo({"[desc]", "[fldnames]"}) == "[fldnames]")
        for (std::string& name : info.fieldNames.emplace()) name = lines.NextValue();
    lines.SkipTo({"[desc]"});
    ReadDescription(lines, &info);
    return info;
}

} // namespace wrdclass
