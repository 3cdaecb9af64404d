#include "platform/desktop/pmwp/views/task_failures.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/quoted.h"

#include <algorithm>
#include <cerrno>
#include <iterator>

namespace platform::desktop {

namespace {

constexpr size_t kMostNamed = 8;

TextId ReasonOf(uint32_t error) {
    switch (error) {
    case ERROR_ACCESS_DENIED:
    case ERROR_ALREADY_EXISTS: return kTextReasonExists;
    case ERROR_DISK_FULL: return kTextReasonFull;
    case ERROR_WRITE_PROTECT: return kTextReasonProtected;
    case ERROR_NOT_READY: return kTextReasonNotReady;
    case ERROR_FILE_NOT_FOUND: return kTextReasonGone;
    case ERROR_INVALID_PARAMETER: return kTextReasonUnstorable;
    default: return kTextReasonUnknown;
    }
}

std::string LineFor(const FileProgress::Trouble& trouble) {
    const int error = trouble.hostError;
    const TextId text = error == EACCES || error == EPERM    ? kTextFileForbidden
                        : error == ENXIO || error == ENOTSUP ? kTextFileSpecial
                        : error == ENOENT                    ? kTextFileGone
                        : error == EINVAL || error == EEXIST ? kTextFileUnstorable
                                                             : kTextFileDamaged;
    return Text(text, platform::OneLine(ShownPath(DrivePath(trouble.hostPath))));
}

// Joins the first kMostNamed names, with `between` between them. If there are more, a text with the number of
// the others follows.
std::string Listed(std::vector<std::string> names, const char* between) {
    if (names.size() > kMostNamed) {
        const size_t more = names.size() - kMostNamed;
        names.resize(kMostNamed);
        names.push_back(Text(kTextMoreFiles, std::to_string(more)));
    }
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : between) + name;
    return list;
}

// Inserts a list of titles into a text that has quotation marks around the place for one title. Each title
// gets its own quotation marks. If there are more than kMostNamed titles, the number of the others follows,
// without quotation marks.
std::string TextForAll(TextId text, std::vector<std::string> titles) {
    const std::string more = titles.size() > kMostNamed
                                 ? "\" " + Text(kTextMoreFiles, std::to_string(titles.size() - kMostNamed))
                                 : "";
    titles.resize(std::min(titles.size(), kMostNamed));
    std::string said = Text(text, Listed(titles, "\", \"") + more);
    const size_t mark = more.empty() ? said.npos : said.find(more + '"');
    return mark == said.npos ? said : said.erase(mark + more.size(), 1);
}

} // namespace

void TaskFailures::Add(TextId text, const std::string& title, uint32_t error) {
    if (error == kWorkHalfDone) text = text == kTextCannotDelete ? kTextDeletedPartly : kTextMovedPartly;
    titles_[{text, text == kTextCannotDrop ? ReasonOf(error) : TextId()}].push_back(title);
}

void TaskFailures::AddFiles(const std::vector<FileProgress::Trouble>& files, bool isDone) {
    std::ranges::transform(files, std::back_inserter(isDone ? skipped_ : unmoved_), LineFor);
}

std::string TaskFailures::Message() const {
    std::vector<std::string> parts;
    for (const auto& [texts, titles] : titles_)
        parts.push_back(TextForAll(texts.first, titles) + (texts.second ? ' ' + Text(texts.second) : ""));
    if (!unmoved_.empty()) parts.push_back(Text(kTextNotMoved, Listed(unmoved_, "\n")));
    if (!skipped_.empty()) parts.push_back(Text(kTextNotCopied, Listed(skipped_, "\n")));
    parts.insert(parts.end(), warnings_.begin(), warnings_.end());
    return Listed(parts, "\n\n");
}

} // namespace platform::desktop
