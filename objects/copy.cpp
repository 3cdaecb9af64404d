// The copy of an array or dictionary is first created empty, so that references in a cycle can already lead
// to it. It gets its entries once the direct objects among them are complete. Incomplete copies are in a
// list, not on the call stack, so objects can be nested to any depth.
#include "objects/copy.h"

#include "objects/containers.h"
#include "objects/storage/document_record.h"
#include "objects/streams/stream_data.h"

#include <unordered_map>

using namespace objects;

namespace {

class TreeCopier {
public:
    TreeCopier(LumDoc* destination, const LumCopyProcs* procs, RTWord clientData)
        : destination_(destination), procs_(procs ? *procs : LumCopyProcs()), clientData_(clientData) {}

    LumObj Copy(LumObj top);

private:
    // A container whose copy is not complete.
    struct Open {
        LumObj source, copy;
        LumObj dict; // the dictionary for the copy of a stream
        bool hasEntries = false;
        std::vector<std::pair<RTAtom, LumObj>> entries; // copied entries, with their keys in a dictionary
        int32_t redirected = 0;                         // how many of the entries are kCopyRedirect
    };

    LumObj Begin(LumObj source);
    LumObj NewCopy(LumObj source, bool indirect);
    void CopyEntries(size_t index);
    void Finish(const Open& open);
    void SetData(const Open& open);

    LumDoc* destination_;
    LumCopyProcs procs_;
    RTWord clientData_;
    std::vector<Open> open_;
    // The copies of indirect objects. The key is the LumObj::word of the original.
    std::unordered_map<uint32_t, LumObj> copies_;
};

LumObj TreeCopier::Copy(LumObj top) {
    LumObj copy = Begin(top);
    while (!open_.empty()) {
        if (!open_.back().hasEntries) {
            CopyEntries(open_.size() - 1);
        } else {
            Open complete = std::move(open_.back());
            open_.pop_back();
            LumObjIs(complete.copy, kLumStream) ? SetData(complete) : Finish(complete);
        }
    }
    return copy;
}

// Returns the copy of an object. The copy of a container may still be empty: Copy fills it later.
LumObj TreeCopier::Begin(LumObj source) {
    if (!HasEntry(source)) return source;
    if (!LumObjIsIndirect(source)) return NewCopy(source, false);
    // After an object was destroyed, another object may have got its number. So `copies_` must not be
    // searched for a destroyed object.
    if (LumObjIsNull(source)) return {};
    auto known = copies_.find(source.word);
    if (known != copies_.end()) return known->second;
    LumObj copy = NewCopy(source, true);
    copies_.emplace(source.word, copy);
    if (procs_.copied && HasEntry(copy)) procs_.copied(clientData_, source, copy);
    return copy;
}

LumObj TreeCopier::NewCopy(LumObj source, bool indirect) {
    LumObj copy;
    switch (LumObjGetType(source)) {
    case kLumNull: return {};
    case kLumInteger: return LumNewInteger(destination_, true, LumIntegerValue(source));
    case kLumFixed: return LumNewFixed(destination_, true, LumFixedValue(source));
    case kLumBoolean: return LumNewBoolean(destination_, true, LumBooleanValue(source));
    case kLumName: return LumNewName(destination_, true, LumNameValue(source));
    case kLumString: {
        LumHold hold(source);
        int32_t length;
        const uint8_t* bytes = LumStringValue(source, &length);
        return LumNewString(destination_, indirect, bytes, length);
    }
    case kLumDict: copy = LumNewDict(destination_, indirect, 5); break;
    case kLumArray: copy = LumNewArray(destination_, indirect, LumArrayLength(source)); break;
    case kLumStream: {
        copy = LumNewStream(destination_, true, RTStmPtr(RTMemStmRdOpen("", 0)).get(), 0, false, {}, {}, 0);
        LumObj dict = LumNewDict(destination_, false, 5);
        open_.push_back({.source = source, .copy = copy, .dict = dict, .hasEntries = true});
        open_.push_back({.source = LumStreamDict(source), .copy = dict}); // completed before the stream
        return copy;
    }
    }
    open_.push_back({.source = source, .copy = copy});
    return copy;
}

void TreeCopier::CopyEntries(size_t index) {
    open_[index].hasEntries = true;
    LumObj source = open_[index].source;
    bool isDict = LumObjIs(source, kLumDict);
    int32_t position = 0;
    LumForEach(source, [&](LumObj first, LumObj second) {
        RTAtom key = isDict ? LumNameValue(first) : 0;
        LumObj child = isDict ? second : first, replacement;
        LumCopyAction action = kCopyObject;
        if (LumObjIsIndirect(child) && procs_.decide)
            action = procs_.decide(clientData_, key, position, child, source, &replacement);
        bool isReplaced = action == kCopyRedirect || action == kCopyReplace;
        LumObj copy = isReplaced ? replacement : action == kCopyAsNull ? LumObj() : Begin(child);
        open_[index].entries.emplace_back(key, copy);
        open_[index].redirected += action == kCopyRedirect;
        position++;
    });
}

void TreeCopier::Finish(const Open& open) {
    bool isDict = LumObjIs(open.copy, kLumDict);
    int32_t position = 0;
    for (auto [key, value] : open.entries) {
        // Only the handles of `value` and null are compared. LumObjIsNull would load the object, which may
        // still have to be downloaded.
        bool isNull = IsSameHandle(value, {});
        if (!isDict) LumArrayPut(open.copy, position++, value);
        if (isDict && !isNull) LumDictPut(open.copy, key, value);
    }
    for (int32_t i = 0; i < open.redirected && procs_.redirected; i++)
        procs_.redirected(clientData_, open.copy, open.source);
}

// Copies the data of a stream without decoding it. If the data is in an external file, the copy refers to
// that file.
void TreeCopier::SetData(const Open& open) {
    bool isOutside = LumDictKnown(open.source, atom::F);
    RTStmPtr data(isOutside ? RTMemStmRdOpen("", 0) : LumStreamOpenStm(open.source, kDataDeciphered));
    int32_t length = isOutside ? 0 : LumStreamLength(open.source);
    LumStreamSetData(open.copy, data.get(), -1, false, open.dict, {}, length);
}

} // namespace

LumObj LumObjCopyTree(LumObj obj, LumDoc* destination, const LumCopyProcs* procs, RTWord clientData) {
    return TreeCopier(destination, procs, clientData).Copy(obj);
}

LumObj LumObjCopyMe(LumObj obj, LumDoc* destination) {
    auto decide = [](RTWord data, RTAtom, int32_t, LumObj child, LumObj, LumObj* replacement) {
        if (LumObjGetDoc(child) != reinterpret_cast<LumDoc*>(data)) return kCopyAsNull;
        *replacement = child;
        return kCopyReplace;
    };
    LumCopyProcs procs{.decide = decide};
    return LumObjCopyTree(obj, destination, &procs, reinterpret_cast<RTWord>(destination));
}
