#include "platform/windows/host/screen_saver.h"

#include "platform/control/descriptor.h"
#include "platform/windows/host/late_sdl.h"

#include <gtest/gtest.h>

#include <cstddef>
#include <cstdlib>
#include <string>
#include <sys/socket.h>
#include <sys/un.h>
#include <unistd.h>

// If Hold waited for the answer of the message bus, this test would not end.
TEST(ScreenSaver, AsksAMessageBusThatHangsWithoutWaitingForIt) {
    if (!platform::sdl.Load()) GTEST_SKIP() << platform::LateLibraryProblem();
    const std::string name = "vellixa-bus-" + std::to_string(getpid());
    sockaddr_un address = {.sun_family = AF_UNIX, .sun_path = {}};
    name.copy(address.sun_path + 1, name.size()); // the null in front of the name means that there is no file
    const platform::Descriptor bus(socket(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0));
    const auto size = socklen_t(offsetof(sockaddr_un, sun_path) + 1 + name.size());
    ASSERT_EQ(bind(*bus, reinterpret_cast<const sockaddr*>(&address), size), 0);
    ASSERT_EQ(listen(*bus, 1), 0);
    setenv("DBUS_SESSION_BUS_ADDRESS", ("unix:abstract=" + name).c_str(), true);

    platform::ScreenSaver screenSaver;
    screenSaver.Hold(true, nullptr);
    const platform::Descriptor service(accept4(*bus, nullptr, nullptr, SOCK_CLOEXEC));
    char first = 1; // the first byte of each connection to a message bus is 0
    EXPECT_EQ(read(*service, &first, 1), 1);
    EXPECT_EQ(first, 0);
    screenSaver.Hold(false, nullptr);
}
