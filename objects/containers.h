// Arrays, dictionaries and streams.
//
// A direct string, array or dictionary can be in only one container. Putting it into another one raises
// kErrorBelongsElsewhere. An indirect object can be in any number of containers of its document.
//
// Changing a container marks the indirect object around it, and the document, as modified.
#pragma once

#include "objects/object.h"

#include <type_traits>

struct RTStm;

// --- New containers --------------------------------------------------------

// These functions return a new, empty container. `room` is the expected number of elements or entries. An
// array can have 32766 elements and a dictionary half as many entries. Adding more raises
// kErrorTooManyElements.
VELX_API LumObj LumNewArray(LumDoc* doc, RTBool indirect, int32_t room);
VELX_API LumObj LumNewDict(LumDoc* doc, RTBool indirect, int32_t room);

// Returns a new stream object. `indirect` must be true.
//
// The data is `length` bytes of `source` from the position `start` on. A negative `start` means the current
// position of `source`, and a negative `length` all data up to its end. The data is copied, so the caller can
// close `source` afterwards. `source` can be null if `length` is 0.
//
// If `decoded` is set, `source` has decoded data, which is then encoded with the filters that `dict` names
// and the parameters `encodeParms`. If these are null, the entry EncodeParms of `dict` is used. `dict` must
// be a direct dictionary, or null for a new one.
VELX_API LumObj LumNewStream(LumDoc* doc, RTBool indirect, RTStm* source, int32_t start, RTBool decoded,
                             LumObj dict, LumObj encodeParms, int32_t length);

// --- Arrays ----------------------------------------------------------------

VELX_API int32_t LumArrayLength(LumObj array);
VELX_API LumObj LumArrayGet(LumObj array, int32_t index);                // null if there is no such element
VELX_API void LumArrayPut(LumObj array, int32_t index, LumObj value);    // extends a short array with nulls
VELX_API void LumArrayInsert(LumObj array, int32_t index, LumObj value); // clamps `index` to the array
VELX_API void LumArrayRemove(LumObj array, LumObj value);                // only the first equal element
VELX_API int32_t LumArrayFind(LumObj array, LumObj value);               // -1 if there is no equal element
VELX_API void LumArraySetLength(LumObj array, int32_t length);

// Copies up to `count` numbers from the start of an array to `numbers`. Returns how many were copied.
VELX_API int32_t LumArrayToFixedVec(LumObj array, int32_t count, Fixed* numbers);

// --- Dictionaries ----------------------------------------------------------
//
// Except for LumDictGetInfoEntry, these functions also accept a stream, and then use its dictionary.

VELX_API LumObj LumDictGet(LumObj dict, RTAtom key);   // null if there is no such entry
VELX_API RTBool LumDictKnown(LumObj dict, RTAtom key); // whether there is a value other than null
VELX_API int32_t LumDictLength(LumObj dict);           // the number of entries
VELX_API void LumDictPut(LumObj dict, RTAtom key, LumObj value);
// Removes an entry. Its value can then be put into another container.
VELX_API void LumDictRemove(LumObj dict, RTAtom key);
// Replaces the value of an entry by null. The old value can then be put into another container.
VELX_API void LumDictUnhook(LumObj dict, RTAtom key);

