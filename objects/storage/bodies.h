// The in-memory form of strings, arrays, dictionaries and streams, and their nesting.
//
// A body is owned by the entry of its object, and its size counts toward the document's storage budget. Hold
// an EntryLock on an object while you use its body and call anything else.
// Internal to objects.
#pragma once

#include "objects/storage/entries.h"

struct RTStm;

struct LumStringBody {
    uint16_t length;
    uint8_t* Bytes() { return reinterpret_cast<uint8_t*>(this + 1); }
};

// An array's elements, or a dictionary's entries: each a direct name and its value.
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
    TempFile, // or its temporary file
    Caller,   // a stream that a caller has passed in, until the data is copied
};

struct LumStreamBody {
    LumObj dict;
    LumObj encodeParms; // for data that still has to be encoded
    LumDataPlace place;
    bool decoded;  // the data still has to be encoded with the dictionary's Filter
    int32_t start; // below 0: where the source stands
    int32_t
        length; // below 0: not known yet, for data in the document's file; otherwise what the dictionary says
    RTStm* caller; // the stream, for data handed over
};

LumStringBody* LumNewStringBody(LumDoc* doc, const void* bytes, int32_t length);
LumSlots* LumNewSlots(LumDoc* doc, int32_t capacity);
LumStreamBody* LumNewStreamBody(LumDoc* doc, const LumStreamBody& contents);
void LumFreeBody(LumDoc* doc, LumType type, void* body);

namespace objects {

// A body that no entry owns yet.
class BodyHolder {
public:
    BodyHolder(LumDoc* doc, LumType type, void* body) : doc_(doc), type_(type), body_(body) {}
    ~BodyHolder() {
        if (body_) LumFreeBody(doc_, type_, body_);
    }
    BodyHolder(const BodyHolder&) = delete;
    BodyHolder& operator=(const BodyHolder&) = delete;

    // Gives it to an entry.
    void MoveTo(uint32_t word);

private:
    LumDoc* doc_;
    LumType type_;
    void* body_;
};

} // namespace objects

// Frees the body of an entry. The object can't be changed or locked.
void LumEntryDropBody(LumDoc* doc, uint32_t word);

// A new direct or indirect object with this body.
LumObj LumNewComposite(LumDoc* doc, bool indirect, LumType type, void* body);

// The body of an object, loaded when needed. Raises the type error of another type.
void* LumObjGetBody(LumObj obj, LumType type);

// --- Nesting ---------------------------------------------------------------

// The word of the indirect object or of the outermost direct one around an object.
uint32_t LumRootOf(LumDoc* doc, uint32_t word);

// Before a value is stored in a container, and after it was taken out.
void LumAttach(LumObj value, LumObj container);
void LumDetach(LumObj value);

// Marks the stored copies of the object, and of those that contain it, as outdated.
void LumObjMarkChanged(LumObj obj);
