// The word processor, an outside program: where it is installed, and how a document gets to it.
#pragma once

#include <string>

namespace wrdclass {

// These are empty when it is not installed.
std::string FindExecutable();
std::string ProgramObjectId();
std::string TemplateFolderId();

// Gives it a document to open, through its queue. Returns false when it is not running.
bool HandOver(const std::string& path);
// The same on a thread of its own, as soon as it runs.
void HandOverLater(const std::string& path);

// Whether it has been started but has not reported yet. If it reports nothing for a minute, the
// start is considered failed.
bool StartIsPending();
void SetStartPending(bool pending);

bool Print(const std::string& path, const std::string& queue); // returns whether it was started

} // namespace wrdclass
