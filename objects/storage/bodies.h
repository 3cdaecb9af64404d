// The bodies of objects: strings, arrays, dictionaries and streams in memory, and how they contain one
// another.
//
// A body is owned by the object's entry in the tables of the document (entries.h), and counts toward the
// storage budget. Any call into the object layer can evict it, unless you hold an EntryLock on the object.
// Internal to objects.
#pragma once

#include "objects/storage/entries.h"

struct RTStm;

struct LumStringBody {
    uint16_t length;
    uint8_t* Bytes() { return reinterpret_cast<uint8_t*>(this + 1); }
};

// The elements of an array, or the entries of a dictionary. An entry takes two slots: its key, which is a
// direct name, and its value.
struct LumSlots {
    uint16_t count;
    uint16_t capacity;
    LumObj* begin() { return reinterpret_cast<LumObj*>(this + 1); }
    LumObj* end() { return begin() + count; }
    LumObj& operator[](int32_t index) { return begin()[index]; }
};
inline constexpr int32_t kMaxSlots = 32766;
inline constexpr int32_t kMaxStringLength = 65532;

enum class LumDataPlace : uint8_t {
    File,     // the document's file
    TempFile, // the document's temporary file
    Caller,   // a stream that a caller has passed in, until its data is copied
};

struct LumStreamBody {
    LumObj dict;
    LumObj encodeParms; // the parameters for encoding the data, if `decoded` is set
    LumDataPlace place;
    bool decoded;  // the data must still be encoded with the filters in `dict`
    int32_t start; // the position of the data; negative: the current position of `caller`
    // The length of the data in bytes. For data in the document's file, it is negative until the real length
    // was determined. For data in the temporary file, it is always negative, and the Length in `dict` is used
    // instead. For data from a caller, a negative length means all data up to its end.
    int32_t length;
    RTStm* caller; // the stream with the data, for LumDataPlace::Caller
};

LumStringBody* LumNewStringBody(LumDoc* doc, const void* bytes, int32_t length);
LumSlots* LumNewSlots(LumDoc* doc, int32_t capacity);
LumStreamBody* LumNewStreamBody(LumDoc* doc, const LumStreamBody& contents);
void LumFreeBody(LumDoc* doc, LumType type, void* body);

namespace objects {

// Owns a new body until its object's table entry takes it over. If that does not happen, frees the body.
class BodyHolder {
public:
    BodyHolder(LumDoc* doc, LumType type, void* body) : doc_(doc), type_(type), body_(body) {}
    ~BodyHolder() {
        if (body_) LumFreeBody(doc_, type_, body_);
    }
    BodyHolder(const BodyHolder&) = delete;
    BodyHolder& operator=(const BodyHolder&) = delete;

    void MoveTo(uint32_t word);

private:
    LumDoc* doc_;
    LumType type_;
    void* body_;
};

} // namespace objects

// Frees the body of an object. Changes that were not written to the temporary file are lost.
void LumEntryDropBody(LumDoc* doc, uint32_t word);

// Returns a new object with the body `body`. Takes ownership of `body`, even if an error is raised.
LumObj LumNewComposite(LumDoc* doc, bool indirect, LumType type, void* body);

// Returns the body of an object, which is loaded if necessary. Raises an error if the object does not have
// the type `type`.
void* LumObjGetBody(LumObj obj, LumType type);

// --- Nesting ---------------------------------------------------------------

// Returns the outermost object that contains a direct object. `word` and the result identify objects
// (LumObj::word). Returns `word` itself for an indirect object, and for a direct object that is in no
// container.
uint32_t LumRootOf(LumDoc* doc, uint32_t word);

// Call LumAttach before you store a value in a container, and LumDetach when you remove it. LumAttach raises
// kErrorBelongsElsewhere if the value belongs to another document, or is a direct object that is in a
// container already.
void LumAttach(LumObj value, LumObj container);
void LumDetach(LumObj value);

// Must be called for an object that is being changed. Marks the object, or the outermost object that contains
// it, as modified. Otherwise the change would be lost when the object is evicted from memory.
void LumObjMarkChanged(LumObj obj);
