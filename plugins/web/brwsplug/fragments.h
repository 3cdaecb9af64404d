// Splits the URL of a document into its address and its fragments. Each fragment begins with "#":
//
//     a.pdf#chapter2    a.pdf#nameddest=chapter2    a.pdf#xml=http://host/hits.txt#chapter2
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace brwsplug {

struct Fragments {
    std::string url; // without the fragments
    std::optional<std::string> destination;
    std::vector<std::pair<std::string, std::string>> auxiliary; // types and URLs of additional data
};

Fragments CutFragments(std::string url);

} // namespace brwsplug