// These functions return the value of an entry, or `missing` if there is none. They raise an error if the
// entry has the wrong type.
inline int32_t LumDictGetInteger(LumObj dict, RTAtom key, int32_t missing) {
    LumObj value = LumDictGet(dict, key);
    return LumObjIsNull(value) ? missing : LumIntegerValue(value);
}
inline int32_t LumDictGetFlags(LumObj dict, RTAtom key) { // 0 if there is no such entry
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
// Returns the value of an entry if it has the type `type`, otherwise null.
inline LumObj LumDictGetOfType(LumObj dict, RTAtom key, LumType type) {
    LumObj value = LumDictGet(dict, key);
    return LumObjIs(value, type) ? value : LumObj();
}

// Stores a rectangle as an array of four rounded integers: left, bottom, right, top. The coordinates in
// `rect` are relative to `origin`, a point in the file's coordinate space.
VELX_API void LumPutRect(LumDoc* doc, LumObj dict, RTAtom key, const FixedRect* rect,
                         DoublePoint origin = {});
// Reads a rectangle from an array of four numbers. The coordinates in `rect` are relative to `origin`, a
// point in the file's coordinate space. If there is no such entry, returns false and sets `rect` to zero.
VELX_API RTBool LumGetRect(LumObj dict, RTAtom key, FixedRect* rect, DoublePoint origin = {});
// Returns the coordinate `number` relative to `origin`, as 16.16. The result is between -32767 and 32767.
VELX_API Fixed LumCoordinateValue(LumObj number, double origin);
// These functions read an entry that is an array of four or six numbers. They return false if there is no
// such entry.
VELX_API RTBool LumGetDoubleRect(LumObj dict, RTAtom key, DoubleBox* box);
VELX_API RTBool LumGetMatrix(LumObj dict, RTAtom key, FixedMatrix* matrix);
VELX_API RTBool LumGetDoubleMatrix(LumObj dict, RTAtom key, DoubleMatrix* matrix);

// Returns the bytes of a string in `dict`, the Info dictionary of a document, and their number in `length`.
// Returns null if there is no such string. The bytes are valid as long as those from LumStringValue.
VELX_API const uint8_t* LumDictGetInfoEntry(LumObj dict, const char* key, int32_t* length);
VELX_API void LumDictSetInfoEntry(LumObj dict, const char* key, const void* bytes, int32_t length);

// --- Streams ---------------------------------------------------------------
//
// stream_data.h has the functions that read the data of a stream.

VELX_API LumObj LumStreamDict(LumObj stream);
// Returns the real length of a stream's stored data in bytes, even if the Length in the file is wrong. But
// while the file is still being downloaded, the result can be the wrong Length.
VELX_API int32_t LumStreamLength(LumObj stream);
// Returns the position of a stream's data in the document's file. Raises an error if the data is stored
// elsewhere.
VELX_API int32_t LumStreamPos(LumObj stream);

// Replaces the data and the dictionary of a stream. The parameters are those of LumNewStream. If `dict` is
// null, the stream keeps its dictionary. If an error is raised, the stream is unchanged.
VELX_API void LumStreamSetData(LumObj stream, RTStm* source, int32_t start, RTBool decoded, LumObj dict,
                               LumObj encodeParms, int32_t length);

// --- Arrays, dictionaries and streams --------------------------------------

// LumObjEnum calls `procedure` with the key and the value of each entry of a dictionary, with each element of
// an array, or with the dictionary of a stream. For arrays and streams, `value` is null. If the procedure
// returns false, LumObjEnum stops and returns false. Otherwise it returns true.
using LumEnumProc = RTBool (*)(LumObj keyOrElement, LumObj value, RTWord clientData);
VELX_API RTBool LumObjEnum(LumObj obj, LumEnumProc procedure, RTWord clientData);

// Calls `work` with the key and the value of each entry of a dictionary:
//   LumForEach(fonts, [&](LumObj name, LumObj font) { ... });
// Also calls `work` for each element of an array, or for the dictionary of a stream. The second argument is
// then null. `work` may return nothing. If it returns false, LumForEach stops and returns false. Otherwise,
// LumForEach returns true.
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

// Destroys an object. The direct objects in it continue to exist, without a container. Does nothing for
// direct scalars and nulls.
VELX_API void LumObjDestroy(LumObj obj);

// Destroys an object together with the direct and indirect objects in it, down to ten levels.
VELX_API void LumObjDestroyTree(LumObj obj);

// Destroys an object together with the direct objects in it. The indirect objects that it refers to stay.
void LumObjDestroyDeep(LumObj obj);
