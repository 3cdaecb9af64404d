// Finds files by a pattern with wildcards, or in a list of folders.
#include "platform/control/files/files.h"
#include "platform/control/files/host_names.h"
#include "platform/control/text/code_page.h"

#include <optional>
#include <sys/stat.h>

namespace platform {

namespace {

// Whether `name` matches `pattern`. Both must be in upper case.
bool Fits(std::string_view name, std::string_view pattern) {
    std::string_view retryName, retryPattern; // where to continue after the last *
    bool star = false;
    while (!name.empty()) {
        const int length = CharLength(name);
        const std::string_view character = name.substr(0, length);
        // A star first stands for nothing. Only the last star must be remembered, because giving
        // more characters to an earlier one could not help.
        if (pattern.starts_with('*')) {
            pattern.remove_prefix(1);
            retryName = name, retryPattern = pattern, star = true;
        } else if (pattern.starts_with('?') || (!pattern.empty() && pattern.starts_with(character))) {
            // A question mark is one byte of the pattern, but stands for a whole character, which
            // can have several bytes.
            pattern.remove_prefix(pattern[0] == '?' ? 1 : length);
            name.remove_prefix(length);
        } else if (star) {
            // Lets the last star take one more character and tries again from there. For "AAB" and
            // "*AB", the second A does not fit B, so the star takes the first A, and "AB" fits.
            retryName.remove_prefix(CharLength(retryName));
            name = retryName, pattern = retryPattern;
        } else {
            return false;
        }
    }
    // The name is used up, so only stars may remain: "AB" fits "AB*", but not "AB?".
    return pattern.find_first_not_of('*') == pattern.npos;
}

} // namespace

bool MatchesPattern(std::string_view name, std::string_view pattern) {
    return Fits(Upper(name), Upper(pattern));
}

std::vector<std::string> FindFiles(std::string_view pattern) {
    std::vector<std::string> names;
    const std::optional<Place> place = FindPlace(pattern);
    if (!place) return names;
    // "*.*" means all files, even those without a dot.
    const std::string mask = place->name == "*.*" ? "*" : place->name;
    for (const std::string& hostName : ListFolder(place->folder)) {
        if (hostName.starts_with('.')) continue; // hidden on this host
        const std::string name = DriveName(hostName);
        struct stat status;
        // The name is compared first, which saves a stat for each file that does not match. stat
        // follows links, so a link to a regular file counts.
        if (MatchesPattern(name, mask) && stat(JoinHostPath(place->folder, hostName).c_str(), &status) == 0 &&
            S_ISREG(status.st_mode))
            names.push_back(name);
    }
    return names;
}

std::string SearchPath(std::string_view folders, std::string_view name) {
    for (size_t start = 0, end; start < folders.size(); start = end + 1) {
        // The last folder has no semicolon after it and ends with the text.
        end = std::min(folders.find(';', start), folders.size());
        std::string path(folders.substr(start, end - start));
        // Without this, an empty entry, as in "C:\a;;D:\b", would become the path "\name".
        if (path.empty()) continue;
        path.append(path.ends_with('\\') ? "" : "\\").append(name);
        if (FileExists(path)) return path;
    }
    return "";
}

std::string DataPath() { return FromUtf8(getenv("DPATH") ? getenv("DPATH") : ""); }

} // namespace platform
