// The parser pushes the objects that it reads, and a mark for each open bracket, on the document's object
// stack. When a bracket is closed, its mark and all objects above it are replaced by an array or a
// dictionary. So no recursion is needed.
#include "objects/syntax/parser.h"

#include "objects/files/xref_entries.h"
#include "objects/storage/bodies.h"
#include "objects/storage/document_record.h"
#include "objects/syntax/parse_object.h"
#include "objects/syntax/real_digits.h"
#include "support/names.h"

#include <algorithm>
#include <charconv>
#include <string_view>

using namespace objects;

namespace {

// For each open bracket, there is a mark on the object stack: a LumObj with one of these values as its
// `head`. Its `word` says where on the stack the next outer bracket has its mark, or is kNoMark.
constexpr uint32_t kArrayMark = kLumMark;
constexpr uint32_t kDictMark = kLumMark | 0x100;
constexpr uint32_t kImageMark = kLumMark | 0x200; // the entries of an inline image, without brackets
constexpr int32_t kNoMark = -1;

class ObjectParser {
public:
    // Creates a parser for one object. ReadObject then reads the object and stores it in its table entry.
    // `root` identifies the object (LumObj::word). If `root` is 0, ReadObject creates a new direct object.
    ObjectParser(LumDoc* doc, RTStm* stm, uint32_t root, bool isDamaged = false);
    ~ObjectParser();

    void ReadHeader();
    LumObj ReadObject();
    LumObj ReadImageDict();

private:
    void TakeToken();
    bool SkipLongString(int32_t start);
    void SkipString(int32_t start);
    void Mend(RTErrorCode error, int32_t start);
    void CloseInnermost(bool isBeforeData);
    int32_t PairEntries(int32_t count);
    void TakeString();
    LumStringBody* NewString(const void* bytes, int32_t length);
    void TakeWord(std::string_view word);
    void NeedOperands(int32_t count) const;
    void TakeReference();
    void TakeScalar(LumObj value);
    void TakeBody(LumType type, void* body);

    void Open(uint32_t mark);
    LumSlots* Close(uint32_t mark, RTErrorCode unbalanced);
    bool IsBeforeStream();
    void TakeStream(LumObj dict);

    uint32_t NewWord(int32_t position);
    uint32_t WordInside(LumType type);
    LumObj Bind(LumType type, void* body, bool isOutermost);

    LumDoc* doc_;
    RTStm* stm_;
    uint32_t root_;
    bool isDamaged_;      // as much as possible of a damaged text is read
    int lostStrings_ = 0; // the number of damaged strings
    LumToken token_;
    std::vector<uint8_t> longString_; // all parts of a long string except the last one
    LumKey key_;

    int32_t stackBase_;
    int32_t mark_ = kNoMark; // the position in the stack of the mark for the innermost open bracket
    int32_t open_[2] = {};   // the numbers of open arrays and of open dictionaries

    size_t insideBase_;
    uint32_t nextInside_ = 0; // the next entry in the list of evicted direct objects
    size_t reused_ = 0;       // how many entries of that list have their bodies again

