// Writes the data of a stream object into a file. Encodes data from a caller if necessary. If the stored data
// has another key than the file, it is decrypted and encrypted again.
#include "objects/containers.h"
#include "objects/storage/document_record.h"
#include "objects/streams/filter_chain.h"
#include "objects/streams/stored_data.h"
#include "objects/syntax/print_stream.h"
#include "objects/syntax/writer.h"

#include <algorithm>

using namespace objects;

namespace {

bool IsLineEnd(uint8_t byte) { return byte == '\r' || byte == '\n'; }

// Copies `length` bytes, or all if `length` is negative. Returns whether a line end must be added to the
// data.
bool Copy(RTStm* from, RTStm* to, int32_t length) {
    uint8_t buffer[4096];
    bool needsLineEnd = false;
    for (int32_t left = length; left != 0;) {
        int32_t wanted = left < 0 ? int32_t(sizeof buffer) : std::min(left, int32_t(sizeof buffer));
        int32_t count = RTStmRead(buffer, 1, wanted, from);
        if (count == 0 && left < 0 && !from->error) break;
        if (count == 0) Raise(kErrorStreamShort);
        PSWriteBytes(to, buffer, count);
        needsLineEnd = !IsLineEnd(buffer[count - 1]);
        if (left > 0) left -= count;
    }
    return needsLineEnd;
}

} // namespace

void LumStreamWriteData(LumObj stream, RTStm* output) {
    LumHold hold(stream);
    LumDoc* doc = LumObjGetDoc(stream);
    // LumStreamLength can store the correct length in the body, so it is called first.
    int32_t length = LumStreamLength(stream);
    const LumStreamBody body = *static_cast<LumStreamBody*>(LumObjGetBody(stream, kLumStream));
    if (body.place == LumDataPlace::Caller) length = body.length;
    if (length == 0) return;

    bool toTempFile = output == doc->temp.Writer();
    int32_t start = toTempFile ? RTStmTell(output) : 0;
    LumKey oldKey = LumStoredDataKey(doc, stream.word, body);
    LumKey newKey = LumObjGetCryptKey(doc, stream, output, start);
    if (oldKey == newKey) oldKey = newKey = {}; // the data need not be encrypted again

    RTStmPtr data(LumOpenStoredData(doc, body, length));
    if (oldKey) {
        RTStm* decipherer = LumCryptStmOpenDecrypt(data.get(), -1, oldKey);
        data.release();
        data.reset(decipherer);
    }
    RTStm* top = newKey ? LumCryptStmOpenEncrypt(output, newKey) : output;
    bool needsLineEnd = false;
    RTErrorCode error = RTTry([&] {
        if (body.decoded && LumDictKnown(stream, atom::Filter)) {
            RTStm* encoder = LumStreamOpenDecodeChain(stream, body.encodeParms, false, top);
            if (!encoder) Raise(kErrorBadParameter);
            top = encoder;
        }
        needsLineEnd = Copy(data.get(), top, length);
    });
    if (top != output) {
        needsLineEnd = true; // the last byte that was written is unknown
        RTErrorCode closeError = RTStmClose2(top, output);
        if (!error) error = closeError;
    }
    if (error) Raise(error);

    if (toTempFile) {
        int32_t written = RTStmTell(output) - start;
        LumObj stated = LumDictGet(stream, atom::Length);
        if (LumObjIsIndirect(stated) && LumIntegerValue(stated) != written)
            LumChangeIntegerValue(stated, written);
    }
    if (needsLineEnd) PSPutCR(output);
}
