// Arrays, dictionaries and streams.
//
// A direct string, array, dictionary or stream lies in at most one place: putting it into
// a second one raises kErrorBelongsElsewhere until it is taken out of the first. Indirect
// objects can be referred to from anywhere in their document.
//
// Every change marks the enclosing indirect object and the document as modified.
#pragma once

#include "objects/object.h"

#include <type_traits>

struct RTStm;

// --- New ones --------------------------------------------------------------

// `room` is the number of elements or entries expected; they grow as needed, up to 32766
// elements or half as many entries (kErrorTooManyElements).
VELX_API LumObj LumNewArray(LumDoc* doc, RTBool indirect, int32_t room);
VELX_API LumObj LumNewDict(LumDoc* doc, RTBool indirect, int32_t room);

// `indirect` must be true. The data is `length` bytes of the source from `start` on; a negative
// start means the current position of the source, a negative length everything up to its end.
// `decoded` says that the data still has to go through the encoders of the dictionary's Filter,
// with these parameters. The data is copied at once: the caller can close the source
// afterwards. A null dictionary gives a new one; otherwise it must be a direct one.
VELX_API LumObj LumNewStream(LumDoc* doc, RTBool indirect, RTStm* source, int32_t start, RTBool decoded,
                             LumObj dict, LumObj encodeParms, int32_t length);

// --- Arrays ----------------------------------------------------------------

VELX_API int32_t LumArrayLength(LumObj array);
VELX_API LumObj LumArrayGet(LumObj array, int32_t index);                // null outside the array
VELX_API void LumArrayPut(LumObj array, int32_t index, LumObj value);    // fills up with nulls
VELX_API void LumArrayInsert(LumObj array, int32_t index, LumObj value); // too low: first, too high: last
VELX_API void LumArrayRemove(LumObj array, LumObj value);                // the first element equal to it
VELX_API int32_t LumArrayFind(LumObj array, LumObj value);               // -1 if none
VELX_API void LumArraySetLength(LumObj array, int32_t length);

// Reads at most `count` numbers and returns how many there were.
VELX_API int32_t LumArrayToFixedVec(LumObj array, int32_t count, Fixed* numbers);

// --- Dictionaries ----------------------------------------------------------
//
// A stream is accepted wherever a dictionary is expected: its own dictionary is used.

VELX_API LumObj LumDictGet(LumObj dict, RTAtom key);   // null when there is no such entry
VELX_API RTBool LumDictKnown(LumObj dict, RTAtom key); // not null
VELX_API void LumDictPut(LumObj dict, RTAtom key, LumObj value);
VELX_API void LumDictRemove(LumObj dict, RTAtom key); // the value remains, without a container
VELX_API void LumDictUnhook(LumObj dict, RTAtom key); // the same, but the entry stays, as null

// An entry that may be missing: then `missing` is the result. An entry of the wrong type
// raises the type error.
inline int32_t LumDictGetInteger(LumObj dict, RTAtom key, int32_t missing) {
    LumObj value = LumDictGet(dict, key);
    return LumObjIsNull(value) ? missing : LumIntegerValue(value);
}
inline int32_t LumDictGetFlags(LumObj dict, RTAtom key) { // 0 if it is missing
    LumObj value = LumDictGet(dict, key);
    return LumObjIsNull(value) ? 0 : LumFlagsValue(value);
}
inline Fixed LumDictGetFixed(LumObj dict, RTAtom key, Fixed missing) {
    LumObj value = LumDictGet(dict, key);
    return LumObjIsNull(value) ? missing : LumFixedValue(value);
}
inline bool LumDictGetBoolean(LumObj dict, RTAtom key, bool missing) {
    LumObj value = LumDictGet(dict, key);
    return LumObjIsNull(value) ? missing : LumBooleanValue(value) != 0;
}
inline RTAtom LumDictGetName(LumObj dict, RTAtom key, RTAtom missing = kNoAtom) {
    LumObj value = LumDictGet(dict, key);
    return LumObjIsNull(value) ? missing : LumNameValue(value);
}
// The entry when it has this type, otherwise null.
inline LumObj LumDictGetOfType(LumObj dict, RTAtom key, LumType type) {
    LumObj value = LumDictGet(dict, key);
    return LumObjIs(value, type) ? value : LumObj();
}

