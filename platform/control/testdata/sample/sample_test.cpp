/*
 * Calls the sample module's exported function directly and checks two sizes.
 */
#include "platform/control/modules/modules.h"

#include <gtest/gtest.h>

VELX_API int SampleLength(int identifier);

TEST(Sample, FindsItsResourcesWithoutBeingAModule) {
    EXPECT_EQ(SampleLength(1), 6);
    EXPECT_EQ(SampleLength(3), 0);
}
