/*
 * Writes binary data into PostScript as text, in hexadecimal for Level 1 and in ASCII85 otherwise.
 * `ReadStream` takes the data from a stream piece by piece, and `CopyStream` sends it on, usually
 * through encoders stacked on the output. The data becomes either a string literal or a section
 * that the PostScript program reads from its own file. Encoders must be closed before more text
 * follows, as they may still hold bytes back.
 */
#include "print/encoded_data.h"

#include "filters/filters.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <utility>

namespace print {

Encoders::~Encoders() {
    if (top_ != bottom_) RTStmClose2(top_, bottom_);
}

void Encoders::Push(Kind kind) {
    switch (kind) {
    case Hex: top_ = ASCIIHexEncodeStmOpenNoEOD(top_); break;
    case HexWithEnd: top_ = ASCIIHexEncodeStmOpen(top_); break;
    case ASCII85: top_ = ASCII85EncodeStmOpen(top_); break;
    case LZW: top_ = LZWEncodeStmOpen(top_); break;
    }
}

void Encoders::Close() {
    if (top_ == bottom_) return;
    // `top_` is reset before `Raise`, so that the destructor does not close the encoders again if
    // this throws.
    if (const RTErrorCode error = RTStmClose2(std::exchange(top_, bottom_), bottom_)) Raise(error);
}

// Passes up to `most` bytes of a stream's data to `take`, and returns their number.
template <class Take> static int64_t ReadStream(LumObj stream, int32_t form, int64_t most, Take take) {
    const RTStmPtr data(LumStreamOpenStm(stream, form));
    int64_t done = 0;
    while (done < most) {
        const auto piece = int32_t(std::min<int64_t>(RTStmAvailable(data.get()), most - done));
        if (piece == 0) break;
        take(data->current, piece);
        // The piece is consumed by hand, since `take` only sees the bytes and does not advance the
        // stream.
        data->current += piece;
        data->count -= piece;
        done += piece;
    }
    return done;
}

void CopyStream(LumObj stream, int32_t form, int64_t length, RTStm* to) {
    const auto write = [=](const uint8_t* bytes, int32_t count) { PSWriteBytes(to, bytes, count); };
    // The output must have exactly the promised length, so a short stream is filled up with zeros:
    // 7 bytes for a length of 10 get three more.
    for (int64_t done = ReadStream(stream, form, length, write); done < length; done++) PSPutChar(to, 0);
}

int64_t DecodedLength(LumObj stream, int64_t most) {
    // A result equal to `most` can also mean that the stream has more data.
    return ReadStream(stream, kDataDecoded, most, [](const uint8_t*, int32_t) {});
}

template <class WriteData> static void WriteString(const PageJob& job, WriteData writeData) {
    // Only the opening mark is written here; the encoder adds the closing one when it ends.
    PSWriteCString(job.stm, job.IsLevel1() ? "<" : "<~");
    Encoders encoders(job.stm);
    encoders.Push(job.IsLevel1() ? Encoders::HexWithEnd : Encoders::ASCII85);
    writeData(encoders.Top());
    encoders.Close();
}

void WriteDataString(const PageJob& job, const uint8_t* bytes, int32_t length) {
    WriteString(job, [=](RTStm* to) { PSWriteBytes(to, bytes, length); });
}

void WriteStreamAsString(const PageJob& job, LumObj stream, int32_t length) {
    WriteString(job, [=](RTStm* to) { CopyStream(stream, kDataDecoded, length, to); });
    PSPutSpace(job.stm);
}

void WriteDataSection(const PageJob& job, LumObj stream, int64_t length, const char* reader) {
    const auto writeBody = [&](RTStm* stm) {
        PSPrintf(stm, "%s\n", reader);
        Encoders encoders(stm);
        encoders.Push(job.IsLevel1() ? Encoders::Hex : Encoders::ASCII85);
        CopyStream(stream, kDataDecoded, length, encoders.Top());
        encoders.Close();
        PSWriteCRLF(stm);
    };
    // The header states the size of the body, so the body is written twice, first only to count
    // its bytes. Both passes must give the same output, and the flush makes the count include
    // buffered bytes.
    const RTStmPtr counter(RTCountStmWrOpen());
    writeBody(counter.get());
    Flush(counter.get());
    PSPrintf(job.stm, "\n%%%%BeginData: %d %s Bytes\n", RTStmTell(counter.get()),
             job.IsLevel1() ? "Hex" : "ASCII");
    writeBody(job.stm);
    PSPrintf(job.stm, "%%%%EndData\n");
}

void WriteStringFromSection(const PageJob& job, LumObj stream, int32_t length) {
    PSPrintf(job.stm, "currentfile %s%d string", job.IsLevel1() ? "" : "/ASCII85Decode filter ", length);
    WriteDataSection(job, stream, length, job.IsLevel1() ? "readhexstring" : "readstring");
    // Removes the boolean that the read operator leaves above the string.
    PSPrintf(job.stm, "pop\n");
}

} // namespace print
