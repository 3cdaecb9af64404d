/*
 * Checks the limit of the frame stack, the top handler and the numbering of registered texts.
 */
#include "support/error.h"

#include <gtest/gtest.h>

#include <functional>

TEST(Errors, FrameStackHolds300) {
    // Starts at 1 for the frame of the outermost RTTry below. The run that counts 301 cannot push
    // its frame, and RTTry raises this error before its try block, so the run that counted 300
    // catches it.
    int pushes = 1;
    int caughtBy = 0;
    std::function<void()> nest = [&] {
        int frame = ++pushes;
        if (RTErrorCode error = RTTry(nest)) {
            caughtBy = frame;
            EXPECT_EQ(error, kErrorFramesFull);
            EXPECT_EQ(RTGetExceptionErrorCode(), kErrorFramesFull);
        }
    };
    EXPECT_EQ(RTTry(nest), 0u);
    EXPECT_EQ(pushes, 301);
    EXPECT_EQ(caughtBy, 300);
}

TEST(Errors, WithoutFrameGoesToTopHandler) {
    static RTErrorCode seen = 0;
    RTTopHandler old = RTSetTopHandler([](RTErrorCode code) { seen = code; });
    RTRaise(kErrorNameTaken); // returns, because the handler does
    EXPECT_EQ(seen, kErrorNameTaken);
    RTSetTopHandler(old);
}

TEST(Errors, RegisteredTextsKeepTheirNumbers) {
    RTErrorCode first = RTRegisterErrorString(kSeverityContent, "first");
    for (int i = 1; i < 20; i++) RTRegisterErrorString(kSeverityError, "more");
    // Severity 2 and area 12. The low bits are masked out, since they depend on how many texts
    // were registered before.
    EXPECT_EQ(first & ~0xFFFFu, 0x200C0000u);
    EXPECT_STREQ(RTGetRegisteredErrorString(first), "first");
    EXPECT_STREQ(RTGetRegisteredErrorString(first + 19), "more");
    EXPECT_EQ(RTGetRegisteredErrorString(first + 20), nullptr);

    char text[4] = "abc";
    EXPECT_EQ(RTGetErrorString(first, text, sizeof text), nullptr);
    EXPECT_STREQ(text, "");
}
