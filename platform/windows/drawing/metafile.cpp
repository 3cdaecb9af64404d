// A metafile begins with "VMF1" and the number of pictures. Each picture has the left, bottom, right and top
// coordinate of its position, its raster operation, width and height, and its pixels, the top row first. All
// numbers and pixels are little-endian and have 4 bytes.
#include "platform/windows/drawing/metafile.h"

#include "platform/control/bytes.h"
#include "platform/control/files/whole_file.h"
#include "platform/windows/drawing/space.h"

#include <cerrno>
#include <cstring>

using namespace platform;

constexpr std::string_view kMark = "VMF1";

// The result has 8 bytes, and for each picture 28 bytes and 4 for each pixel. One picture of 2 by
// 3 pixels gives 8 + 28 + 24 = 60.
std::string platform::EncodeRecording(const Recording& recording) {
    std::string out = std::string(kMark) + Bytes(recording.size(), 4);
    for (const Picture& picture : recording) {
        const RECTL& r = picture.place;
        // DecodeRecording reads these seven numbers by their position, as v[0] to v[6], so both
        // lists must change together. Negative coordinates survive the conversion to uint32_t and
        // back.
        for (int32_t value : {r.xLeft, r.yBottom, r.xRight, r.yTop, picture.rop, picture.pixels->width,
                              picture.pixels->height})
            out += Bytes(uint32_t(value), 4);
        size_t count = size_t(picture.pixels->width) * size_t(picture.pixels->height);
        for (size_t i = 0; i < count; i++) out += Bytes(picture.pixels->data[i], 4);
    }
    return out;
}

// Appends to `recording` while it reads. After a failure, the pictures before the damaged one are
// still in there, so the caller has to discard them.
bool platform::DecodeRecording(const std::string& data, Recording& recording) {
    ByteReader in(data);
    if (in.Take(kMark.size()) != kMark) return false;
    // The number of pictures comes from the file and may be far too large, so the loop also ends
    // when the reader has failed.
    for (uint32_t left = in.Number(4); left > 0 && in; left--) {
        int32_t v[7];
        for (int32_t& value : v) value = int32_t(in.Number(4));
        // With these limits, a picture has at most 4 * 32767 * 32767 = 4294705156 bytes, which
        // still fits into 32 bits.
        if (!in || v[5] <= 0 || v[6] <= 0 || v[5] > 0x7FFF || v[6] > 0x7FFF) return false;
        const size_t count = size_t(v[5]) * size_t(v[6]);
        // Taken before the pixmap is created, so that a damaged size does not allocate memory for
        // pixels that the file does not have.
        ByteReader colors(in.Take(4 * count));
        if (!in) return false;
        auto pixels = std::make_shared<Pixmap>(v[5], v[6]);
        for (size_t i = 0; i < count; i++) pixels->data[i] = colors.Number(4) & 0xFFFFFF;
        recording.push_back({{v[0], v[1], v[2], v[3]}, v[4], std::move(pixels)});
    }
    return bool(in);
}

bool GpiSaveMetaFile(HMF handle, const char* path) {
    std::string data;
    {
        // Held only while the recording is encoded. The file is written without the lock, and
        // GpiDeleteMetaFile takes it again.
        Lock lock(TheDesk().mutex);
        Recording* recording = FindObject(Objects().recordings, handle);
        if (!recording) return false;
        data = EncodeRecording(*recording);
    }
    // The handle is deleted only after the file was written. If writing fails, it stays valid.
    return ReplaceWholeFile(path, data) == 0 && GpiDeleteMetaFile(handle);
}

HMF GpiLoadMetaFile(const char* path) {
    constexpr size_t kLargest = size_t(1) << 30;
    std::string data;
    const int error = ReadWholeFile(path, kLargest, &data);
    // EMSGSIZE goes on to the decoder, so that data it rejects is reported as an invalid
    // parameter, like a damaged file.
    if (error && error != EMSGSIZE) return 0;
    Recording recording;
    if (!DecodeRecording(data, recording)) return Fail(PMERR_INVALID_PARAMETER);
    Lock lock(TheDesk().mutex);
    HMF handle = NewHandle();
    Objects().recordings[handle] = std::move(recording);
    return handle;
}

bool GpiPlayMetaFile(HPS ps, HMF handle, const RECTL* target) {
    Drawing on(ps);
    Recording* recording = on ? FindObject(Objects().recordings, handle) : nullptr;
    if (!recording) return false;
    if (recording->empty()) return true;
    // The bounds of all pictures are scaled to the target, so that the pictures keep their relative
    // positions.
    RECTL all = recording->front().place;
    for (const Picture& picture : *recording) {
        all.xLeft = std::min(all.xLeft, picture.place.xLeft),
        all.xRight = std::max(all.xRight, picture.place.xRight);
        all.yBottom = std::min(all.yBottom, picture.place.yBottom),
        all.yTop = std::max(all.yTop, picture.place.yTop);
    }
    RECTL to = target ? *target : all;
    // Maps low..high to toLow..toHigh: 30 in 10..50 becomes 0 + 20 * 200 / 40 = 100 in 0..200. If
    // all pictures have no extent in one direction, the result is `toLow`, which avoids a division
    // by zero. Without a target, both ranges are equal and values stay as they are.
    auto scale = [](int32_t value, int32_t low, int32_t high, int32_t toLow, int32_t toHigh) {
        return high > low ? int32_t(toLow + (int64_t(value) - low) * (int64_t(toHigh) - toLow) /
                                                (int64_t(high) - low))
                          : toLow;
    };
    for (const Picture& picture : *recording) {
        const RECTL& r = picture.place;
        DrawPicture(on, picture,
                    {scale(r.xLeft, all.xLeft, all.xRight, to.xLeft, to.xRight),
                     scale(r.yBottom, all.yBottom, all.yTop, to.yBottom, to.yTop),
                     scale(r.xRight, all.xLeft, all.xRight, to.xLeft, to.xRight),
                     scale(r.yTop, all.yBottom, all.yTop, to.yBottom, to.yTop)});
    }
    return true;
}

bool GpiDeleteMetaFile(HMF handle) {
    Lock lock(TheDesk().mutex);
    return FindObject(Objects().recordings, handle) && Objects().recordings.erase(handle);
}
