// Writes binary data into a job, as text or compressed. It is never completely in memory.
// Internal to print.
#pragma once

#include "print/output.h"

namespace print {

// Encoders on top of the job's stream.
class Encoders {
public:
    enum Kind { Hex, HexWithEnd, ASCII85, LZW };

    explicit Encoders(RTStm* bottom) : bottom_(bottom), top_(bottom) {}
    ~Encoders();
    Encoders(const Encoders&) = delete;
    Encoders& operator=(const Encoders&) = delete;

    void Push(Kind kind); // the data passes the last one first
    RTStm* Top() const { return top_; }
    void Close(); // writes their end marks

private:
    RTStm* const bottom_;
    RTStm* top_;
};

// Exactly so many bytes of a stream object in one of its forms; zeros stand for what it lacks.
void CopyStream(LumObj stream, int32_t form, int64_t length, RTStm* to);
int64_t DecodedLength(LumObj stream, int64_t most);

// A string in hexadecimal, or at level 2 in base 85.
inline constexpr int32_t kLongestString = 65535;
void WriteDataString(const PageJob& job, const uint8_t* bytes, int32_t length);
void WriteStreamAsString(const PageJob& job, LumObj stream, int32_t length); // and a blank

// The data between comments that tell its size, behind the operator that reads it from the job.
void WriteDataSection(const PageJob& job, LumObj stream, int64_t length, const char* reader);
// A string that is read from such a section. Not inside a procedure.
void WriteStringFromSection(const PageJob& job, LumObj stream, int32_t length);

} // namespace print
