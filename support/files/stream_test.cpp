#include "support/files/stream.h"

#include "support/error.h"

#include <gtest/gtest.h>

#include <numeric>
#include <string>
#include <vector>

namespace {

// A destination for procedure streams, which accepts only `room` bytes.
struct Sink {
    std::string data;
    size_t room = SIZE_MAX;
    int calls = 0;
    static int32_t Take(void* buffer, int32_t count, RTWord clientData) {
        auto* sink = reinterpret_cast<Sink*>(clientData);
        sink->calls++;
        size_t taken = std::min(size_t(count), sink->room - sink->data.size());
        sink->data.append(static_cast<char*>(buffer), taken);
        return int32_t(taken);
    }
    RTStm* Open() { return RTProcStmWrOpen(Take, reinterpret_cast<RTWord>(this)); }
};

// A read filter that ends with a mark. The bytes after the mark remain in the stream below.
struct UpToMark : RTStmState {
    uint8_t buffer[64];
};
int FillUpToMark(RTStm* stm) {
    auto* self = StateOf<UpToMark>(stm);
    stm->current = stm->base = self->buffer;
    int32_t count = std::min(RTStmAvailable(self->below), 64);
    int32_t taken = 0;
    while (taken < count && !stm->eof) {
        self->buffer[taken] = self->below->current[taken];
        stm->eof = self->buffer[taken++] == '>';
    }
    self->below->current += taken;
    self->below->count -= taken;
    stm->count = taken;
    if (taken == 0) return -1;
    stm->count--;
    return *stm->current++;
}
const RTStmProcs upToMark = {.fill = FillUpToMark};

// A write filter that doubles every byte, and writes a mark at the end.
struct Doubler : RTStmState {
    uint8_t buffer[3];
};
int PutDoubled(int byte, RTStm* stm) {
    auto* self = StateOf<Doubler>(stm);
    for (uint8_t* at = stm->base; at < stm->current; at++) {
        if (RTStmPutc(*at, self->below) < 0 || RTStmPutc(*at, self->below) < 0) return -1;
    }
    stm->current = stm->base;
    *stm->current++ = uint8_t(byte);
    stm->count = 2;
    return byte;
}
const RTStmProcs doubler = {
    .put = PutDoubled,
    .close = [](RTStm* stm) { RTStmPutc('>', stm->state->below); },
};
RTStm* OpenDoubler(RTStm* below) {
    auto* state = new Doubler;
    state->stream.base = state->stream.current = state->buffer;
    state->stream.count = 3;
    return RTStmNew(state, below, &doubler);
}

std::string ReadAll(RTStm* stm) {
    std::string all;
    for (int byte; (byte = RTStmGetc(stm)) >= 0;) all += char(byte);
    return all;
}

} // namespace

TEST(Stream, CountsOnlyWholeItems) {
    RTStmPtr in(RTMemStmRdOpen("0123456789", 10));
    char buffer[20];
    EXPECT_EQ(RTStmRead(buffer, 4, 5, in.get()), 2);

    Sink sink{.room = 2048 + 5};
    RTStmPtr out(sink.Open());
    std::vector<char> items(3000 * 4);
    EXPECT_EQ(RTTry([&] { RTStmWrite(items.data(), 4, 3000, out.get()); }), kErrorStreamWrite);
}

