// Splits URLs, and resolves relative ones.
//
//     http://host/a/b.pdf?x#y     scheme "http:", authority "//host", path "/a/b.pdf", tail "?x#y"
#pragma once

#include <optional>
#include <string>
#include <string_view>

// These functions remove a part from the URL and return it, or an empty string if there is none. They must be
// called in this order: PlugSupSplitTail, PlugSupSplitScheme, PlugSupSplitAuthority.
std::string PlugSupSplitScheme(std::string* url); // in lower case
std::string PlugSupSplitAuthority(std::string* url);
std::string PlugSupSplitTail(std::string* url);

// Escapes blanks, control bytes, bytes above 126 and "%" as %xx, except in existing escapes. A URL that
// begins with "file:" is returned unchanged.
std::string PlugSupEscapeURL(std::string_view url);

bool PlugSupIsDosFileURL(std::string_view url); // such as file:C:\A\B.PDF

// Removes "/./", and "/../" with the segment before it, from a path or from the path of a URL.
std::string PlugSupNormalizeDots(std::string_view url);

// Makes `url` absolute, and escapes it. Returns an e-mail link unchanged. Returns nothing if `url` and `base`
// both lack a host. But if `base` is a file such as file:C:\A\B.PDF, no host is needed.
std::optional<std::string> PlugSupResolveURL(std::string_view url, std::string_view base);
// Returns the relative URL from `base` to `target`, or `target` itself if `base` is empty or has another
// scheme. Escapes the result, unless `base` is empty.
std::string PlugSupRelativeURL(std::string_view target, std::string_view base);
