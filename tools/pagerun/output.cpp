#include "tools/pagerun/output.h"

#include "platform/control/text/terminal_text.h"

#include <algorithm>
#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <unistd.h>

namespace {

struct Output {
    int descriptor;
    std::string rest = {}; // the beginning of an incomplete character

    // Writes bytes to the terminal, without the control characters that could affect it. Returns 0 after an
    // error, as fopencookie requires.
    static ssize_t Write(void* cookie, const char* bytes, size_t count) {
        auto& output = *static_cast<Output*>(cookie);
        output.rest.append(bytes, count);
        const std::string clean = platform::TakeTerminalText(&output.rest);
        for (size_t done = 0; done < clean.size();) {
            const ssize_t written = write(output.descriptor, clean.data() + done, clean.size() - done);
            if (written < 0 && errno != EINTR) return 0;
            done += size_t(std::max<ssize_t>(written, 0));
        }
        return ssize_t(count);
    }
};

FILE* Guarded(Output* output, int buffering) {
    FILE* file = fopencookie(output, "w", {nullptr, Output::Write, nullptr, nullptr});
    setvbuf(file, nullptr, buffering, BUFSIZ);
    return file;
}

} // namespace

void GuardOutput() {
    // These objects are never destroyed, because the C library writes the last text only after all
    // destructors have run.
    static auto &out = *new Output{STDOUT_FILENO}, &errors = *new Output{STDERR_FILENO};
    stdout = Guarded(&out, isatty(STDOUT_FILENO) ? _IOLBF : _IOFBF);
    stderr = Guarded(&errors, _IOLBF);
}

std::string OneLine(std::string utf8) {
    for (char& c : utf8)
        if (uint8_t(c) < ' ') c = ' ';
    return utf8;
}
