// makeini TEXT INI: converts a text to a profile (an INI file), as a part of the build. Each line consists of
// an application, a key and a value. Lines that begin with # are ignored.
#include "platform/control/files/drives.h"
#include "platform/profile/profile.h"

#include <cstdio>
#include <fstream>
#include <sstream>

int main(int count, char** arguments) {
    if (count != 3) return std::fputs("usage: makeini TEXT INI\n", stderr), 2;
    std::ifstream text(arguments[1]);
    if (text) std::remove(arguments[2]);
    const HINI profile = text ? PrfOpenProfile(platform::DrivePath(arguments[2]).c_str()) : 0;
    bool written = profile != 0;
    for (std::string line, application, key, value; written && std::getline(text, line);) {
        std::istringstream words(line);
        if (!line.starts_with('#') && std::getline(words >> application >> key >> std::ws, value))
            written = PrfWriteProfileString(profile, application.c_str(), key.c_str(), value.c_str());
    }
    PrfCloseProfile(profile);
    if (!written) std::fprintf(stderr, "makeini: cannot make %s\n", arguments[2]);
    return !written;
}
