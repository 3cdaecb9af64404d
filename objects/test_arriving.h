// For tests: a file that is served in byte ranges.
#pragma once

#include "support/atom.h"
#include "support/files/file.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <utility>
#include <vector>

// A server that delivers the requested ranges when a reader waits for them.
struct TestRangeServer {
    std::string text;
    int32_t length = 0; // of the file; can be longer than `text`
    RTFile* file = nullptr;
    // Delivery and cancelling empty `waiting`, but `asked` keeps every request, so BytesAsked also
    // counts cancelled and repeated ranges.
    std::vector<RTByteRange> waiting, asked;
    int requests = 0, cancels = 0;

    void Deliver() {
        // The list is emptied before the first push, so a request made during RTFilePushData can't
        // change the list that this loop walks through.
        for (auto [offset, count] : std::exchange(waiting, {})) {
            // Bytes after the end of `text` arrive as spaces. With a text of 10 bytes, offset 8
            // and count 4 give two bytes of text and two spaces.
            std::string piece(size_t(count), ' ');
            if (size_t(offset) < text.size()) text.copy(piece.data(), piece.size(), size_t(offset));
            RTFilePushData(file, piece.data(), offset, count);
        }
    }
    // Delivers the requested ranges, except those that contain the byte at `position`. These stay requested.
    void DeliverWithout(int32_t position) {
        const auto isLate = [=](const RTByteRange& range) {
            return position >= range.offset && position < range.offset + range.length;
        };
        std::vector<RTByteRange> late;
        std::ranges::copy_if(waiting, std::back_inserter(late), isLate);
        std::erase_if(waiting, isLate);
        Deliver();
        // Put back only after Deliver, which would otherwise send these ranges too.
        waiting = late;
    }
    int32_t BytesAsked() const {
        int32_t sum = 0;
        for (const RTByteRange& range : asked) sum += range.length;
        return sum;
    }
};
// The callbacks below ignore their file handle and share this object, so its state lasts from one
// test to the next unless a test resets it.
inline TestRangeServer source;

// A request only queues ranges. The data arrives when the reader calls `yield`, or when a test
// calls Deliver itself.
inline const RTFileSys served = {
    .open = [](RTPathName, int16_t, RTMDFile* file) -> RTErrorCode { return *file = 1, 0; },
    .close = [](RTMDFile) -> RTErrorCode { return 0; },
    .setPos = [](RTMDFile, int32_t) -> RTErrorCode { return 0; },
    .getEOF = [](RTMDFile, int32_t* length) -> RTErrorCode { return *length = source.length, 0; },
    .copyPath = [](RTPathName path) { return path; },
    .releasePath = [](RTPathName) {},
    .getFileSysName = [] { return RTAtomFromString("Served"); },
    .getFlags = [](RTMDFile) { return kFileIsArriving | kFileIsSlow; },
    .yield = [](RTMDFile) { source.Deliver(); },
    .requestRanges = [](RTMDFile, RTFile* file, const RTByteRange* ranges, int32_t count) -> RTErrorCode {
        source.file = file;
        // An empty request isn't counted.
        source.requests += count > 0;
        source.waiting.insert(source.waiting.end(), ranges, ranges + count);
        source.asked.insert(source.asked.end(), ranges, ranges + count);
        return 0;
    },
    .getStatus = [](RTMDFile) { return 0; },
    .cancelRanges = [](RTMDFile) { source.cancels++, source.waiting.clear(); },
};
