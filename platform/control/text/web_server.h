// Returns the servers of web addresses as they are shown to the user. All other parts of an address can be
// made to look like another server.
#pragma once

#include <algorithm>
#include <string>

namespace platform {

inline std::string InLowerCase(std::string text) {
    std::ranges::transform(text, text.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return text;
}

// Returns the complete host name and port of a web address, in lower case and without the standard port.
// Letters of other alphabets remain escaped, because many of them look like Latin letters.
//
// Returns an empty text if the address has no server, or if the server's name is too long. Also returns an
// empty text if the name has a character that could make programs disagree about the server, such as a
// backslash, a control character or an escaped Latin letter.
inline std::string ServerOf(const std::string& anyCase) {
    constexpr char kLetters[] = "abcdefghijklmnopqrstuvwxyz0123456789+-.";
    constexpr size_t kLongest = 260; // a name of 253, and a port
    const std::string address = InLowerCase(anyCase);
    const size_t scheme = address.find("://");
    if (scheme == address.npos || address.find_first_not_of(kLetters) != scheme) return "";
    std::string server = address.substr(scheme + 3);
    server.resize(std::min(server.size(), server.find_first_of("/?#")));
    if (std::ranges::any_of(server, [](char c) { return c <= ' ' || c > '~' || c == '\\'; })) return "";

    server.erase(0, server.rfind('@') + 1); // the name of a user, which is not part of the server
    if (server.size() > kLongest ||
        server.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-._:[]%") != server.npos)
        return "";
    for (size_t at = server.find('%'); at != server.npos; at = server.find('%', at + 1)) {
        const std::string byte = server.substr(at + 1, 2);
        const bool isLetter =
            byte >= "80" && byte <= "ff" && byte != "e2" && byte != "ef"; // e2 and ef begin punctuation marks
        if (byte.size() < 2 || !isLetter) return "";
    }
    const std::string usualPort = address.starts_with("https:") ? ":443" : ":80";
    if (server.ends_with(usualPort)) server.resize(server.size() - usualPort.size());
    return server;
}

// Returns `address` without a user name before the server. For example, "bank.org" is only a user name in
// "http://bank.org@other.org", but it looks like the server.
inline std::string ShownAddress(const std::string& address) {
    const size_t scheme = address.find("://");
    if (scheme == address.npos) return address;
    const size_t begin = scheme + 3, end = std::min(address.size(), address.find_first_of("/?#", begin));
    const std::string server = ServerOf(address), authority = address.substr(begin, end - begin);
    return address.substr(0, begin) + (server.empty() ? authority.substr(authority.rfind('@') + 1) : server) +
           address.substr(end);
}

// Whether data from the address `from` may be sent to the address `to` without asking the user. Both
// addresses must have the same server. If `from` is encrypted, `to` must be encrypted, too.
inline bool IsSameServer(const std::string& from, const std::string& to) {
    const auto isEncrypted = [](const std::string& address) {
        return InLowerCase(address).starts_with("https:");
    };
    const std::string server = ServerOf(from);
    return !server.empty() && server == ServerOf(to) && (isEncrypted(to) || !isEncrypted(from));
}

// An environment variable that the browser sets when it opens a downloaded file with another program. It
// contains the file's drive path, a blank, and the address of the download.
inline constexpr char kDownloadVariable[] = "VELLIXA_DOWNLOAD";

} // namespace platform
