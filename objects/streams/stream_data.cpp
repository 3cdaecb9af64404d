/*
 * Delivers the data of a stream object through a stack of streams: a Slice at the bottom,
 * decryption above it if there is a key, and the decoding filters on top. The Slice reads a range
 * of the document file, the temporary file or a caller's stream in pieces. If the length is not
 * yet confirmed, it measures the data after the stated number of bytes and may go on. While the
 * stack grows, a smart pointer holds the finished part until the next layer owns it, so a failure
 * halfway closes what is open.
 */
#include "objects/streams/stream_data.h"

#include "filters/filters.h"
#include "objects/containers.h"
#include "objects/storage/document_record.h"
#include "objects/streams/filter_chain.h"
#include "objects/streams/stored_data.h"
#include "objects/streams/stream_length.h"
#include "support/files/file.h"

#include <algorithm>
#include <cstring>

using namespace objects;

namespace {

// A stream that reads a part of another one.
struct Slice : RTStmState {
    // Borrowed: kSliceProcs has no procedure that would close it.
    RTStm* source;
    int32_t position; // in the source; negative for its current position
    int32_t left;     // the number of bytes left; negative for all up to the end of the source
    // The document whose file has the data. It is needed to find the real length of the data, and is null if
    // that length is known.
    LumDoc* doc;
    // The number of bytes taken from the source so far. SliceFill subtracts it from `position` to
    // get the start of the data.
    int32_t done = 0;
    uint8_t buffer[4096];
};

// Copies the next bytes of the source to `buffer`, and returns the number of bytes copied. Unless `position`
// is negative, restores the position of the source afterwards, because other streams may read from the same
// source.
int32_t ReadPiece(Slice* self) {
    RTStm* source = self->source;
    int32_t before = 0;
    if (self->position >= 0) {
        before = RTStmTell(source);
        RTStmSeek(source, self->position, 0);
    }
    // This also runs if reading raises an error.
    AtExit restore([&] {
        if (self->position >= 0) RTStmSeek(source, before, 0);
    });
    int32_t count = std::min(RTStmAvailable(source), int32_t(sizeof self->buffer));
    if (self->left >= 0) count = std::min(count, self->left);
    std::memcpy(self->buffer, source->current, size_t(count));
    source->current += count;
    source->count -= count;
    if (self->position >= 0) self->position += count;
    return count;
}

int SliceFill(RTStm* stm) {
    auto* self = StateOf<Slice>(stm);
    // The stated bytes are used up, but the data may continue. With a stated length of 3 and 9
    // real bytes, `done` is 3, the measured length is 9, and `left` becomes 6. The measured end
    // can also lie before `done`, hence the lower bound of 0. Clearing `doc` makes this happen
    // once.
    if (self->left == 0 && self->doc) {
        const int32_t start = self->position - self->done;
        self->left = std::max(LumMeasureData(self->doc, start, self->done) - self->done, 0);
        self->doc = nullptr;
    }
    int32_t count = self->left ? ReadPiece(self) : 0;
    if (self->left > 0) self->left -= count;
    self->done += count;
    stm->base = stm->current = self->buffer;
    stm->count = 0;
    if (count == 0) {
        stm->eof = 1;
        // Passes on damage in the source, which otherwise would look like a normal end.
        stm->error |= self->source->error;
        return -1;
    }
    // The first byte is returned directly, so it no longer counts as waiting in the buffer.
    stm->count = count - 1;
    return *stm->current++;
}

// Bytes still in the buffer are not read yet: after a first piece of 4096 bytes, `done` is 4096,
// `count` is 4095, and the position is 1.
int32_t SliceTell(RTStm* stm) { return StateOf<Slice>(stm)->done - stm->count; }

constexpr RTStmProcs kSliceProcs = {.fill = SliceFill, .tell = SliceTell};

bool IsMeasured(const LumStreamBody& body) { return body.place != LumDataPlace::File || body.length >= 0; }

RTStm* SourceOf(LumDoc* doc, const LumStreamBody& body) {
    switch (body.place) {
    case LumDataPlace::File: return doc->stm;
    case LumDataPlace::TempFile: return doc->temp.Reader();
    default: return body.caller;
    }
}

RTStm* OpenOutsideFile(LumObj spec) {
    const RTFileSys* fileSys = nullptr;
    RTPathName path = nullptr;
    // Without a callback, or if it sets no path, `path` stays null and counts as a missing file.
    if (lum.fileSpec) lum.fileSpec(spec, &fileSys, &path);
    if (!path) Raise(kErrorNoSuchFile);
    RTPathPtr holder(path, {fileSys});
    RTFilePtr file(RTFileOpen(fileSys, path, kFileRead));
    RTStm* stm = RTFileStmClosableRdOpen(file.get(), 0);
    file.release();
    return stm;
}

} // namespace

LumKey LumStoredDataKey(LumDoc* doc, uint32_t word, const LumStreamBody& body) {
    // An empty key makes LumStreamOpenStm add no decryption.
    if (body.place == LumDataPlace::Caller) return {};
    return LumDocGetObjKey(doc, word, SourceOf(doc, body), body.start);
}

RTStm* LumOpenStoredData(LumDoc* doc, const LumStreamBody& body, int32_t length) {
    auto* slice = new Slice;
    slice->source = SourceOf(doc, body);
    slice->position = body.start;
    slice->left = length;
    slice->doc = IsMeasured(body) ? nullptr : doc;
    slice->stream.base = slice->stream.current = slice->buffer;
    return RTStmNew(slice, nullptr, &kSliceProcs);
}

RTStm* LumStreamOpenStm(LumObj stream, int32_t form) {
    const LumObj outside = LumDictGet(LumStreamDict(stream), atom::F);
    if (!LumObjIsNull(outside)) {
        RTStmPtr file(OpenOutsideFile(outside));
        RTStm* top = file.get();
        if (form == kDataDecoded) top = LumStreamOpenFileFilterChain(stream, {}, true, top);
        file.release();
        return top;
    }

    const int32_t length = LumStreamLength(stream);
    LumDoc* doc = LumObjGetDoc(stream);
    const LumStreamBody body = *static_cast<LumStreamBody*>(LumObjGetBody(stream, kLumStream));
    // Closes the slice if finding the key or opening a layer above raises an error.
    RTStmPtr data(LumOpenStoredData(doc, body, length));
    const LumKey key = form == kDataStored ? LumKey() : LumStoredDataKey(doc, stream.word, body);
    if (key) {
        RTStm* decipherer = LumCryptStmOpenDecrypt(data.get(), -1, key);
        data.release();
        data.reset(decipherer);
    }
    // No filter is opened on data that is known to be empty. A length of 0 that is not confirmed
    // does not count, because the slice may still find data.
    const bool isEmpty = length == 0 && IsMeasured(body);
    if (isEmpty || form != kDataDecoded || !LumDictKnown(body.dict, atom::Filter)) return data.release();
    RTStm* top = LumStreamOpenDecodeChain(body.dict, {}, true, data.get());
    data.release();
    return top;
}

RTStm* LumStreamOpenToKeep(LumObj stream) {
    // 262144 bytes, a quarter of a megabyte.
    constexpr int64_t kSpareBytes = 1 << 18;
    RTStm* data = LumStreamOpenStm(stream, kDataDecoded);
    LimitDecoders(data, nullptr, kSpareBytes);
    return data;
}

int32_t LumStreamGetData(LumObj stream, void* buffer, int32_t size) {
    RTStmPtr data(LumStreamOpenStm(stream, kDataDecoded));
    return RTStmRead(buffer, 1, size, data.get());
}
