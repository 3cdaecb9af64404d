/*
 * Runs both queries on small files in a temporary folder that imitate those of the host, so the
 * results do not depend on the machine's hardware. Each test gets a new folder, which is removed
 * afterwards. One check also reads the host's real processor times.
 */
#include "platform/control/meters/meters.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <map>

namespace platform {
namespace {

namespace fs = std::filesystem;

class Meters : public testing::Test {
protected:
    // mkdtemp replaces the six X characters in place, so afterwards `folder` holds the real name.
    void SetUp() override { ASSERT_TRUE(mkdtemp(folder.data())); }
    void TearDown() override { fs::remove_all(folder); }

    // The keys are paths such as "AC/type". The old tree is removed first, so that no supply of an
    // earlier call remains. An empty map creates no folder at all, which tests the case that it
    // cannot be opened.
    std::optional<PowerStatus> PowerOf(const std::map<std::string, std::string>& files) {
        const fs::path top = folder + "/supplies";
        fs::remove_all(top);
        for (const auto& [name, text] : files) {
            fs::create_directories((top / name).parent_path());
            std::ofstream(top / name) << text << '\n';
        }
        return QueryPower(top);
    }

    std::string folder = fs::temp_directory_path() / "metersXXXXXX";
};

TEST_F(Meters, ProcessorsAreReadWithoutTheirSum) {
    const std::string file = folder + "/stat";
    // The first line is the sum, "cpu1" is incomplete, the time of "cpu2" does not fit in 32 bits,
    // and "intr" ends the list. So two processors remain.
    std::ofstream(file) << "cpu  9 9 9 9 9 9 9\ncpu0 1 2 3 40 5 6 7 0 0 0\ncpu1 cut\n"
                           "cpu2 5000000000 0 0 1 0 0 0\nintr 1 2 3 4 5 6 7\n";
    const std::vector<ProcessorTimes> times = QueryProcessorTimes(file.c_str());
    ASSERT_EQ(times.size(), 2u);
    EXPECT_EQ(std::tuple(times[0].time, times[0].idle, times[0].busy, times[0].interrupt),
              std::tuple(64u, 45u, 6u, 13u));
    EXPECT_EQ(times[1].busy, 5'000'000'000u);
    EXPECT_FALSE(QueryProcessorTimes().empty());
}

TEST_F(Meters, OnlyTheMachinesOwnBatteriesCount) {
    EXPECT_FALSE(PowerOf({}));
    EXPECT_FALSE(PowerOf({{"AC/type", "Mains"}, {"mouse/type", "Battery"}, {"mouse/scope", "Device"}}));

    // The mean of 10 and 40 is 25, which is low, although one battery alone would be critical.
    auto power = PowerOf({{"AC/type", "Mains"},
                          {"AC/online", "0"},
                          {"A/type", "Battery"},
                          {"A/capacity", "10"},
                          {"B/type", "Battery"},
                          {"B/capacity", "40"}});
    ASSERT_TRUE(power);
    EXPECT_EQ(std::tuple(power->external, power->battery, power->percent),
              std::tuple(false, BatteryState::Low, 25));

    // Without a capacity, the level decides and the percentage stays empty.
    power = PowerOf({{"AC/online", "1"}, {"A/type", "Battery"}, {"A/capacity_level", "Critical"}});
    ASSERT_TRUE(power);
    EXPECT_EQ(std::tuple(power->external, power->battery, power->percent),
              std::tuple(true, BatteryState::Critical, std::nullopt));
}

} // namespace
} // namespace platform
