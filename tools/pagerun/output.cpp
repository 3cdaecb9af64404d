#include "tools/pagerun/output.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <string_view>
#include <unistd.h>

namespace {

constexpr std::string_view kReplacement = "\uFFFD";

// The length of the character that begins a text: 0 if it is not complete yet, negative if it is to be
// replaced.
int LengthOf(std::string_view text) {
    const auto byte = [=](size_t i) { return uint8_t(text[i]); };
    if (byte(0) == '\n' || byte(0) == '\t' || (byte(0) >= ' ' && byte(0) < 0x7F)) return 1;
    if (byte(0) == '\r') return text.size() < 2 ? 0 : byte(1) == '\n' ? 2 : -1;
    if (byte(0) < 0xC2 || byte(0) > 0xF4) return -1;
    const int length = std::countl_one(byte(0));
    for (size_t i = 1; int(i) < length; i++) {
        if (i == text.size()) return 0;
        if ((byte(i) & 0xC0) != 0x80) return -1;
        const int start = byte(0) << 8 | byte(1);
        if (start >= 0xC280 && start < 0xC2A0) return -2; // control characters, too
        // Forms that are longer than needed, surrogates, and what is beyond Unicode.
        if ((start >= 0xE080 && start < 0xE0A0) || (start >= 0xEDA0 && start < 0xEE00) ||
            (start >= 0xF080 && start < 0xF090) || start >= 0xF490)
            return -1;
    }
    return length;
}

struct Output {
    int descriptor;
    std::string rest = {}; // of a character that is not complete yet

    // Returns 0 for an error, as such streams do.
    static ssize_t Write(void* cookie, const char* bytes, size_t count) {
        auto& output = *static_cast<Output*>(cookie);
        const std::string all = output.rest.append(bytes, count);
        std::string clean;
        size_t at = 0;
        for (int length; at < all.size(); at += size_t(std::abs(length))) {
            length = LengthOf(std::string_view(all).substr(at));
            if (length == 0) break;
            clean += length < 0 ? kReplacement : std::string_view(all).substr(at, size_t(length));
        }
        output.rest = all.substr(at);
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
    static Output out{STDOUT_FILENO}, errors{STDERR_FILENO};
    stdout = Guarded(&out, isatty(STDOUT_FILENO) ? _IOLBF : _IOFBF);
    stderr = Guarded(&errors, _IOLBF);
}

std::string OneLine(std::string utf8) {
    for (char& c : utf8)
        if (uint8_t(c) < ' ') c = ' ';
    return utf8;
}
