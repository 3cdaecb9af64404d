// The two drivers, their paper sizes, and the settings that driver data holds.
// Internal to platform/spooler.
#pragma once

#include "platform/spooler/spooler.h"

#include <optional>
#include <span>
#include <string_view>

namespace platform::spooler {

enum class Driver { PostScript, Raster };
inline constexpr const char* kDriverNames[] = {"PSCRIPT", "RASTER"};

// Finds a driver by a name such as "DRIVER" or "DRIVER.device". An empty name stands for the PostScript
// driver.
std::optional<Driver> FindDriver(std::string_view name);

struct Paper {
    const char* name;      // as the host's print system knows it
    int32_t width, height; // points
};
std::span<const Paper> Papers();

// Settings contain a paper as a number. This is an index in Papers(), or the value of OtherPaper for a size
// that Papers() does not contain. A printer of the host can be set up for such a size, for example a label.
// OtherPaper returns nullopt if the size is not possible.
std::optional<size_t> OtherPaper(int32_t width, int32_t height);
Paper PaperOf(size_t number);
// Returns the numbers of all papers in Papers(), and also `current` if it is the number of another size.
std::vector<size_t> PapersWith(size_t current);

constexpr int32_t Millimeters(int32_t points) { return (points * 254 + 360) / 720; }

inline constexpr int32_t kResolutions[] = {150, 300, 600};
inline constexpr int32_t kMostCopies = 1000, kLeastScaling = 10, kMostScaling = 400;

struct Settings {
    size_t paper;             // the number of the paper
    int32_t resolution = 300; // dots per inch
    int32_t copies = 1;
    int32_t scaling = 100;

    Paper GetPaper() const { return PaperOf(paper); }
    int32_t Pixels(int32_t points) const { return (points * resolution + 36) / 72; }
};

// Encode converts settings to driver data, and Decode converts them back. The data consists of five
// little-endian words of 32 bits: its size, and the fields of Settings. A field that is missing or out of
// range gets its default, which for the paper depends on the user's locale.
DRIVDATA Encode(const Settings& settings);
Settings Decode(const DRIVDATA& data);

// Returns driver data that sets only the paper, so that all other settings get their defaults. The queue of a
// host's printer has such data until the user saves settings for the printer. If the printer's paper is not
// known, the queue has no driver data until then.
DRIVDATA EncodePaper(size_t paper);
inline constexpr int kPaperData = 8; // the size of such data in bytes

} // namespace platform::spooler
