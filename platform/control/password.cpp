#include "platform/control/password.h"

#include <cstdio>
#include <termios.h>
#include <unistd.h>

std::string platform::ReadPassword() {
    termios before = {};
    const bool isTerminal = tcgetattr(STDIN_FILENO, &before) == 0;
    if (isTerminal) {
        termios silent = before;
        silent.c_lflag = (silent.c_lflag & ~tcflag_t(ECHO | ISIG)) | ECHONL;
        tcsetattr(STDIN_FILENO, TCSAFLUSH, &silent);
        fputs("Password: ", stderr);
    }
    std::string line;
    for (char c; read(STDIN_FILENO, &c, 1) == 1 && c != '\n';) line += c;
    if (isTerminal) tcsetattr(STDIN_FILENO, TCSANOW, &before);
    return line;
}
