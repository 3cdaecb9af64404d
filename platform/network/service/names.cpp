/*
 * Checks names and paths and brings them into the one form under which they are stored and
 * compared. A path of a folder or file goes through LocalPath, then StoredPath, and then into
 * upper case, and ResourceName combines these steps. Its results fit ParentOf and IsAtOrUnder,
 * which work on the text alone and do not look at the disk.
 */
#include "platform/network/service/names.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/text/code_page.h"
#include "platform/network/service/store.h"

#include <algorithm>

namespace platform::network {

namespace {

// Replaces each name in a path by the result of `other`, unless that is empty.
std::string WithNames(Text path, std::string (*other)(std::string_view)) {
    const size_t last = path.rfind('\\');
    if (last == path.npos) return path;
    const std::string name = path.substr(last + 1), own = other(name);
    // The recursion ends at the drive, which has no backslash before it and is returned unchanged.
    return WithNames(path.substr(0, last), other) + '\\' + (own.empty() ? name : own);
}

} // namespace

bool IsValidName(Text name, size_t longest) {
    constexpr std::string_view kReserved = "\"'/\\[]:|<>+=;,?*";
    // Steps by whole characters, because the second byte of a two-byte character can equal a
    // backslash or another reserved sign. The cast is needed where char is signed: letters above
    // 0x7F would be negative and count as blanks.
    for (std::string_view rest = name; !rest.empty(); rest.remove_prefix(size_t(CharLength(rest))))
        if (uint8_t(rest[0]) <= ' ' || kReserved.find(rest[0]) != kReserved.npos) return false;
    return !name.empty() && name.size() <= longest;
}

std::string ValidName(Text name, size_t longest, APIRET refusal) {
    Require(IsValidName(name, longest), refusal);
    return Upper(name);
}

bool IsSpecialGroup(Text name) { return std::ranges::count(kSpecialGroups, name) > 0; }

std::string BareComputer(Text name) { return Upper(name.starts_with("\\\\") ? name.substr(2) : name); }

Names Words(Text list) {
    constexpr char kSeparators[] = " ,;";
    Names words;
    // Skips separators in a row, so "a,, b" gives A and B and no empty word. After the last word
    // `end` is npos, and the next search ends the loop.
    for (size_t end = 0, start; (start = list.find_first_not_of(kSeparators, end)) != list.npos;) {
        end = list.find_first_of(kSeparators, start);
        words.push_back(Upper(list.substr(start, end - start)));
    }
    return words;
}

std::string LocalPath(Text path) {
    // "C:" and "C:\A" are accepted. "C:A" is not, because it depends on the current folder of the
    // drive.
    const bool isFull = path.size() >= 2 && path[1] == ':' && (path.size() == 2 || path[2] == '\\');
    const auto isReserved = [](char c) { return uint8_t(c) < ' ' || c == '"' || c == '*' || c == '?'; };
    Require(isFull && path.size() <= kLongestText && std::ranges::none_of(path, isReserved),
            ERROR_INVALID_NAME);
    Require(!AsRemotePath(path), NERR_RedirectedPath);
    Require(HostPath(path + '\\').has_value(), ERROR_PATH_NOT_FOUND);
    return UniquePath(path + '\\');
}

std::string StoredPath(Text path) { return WithNames(path, NameBeforeAlias); }
std::string FormerPath(Text path) { return Upper(WithNames(path, FormerDriveName)); }

std::string ResourceName(Text resource) {
    const std::string name = Upper(resource);
    // Accepts the kind itself or one name below it. "\PIPE\A\B" matches neither, and LocalPath
    // then refuses it because it has no drive.
    for (const char* kind : {"\\PRINT", "\\COMM", "\\PIPE"})
        if (name == kind || ParentOf(name) == kind) {
            Require(IsValidName(name.substr(name.rfind('\\') + 1), kLongestText), ERROR_INVALID_NAME);
            return name;
        }
    const std::string path = Upper(StoredPath(LocalPath(resource)));
    // Without its backslash, the root equals ParentOf("C:\A"), and IsAtOrUnder can add a backslash
    // to it as to any other folder.
    return path.size() == 3 ? path.substr(0, 2) : path;
}

std::string LogFilePath(Text name) {
    return LocalPath(IsValidName(name, kLongestText) ? kLanFolder + ("\\" + name) : name);
}

std::string ParentOf(Text resource) {
    const size_t last = resource.rfind('\\');
    return last == resource.npos ? "" : resource.substr(0, last);
}

bool IsAtOrUnder(Text resource, Text base) {
    // The backslash keeps C:\AB from counting as a part of C:\A.
    return base.empty() || resource == base || resource.starts_with(base + '\\');
}

} // namespace platform::network
