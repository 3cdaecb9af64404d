/*
 * Checks loading on demand with the host's mathematics library and with a library that should not
 * exist.
 */
#include "platform/control/modules/late_library.h"

#include <gtest/gtest.h>

// LATE_FUNCTION takes the type from a global declaration.
extern "C" double cbrt(double) noexcept;

namespace late {

constinit platform::LateLibrary maths("libm.so.6"), missing("libnothing.so.0");
LATE_FUNCTION(maths, cbrt);

TEST(LateLibrary, IsNeededOnlyWhenItIsCalled) {
    ASSERT_TRUE(maths.Load());
    EXPECT_DOUBLE_EQ(cbrt(27), 3);
    EXPECT_FALSE(missing.Load());
    EXPECT_TRUE(platform::LateLibraryProblem().starts_with("libnothing.so.0"));
}

} // namespace late
