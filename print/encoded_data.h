// Functions that write binary data into a print job, encoded as text or compressed.
// Internal to print.
#pragma once

#include "print/output.h"

namespace print {

// A stack of encoders above the stream `bottom`. Data written to Top() passes through all of them.
class Encoders {
public:
    enum Kind { Hex, HexWithEnd, ASCII85, LZW };

    explicit Encoders(RTStm* bottom) : bottom_(bottom), top_(bottom) {}
    ~Encoders();
    Encoders(const Encoders&) = delete;
    Encoders& operator=(const Encoders&) = delete;

    void Push(Kind kind); // adds an encoder above the others
    RTStm* Top() const { return top_; }
    void Close(); // writes the data that the encoders still hold, and removes them

private:
    RTStm* const bottom_;
    RTStm* top_;
};

// Copies exactly `length` bytes of a stream object's data to `to`, with zeros in place of missing bytes.
// `form` says how far the data is decoded.
void CopyStream(LumObj stream, int32_t form, int64_t length, RTStm* to);
// Returns the length of the decoded data, or `most` if it is longer.
int64_t DecodedLength(LumObj stream, int64_t most);

// WriteDataString and WriteStreamAsString write a PostScript string of at most kLongestString bytes, in
// hexadecimal at PostScript level 1 and in base 85 at level 2.
inline constexpr int32_t kLongestString = 65535;
void WriteDataString(const PageJob& job, const uint8_t* bytes, int32_t length);
void WriteStreamAsString(const PageJob& job, LumObj stream, int32_t length); // followed by a blank

// Writes `reader`, a PostScript operator or procedure that reads data from the job. Then writes the data:
// `length` bytes from the stream. Comments around this section tell spoolers its size.
void WriteDataSection(const PageJob& job, LumObj stream, int64_t length, const char* reader);
// Writes PostScript that reads a string from the job. Then writes the data of this string: `length` bytes
// from the stream. Do not use this inside a procedure: the printer would take the data for a part of the
// procedure.
void WriteStringFromSection(const PageJob& job, LumObj stream, int32_t length);

} // namespace print