TEST(Stream, MemoryIsServedInPiecesAndStaysUntouched) {
    std::string data(40'000, ' ');
    std::iota(data.begin(), data.end(), char(0));
    const std::string original = data;
    RTStmPtr stm(RTMemStmRdOpen(data.data(), 40'000));
    EXPECT_EQ(RTStmAvailable(stm.get()), 16'384);
    EXPECT_EQ(RTStmGetLength(stm.get()), 40'000);
    EXPECT_EQ(ReadAll(stm.get()), original);
    EXPECT_TRUE(stm->eof);

    // Pushing back another byte than the last one must not change the data that is read later.
    RTStmSeek(stm.get(), 100, 0);
    EXPECT_EQ(RTStmGetc(stm.get()), 100);
    EXPECT_EQ(RTStmUnGetc(7, stm.get()), 7);
    EXPECT_EQ(RTStmTell(stm.get()), 100);
    EXPECT_EQ(RTStmGetc(stm.get()), 7);
    EXPECT_EQ(RTStmGetc(stm.get()), 101);
    EXPECT_EQ(RTTry([&] { RTStmWrite("new", 1, 3, stm.get()); }), kErrorNotAvailable);
    EXPECT_EQ(data, original);
}

TEST(Stream, PushesBackOneByteBeforeTheFirst) {
    RTStmPtr stm(RTMemStmRdOpen("bc", 2));
    EXPECT_EQ(RTStmUnGetc('a', stm.get()), 'a');
    EXPECT_EQ(RTStmUnGetc('a', stm.get()), -1);
    EXPECT_EQ(ReadAll(stm.get()), "abc");
    EXPECT_EQ(RTStmUnGetc(-1, stm.get()), -1);
}

TEST(Stream, DetachingLeavesTheLowerStreamBehindTheFiltersData) {
    RTStmPtr below(RTMemStmRdOpen("data>rest", 9));
    auto open = [&] { return RTStmNew(new UpToMark, below.get(), &upToMark); };
    RTStm* filter = open();
    EXPECT_EQ(RTStmGetc(filter), 'd');
    EXPECT_EQ(RTStmDetach(filter, below.get()), 0u);
    EXPECT_EQ(ReadAll(below.get()), "rest");
}

TEST(Stream, ClosingWritesTheLastBytesInOrder) {
    Sink sink;
    RTStm* base = sink.Open();
    RTStm* filter = OpenDoubler(base);
    EXPECT_EQ(RTStmWrite("abcd", 1, 4, filter), 4);
    EXPECT_EQ(RTStmClose2(filter, base), 0u);
    EXPECT_EQ(sink.data, ""); // `base` is not flushed
    RTStmPutc('!', base);
    EXPECT_EQ(RTStmClose(OpenDoubler(base)), 0u);
    EXPECT_EQ(sink.data, "aabbccdd>!>");
}

TEST(Stream, AFailedLastFlushIsSeen) {
    Sink full{.room = 3};
    RTStm* stm = OpenDoubler(full.Open());
    EXPECT_EQ(RTStmWrite("abcdef", 1, 6, stm), 6);
    EXPECT_EQ(RTStmClose(stm), kErrorStreamWrite);
    EXPECT_EQ(full.calls, 1); // refused bytes are not written again
}

TEST(Stream, CountsWhatIsWritten) {
    RTStmPtr stm(RTCountStmWrOpen());
    std::string data(1000, 'x');
    RTStmWrite(data.data(), 1, 1000, stm.get());
    EXPECT_EQ(RTStmTell(stm.get()), 512);
    EXPECT_EQ(RTStmFlush(stm.get()), 0);
    EXPECT_EQ(RTStmTell(stm.get()), 1000);
    EXPECT_EQ(RTTry([&] { RTStmSeek(stm.get(), 0, 0); }), kErrorNotAvailable);
}

TEST(Stream, ReadsFromAProcedure) {
    struct Source {
        int left = 5000;
        static int32_t Give(void* buffer, int32_t count, RTWord clientData) {
            auto* source = reinterpret_cast<Source*>(clientData);
            int32_t given = std::min(count, source->left);
            memset(buffer, 'x', size_t(given));
            source->left -= given;
            return given;
        }
    } source;
    RTStmPtr stm(RTProcStmRdOpen(Source::Give, reinterpret_cast<RTWord>(&source)));
    EXPECT_EQ(ReadAll(stm.get()), std::string(5000, 'x'));
    EXPECT_TRUE(stm->eof);
}

TEST(Stream, TheNullStreamSwallowsEverything) {
    RTStm* stm = RTNullStmOpen();
    EXPECT_EQ(RTStmWrite("abc", 1, 3, stm), 3);
    EXPECT_EQ(RTStmTell(stm), 0);
    EXPECT_EQ(RTStmClose(stm), 0u);
}

TEST(Stream, IsClosedAlsoWhereNoMoreFramesCanBePushed) {
    Sink sink;
    auto nest = [&](auto& self) -> void {
        RTStmPtr stm(sink.Open());
        RTStmPutc('x', stm.get());
        RTErrorCode error = RTTry([&] { self(self); });
        if (error) Raise(error);
    };
    EXPECT_EQ(RTTry([&] { nest(nest); }), kErrorFramesFull);
    EXPECT_EQ(sink.data, std::string(300, 'x'));
}
