/*
 * Translates job settings to driver data and back, and looks up drivers and papers by name or
 * number. A paper number is either an index into the table or a width and height packed together,
 * and PaperOf understands both. Encode writes a fixed sequence of words, and Decode reads them by
 * position, so the two must change together. Decode replaces missing or invalid values by defaults
 * instead of failing.
 */
#include "platform/spooler/settings.h"

#include "platform/control/bytes.h"

#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <strings.h>

namespace platform::spooler {

namespace {

// Driver data contains the index of a paper size in this list, so new sizes must be added at the end.
constexpr Paper kPapers[] = {
    {"A4", 595, 842},      {"Letter", 612, 792},   {"A3", 842, 1191},       {"A5", 420, 595},
    {"Legal", 612, 1008},  {"Tabloid", 792, 1224}, {"Executive", 522, 756}, {"A6", 298, 420},
    {"B5", 516, 729},      {"4x6", 288, 432},      {"A2", 1191, 1684},      {"A1", 1684, 2384},
    {"A0", 2384, 3370},    {"SRA3", 907, 1276},    {"EnvDL", 312, 624},     {"Env10", 297, 684},
    {"EnvC6", 323, 459},   {"EnvC5", 459, 649},    {"EnvC4", 649, 918},     {"B4", 729, 1032},
    {"SRA4", 638, 907},    {"13x19", 936, 1368},   {"5x7", 360, 504},       {"AnsiC", 1224, 1584},
    {"AnsiD", 1584, 2448}, {"AnsiE", 2448, 3168},  {"ARCHC", 1296, 1728},   {"ARCHD", 1728, 2592},
    {"ARCHE", 2592, 3456}};
// These are indexes into kPapers, and must match its first two entries.
constexpr size_t kA4 = 0, kLetter = 1;
// Counts the length word too, so the first word that Encode writes is 5 * 4 = 20.
constexpr int32_t kWords = 5;

size_t PaperOfLocale() {
    for (const char* variable : {"LC_ALL", "LC_PAPER", "LANG"}) {
        const char* value = getenv(variable);
        if (!value || !*value) continue;
        for (const char* country : {"_US", "_CA", "_MX", "_PH", "_CL", "_CO", "_VE"})
            if (std::string_view(value).find(country) != std::string_view::npos) return kLetter;
        // The first variable that is set decides, even if it names none of these countries. With
        // LC_ALL=de_DE.UTF-8 and LANG=en_US.UTF-8, the result is A4.
        break;
    }
    return kA4;
}

} // namespace

// "pscript.Any" finds the same driver as "PSCRIPT". The position in kDriverNames becomes the
// Driver value, so both must have the same order.
std::optional<Driver> FindDriver(std::string_view name) {
    const std::string driver(name.substr(0, name.find('.')));
    if (driver.empty()) return Driver::PostScript;
    for (size_t i = 0; i < std::size(kDriverNames); i++)
        if (strcasecmp(driver.c_str(), kDriverNames[i]) == 0) return Driver(i);
    return std::nullopt;
}

std::span<const Paper> Papers() { return kPapers; }

std::optional<size_t> OtherPaper(int32_t width, int32_t height) {
    constexpr int32_t kLongest = 14'400; // 200 inches
    if (std::min(width, height) < 1 || std::max(width, height) > kLongest) return std::nullopt;
    // 100 x 200 points become 100 * 65536 + 200 = 6553800. As the width is at least 1, the number
    // is above 65535 and cannot be mistaken for an index into the table. The limit also keeps it
    // within an int32_t, as Encode requires.
    return size_t(width) << 16 | size_t(height);
}

Paper PaperOf(size_t number) {
    if (number < std::size(kPapers)) return kPapers[number];
    return {"Custom", int32_t(number >> 16), int32_t(number & 0xFFFF)};
}

// A packed number goes to the end, so each paper of the table stays at the position equal to its
// number.
std::vector<size_t> PapersWith(size_t current) {
    std::vector<size_t> numbers(std::size(kPapers));
    std::iota(numbers.begin(), numbers.end(), 0);
    if (current >= numbers.size()) numbers.push_back(current);
    return numbers;
}

DRIVDATA Encode(const Settings& settings) {
    DRIVDATA data;
    for (const int32_t word :
         {kWords * 4, int32_t(settings.paper), settings.resolution, settings.copies, settings.scaling})
        for (const char byte : Bytes(uint32_t(word), 4)) data.push_back(uint8_t(byte));
    return data;
}

DRIVDATA EncodePaper(size_t paper) {
    DRIVDATA data = Encode({paper});
    // Decode uses its defaults for the words that are cut off here.
    data.resize(kPaperData);
    return data;
}

Settings Decode(const DRIVDATA& data) {
    const auto word = [&](size_t index, uint32_t least, uint32_t most, int32_t standard) {
        if (data.size() < (index + 1) * 4) return standard;
        const uint64_t value = FromBytes(std::span(data).subspan(index * 4, 4));
        // The comparison is unsigned, so a stored -1 reads as 4294967295 and gives the default.
        return value >= least && value <= most ? int32_t(value) : standard;
    };
    Settings settings = {size_t(word(1, 0, INT32_MAX, int32_t(PaperOfLocale())))};
    const Paper paper = settings.GetPaper();
    // A number such as 40 is neither in the table nor a packed size: it unpacks to a width of 0,
    // and the locale's paper replaces it.
    if (settings.paper >= std::size(kPapers) && !OtherPaper(paper.width, paper.height))
        settings.paper = PaperOfLocale();
    const int32_t resolution = word(2, 0, INT32_MAX, 0);
    if (std::ranges::count(kResolutions, resolution)) settings.resolution = resolution;
    settings.copies = word(3, 1, kMostCopies, settings.copies);
    settings.scaling = word(4, kLeastScaling, kMostScaling, settings.scaling);
    return settings;
}

} // namespace platform::spooler