    bool isComplete_ = false;
    LumObj result_;
};

ObjectParser::ObjectParser(LumDoc* doc, RTStm* stm, uint32_t root, bool isDamaged)
    : doc_(doc), stm_(stm), root_(root), isDamaged_(isDamaged), stackBase_(doc->stack.Count()),
      insideBase_(doc->inside.size()) {
    if (root) {
        nextInside_ = LumDocGetEntry(doc, root)->firstInside;
        key_ = LumDocGetObjKey(doc, root, stm, RTStmTell(stm));
    }
    doc->isParsing = true;
}

// If the text could not be parsed, frees the bodies and entries that were created for it.
ObjectParser::~ObjectParser() {
    doc_->isParsing = false;
    doc_->stack.PopN(doc_->stack.Count() - stackBase_);
    for (size_t i = insideBase_; !isComplete_ && i < doc_->inside.size(); i++) {
        uint32_t word = doc_->inside[i];
        LumEntryDropBody(doc_, word);
        if (i - insideBase_ >= reused_) LumDocFreeEntry(doc_, word);
    }
    doc_->inside.resize(insideBase_);
}

// Reads the header of the object, such as "7 0 obj". Raises an error if the header is wrong. If `isDamaged_`
// is set, one of the header's three parts may be wrong.
//
// But an error is always raised if the header has the number of another object, and the cross-reference table
// says that this other object begins at the same position. The text then belongs to the other object.
void ObjectParser::ReadHeader() {
    int wrong = 0;
    auto isOther = [this](int32_t number) {
        return number > 0 && number < doc_->tables[1].count &&
               LumDocGetEntry(doc_, WordOf(doc_, true, uint32_t(number)))->position ==
                   LumDocGetEntry(doc_, root_)->position;
    };
    for (uint32_t expected : {NumberOf(root_), uint32_t(LumDocGetEntry(doc_, root_)->generation)}) {
        LumScanToken(stm_, true, nullptr, 0, &token_);
        if (token_.kind == kTokenInteger && uint32_t(token_.value) == expected) continue;
        if (wrong == 0 && expected == NumberOf(root_) && isOther(token_.value)) Raise(kSyntaxObjectHeader);
        wrong++;
    }
    LumScanToken(stm_, true, nullptr, 0, &token_);
    wrong += token_.kind != kTokenWord || std::string_view(token_.text) != "obj";
    if (wrong > isDamaged_) Raise(kSyntaxObjectHeader);
}

LumObj ObjectParser::ReadObject() {
    while (!isComplete_) {
        const int32_t start = isDamaged_ ? RTStmTell(stm_) : 0;
        if (!isDamaged_)
            TakeToken();
        else if (const RTErrorCode error = RTTryRead([this] { TakeToken(); }))
            Mend(error, start);
    }
    return result_;
}

LumObj ObjectParser::ReadImageDict() {
    Open(kImageMark);
    return ReadObject();
}

static LumObj IntegerOf(const LumToken& token) {
    uint32_t value = 0;
    if (token.value == INT32_MAX) std::from_chars(token.text, token.text + token.length, value);
    return value > INT32_MAX ? LumObj{kHeadUnsigned, value} : LumDirectInteger(token.value);
}

static LumObj RealOf(const LumToken& token) {
    if (token.value == kFixedMax || token.value == kFixedMin)
        return LumDirectDouble(CStringToDouble(token.text));
    LumObj number = LumDirectFixed(token.value);
    if (const int16_t more = MoreDigitsOf(token))
        number.head |= kHasMoreDigits | uint32_t(uint16_t(more)) << 16;
    return number;
}

void ObjectParser::TakeToken() {
    auto gather = [](LumToken* token, RTWord parser) {
        constexpr int kMostLost = 20; // damaged strings; searching for their ends takes time
        ObjectParser& self = *reinterpret_cast<ObjectParser*>(parser);
        std::vector<uint8_t>& text = self.longString_;
        if (text.size() > kMaxStringLength || self.lostStrings_ > kMostLost) Raise(kSyntaxLongString);
        text.insert(text.end(), token->text, token->text + token->length);
    };
    LumScanToken(stm_, true, gather, reinterpret_cast<RTWord>(this), &token_);
    switch (token_.kind) {
    // If `mark_` is kNoMark, the number is not in an array or dictionary. It can then be an indirect object,
    // whose table entry has room for only 32 bits. A number in an array or dictionary can have more bits.
    case kTokenInteger:
        return TakeScalar(mark_ == kNoMark ? LumDirectInteger(token_.value) : IntegerOf(token_));
    case kTokenFixed: return TakeScalar(mark_ == kNoMark ? LumDirectFixed(token_.value) : RealOf(token_));
    case kTokenString: return TakeString();
    case kTokenWord:
        if (token_.text[0] == '/') return TakeScalar(LumDirectName(LumNameAtom(doc_, token_.text + 1)));
        return TakeWord({token_.text, size_t(token_.length)});
    default: Raise(kSyntaxEndOfData);
    }
}

void ObjectParser::TakeString() {
    if (longString_.empty()) return TakeBody(kLumString, NewString(token_.text, token_.length));
    longString_.insert(longString_.end(), token_.text, token_.text + token_.length);
    if (longString_.size() > kMaxStringLength) Raise(kSyntaxLongString);
    TakeBody(kLumString, NewString(longString_.data(), int32_t(longString_.size())));
    longString_.clear();
}

LumStringBody* ObjectParser::NewString(const void* bytes, int32_t length) {
    LumStringBody* body = LumNewStringBody(doc_, bytes, length);
    if (key_) LumCryptData(body->Bytes(), length, body->Bytes(), key_.bytes, key_.length);
    return body;
}

void ObjectParser::TakeWord(std::string_view word) {
    if (word == "R") return TakeReference();
    if (word == "[") return Open(kArrayMark);
    if (word == "]") return TakeBody(kLumArray, Close(kArrayMark, kSyntaxArrayClose));
    if (word == "<<") return Open(kDictMark);
    if (word == ">>") {
        bool isStream = IsBeforeStream();
        LumSlots* slots = Close(kDictMark, kSyntaxDictClose);
        return isStream ? TakeStream(Bind(kLumDict, slots, false)) : TakeBody(kLumDict, slots);
    }
    if (word == "true") return TakeScalar(LumDirectBoolean(true));
    if (word == "false") return TakeScalar(LumDirectBoolean(false));
    if (word == "null") return TakeScalar(LumObj());
    if (word == "ID") return TakeBody(kLumDict, Close(kImageMark, kSyntaxDictClose));
    // Three operands and "F" refer to an object in another file, which counts as missing.
    if (word == "F") {
        NeedOperands(3);
        doc_->stack.PopN(3);
        return TakeScalar(LumObj());
    }
    if (word == "stream") Raise(kSyntaxStreamHere);
    if (word == "endstream") Raise(kSyntaxEndstream);
    if (word == "endobj" || word == "startxref") Raise(kErrorUnexpectedKind);
    Raise(kSyntaxKeyword);
}

// Raises an error if a keyword, such as "R", has fewer than `count` operands. The operands are the objects on
// the stack after the mark of the innermost open bracket. If no bracket is open, there are none.
void ObjectParser::NeedOperands(int32_t count) const {
    if (mark_ == kNoMark || doc_->stack.Count() - mark_ <= count) Raise(kSyntaxStackEmpty);
}

// Replaces the object number and the generation on the stack by a reference. Extends the object table to this
// object number, so that no new object gets the number. Does not extend the table if the number is so high
// that it is probably an error.
void ObjectParser::TakeReference() {
    NeedOperands(2);
    LumObj second = doc_->stack.Pop(), first = doc_->stack.Pop();
    if (HasEntry(first) || HasEntry(second)) Raise(kErrorNotNumber);
    int32_t number = LumIntegerValue(first), generation = LumIntegerValue(second);
    if (number < 0 || number > kMaxObjectNumber || generation < 0 || generation > UINT16_MAX) {
        Raise(kSyntaxReference);
    }
    if (number < std::min(2 * doc_->tables[1].count + 1000, doc_->highestNumber))
        LumDocGrowTable(doc_, number, true);
    doc_->stack.Push(MakeHandle(kLumUnknown, uint32_t(generation), WordOf(doc_, true, uint32_t(number))));
}

void ObjectParser::TakeScalar(LumObj value) {
    if (mark_ != kNoMark) return doc_->stack.Push(value);
    if (root_) {
        LumObjEntry* entry = LumDocGetEntry(doc_, root_);
        entry->type = uint8_t(TypeField(value));
        entry->flags |= kTypeKnown | kLoaded;
        entry->value = int32_t(value.word);
        value = MakeHandle(entry->type, entry->generation, root_);
    }
    result_ = value;
    isComplete_ = true;
}

void ObjectParser::TakeBody(LumType type, void* body) {
    bool isOutermost = mark_ == kNoMark;
    LumObj object = Bind(type, body, isOutermost);
    if (!isOutermost) return doc_->stack.Push(object);
    result_ = object;
    isComplete_ = true;
}

// --- Brackets --------------------------------------------------------------

void ObjectParser::Open(uint32_t mark) {
    int32_t place = doc_->stack.Count();
    doc_->stack.Push({mark, uint32_t(mark_)});
    mark_ = place;
    open_[mark == kDictMark]++;
}

// Takes the objects after the last open bracket off the stack, and returns them as the slots of an array or
// dictionary. Raises `unbalanced` if that bracket is of another kind than `mark`.
LumSlots* ObjectParser::Close(uint32_t mark, RTErrorCode unbalanced) {
    LumObjStack& stack = doc_->stack;
    int32_t count = stack.Count() - mark_ - 1;
    if (mark_ == kNoMark || stack.Peek(count).head != mark) Raise(unbalanced);
    if (mark != kArrayMark && isDamaged_) {
        count = PairEntries(count);
    } else if (mark != kArrayMark) {
        if (count % 2) Raise(kSyntaxOddDict);
        for (int32_t key = 1; key < count; key += 2) {
            if (stack.Peek(key).head != kLumName) Raise(kErrorNotName);
        }
    }
    if (isDamaged_ && count > kMaxSlots) {
        stack.PopN(count - kMaxSlots);
        count = kMaxSlots;
    }
    LumSlots* slots = LumNewSlots(doc_, std::max(count, 2));
    stack.CopyTop(slots->begin(), count);
    slots->count = uint16_t(count);
    mark_ = int32_t(stack.Peek(count).word);
    open_[mark == kDictMark]--;
    stack.PopN(count + 1);
    return slots;
}

// --- Damage ----------------------------------------------------------------

// Continues after `error` was raised for a token of a damaged text. `start` is the position before the token.
// Most tokens that make no sense are replaced by null.
void ObjectParser::Mend(RTErrorCode error, int32_t start) {
    longString_.clear();
    if (error == kSyntaxOpenString || error == kSyntaxHexString || error == kSyntaxLongString) {
        if (error != kSyntaxLongString || !SkipLongString(start)) SkipString(start);
    } else if (token_.kind == kTokenWord || token_.kind == kTokenEnd) {
        const std::string_view word(token_.text, size_t(token_.length));
        // A single ">" is the rest of a damaged ">>", but is not accepted as the end of the outermost
        // dictionary.
        const bool isHalfEnd = word == ">" && mark_ != kNoMark && mark_ != stackBase_ &&
                               doc_->stack.Peek(doc_->stack.Count() - mark_ - 1).head == kDictMark;
        const bool isArrayEnd = word == "]", isDictEnd = word == ">>" || isHalfEnd;
        const bool isData = word == "stream";
        const bool isEnd = token_.kind == kTokenEnd || word == "endobj" || isData || word == "endstream" ||
                           word == "obj" || word == "xref" || word == "trailer" || word == "startxref";
        if (isArrayEnd || isDictEnd) {
            // A closing bracket also closes all brackets that were opened after its own opening bracket,
            // because their ends were lost. A closing bracket without an opening one is ignored.
            const uint32_t wanted = isArrayEnd ? kArrayMark : kDictMark;
            if (open_[isDictEnd] == 0) return;
            while (doc_->stack.Peek(doc_->stack.Count() - mark_ - 1).head != wanted) CloseInnermost(false);
            return CloseInnermost(false);
        }
        if (isEnd) {
            while (mark_ != kNoMark) CloseInnermost(isData);
            if (!isComplete_) TakeScalar(LumObj());
            return;
        }
    }
    if (mark_ != kNoMark) doc_->stack.Push(LumObj());
}

void ObjectParser::CloseInnermost(bool isBeforeData) {
    if (doc_->stack.Peek(doc_->stack.Count() - mark_ - 1).head == kArrayMark)
        return TakeBody(kLumArray, Close(kArrayMark, kSyntaxArrayClose));
    const bool isStream = mark_ == stackBase_ && IsIndirectWord(root_) && (isBeforeData || IsBeforeStream());
    LumSlots* slots = Close(kDictMark, kSyntaxDictClose);
    isStream ? TakeStream(Bind(kLumDict, slots, false)) : TakeBody(kLumDict, slots);
}

// Skips a string that is not damaged but only too long, such as a script. Returns false if its end is not in
// the same object. Also returns false if a damaged string was skipped before, because looking for the ends of
// many strings would take too long.
bool ObjectParser::SkipLongString(int32_t start) {
    auto pass = [](LumToken* token, RTWord parser) {
        constexpr std::string_view kEnd = "endobj";
        auto& text = reinterpret_cast<ObjectParser*>(parser)->longString_;
        if (text.size() >= kEnd.size()) text.erase(text.begin(), text.end() - (kEnd.size() - 1));
        text.insert(text.end(), token->text, token->text + token->length);
        if (std::ranges::search(text, kEnd).size() > 0) Raise(kSyntaxOpenString);
    };
    if (lostStrings_ > 0) return false;
    RTStmSeek(stm_, start, 0);
    const RTErrorCode error =
        RTTryRead([&] { LumScanToken(stm_, true, pass, reinterpret_cast<RTWord>(this), &token_); });
    longString_.clear();
    return !error;
}

// Skips a damaged string. A literal string is skipped up to the next ")" or line end, and a hexadecimal one
// up to the next ">". But if there is a "/" before that ">", this is no string, but a dictionary whose "<<"
// is damaged. Then this function skips nothing, and begins a dictionary.
void ObjectParser::SkipString(int32_t start) {
    lostStrings_++;
    RTStmSeek(stm_, start, 0);
    int next = RTStmGetc(stm_);
    while (next >= 0 && next != '(' && next != '<') next = RTStmGetc(stm_);
    const bool isHex = next == '<';
    const int32_t inside = RTStmTell(stm_);
    const std::string_view ends = isHex ? ">/" : ")\r\n";
    do next = RTStmGetc(stm_);
    while (next >= 0 && ends.find(char(next)) == ends.npos);
    if (next != '/') return;
    RTStmSeek(stm_, inside, 0);
    Open(kDictMark);
}

// Repairs the entries of a damaged dictionary, which are the last `count` objects on the stack. Returns how
// many objects remain.
//
// Where a key should be, an object that is not a name is removed. If the number of objects from there on is
// even, they seem to be pairs of a key and a value. So the value after the wrong key is removed, too. If the
// number is odd, there is one object too many, and only this one is removed. In "/A 1 2 /B 3", for example,
// this is the 2. A key at the end that has no value is also removed.
int32_t ObjectParser::PairEntries(int32_t count) {
    std::vector<LumObj> found;
    found.resize(size_t(count));
    doc_->stack.CopyTop(found.data(), count);
    doc_->stack.PopN(count);
    int32_t kept = 0;
    for (int32_t i = 0; i + 1 < count;) {
        if (found[size_t(i)].head == kLumName) {
            doc_->stack.Push(found[size_t(i)]);
            doc_->stack.Push(found[size_t(i) + 1]);
            kept += 2;
            i += 2;
        } else {
            i += (count - i) % 2 ? 1 : 2;
        }
    }
    return kept;
}

// --- Streams ---------------------------------------------------------------

// Returns whether "stream" follows the end of a dictionary. That is only possible for the outermost
// dictionary of an indirect object.
bool ObjectParser::IsBeforeStream() {
    if (mark_ != stackBase_ || !IsIndirectWord(root_)) return false;
    int next = RTStmGetc(stm_);
    while (next >= 0 && next <= ' ') next = RTStmGetc(stm_);
    RTStmUnGetc(next, stm_);
    if (next != 's' && next != '%') return false;
    LumStmGetTokenTolerant(stm_, true, &token_, nullptr);
    return token_.kind == kTokenWord && std::string_view(token_.text) == "stream";
}

// Creates a stream whose data begins after the line end that follows the keyword "stream".
void ObjectParser::TakeStream(LumObj dict) {
    int next = RTStmGetc(stm_);
    while (next >= 0 && next != '\r' && next != '\n') next = RTStmGetc(stm_);
    if (next == '\r' && (next = RTStmGetc(stm_)) != '\n') RTStmUnGetc(next, stm_);
    LumStreamBody body{.dict = dict, .start = RTStmTell(stm_), .length = -1};
    body.place = stm_ == doc_->temp.Reader() ? LumDataPlace::TempFile : LumDataPlace::File;
    TakeBody(kLumStream, LumNewStreamBody(doc_, body));
}

// --- Entries ---------------------------------------------------------------

uint32_t ObjectParser::NewWord(int32_t position) {
    uint32_t word = LumDocNewEntry(doc_, false);
    LumObjEntry* entry = LumDocGetEntry(doc_, word);
    entry->position = position;
    entry->flags = kUnsaved;
    return word;
}

// Returns the LumObj::word for the next direct object in the text. If the object was in memory before and was
// evicted, it gets the same LumObj::word again, so that each LumObj that refers to it remains valid.
uint32_t ObjectParser::WordInside(LumType type) {
    if (nextInside_) {
        uint32_t word = WordOf(doc_, false, nextInside_);
        LumObjEntry* entry = LumDocGetEntry(doc_, word);
        if (entry->type == type && !entry->Has(kLoaded)) {
            nextInside_ = uint32_t(entry->position);
            reused_++;
            return word;
        }
        nextInside_ = 0; // the text has changed, so it does not match the list
    }
    return NewWord(0);
}

// Stores a body in the table entry of its object, and returns the object. Makes this object the container of
// the direct objects in the body.
LumObj ObjectParser::Bind(LumType type, void* body, bool isOutermost) {
    BodyHolder holder(doc_, type, body);
    uint32_t word = !isOutermost ? WordInside(type) : root_ ? root_ : NewWord(kPositionNone);
    LumObjEntry* entry = LumDocGetEntry(doc_, word);
    if (word != root_) {
        doc_->inside.push_back(word);
    } else if (entry->Has(kTypeKnown) && entry->type != type) {
        LumRaiseTypeError(LumType(entry->type));
    }
    uint16_t generation = entry->generation;
    holder.MoveTo(word);

    auto contain = [&](LumObj child) {
        if (IsInside(child)) LumDocGetEntry(doc_, child.word)->container = word;
    };
    if (type == kLumStream) {
        contain(static_cast<LumStreamBody*>(body)->dict);
    } else if (type != kLumString) {
        for (LumObj child : *static_cast<LumSlots*>(body)) contain(child);
    }
    return MakeHandle(type, generation, word);
}

} // namespace