// Rectangles are stored as four integers: left, bottom, right, top. Reading returns false
// and a zero rectangle when the entry is missing. `origin` is the place in the file's coordinates from which
// those of the rectangle count.
VELX_API void LumPutRect(LumDoc* doc, LumObj dict, RTAtom key, const FixedRect* rect,
                         DoublePoint origin = {});
VELX_API RTBool LumGetRect(LumObj dict, RTAtom key, FixedRect* rect, DoublePoint origin = {});
// One coordinate, read in the same way. What is out of reach stays on its side.
VELX_API Fixed LumCoordinateValue(LumObj number, double origin);
VELX_API RTBool LumGetDoubleRect(LumObj dict, RTAtom key, DoubleBox* box);
VELX_API RTBool LumGetMatrix(LumObj dict, RTAtom key, FixedMatrix* matrix);
VELX_API RTBool LumGetDoubleMatrix(LumObj dict, RTAtom key, DoubleMatrix* matrix);

// The string entries of a document's Info dictionary, by the text of their key. Getting
// returns null when there is no such string; the bytes are as short-lived as those of
// LumStringValue.
VELX_API const uint8_t* LumDictGetInfoEntry(LumObj dict, const char* key, int32_t* length);
VELX_API void LumDictSetInfoEntry(LumObj dict, const char* key, const void* bytes, int32_t length);

// --- Streams ---------------------------------------------------------------
//
// Their data: stream_data.h.

VELX_API LumObj LumStreamDict(LumObj stream);
VELX_API int32_t LumStreamLength(LumObj stream); // of the data as it is stored, corrected if necessary
VELX_API int32_t LumStreamPos(LumObj stream);    // in the document's file; raises for data elsewhere

// Replaces data and dictionary, as for LumNewStream; a null dictionary keeps the old one.
// On failure the stream is as it was.
VELX_API void LumStreamSetData(LumObj stream, RTStm* source, int32_t start, RTBool decoded, LumObj dict,
                               LumObj encodeParms, int32_t length);

// --- All of them -----------------------------------------------------------

// Calls the procedure for each entry (key, value), each element (element, null) or the
// stream's dictionary (dictionary, null), in order, until it returns false; then the
// result is false. Other objects have nothing to call it for.
using LumEnumProc = RTBool (*)(LumObj keyOrElement, LumObj value, RTWord clientData);
VELX_API RTBool LumObjEnum(LumObj obj, LumEnumProc procedure, RTWord clientData);

// The same with a function object that takes both and returns nothing or a bool:
//   LumForEach(fonts, [&](LumObj name, LumObj font) { ... });
template <class Work> bool LumForEach(LumObj obj, Work&& work) {
    auto call = [](LumObj first, LumObj second, RTWord data) -> RTBool {
        auto& run = *reinterpret_cast<std::remove_reference_t<Work>*>(data);
        if constexpr (std::is_void_v<decltype(run(first, second))>) {
            run(first, second);
            return true;
        } else {
            return run(first, second);
        }
    };
    return LumObjEnum(obj, call, reinterpret_cast<RTWord>(&work));
}

// Destroys an object; its children remain, without a container. Does nothing for direct scalars and
// nulls.
VELX_API void LumObjDestroy(LumObj obj);

// Destroys an object and what it holds, indirect objects included, ten levels deep.
VELX_API void LumObjDestroyTree(LumObj obj);

// Destroys an object and the direct objects in it; indirect objects in it stay.
void LumObjDestroyDeep(LumObj obj);
