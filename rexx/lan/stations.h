// Decodes the answer to the NetBIOS command FIND.NAME. It contains the LAN header of each station that has
// the requested name.
// Internal to rexx/lan.
#pragma once

#include <string>
#include <vector>

namespace lan {

struct Station {
    std::string address; // twelve hexadecimal digits
    std::string route;   // the rings and bridges to the station, "S001 B1 S002"; empty on the same ring
};

// Returns the stations in an answer to FIND.NAME. Omits the last station if its data is incomplete.
std::vector<Station> StationsIn(std::string_view answer);

} // namespace lan