RTAtom LumNameAtom(LumDoc* doc, const char* text) {
    RTAtom name;
    if (!RTAtomExistsForString(text, &name)) {
        if (doc->newNames > 3 * RTAtomsLeft()) Raise(kErrorContainer);
        name = RTAtomFromName(text);
        doc->newNames++;
    }
    LumRetainName(doc, name);
    return name;
}

void LumParseRoot(LumDoc* doc, RTStm* stm, uint32_t root, bool isDamaged) {
    ObjectParser parser(doc, stm, root, isDamaged);
    if (IsIndirectWord(root)) parser.ReadHeader();
    parser.ReadObject();
}

LumObj LumParseObject(LumDoc* doc, RTStm* stm) { return ObjectParser(doc, stm, 0).ReadObject(); }

LumObj LumReadImageDict(LumDoc* doc, RTStm* stm) { return ObjectParser(doc, stm, 0).ReadImageDict(); }

LumObj LumDocParseObjectAt(LumDoc* doc, int32_t position, LumType expected) {
    int32_t header[2];
    int32_t before = RTStmTell(doc->stm);
    AtExit restore([&] { RTStmSeek(doc->stm, before, 0); });
    RTStmSeek(doc->stm, position, 0);
    for (int32_t& number : header) {
        LumToken token;
        LumStmGetPlainToken(doc->stm, &token, nullptr);
        if (token.kind != kTokenInteger || token.value < 0) Raise(kSyntaxObjectHeader);
        number = token.value;
    }
    LumToken keyword;
    LumStmGetPlainToken(doc->stm, &keyword, nullptr);
    if (keyword.kind != kTokenWord || std::string_view(keyword.text) != "obj") Raise(kSyntaxObjectHeader);
    auto [number, generation] = header;
    if (number > doc->highestNumber) Raise(kSyntaxObjectHeader);
    LumDocGrowTable(doc, number, true);
    // Store the position, so that it need not be read from the cross-reference table, which may not have
    // arrived yet.
    LumDocFillEntry(doc, number, position - doc->headerOffset, generation, true);
    LumObj obj = MakeHandle(kLumUnknown, uint32_t(generation), WordOf(doc, true, uint32_t(number)));
    LumObjGetBody(obj, expected);
    return obj;
}
