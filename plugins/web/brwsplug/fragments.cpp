#include "plugins/web/brwsplug/fragments.h"

// Removes the fragments from right to left, so that the leftmost one that names a destination wins.
brwsplug::Fragments brwsplug::CutFragments(std::string url) {
    Fragments cut;
    for (size_t at; (at = url.rfind('#')) != url.npos; url.resize(at)) {
        const std::string part = url.substr(at + 1);
        const size_t equals = part.find('=');
        if (equals == part.npos || part.starts_with("nameddest="))
            cut.destination = part.substr(equals + 1);
        else
            cut.auxiliary.emplace_back(part.substr(0, equals), part.substr(equals + 1));
    }
    cut.url = url;
    return cut;
}
