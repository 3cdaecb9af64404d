/*
 * Fetches a text through a getter, converts it for the screen, and then tidies its line breaks or
 * control characters.
 */
#include "viewer/base/host_text.h"

#include "docmodel/text/host_encoding.h"

namespace viewer {

static HostText Translated(TextGetter get, LumObj owner) {
    // The call without a buffer yields the length. The extra byte leaves room for a terminator.
    std::string stored(size_t(get(owner, nullptr, 0)) + 1, '\0');
    const int32_t length = get(owner, stored.data(), int32_t(stored.size()));
    HostText host;
    host.text.resize(size_t(PDXlateToHostEx(stored.data(), length, &host.encoding, nullptr, 0)));
    PDXlateToHostEx(stored.data(), length, nullptr, host.text.data(), int32_t(host.text.size()));
    return host;
}

HostText ReadHostText(TextGetter get, LumObj owner) {
    HostText host = Translated(get, owner);
    std::string text;
    char previous = 0;
    for (const char c : host.text) {
        // A line feed right after a carriage return is dropped, so "\r\n" and "\n" both become one
        // "\r".
        if (c == '\n' && previous != '\r') text += '\r';
        if (c != '\n' && c != '\0') text += c;
        previous = c;
    }
    host.text = std::move(text);
    return host;
}

HostText ReadHostTitle(TextGetter get, LumObj owner) {
    HostText host = Translated(get, owner);
    for (char& c : host.text)
        if (uint8_t(c) < ' ') c = ' ';
    return host;
}

} // namespace viewer
