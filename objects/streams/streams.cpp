// Stream objects. Data from a caller is immediately written to the document's temporary file.
#include "objects/containers.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/storage/paging.h"
#include "objects/streams/stream_length.h"

using namespace objects;

namespace {

LumStreamBody* BodyOf(LumObj stream) {
    return static_cast<LumStreamBody*>(LumObjGetBody(stream, kLumStream));
}

void SetBody(LumObj stream, const LumStreamBody& body) {
    LumObj oldDict = BodyOf(stream)->dict;
    if (!IsSameHandle(body.dict, oldDict)) {
        LumAttach(body.dict, stream);
        LumDetach(oldDict);
    }
    *BodyOf(stream) = body;
    LumObjMarkChanged(stream);
}

// Sets Length to the length of the data as it will be stored. Empty data is never encoded, so its length is
// always 0. If the length is not known yet, Length becomes an indirect object, which later gets the right
// value.
void SetLength(LumDoc* doc, const LumStreamBody& body) {
    LumObj old = LumDictGet(body.dict, atom::Length);
    const bool isEncoded = body.decoded && LumDictKnown(body.dict, atom::Filter);
    if (body.length == 0 || (body.length > 0 && !isEncoded)) {
        LumDictPut(body.dict, atom::Length, LumDirectInteger(body.length));
    } else if (!LumObjIsIndirect(old) || !LumObjIs(old, kLumInteger)) {
        LumDictPut(body.dict, atom::Length, LumNewInteger(doc, true, body.length));
    }
}

void RestoreLength(LumObj dict, LumObj length) {
    const LumObj changed = LumDictGet(dict, atom::Length);
    if (IsSameHandle(changed, length)) return;
    if (IsSameHandle(length, {})) { // LumObjIsNull would read the object, which may be damaged
        LumDictRemove(dict, atom::Length);
    } else {
        LumDictPut(dict, atom::Length, length);
    }
    LumObjDestroy(changed);
}

} // namespace

LumObj LumNewStream(LumDoc* doc, RTBool indirect, RTStm* source, int32_t start, RTBool decoded, LumObj dict,
                    LumObj encodeParms, int32_t length) {
    if (!indirect) Raise(kErrorBadParameter);
    const bool isNewDict = LumObjIsNull(dict);
    if (isNewDict) dict = LumNewDict(doc, false, 1);
    if (!LumObjIs(dict, kLumDict)) LumRaiseTypeError(kLumDict);
    if (LumObjIsIndirect(dict)) Raise(kErrorIndirectStreamDict);
    LumObj stream = LumNewComposite(doc, true, kLumStream, LumNewStreamBody(doc, {}));
    RTErrorCode error =
        RTTry([&] { LumStreamSetData(stream, source, start, decoded, dict, encodeParms, length); });
    if (error) {
        LumObjDestroy(stream);
        if (isNewDict) LumObjDestroy(dict);
        Raise(error);
    }
    return stream;
}

void LumStreamSetData(LumObj stream, RTStm* source, int32_t start, RTBool decoded, LumObj dict,
                      LumObj encodeParms, int32_t length) {
    LumStreamBody old = *BodyOf(stream);
    if (!source && length != 0) Raise(kErrorBadParameter);
    if (LumObjIsNull(dict)) dict = old.dict;
    if (!LumObjIs(dict, kLumDict)) Raise(kErrorDictNeeded);
    LumDoc* doc = DocOfWord(stream.word);
    if (LumDocGetEntry(doc, stream.word)->locks) Raise(kErrorNotForThisObject);

    LumObj oldLength = LumDictGet(dict, atom::Length);
    LumStreamBody body{dict, encodeParms, LumDataPlace::Caller, decoded != 0, start, length, source};
    RTErrorCode error = RTTry([&] {
        {
            EntryLock lock(doc, stream.word);
            SetBody(stream, body);
            SetLength(doc, body);
        }
        LumObjUnloadNow(doc, stream.word); // copies the data to the temporary file
        if (LumDocGetEntry(doc, stream.word)->Has(kLoaded))
            Raise(kErrorNotForThisObject); // the dictionary is locked
    });
    if (!error) return;
    SetBody(stream, old);
    RestoreLength(dict, oldLength);
    Raise(error);
}

LumObj LumStreamDict(LumObj stream) { return BodyOf(stream)->dict; }

// The Length in the document's file is often wrong. The Length in the temporary file is right, because this
// program has written it.
int32_t LumStreamLength(LumObj stream) {
    const LumStreamBody body = *BodyOf(stream);
    if (body.place != LumDataPlace::File) return LumIntegerValue(LumDictGet(body.dict, atom::Length));
    if (body.length >= 0) return body.length;
    LumDoc* doc = LumObjGetDoc(stream);
    const int32_t stated = LumStatedLength(body.dict);
    if (!LumCanMeasureData(doc, body.start, stated)) return stated;
    return BodyOf(stream)->length = LumMeasureData(doc, body.start, stated);
}

int32_t LumStreamPos(LumObj stream) {
    LumStreamBody* body = BodyOf(stream);
    if (body->place != LumDataPlace::File) Raise(kErrorNotForThisObject);
    return body->start;
}
