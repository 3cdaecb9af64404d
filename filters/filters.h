// The codecs for streams. A decoder reads coded data from the stream below it and returns plain bytes. An
// encoder does the reverse: it gets plain bytes and writes coded data.
//
// The record with the parameters of a codec has the default values of the PDF format. The functions that open
// a codec raise an error only if there is not enough memory, or if the parameters of the image encoder can't
// be used.
//
// When a decoder has reported the end, the position of the stream below is exactly after the coded data. If
// the data is damaged, the decoder first returns what can be decoded. Then a read returns -1, and `error` is
// set in the stream. An error that the stream below raises is passed on. After kErrorNotThereYet, close the
// decoder, and open it again when the data has arrived.
//
// An encoder completes its data when it is closed. If it fails, a write returns -1, and `error` is set in the
// stream.
#pragma once

#include "support/error.h"
#include "support/files/stream.h"
#include "support/fixed.h"

// Limits how much data each decoder from `top` down to the one above `stop` may return. Without a limit, a
// chain of decoders could make any amount of data from a few bytes.
//
// The limit is `spareBytes`. If the stream at the very bottom can tell its position, the limit grows by 1100
// bytes for each byte that is read from there. A single Flate decoder can't make so much from one byte. Data
// that exceeds the limit is treated as damaged. If this function is not called, `spareBytes` is 512 MB.
void LimitDecoders(RTStm* top, const RTStm* stop, int64_t spareBytes);

// Counts the data that decoders make on this thread, as long as the object exists. If there are several such
// objects, only the newest one counts.
class DecodingMeter {
public:
    DecodingMeter();
    virtual ~DecodingMeter();
    DecodingMeter(const DecodingMeter&) = delete;
    DecodingMeter& operator=(const DecodingMeter&) = delete;

    // Called with the size of each piece of data. It may raise an error, which the reader of the stream gets.
    virtual void Count(int64_t bytes) = 0;

private:
    DecodingMeter* const outer_;
};

// --- Text forms -------------------------------------------------------------

RTStm* ASCIIHexDecodeStmOpen(RTStm* below);
RTStm* ASCIIHexEncodeStmOpen(RTStm* below);
RTStm* ASCIIHexEncodeStmOpenNoEOD(RTStm* below); // without the closing ">"
RTStm* ASCII85DecodeStmOpen(RTStm* below);
RTStm* ASCII85EncodeStmOpen(RTStm* below);

// --- Runs of equal bytes ----------------------------------------------------

RTStm* RunLengthDecodeStmOpen(RTStm* below);
// Opens an encoder for runs of equal bytes. If `recordSize` is not 0, the data consists of records of this
// size in bytes, and each record begins a new run.
RTStm* RunLengthEncodeStmOpen(RTStm* below, int32_t recordSize = 0);

// --- LZW and Flate ----------------------------------------------------------

// The parameters of LZW. The predictor can be 1 (none), 2 (TIFF, for 1, 2, 4 or 8 bits) or 10 to 15 (PNG).
// Any other predictor has the same effect as 1. If the other parameters are invalid for the predictor, the
// stream reports an error when it is first used.
struct LZWParams {
    int32_t predictor = 1;
    int32_t columns = 1;
    int32_t colors = 1;
    int32_t bitsPerComponent = 8;
    int32_t earlyChange = 1; // number of codes by which the code length grows early
};
RTStm* LZWDecodeStmOpen(RTStm* below, const LZWParams& params = {});
RTStm* LZWEncodeStmOpen(RTStm* below, const LZWParams& params = {});

// The parameters of Flate. The predictor can be 0 or 1 (none), 2 (TIFF, for 1, 2, 4 or 8 bits) or 10 to 15
// (PNG). With invalid parameters, such as any other predictor, the stream reports an error when it is first
// used.
struct FlateParams {
    int32_t predictor = 1;
    int32_t columns = 1;
    int32_t colors = 1;
    int32_t bitsPerComponent = 8;
    int32_t effort = -1; // of the encoder: 0 to 9, or -1 for zlib's default
};
RTStm* FlateDecodeStmOpen(RTStm* below, const FlateParams& params = {});
RTStm* FlateEncodeStmOpen(RTStm* below, const FlateParams& params = {});

// --- Fax --------------------------------------------------------------------

struct FaxParams {
    int32_t k = 0; // below 0: Group 4; 0: Group 3 in one dimension; above 0: Group 3 in two
    int32_t columns = 1728;
    int32_t rows = 0; // 0 if the number is unknown
    bool endOfLine = false;
    bool encodedByteAlign = false;
    bool endOfBlock = true;
    bool blackIs1 = false;
    bool uncompressed = false;
};
RTStm* CCITTFaxDecodeStmOpen(RTStm* below, const FaxParams& params = {});
RTStm* CCITTFaxEncodeStmOpen(RTStm* below, const FaxParams& params = {});

// --- JPEG -------------------------------------------------------------------

// The parameters of an image codec can't be used. This error is raised only before the codec is open.
inline constexpr RTErrorCode kErrorImageCodec = RTMakeError(kSeverityError, 1, 0x1C);

struct DCTParams {
    int32_t columns = 0; // columns, rows and colors are used only by the encoder
    int32_t rows = 0;
    int32_t colors = 0;
    Fixed qFactor = 0x6148; // of the encoder: greater values mean less quality
    int32_t hSamples[4] = {1, 1, 1, 1};
    int32_t vSamples[4] = {1, 1, 1, 1};
    // How the colors are encoded. 0: unchanged. 1: as YCbCr, or as YCCK if there are four colors. 2: as YCCK.
    // -1: like 1 for three colors, otherwise like 0. When an image is decoded, a marker inside the image
    // overrides this value.
    int32_t colorTransform = -1;
};
// Opens a decoder that returns rows of interleaved 8-bit samples. It can only decode baseline and extended
// sequential images with 8 bits per sample.
RTStm* DCTDecodeStmOpen(RTStm* below, const DCTParams& params = {});
RTStm* DCTEncodeStmOpen(RTStm* below, const DCTParams& params);
