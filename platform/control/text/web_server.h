// The servers of web addresses.
#pragma once

#include <algorithm>
#include <string>

namespace platform {

inline std::string InLowerCase(std::string text) {
    std::ranges::transform(text, text.begin(),
                           [](char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; });
    return text;
}

// The host and port of an address. Empty if it has none, or if anything else could make it misleading.
inline std::string ServerOf(const std::string& anyCase) {
    const std::string address = InLowerCase(anyCase);
    const size_t scheme = address.find("://");
    if (scheme == address.npos) return "";
    std::string server = address.substr(scheme + 3);
    server.resize(std::min(server.size(), server.find_first_of("/?#")));
    if (server.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789-._:[]") != server.npos) return "";
    const std::string usualPort = address.starts_with("https:") ? ":443" : ":80";
    if (server.ends_with(usualPort)) server.resize(server.size() - usualPort.size());
    return server;
}

// Whether data that belongs to one address may go to the other without a question. From an encrypted one it
// goes only to another encrypted one.
inline bool IsSameServer(const std::string& from, const std::string& to) {
    const auto isEncrypted = [](const std::string& address) {
        return InLowerCase(address).starts_with("https:");
    };
    const std::string server = ServerOf(from);
    return !server.empty() && server == ServerOf(to) && (isEncrypted(to) || !isEncrypted(from));
}

} // namespace platform
