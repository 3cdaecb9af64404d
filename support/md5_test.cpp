/*
 * Hashes known texts in pieces of several sizes and expects the same digest each time, so that
 * buffering in the context cannot affect the result.
 */
#include "support/md5.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string Digest(const std::string& text, size_t piece) {
    MD5Context context;
    MD5Init(&context);
    // An empty text skips the loop, so MD5Final pads a context that has received no data.
    for (size_t at = 0; at < text.size(); at += piece) {
        std::string part = text.substr(at, piece);
        MD5Update(&context, part.data(), uint32_t(part.size()));
    }
    uint8_t digest[16];
    MD5Final(digest, &context);
    EXPECT_EQ(context.state[0] | context.count[0] | context.buffer[0], 0u);
    std::string hex;
    for (uint8_t byte : digest) {
        hex += "0123456789abcdef"[byte >> 4];
        hex += "0123456789abcdef"[byte & 15];
    }
    return hex;
}

} // namespace

// The first three digests are from the RFC, the last one from md5sum.
TEST(MD5, DigestsWholeOrInPieces) {
    const std::pair<std::string, const char*> known[] = {
        {"", "d41d8cd98f00b204e9800998ecf8427e"},
        {"message digest", "f96b697d7cb7938d525a2f31aaf161d0"},
        {"12345678901234567890123456789012345678901234567890123456789012345678901234567890",
         "57edf4a22be3c955ac49da2e2107b67a"},
        {std::string(1000, 'a'), "cabe45dcc9ae5b66ba86600cca6b8ba8"}};
    // Sizes 63, 64 and 65 lie around the block length, where data moves between the buffer and
    // direct hashing. With 5000, each text arrives whole.
    for (auto& [text, digest] : known)
        for (size_t piece : {1, 7, 63, 64, 65, 5000}) EXPECT_EQ(Digest(text, piece), digest) << piece;
}
