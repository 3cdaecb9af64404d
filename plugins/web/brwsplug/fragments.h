// The fragments of a document's URL, each introduced by "#":
//
//     a.pdf#chapter2    a.pdf#nameddest=chapter2    a.pdf#xml=http://host/hits.txt#chapter2
#pragma once

#include <optional>
#include <string>
#include <vector>

namespace brwsplug {

struct Fragments {
    std::string url; // without them
    std::optional<std::string> destination;
    std::vector<std::pair<std::string, std::string>> auxiliary; // the type and the URL of further data
};

Fragments CutFragments(std::string url);

} // namespace brwsplug
