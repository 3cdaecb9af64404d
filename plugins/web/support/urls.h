// Splits URLs, and resolves relative ones.
//
//     http://host/a/b.pdf?x#y     scheme "http:", authority "//host", path "/a/b.pdf", tail "?x#y"
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Each takes its part out of the URL and returns it; empty when there is none.
std::string PlugSupSplitScheme(std::string* url); // in lower case
std::string PlugSupSplitAuthority(std::string* url);
std::string PlugSupSplitTail(std::string* url);

// Blanks, control bytes, bytes above 126 and "%" become %xx. What is escaped already stays, and so
// does a URL that begins with "file:".
std::string PlugSupEscapeURL(std::string_view url);

bool PlugSupIsDosFileURL(std::string_view url); // such as file:C:\A\B.PDF

// Removes "/./", and "/../" with the segment before it, from a path or from the path of a URL.
std::string PlugSupNormalizeDots(std::string_view url);

// An empty base is none. The results are escaped. Nothing when neither names a host.
std::optional<std::string> PlugSupResolveURL(std::string_view url, std::string_view base);
std::string PlugSupRelativeURL(std::string_view target, std::string_view base);
