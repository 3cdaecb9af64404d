// The answer to the NetBIOS command FIND.NAME: the LAN header of each station that has the name.
// Internal to rexx/lan.
#pragma once

#include <string>
#include <vector>

namespace lan {

struct Station {
    std::string address; // twelve hexadecimal digits
    std::string route;   // rings and the bridges between them, "S001 B1 S002"; empty on the own ring
};

// As many as the answer counts and holds.
std::vector<Station> StationsIn(std::string_view answer);

} // namespace lan
