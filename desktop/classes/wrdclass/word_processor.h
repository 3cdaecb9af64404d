// Finds the word processor, which is a separate program, and passes documents to it.
#pragma once

#include <string>

namespace wrdclass {

// These functions return the path of the word processor, the identifier of its program object, and the
// identifier of its template folder. They return an empty string if the result is unknown, and FindExecutable
// also if the file is missing.
std::string FindExecutable();
std::string ProgramObjectId();
std::string TemplateFolderId();

// Tells the running word processor to open the document `path`. Returns false if this fails, normally because
// it is not running.
bool HandOver(const std::string& path);
// Returns at once, and tells the word processor to open the document `path` as soon as it is running.
void HandOverLater(const std::string& path);

// Whether the word processor is probably still starting. After a minute, the start is considered failed.
bool StartIsPending();
void SetStartPending(bool pending);

// Prints the document `path` with the word processor. Returns whether the word processor could be started.
bool Print(const std::string& path, const std::string& queue);

} // namespace wrdclass
