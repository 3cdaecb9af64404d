// The streams of a Contents array are called parts. A line end is inserted between two parts, so that no
// token can begin in one part and end in the next.
#include "content/compile/contents.h"

#include "content/errors.h"
#include "content/work_limit.h"
#include "objects/containers.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <cstring>

namespace {

// State of the stream that PDContents reads from. `data` is null before a part is opened and after
// its end; if OpenPart leaves it null, there are no more parts.
struct Reader : RTStmState {
    LumObj contents;
    PDWorkLimit* work = nullptr;
    int32_t part = 0;
    RTStmPtr data;         // the decoded data of the part
    int64_t delivered = 0; // bytes of that data that were copied to the buffer
    int32_t damaged = 0;
    uint8_t buffer[4096];

    int32_t Parts() const { return LumObjIs(contents, kLumArray) ? LumArrayLength(contents) : 1; }
    // Opens the data of the current part. If the contents have several parts, skips those that cannot be
    // opened.
    void OpenPart() {
        for (; part < Parts(); part++) {
            delivered = 0;
            const RTErrorCode error = RTTry([&] {
                const LumObj source = LumObjIs(contents, kLumArray) ? LumArrayGet(contents, part) : contents;
                data.reset(LumStreamOpenStm(source, kDataDecoded));
            });
            if (!error) return;
            // An error that may pass must reach the caller, because skipping the part would lose
            // it for good. A single stream has no next part to go on with.
            if (RTIsTransient(error) || Parts() == 1) Raise(error);
            damaged++;
        }
    }
};

int32_t ReadPiece(Reader* self) {
    RTStm* data = self->data.get();
    const int32_t count = std::min(RTStmAvailable(data), int32_t(sizeof self->buffer));
    memcpy(self->buffer, data->current, size_t(count));
    data->current += count;
    data->count -= count;
    self->delivered += count;
    return count;
}

int Fill(RTStm* stm) {
    auto* self = StateOf<Reader>(stm);
    stm->base = stm->current = self->buffer;
    // Set before anything can raise an error, so that Where, which subtracts this count, still
    // gives a position from which to resume.
    stm->count = 0;
    if (!self->data) self->OpenPart();
    if (!self->data) {
        stm->eof = 1;
        return -1;
    }
    int32_t count = ReadPiece(self);
    self->work->Spend(PDWorkLimit::OfContent(count));
    // No bytes means the end of the part, whether regular or by an error. The line end is handed
    // out instead, also after the last part, and the next call opens what follows.
    if (count == 0) {
        if (self->data->error) self->damaged++;
        self->data.reset();
        self->delivered = 0;
        self->part++;
        self->buffer[0] = '\n';
        count = 1;
    }
    // The first byte is the return value, so it is not counted as waiting.
    stm->count = count - 1;
    return *stm->current++;
}

constexpr RTStmProcs kProcs = {.fill = Fill};

} // namespace

void PDContents::Open(LumObj content, PDWorkLimit* work) {
    work_ = work;
    contents_ = content;
    if (!LumObjIs(content, kLumStream)) {
        contents_ = LumDictGet(content, atom::Contents);
        if (LumObjIsNull(contents_)) return Close();
        const bool isArray = LumObjIs(contents_, kLumArray) && LumArrayLength(contents_) > 0;
        if (!isArray && !LumObjIs(contents_, kLumStream)) Raise(kContentBadContents);
    }
    GoTo({});
}

PDContents::Place PDContents::Where() const {
    const auto* reader = StateOf<Reader>(stm_.get());
    // With 4096 bytes delivered and 1000 still unread, the offset is 3096. Between two parts it is
    // 0 in the next one.
    return {reader->part, reader->data ? reader->delivered - stm_->count : 0, reader->damaged};
}

void PDContents::GoTo(const Place& place) {
    constexpr int kCheaperToSkip = 32;
    Close();
    work_->Spend(PDWorkLimit::OfContent(place.offset) / kCheaperToSkip);
    auto* reader = new Reader;
    // Kept in a local pointer until the position is reached, so that an error on the way leaves
    // the contents closed.
    RTStmPtr stm(RTStmNew(reader, nullptr, &kProcs));
    reader->contents = contents_;
    reader->work = work_;
    reader->part = place.part;
    reader->damaged = place.damaged;
    reader->OpenPart();
    while (reader->data && reader->delivered < place.offset) {
        const int32_t count = ReadPiece(reader);
        if (count == 0) break;
        // To reach offset 5000 with full buffers, two pieces deliver 8192 bytes. The last 3192 are
        // beyond the place and stay unread, from index 904 of the buffer.
        const int64_t tooFar = std::max<int64_t>(reader->delivered - place.offset, 0);
        stm->base = reader->buffer;
        stm->current = reader->buffer + count - tooFar;
        stm->count = int32_t(tooFar);
    }
    stm_ = std::move(stm);
}

int32_t PDContents::Damaged() const { return StateOf<Reader>(stm_.get())->damaged; }
