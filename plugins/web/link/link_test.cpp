/*
 * Checks the bytes that leave the stubs and the malformed data that the decoders turn away. A stub
 * takes any function as its sender, so these tests need no window and no second process: one
 * sender encodes the event into a string, and another fails the test as soon as it is called. The
 * layout tests compare with bytes written out by hand, so a change on the wire shows even if the
 * encoder and the decoder still agree with each other.
 */
#include "plugins/web/link/print_request.h"
#include "plugins/web/link/protocol.h"

#include <gtest/gtest.h>

using namespace ewh;
using namespace std::string_literals;

namespace {

// Returns the bytes of the event that a stub sends in `call`.
template <class Stub, class Call> std::string Sent(Call call) {
    std::string bytes;
    Stub stub([&](EWHEvent event, std::string*) {
        // The string gets its full size first, because the event is encoded into existing space. A
        // byte that the encoder leaves out stays a question mark and spoils the comparison.
        bytes.assign(EWHEventSize(event), '?');
        return EWHEncodeEvent(event, bytes) ? 0 : kEWHFailed;
    });
    call(stub);
    return bytes;
}

// The header is five words, so 20 bytes, and `size` counts them too.
std::string Header(int count, int size) { return Words({0, 0, count, size, 0}); }

TEST(Events, HaveTheirLayoutOnTheWire) {
    // The 5 counts "draw" and its zero, and three more zeros fill the text up to 8 bytes. The size
    // is 20 + 16 + 12 = 48. Empty data adds no third parameter.
    EXPECT_EQ(Sent<EWHViewerStub>([](auto& viewer) { viewer.Command("draw", ""); }),
              Header(2, 48) + " DMC\5\0\0\0draw\0\0\0\0LDMC\4\0\0\0\0\0\0\0"s);
    // The 24 bytes of ranges are one range of three words, then three zero words that end the
    // list.
    EXPECT_EQ(Sent<EWHBrowserStub>([](auto& browser) {
                  browser.ReadRanges(7, {{0x102, 3}});
              }),
              Header(2, 64) + "DAER" + Words({4, 7}) + "GNAR" + Words({24, 0x102, 3, 0, 0, 0, 0}));
    // The 84 bytes are a word for the window, 64 for the class and 16 for the rectangle. 14
    // letters and 50 zeros fill the class.
    EXPECT_EQ(Sent<EWHViewerStub>([](auto& viewer) {
                  viewer.OpenWindow(9, kEWHEmbeddedView, {-1, 2, 3, 4});
              }),
              Header(1, 112) + "NIWO" + Words({84, 9}) + "UIEmbeddedView" + std::string(50, '\0') +
                  Words({-1, 2, 3, 4}));
}

TEST(Events, AreRefusedUnlessAllLiesInsideTheBlock) {
    // A block holds its capacity, the size of its data, the data, and then as many bytes as the
    // capacity plus 4. For the event of 32 bytes that makes 8 + 32 + 4 = 44, so the case cut to 43
    // lacks just the last byte.
    const auto block = [](const std::string& data, int capacity = 0) {
        return Words({capacity, int64_t(data.size())}) + data + std::string(size_t(capacity) + 4, '\0');
    };
    const std::string param = "GSLC" + Words({1, 0}), event = Header(1, 32) + param;
    const std::pair<std::string, bool> cases[] = {{block(event), true},
                                                  {block(event + "more", 8), true},
                                                  {block(event + "more"), false},
                                                  {"", false},
                                                  {block(""), false},
                                                  {block(event).substr(0, 43), false},
                                                  {Words({-1, 32}) + event + Words({0}), false},
                                                  {Words({0, -8}) + event + Words({0}), false},
                                                  {block(Header(0, 19), 8), false},
                                                  {block(Header(1, 36) + param, 8), false},
                                                  {block(Header(-1, 32) + param), false},
                                                  {block(Header(1, 32) + "GSLC" + Words({5, 0})), false},
                                                  {block(Header(1, 32) + "GSLC" + Words({-1, 0})), false}};
    for (const auto& [bytes, isSound] : cases) {
        std::vector<char> memory(bytes.begin(), bytes.end());
        const std::optional<EWHDataBlock> decoded = EWHDecodeBlock(memory);
        // Both stages must succeed: a block can have sound sizes and still hold an event that is
        // refused.
        EXPECT_EQ(decoded && EWHEventOf(*decoded), isSound) << testing::PrintToString(bytes);
    }
}

TEST(Events, ReachNobodyWithParametersThatMakeNoSense) {
    const std::string one = Words({1}), far = Words({INT32_MAX}), before = Words({-1});
    const std::string overlong = Words({INT32_MAX, 1, 0}), none = Words({0, 0, 0});
    // The push at INT32_MAX would end beyond the largest offset, and mode 4 is one above
    // kEWHAsFile. GDVD is a known type, but the viewer answers it only if there is room for a
    // reply.
    const std::vector<EWHEventParam> cases[] = {
        {},
        {{Key("WHAT"), ""}},
        {{Key("OWIN"), one}},
        {{Key("GDVD"), ""}},
        {{Key("CMD "), "print"}, {Key("CMDL"), far}, {Key("CMDD"), "short"}},
        {{Key("PUSH"), one}, {Key("PDAT"), "ab"}, {Key("POFS"), far}, {Key("LEN "), one}},
        {{Key("PUSH"), one}, {Key("PDAT"), "ab"}, {Key("POFS"), before}, {Key("LEN "), one}},
        {{Key("SOPN"), one}, {Key("OWNR"), "a"}, {Key("UREQ"), "b"}, {Key("LEN "), one}, {Key("MODE"), "\4"}},
        {{Key("SCLO"), one}},
        {{Key("READ"), one}, {Key("RANG"), overlong}},
        {{Key("READ"), one}, {Key("RANG"), none}}};
    // A call that gets through to a stub would be sent on, and so end up here.
    const auto unreached = [](EWHEvent, std::string*) { return ADD_FAILURE(), 0; };
    EWHViewerStub viewer(unreached);
    EWHBrowserStub browser(unreached);
    for (const std::vector<EWHEventParam>& params : cases) {
        EXPECT_EQ(EWHDispatch({params}, {}, &viewer), kEWHFailed);
        EXPECT_EQ(EWHDispatch({params}, &browser), kEWHFailed);
    }
}

TEST(PrintRequests, HaveTheirLayoutAndEndTheirTexts) {
    const EWHPrintRequest request = {.embedded = true,
                                     .render = true,
                                     .metafile = "C:\\EWH1",
                                     .xResolution = 300,
                                     .colors = 24,
                                     .page = {1, 2, 3, 4},
                                     .clip = {5, 6, 7, 8}};
    std::string bytes = EWHEncodePrintRequest(request);
    EXPECT_EQ(bytes.substr(0, 19), Words({600}) + "UIEmbeddedView\0"s);
    EXPECT_EQ(bytes.substr(264, 10), "\1\0C:\\EWH1\0"s);
    EXPECT_EQ(bytes.substr(532), Words({300, 0, 24, 0, 1, 0, 0, 0, 0, 1, 2, 3, 4, 5, 6, 7, 8}));
    EXPECT_EQ(EWHDecodePrintRequest(bytes), request);
    // The x's also cover the zero that ends the path. The decoder leaves out the last of the 260
    // bytes, so 259 remain.
    EXPECT_EQ(EWHDecodePrintRequest(bytes.replace(266, 300, 300, 'x'))->metafile.size(), 259u);
    EXPECT_FALSE(EWHDecodePrintRequest(bytes.substr(1)));
}

} // namespace
