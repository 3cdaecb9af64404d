// The stream codecs: decoders read coded data from the stream below and deliver
// plain bytes, encoders take plain bytes and write coded data to the stream below.
//
// Parameters are plain records that start with the defaults of the PDF format; the code that reads
// dictionaries fills them in. An opener raises only when memory is short or, for the image encoder, when its
// parameters can't be used.
//
// Decoders work row by row or buffer by buffer. When one has reported the end of its data, the
// stream below stands exactly after the coded data. From damaged data they deliver what can be
// decoded; then a read returns -1 with the stream's `error` set. An error that the stream below
// raises passes through unchanged; after kErrorNotThereYet the decoder is closed and opened
// again when the data has arrived.
//
// Encoders finish their data when they are closed. A failure returns -1 with `error` set.
#pragma once

#include "support/error.h"
#include "support/files/stream.h"
#include "support/fixed.h"

// A chain of decoders can expand a few bytes into any amount of data. Each may produce as much as a single
// Flate decoder could make of the bytes read from the lowest stream, plus an allowance; more counts as
// damage. The allowance is 512 MB. This function sets another for the decoders above the stop stream.
void LimitDecoders(RTStm* top, const RTStm* stop, int64_t spareBytes);

// While one exists, it is notified of each piece of data that a decoder on its thread has made, even if the
// decoder above can use nothing of it. One that is made later replaces it as long as it exists.
class DecodingMeter {
public:
    DecodingMeter();
    virtual ~DecodingMeter();
    DecodingMeter(const DecodingMeter&) = delete;
    DecodingMeter& operator=(const DecodingMeter&) = delete;

    // May raise an error, which passes through the streams.
    virtual void Count(int64_t bytes) = 0;

private:
    DecodingMeter* const outer_;
};

// --- Text forms -------------------------------------------------------------

RTStm* ASCIIHexDecodeStmOpen(RTStm* below);
RTStm* ASCIIHexEncodeStmOpen(RTStm* below);
RTStm* ASCIIHexEncodeStmOpenNoEOD(RTStm* below); // without the closing ">"
RTStm* ASCII85DecodeStmOpen(RTStm* below);       // drops up to 2 KB before an error
RTStm* ASCII85EncodeStmOpen(RTStm* below);

// --- Runs of equal bytes ----------------------------------------------------

RTStm* RunLengthDecodeStmOpen(RTStm* below);
// No run crosses a border between records; 0: there are no records.
RTStm* RunLengthEncodeStmOpen(RTStm* below, int32_t recordSize = 0);

// --- LZW and Flate ----------------------------------------------------------

// The rows that a predictor works on. 1: none, 2: TIFF (1, 2, 4 or 8 bits), 10 to 15:
// PNG. Parameters that are invalid give a stream that reports an error on first use.
struct LZWParams {
    int32_t predictor = 1; // a value that means nothing leaves the data as it is
    int32_t columns = 1;
    int32_t colors = 1;
    int32_t bitsPerComponent = 8;
    int32_t earlyChange = 1; // how many codes early the codes grow
};
RTStm* LZWDecodeStmOpen(RTStm* below, const LZWParams& params = {});
RTStm* LZWEncodeStmOpen(RTStm* below, const LZWParams& params = {});

struct FlateParams {
    int32_t predictor = 1;
    int32_t columns = 1;
    int32_t colors = 1;
    int32_t bitsPerComponent = 8;
    int32_t effort = -1; // of the encoder, 0 to 9; -1: zlib's usual
};
RTStm* FlateDecodeStmOpen(RTStm* below, const FlateParams& params = {});
RTStm* FlateEncodeStmOpen(RTStm* below, const FlateParams& params = {});

// --- Fax --------------------------------------------------------------------

struct FaxParams {
    int32_t k = 0; // below 0: Group 4; 0: Group 3 in one dimension; above 0: in two
    int32_t columns = 1728;
    int32_t rows = 0; // 0: as many as there are
    bool endOfLine = false;
    bool encodedByteAlign = false;
    bool endOfBlock = true;
    bool blackIs1 = false;
    bool uncompressed = false; // the uncompressed mode may occur
};
RTStm* CCITTFaxDecodeStmOpen(RTStm* below, const FaxParams& params = {});
RTStm* CCITTFaxEncodeStmOpen(RTStm* below, const FaxParams& params = {});

// --- JPEG -------------------------------------------------------------------

// An image codec failed: parameters that can't be used. Decoders and encoders that are
// open report failures through the stream's `error`.
inline constexpr RTErrorCode kErrorImageCodec = RTMakeError(kSeverityError, 1, 0x1C);

struct DCTParams {
    int32_t columns = 0; // columns, rows and colors: only for the encoder, which needs them
    int32_t rows = 0;
    int32_t colors = 0;
    Fixed qFactor = 0x6148; // of the encoder: larger is coarser
    int32_t hSamples[4] = {1, 1, 1, 1};
    int32_t vSamples[4] = {1, 1, 1, 1};
    // 0: none, 1: YCbCr or YCCK, 2: YCCK; -1: 1 for three colors, else 0. When decoding,
    // what the image itself says goes first.
    int32_t colorTransform = -1;
};
// Delivers rows of interleaved 8-bit samples. Baseline and extended sequential images only.
RTStm* DCTDecodeStmOpen(RTStm* below, const DCTParams& params = {});
RTStm* DCTEncodeStmOpen(RTStm* below, const DCTParams& params);
