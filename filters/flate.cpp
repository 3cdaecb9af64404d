// The codec for Flate. It uses zlib, and can apply a row predictor to the plain data.

#include "filters/codec.h"
#include "filters/filters.h"
#include "filters/predictor.h"

#include <algorithm>
#include <utility>
#include <zlib.h>

using namespace filters;

namespace {

// The memory functions for zlib. They must not raise errors, because zlib is written in C.
voidpf Allocate(voidpf, uInt count, uInt size) {
    uint64_t bytes = uint64_t{count} * size;
    return bytes <= INT32_MAX ? RTmalloc(int32_t(bytes)) : nullptr;
}
void Free(voidpf, voidpf block) { RTfree(block); }

z_stream NewStream() {
    z_stream stream{};
    stream.zalloc = Allocate;
    stream.zfree = Free;
    return stream;
}

std::unique_ptr<Predictor> PredictorFor(const FlateParams& params, bool encode, int32_t largestPiece) {
    return PredictorNew({encode, params.predictor, params.columns, params.colors, params.bitsPerComponent},
                        largestPiece);
}

// Decodes damaged data as far as possible. For this, it reads the header and the checksum itself, because
// zlib would stop at a wrong header. At first, the window of zlib is filled with zeros. So it is not an error
// if the data refers to bytes before its own start.
struct FlateDecoder : Decoder {
    static constexpr int kWithoutHeader = -15;

    z_stream zlib = NewStream();
    std::unique_ptr<Predictor> predictor;
    uLong checksum = adler32(0, nullptr, 0);
    bool isStarted = false, isSound = true;
    uint8_t buffer[65536];

    explicit FlateDecoder(const FlateParams& params) : predictor(PredictorFor(params, false, sizeof buffer)) {
        static constexpr Bytef kZeros[32768] = {};
        if (!predictor) state = Damaged;
        if (inflateInit2(&zlib, kWithoutHeader) == Z_OK &&
            inflateSetDictionary(&zlib, kZeros, sizeof kZeros) == Z_OK)
            return;
        inflateEnd(&zlib);
        Raise(kErrorOutOfMemory);
    }
    ~FlateDecoder() override { inflateEnd(&zlib); }

    std::span<uint8_t> Decode() override {
        uint8_t* data = buffer;
        int32_t length = Inflate();
        if (!predictor->Apply(&data, &length)) state = Damaged;
        return {data, size_t(length)};
    }

    int32_t Inflate() {
        BorrowedBytes in(below);
        if (!std::exchange(isStarted, true)) {
            const int method = in.Get(), flags = in.Get();
            isSound = method >= 0 && (method & 0xF) == Z_DEFLATED && (method * 256 + flags) % 31 == 0;
        }
        zlib.next_out = buffer;
        zlib.avail_out = sizeof buffer;
        while (zlib.avail_out > 0 && state == Running) {
            in.More(); // at the end zlib still returns its pending output
            zlib.next_in = const_cast<uint8_t*>(in.next);
            zlib.avail_in = uInt(in.end - in.next);
            int status = inflate(&zlib, Z_NO_FLUSH);
            in.next = zlib.next_in;
            if (status == Z_MEM_ERROR) Raise(kErrorOutOfMemory);
            if (status != Z_OK) state = status == Z_STREAM_END ? Ended : Damaged;
        }
        const auto length = uInt(sizeof buffer - zlib.avail_out);
        checksum = adler32(checksum, buffer, length);
        if (state == Ended) {
            uLong expected = 0;
            for (int i = 0; i < 4; i++) expected = expected << 8 | uLong(in.Get() & 0xFF);
            if (!isSound || expected != checksum) state = Damaged;
        }
        return int32_t(length);
    }
};

struct FlateEncoder : Encoder {
    z_stream zlib = NewStream();
    std::unique_ptr<Predictor> predictor;
    uint8_t buffer[4096];
    uint8_t coded[4096];

    explicit FlateEncoder(const FlateParams& params) : predictor(PredictorFor(params, true, sizeof buffer)) {
        static constexpr struct {
            int windowBits, memoryLevel;
        } kSizes[] = {{12, 5}, {10, 3}, {10, 3}, {10, 3}, {10, 3}, {10, 3},
                      {11, 4}, {12, 5}, {13, 6}, {14, 7}, {15, 8}}; // for the efforts -1 to 9
        if (!predictor) stream.error = 1;
        int effort = std::clamp(params.effort, -1, 9);
        auto [windowBits, memoryLevel] = kSizes[effort + 1];
        if (deflateInit2(&zlib, effort, Z_DEFLATED, windowBits, memoryLevel, Z_DEFAULT_STRATEGY) != Z_OK)
            Raise(kErrorOutOfMemory);
    }
    ~FlateEncoder() override { deflateEnd(&zlib); }

    int32_t Encode(uint8_t* data, int32_t size) override {
        predictor->Apply(&data, &size);
        zlib.next_in = data;
        zlib.avail_in = uInt(size);
        while (zlib.avail_in > 0 && !stream.error) Deflate(Z_NO_FLUSH);
        return 0;
    }

    void Finish(uint8_t* data, int32_t size) override {
        Encode(data, size);
        while (!stream.error && Deflate(Z_FINISH) == Z_OK) {
        }
    }

    int Deflate(int flush) {
        zlib.next_out = coded;
        zlib.avail_out = sizeof coded;
        int status = deflate(&zlib, flush);
        Write(coded, int32_t(sizeof coded - zlib.avail_out));
        return status;
    }
};

} // namespace

RTStm* FlateDecodeStmOpen(RTStm* below, const FlateParams& params) {
    return OpenDecoder(new FlateDecoder(params), below);
}

RTStm* FlateEncodeStmOpen(RTStm* below, const FlateParams& params) {
    auto* encoder = new FlateEncoder(params);
    return OpenEncoder(encoder, below, encoder->buffer);
}
