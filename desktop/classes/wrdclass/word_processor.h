// Finds the word processor, which is a separate program, and passes documents to it.
#pragma once

#include <string>

namespace wrdclass {

// The path of the word processor, and the desktop identifiers of its program object and its template folder.
// These functions return an empty string if the word processor is not installed.
std::string FindExecutable();
std::string ProgramObjectId();
std::string TemplateFolderId();

// Tells the running word processor to open the document `path`, by a message to its queue. Returns false if
// this fails, normally because the word processor is not running.
bool HandOver(const std::string& path);
// Returns at once, and tells the word processor to open the document `path` as soon as it is running.
void HandOverLater(const std::string& path);

// Whether the word processor has been started but has not reported to the desktop yet. If it does not report
// within a minute, the start is considered failed. SetStartPending(true) notes that the word processor was
// started, and SetStartPending(false) that the wait for its report has ended.
bool StartIsPending();
void SetStartPending(bool pending);

// Prints the document `path` with the word processor. Returns whether the word processor could be started.
bool Print(const std::string& path, const std::string& queue);

} // namespace wrdclass
