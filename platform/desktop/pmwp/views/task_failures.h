// The failures of a task that the user has started, and the text that names them when the task ends.
// Internal to platform/desktop/pmwp.
#pragma once

#include "platform/attributes/file_operations.h"
#include "platform/desktop/pmwp/resources.h"

#include <map>
#include <string>
#include <utility>
#include <vector>

namespace platform::desktop {

// The error code of an operation that has failed after it had already changed some files (see
// FileProgress::isHalfDone).
inline constexpr uint32_t kWorkHalfDone = ~0u;

class TaskFailures {
public:
    // Adds an object for which the work has failed. `title` is inserted into the message `text`. If `error`
    // is kWorkHalfDone, the message is about an incomplete deletion or move instead. If `text` is
    // kTextCannotDrop, a sentence that explains `error` follows.
    void Add(TextId text, const std::string& title, uint32_t error = NO_ERROR);

    // Adds `files`, which could not be copied, to the message. All of them belong to one object. If `isDone`
    // is true, the rest of the object was copied. If it is false, the user wanted to move the object, but it
    // has stayed where it was because of these files.
    void AddFiles(const std::vector<FileProgress::Trouble>& files, bool isDone);

    void AddWarning(const std::string& warning) { warnings_.push_back(warning); }

    // Returns a text about all failures and warnings that were added, or an empty string if there are none.
    std::string Message() const;

private:
    std::map<std::pair<TextId, TextId>, std::vector<std::string>> titles_; // by message and reason
    std::vector<std::string> skipped_, unmoved_, warnings_;
};

} // namespace platform::desktop
