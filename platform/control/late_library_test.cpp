/*
 * Checks that a missing library does no harm until one of its functions is called, which then ends
 * the process with code 127.
 */
#include "platform/control/late_library.h"

#include <gtest/gtest.h>

extern "C" double cbrt(double) noexcept;
extern "C" void Nowhere();

namespace late {

constinit platform::LateLibrary maths("libm.so.6"), missing("libnothing.so.0");
LATE_FUNCTION(maths, cbrt);
LATE_FUNCTION(missing, Nowhere);

TEST(LateLibrary, IsNeededOnlyWhenItIsCalled) {
    EXPECT_DOUBLE_EQ(cbrt(27), 3);
    EXPECT_EXIT(Nowhere(), testing::ExitedWithCode(127), "libnothing.so.0");
}

} // namespace late
