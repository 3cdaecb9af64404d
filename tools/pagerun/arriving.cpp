/*
 * Keeps a whole file in memory and hands it to an RTFile only in the pieces that were requested.
 * OpenArriving loads the bytes, AskFor queues the ranges that the file layer wants, and
 * DeliverNextPiece pushes the front of that queue, called either directly or through the yield
 * callback. All of them share `source`.
 */
#include "tools/pagerun/arriving.h"

#include "support/atom.h"

#include <algorithm>
#include <deque>
#include <vector>

namespace {

constexpr int32_t kPiece = 500;

struct Source {
    std::vector<uint8_t> bytes;
    std::deque<RTByteRange> asked;
    RTFile* file = nullptr;
};
Source source;

RTErrorCode AskFor(RTMDFile, RTFile* file, const RTByteRange* ranges, int32_t count) {
    source.file = file;
    source.asked.insert(source.asked.end(), ranges, ranges + count);
    return 0;
}

const RTFileSys kArrivingFiles = {
    .open = [](RTPathName, int16_t, RTMDFile* file) -> RTErrorCode { return *file = 1, 0; },
    .close = [](RTMDFile) -> RTErrorCode { return 0; },
    .setPos = [](RTMDFile, int32_t) -> RTErrorCode { return 0; },
    .getEOF = [](RTMDFile, int32_t* length) -> RTErrorCode {
        return *length = int32_t(source.bytes.size()), 0;
    },
    .copyPath = [](RTPathName path) { return path; },
    .releasePath = [](RTPathName) {},
    .getFileSysName = [] { return RTAtomFromString("Arriving"); },
    .getFlags = [](RTMDFile) { return kFileIsArriving | kFileIsSlow; },
    .yield = [](RTMDFile) { DeliverNextPiece(); },
    .requestRanges = AskFor,
    .getStatus = [](RTMDFile) { return 0; },
};

} // namespace

RTFile* OpenArriving(RTPathName path) {
    const RTFilePtr whole(RTFileOpen(nullptr, path, kFileRead));
    // This also drops ranges still queued for a file opened earlier. AskFor fills in the file
    // pointer with the first request.
    source = {std::vector<uint8_t>(size_t(RTFileGetEOF(whole.get()))), {}, nullptr};
    RTFileRead(whole.get(), source.bytes.data(), int32_t(source.bytes.size()));
    return RTFileOpen(&kArrivingFiles, nullptr, kFileRead);
}

bool DeliverNextPiece() {
    if (source.asked.empty()) return false;
    RTByteRange& next = source.asked.front();
    // A range of 1200 bytes arrives as 500, 500 and 200. The piece is a copy because pop_front
    // below leaves `next` dangling.
    const RTByteRange piece = {next.offset, std::min(next.length, kPiece)};
    next.offset += piece.length;
    next.length -= piece.length;
    if (next.length == 0) source.asked.pop_front();
    RTFilePushData(source.file, source.bytes.data() + piece.offset, piece.offset, piece.length);
    return true;
}
