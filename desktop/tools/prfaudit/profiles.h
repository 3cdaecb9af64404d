// Opens, checks, backs up and corrects the user and system profile.
#pragma once

#include "platform/profile/changes.h"

#include <string>
#include <vector>

namespace prfaudit {

// Opens the profiles to check: the desktop's own ones, or those in the folder that the user has specified
// with /A. Ends the program if that fails.
void OpenProfiles();
void CloseProfiles();
bool IsCheckedProfile(const std::string& path);

// Reports a profile whose file structure is damaged. Only a part of it can be read, and everything that
// refers to the rest would look like an error. So if corrections are enabled, the program ends.
void CheckProfileFiles();

bool BackupIniFiles();
void ShRestrt(); // restarts the shell with the same profiles

// Returns the value of a key in the user profile. Ends the program if there is none.
std::string ReadEntry(const char* application, const std::string& key);

// Returns a PrfChange that sets `key` to `data`, or deletes the key if `data` is empty. This function does
// not change the profile yet. Pass the result to WriteProfileEntries.
PrfChange Entry(const std::string& application, const std::string& key, const std::string& data);
// Sets `key` to `data`, or deletes the key if `data` is empty. Logs this change. Ends the program if the
// change fails.
void WriteProfileEntry(const std::string& application, const std::string& key, HINI profile,
                       const std::string& data);
// Makes and logs all `changes`. Uses a single write, so that either all of them reach the disk or none. Ends
// the program if the write fails.
void WriteProfileEntries(HINI profile, const std::vector<PrfChange>& changes);

} // namespace prfaudit
