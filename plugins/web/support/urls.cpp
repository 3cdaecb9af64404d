/*
 * Takes URLs apart, resolves them against a base, makes them relative, and escapes or normalizes
 * them. Parts calls the three split functions, each of which removes its piece from the text, so
 * that the path is what remains. PlugSupResolveURL and PlugSupRelativeURL exchange or drop parts
 * of the target and then join them in the original order, escaping the result. Bases that are DOS
 * files use backslashes in their paths and need no host.
 */
#include "plugins/web/support/urls.h"

#include <algorithm>
#include <cctype>
#include <cstdint>

namespace {

// Scheme, authority, path and tail in this order give the URL again, except that the scheme is in
// lower case.
struct Parts {
    explicit Parts(std::string_view url) : path(url) {
        // Query and fragment are removed first, because a ":" or "/" in them does not belong to the scheme or
        // host.
        tail = PlugSupSplitTail(&path);
        scheme = PlugSupSplitScheme(&path);
        authority = PlugSupSplitAuthority(&path);
    }
    std::string scheme, authority, path, tail;
};

std::string TakeFront(std::string* text, size_t count) {
    // A count of npos takes the whole text, as for "//host" without a path.
    std::string front = text->substr(0, count);
    text->erase(0, count);
    return front;
}

void CutAtLast(std::string* path, char separator) {
    if (const size_t at = path->rfind(separator); at != path->npos) path->resize(at);
}

std::string JoinPaths(std::string base, std::string_view relative, char separator) {
    // Drops the file name of the base; each "../" then drops one directory more. "/a/b/c.pdf" with
    // "../x.pdf" becomes "/a/b", "/a" and finally "/a/x.pdf". When no separator is left, further
    // "../" change nothing.
    CutAtLast(&base, separator);
    while (relative.starts_with("./") || relative.starts_with("../")) {
        if (relative[1] == '.') CutAtLast(&base, separator);
        relative.remove_prefix(relative.find('/') + 1);
    }
    std::string rest(relative);
    std::ranges::replace(rest, '/', separator);
    return base + separator + rest;
}

bool BeginsWithEscape(std::string_view text) {
    // isxdigit is undefined for negative values, hence the casts.
    return text.size() >= 3 && text[0] == '%' && std::isxdigit(uint8_t(text[1])) &&
           std::isxdigit(uint8_t(text[2]));
}

// Returns the offset of the path in a URL with a host, such as http://host/path, or 0 for any other text.
size_t StartOfPath(std::string_view url) {
    const size_t slash = url.find('/');
    if (slash == url.npos || !url.substr(slash).starts_with("//")) return 0;
    // In "a//b" the two slashes belong to a path, not to a host.
    if (slash > 0 && url[slash - 1] != ':') return 0;
    return std::min(url.find('/', slash + 2), url.size());
}

} // namespace

std::string PlugSupSplitScheme(std::string* url) {
    const size_t colon = url->find(':');
    // A colon behind a slash is part of the path, as in "a/b:c".
    if (colon == url->npos || url->find('/') < colon) return "";
    std::string scheme = TakeFront(url, colon + 1);
    for (char& c : scheme) c = char(std::tolower(uint8_t(c)));
    return scheme;
}

std::string PlugSupSplitAuthority(std::string* url) {
    return url->starts_with("//") ? TakeFront(url, url->find('/', 2)) : "";
}

std::string PlugSupSplitTail(std::string* url) {
    const size_t at = std::min(url->find_first_of(";?#"), url->size());
    std::string tail = url->substr(at);
    url->resize(at);
    return tail;
}

std::string PlugSupEscapeURL(std::string_view url) {
    if (url.starts_with("file:")) return std::string(url);
    constexpr char kDigits[] = "0123456789abcdef";
    std::string escaped;
    for (; !url.empty(); url.remove_prefix(1)) {
        const uint8_t byte = uint8_t(url[0]);
        // Leaving existing escapes alone means that escaping a URL twice gives the same result as
        // escaping it once.
        if (byte <= ' ' || byte > '~' || (byte == '%' && !BeginsWithEscape(url)))
            escaped += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
        else
            escaped += url[0];
    }
    return escaped;
}

bool PlugSupIsDosFileURL(std::string_view url) {
    return url.starts_with("file:") && url.find("///") == url.npos;
}

std::string PlugSupNormalizeDots(std::string_view url) {
    const size_t end = std::min(url.find_first_of("?#"), url.size());
    const size_t start = StartOfPath(url.substr(0, end));
    std::string path;
    for (std::string_view rest = url.substr(start, end - start); !rest.empty();) {
        // Leaves the last slash of "/../" to begin the next segment. In "/a/b/../c" the path so
        // far, "/a/b", shrinks to "/a", and "/c" follows.
        if (rest.starts_with("/../")) {
            const size_t slash = path.rfind('/');
            path.resize(slash == path.npos ? 0 : slash);
            rest.remove_prefix(3);
        } else if (rest.starts_with("/./")) {
            rest.remove_prefix(2);
        } else {
            path += rest[0];
            rest.remove_prefix(1);
        }
    }
    return std::string(url.substr(0, start)).append(path).append(url.substr(end));
}

std::optional<std::string> PlugSupResolveURL(std::string_view url, std::string_view base) {
    Parts target(url);
    // The scheme is compared in lower case, but the link is returned as it was written.
    if (target.scheme == "mailto:") return std::string(url);
    const Parts from(base);
    const bool dos = PlugSupIsDosFileURL(base);
    if (target.scheme.empty()) target.scheme = from.scheme.empty() ? "http:" : from.scheme;
    if (target.authority.empty() && target.path.empty()) { // "?page=2" or "#end" refers to the base itself
        target.path = from.path;
        if (!target.tail.starts_with('?')) target.tail.insert(0, from.tail, 0, from.tail.find('#'));
    } else if (!base.empty() && !target.path.empty() && target.path[0] != '/') {
        target.path = JoinPaths(from.path, target.path, dos ? '\\' : '/');
    }
    if (target.authority.empty()) target.authority = from.authority;
    if (target.authority.empty() && !dos) return std::nullopt;
    return PlugSupEscapeURL(target.scheme + target.authority + target.path + target.tail);
}

std::string PlugSupRelativeURL(std::string_view target, std::string_view base) {
    if (base.empty()) return std::string(target);
    Parts to(target), from(base);
    // An empty scheme now means "same as the base", so a target on another host comes out as
    // "//g/a/c".
    if (to.scheme == from.scheme) to.scheme.clear();
    // A relative path can't lead to another server.
    if (!to.scheme.empty() || to.authority != from.authority)
        return PlugSupEscapeURL(to.scheme + to.authority + to.path + to.tail);

    const auto same = size_t(std::ranges::mismatch(to.path, from.path).in1 - to.path.begin());
    // Goes back to the last slash that both paths share, so that no segment is split. For
    // "/a/bb/c" and "/a/b/c", `same` is 4 and `shared` is 3. The test for 0 keeps `same - 1` from
    // wrapping around.
    const size_t shared = same ? to.path.rfind('/', same - 1) + 1 : 0;
    // Each slash left in the base is one directory to climb.
    std::string relative;
    for (char c : from.path.substr(shared))
        if (c == '/') relative += "../";
    return PlugSupEscapeURL(relative + to.path.substr(shared) + to.tail);
}
