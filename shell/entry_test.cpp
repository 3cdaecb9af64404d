#include "shell/test_viewer.h"

TEST_F(ViewerTest, ShowsAPage) {
    OpenPages({"1 0 0 rg 0 0 200 200 re f"});
    EXPECT_EQ(Pixel(Middle(ViewOfType("UIPageView"))), 0xFF0000u);
}
