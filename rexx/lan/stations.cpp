#include "rexx/lan/stations.h"

#include "platform/control/bytes.h"
#include "platform/network/messages.h"

#include <algorithm>

namespace lan {

namespace {

using namespace platform::network;
using platform::NumberAt;

constexpr size_t kSourceAt = 9, kRoutingAt = 15, kDesignatorsAt = 17;
constexpr uint8_t kHasRoute = 0x80, kRoutingLength = 0x1F;

std::string Digits(unsigned number, int count) {
    std::string digits;
    while (count-- > 0) digits += "0123456789ABCDEF"[number >> count * 4 & 15];
    return digits;
}

Station StationIn(std::string_view header) {
    const auto byte = [&](size_t at) { return unsigned(uint8_t(header[at])); };
    Station station;
    for (size_t at = kSourceAt; at < kRoutingAt; at++)
        station.address += Digits(at == kSourceAt ? byte(at) & ~kHasRoute : byte(at), 2);

    // A route designator has twelve bits for the number of a ring, and four for that of the bridge after it.
    const size_t end =
        byte(0) < kRoutingAt ? 0 : std::min(header.size(), kRoutingAt + (byte(kRoutingAt) & kRoutingLength));
    for (size_t at = kDesignatorsAt; at < end; at += 2) {
        station.route += 'S' + Digits(byte(at) << 4 | byte(at + 1) >> 4, 3);
        if (at + 2 < end) station.route += " B" + Digits(byte(at + 1), 1) + ' ';
    }
    return station;
}

} // namespace

std::vector<Station> StationsIn(std::string_view answer) {
    std::vector<Station> stations;
    const size_t count = NumberAt(answer, 0, 2).value_or(0);
    for (size_t at = kFindNameHeaderBytes; stations.size() < count && at + kLanHeaderBytes <= answer.size();
         at += kLanHeaderBytes)
        stations.push_back(StationIn(answer.substr(at, kLanHeaderBytes)));
    return stations;
}

} // namespace lan
