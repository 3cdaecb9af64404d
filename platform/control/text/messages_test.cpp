/*
 * Checks message lookup with the built-in texts and then with a message file on drive C, and
 * checks that error details can be fetched just once.
 */
#include "platform/control/text/messages.h"

#include "platform/control/last_error.h"
#include "platform/control/processes/test_process.h"

#include <fstream>

namespace {

// An error comes back as its number in digits, so "317" below means a missing message and "2" a
// missing file.
std::string MessageOf(uint32_t number, const char* file = kSystemMessageFile) {
    std::string message;
    const APIRET error = DosGetMessage({"one", "%1"}, number, file, &message);
    return error ? std::to_string(error) : message;
}

TEST(Messages, ComeFromTheSystemOrFromAFile) {
    EXPECT_EQ(MessageOf(ERROR_NOT_READY), "SYS0021: The drive is not ready.\r\n");
    EXPECT_EQ(MessageOf(0)[0], 'Y');
    EXPECT_EQ(MessageOf(9999), "317");
    EXPECT_EQ(MessageOf(1, "OTHER.MSG"), "2");

    std::filesystem::create_directories(*platform::HostPath("C:\\OS2\\SYSTEM"));
    std::ofstream(*platform::HostPath("C:\\OS2\\SYSTEM\\OSO001.MSG"))
        << "x\nSYS0000: J N\r\nSYS0007: %2 %1 %3 %";
    EXPECT_EQ(MessageOf(0), "J N");
    // Inserts are not expanded again, so %2 becomes a literal %1. There is no third insert, so %3
    // stays.
    EXPECT_EQ(MessageOf(7), "SYS0007: %1 one %3 %\r\n");
    EXPECT_EQ(MessageOf(ERROR_NOT_READY), "SYS0021: The drive is not ready.\r\n");
}

TEST(Messages, TheLastErrorIsDescribedOnceAlsoAfterItsNumberWasTaken) {
    platform::SetLastError(0x1707);
    platform::TakeLastError();
    ERRINFO info;
    ASSERT_TRUE(WinGetErrorInfo(&info));
    EXPECT_TRUE(info.idError == 0x1707 && info.messages.size() == 2);
    EXPECT_FALSE(WinGetErrorInfo(&info));
}

} // namespace
