// Metafiles on disk: "VMF1", the number of pictures in 32 bits, and for each the corners of
// its place, its raster operation, width and height (32 bits each), and its pixels from the
// top row on, 4 bytes each. All numbers start with their lowest byte.
#include "platform/windows/drawing/metafile.h"

#include "platform/control/files/whole_file.h"
#include "platform/windows/drawing/space.h"

#include <cerrno>
#include <cstring>

using namespace platform;

namespace {

void Write32(std::string& out, uint32_t value) {
    for (int shift : {0, 8, 16, 24}) out.push_back(char(value >> shift));
}

struct Bytes {
    const std::string& data;
    size_t at = 0;
    bool good = true;
    uint32_t Read32() {
        if (data.size() - at < 4) good = false;
        if (!good) return 0;
        uint32_t value = 0;
        for (int i = 3; i >= 0; i--) value = value << 8 | uint8_t(data[at + size_t(i)]);
        at += 4;
        return value;
    }
};

} // namespace

std::string platform::EncodeRecording(const Recording& recording) {
    std::string out = "VMF1";
    Write32(out, uint32_t(recording.size()));
    for (const Picture& picture : recording) {
        const RECTL& r = picture.place;
        for (int32_t value : {r.xLeft, r.yBottom, r.xRight, r.yTop, picture.rop, picture.pixels->width,
                              picture.pixels->height})
            Write32(out, uint32_t(value));
        size_t count = size_t(picture.pixels->width) * size_t(picture.pixels->height);
        for (size_t i = 0; i < count; i++) Write32(out, picture.pixels->data[i]);
    }
    return out;
}

bool platform::DecodeRecording(const std::string& data, Recording& recording) {
    Bytes in{data, 4};
    if (data.compare(0, 4, "VMF1") != 0) return false;
    for (uint32_t count = in.Read32(); count > 0 && in.good; count--) {
        int32_t v[7];
        for (int32_t& value : v) value = int32_t(in.Read32());
        if (!in.good || v[5] <= 0 || v[6] <= 0 || v[5] > 0x7FFF || v[6] > 0x7FFF) return false;
        if ((data.size() - in.at) / 4 < size_t(v[5]) * size_t(v[6])) return false;
        auto pixels = std::make_shared<Pixmap>(v[5], v[6]);
        for (size_t i = 0; i < size_t(v[5]) * size_t(v[6]); i++) pixels->data[i] = in.Read32() & 0xFFFFFF;
        recording.push_back({{v[0], v[1], v[2], v[3]}, v[4], std::move(pixels)});
    }
    return in.good;
}

bool GpiSaveMetaFile(HMF handle, const char* path) {
    std::string data;
    {
        Lock lock(TheDesk().mutex);
        Recording* recording = FindObject(Objects().recordings, handle);
        if (!recording) return false;
        data = EncodeRecording(*recording);
    }
    return ReplaceWholeFile(path, data) == 0 && GpiDeleteMetaFile(handle);
}

HMF GpiLoadMetaFile(const char* path) {
    constexpr size_t kLargest = size_t(1) << 30;
    std::string data;
    const int error = ReadWholeFile(path, kLargest, &data);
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
    // Everything recorded, in its proportions, into the target.
    RECTL all = recording->front().place;
    for (const Picture& picture : *recording) {
        all.xLeft = std::min(all.xLeft, picture.place.xLeft),
        all.xRight = std::max(all.xRight, picture.place.xRight);
        all.yBottom = std::min(all.yBottom, picture.place.yBottom),
        all.yTop = std::max(all.yTop, picture.place.yTop);
    }
    RECTL to = target ? *target : all;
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
