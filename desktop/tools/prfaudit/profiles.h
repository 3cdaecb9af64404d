// The two profiles as files, and the corrections that are written into them.
#pragma once

#include "platform/profile/changes.h"

#include <string>
#include <vector>

namespace prfaudit {

// Opens the pair of the alternate directory, if one was given. Failure is fatal.
void OpenProfiles();
void CloseProfiles();
bool IsCheckedProfile(const std::string& path);

// Reports a file whose own structure is broken. Only a part of it can be read, and what is missing would
// look like faults in all that refers to it, so in a run that corrects this is fatal.
void CheckProfileFiles();

bool BackupIniFiles();
void ShRestrt(); // restarts the shell on the same profiles

std::string ReadEntry(const char* application, const std::string& key); // of the user; missing is fatal

// Each correction is reported, and a failed write is fatal. Empty data deletes the key.
PrfChange Entry(const std::string& application, const std::string& key, const std::string& data);
void WriteProfileEntry(const std::string& application, const std::string& key, HINI profile,
                       const std::string& data);
// These reach the disk together or not at all.
void WriteProfileEntries(HINI profile, const std::vector<PrfChange>& changes);

} // namespace prfaudit
