// logon: runs a program as another user of the LAN service. See docs/lan.md.
#include "platform/control/files/shown_names.h"
#include "platform/control/help.h"
#include "platform/control/password.h"
#include "platform/control/text/code_page.h"
#include "platform/network/accounts.h"

#include <csignal>
#include <cstdio>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr int kWrongUse = 2, kRefused = 125, kNotStarted = 127, kBySignal = 128;

const char* Reason(APIRET code) {
    using namespace platform::network;
    switch (code) {
    case ERROR_ACCESS_DENIED: return "the user name or the password is wrong";
    case NERR_AccountExpired: return "the account is disabled or has expired";
    case NERR_InvalidWorkstation: return "the account may not be used on this computer";
    case NERR_InvalidLogonHours: return "the account may not be used at this time";
    case NERR_PasswordExpired: return "the password has expired, and an administrator must set a new one";
    default: return "the LAN service reports an error";
    }
}

int Run(char** words) {
    pid_t child;
    if (posix_spawnp(&child, words[0], nullptr, nullptr, words, environ) != 0) {
        fprintf(stderr, "logon: cannot start %s\n", words[0]);
        return kNotStarted;
    }
    signal(SIGINT, SIG_IGN); // The program decides whether Ctrl+C ends it.
    int status = 0;
    waitpid(child, &status, 0);
    return WIFEXITED(status) ? WEXITSTATUS(status) : kBySignal + WTERMSIG(status);
}

} // namespace

int main(int count, char** words) {
    if (platform::AnswersHelp(count, words)) return 0;
    if (count < 3) return platform::PrintHelp(stderr), kWrongUse;
    const std::string password = platform::TextShownAs(platform::ReadPassword());
    if (const APIRET code = platform::network::NetLogon(platform::FromUtf8(words[1]), password)) {
        fprintf(stderr, "logon: %s cannot log on: %s (%u)\n", words[1], Reason(code), code);
        return kRefused;
    }
    const int exitCode = Run(words + 2);
    platform::network::NetLogoff();
    return exitCode;
}
