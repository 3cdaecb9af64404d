/*
 * Copies graphs of objects recursively, and fills or separates dictionaries with such copies. Each
 * call of FormsCopyObjectFiltered uses a new Copier, whose map from sources to copies lasts for
 * that call. A predicate decides which indirect objects of the target document are referred to
 * instead of copied. Errors raised on the way end in a null result, which the callers that change
 * dictionaries treat as nothing to store.
 */
#include "plugins/forms/base/copy.h"

#include "objects/streams/stream_data.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/text.h"
#include "support/files/stream.h"

namespace forms {
namespace {

using Entries = std::vector<std::pair<RTAtom, LumObj>>;

// Gathers the entries before anyone uses them, so that callers can change the dictionary in their
// loops.
Entries EntriesOf(LumObj dict) {
    Entries entries;
    if (IsDict(dict))
        LumForEach(dict, [&](LumObj key, LumObj value) { entries.emplace_back(NameOf(key), value); });
    return entries;
}

class Copier {
public:
    Copier(LumDoc* target, bool (*share)(LumObj)) : target_(target), share_(share) {}

    LumObj Copy(LumObj obj, int depth) {
        if (LumObjIsNull(obj)) return {};
        const bool indirect = LumObjIsIndirect(obj);
        if (indirect) {
            // A shared object is returned without a look at its contents, so the copy does not
            // spread to what lies behind it.
            if (share_ && LumObjGetDoc(obj) == target_ && share_(obj)) return obj;
            if (const auto known = copies_.find(obj); known != copies_.end()) return known->second;
        }
        // Direct objects are not in the map, and long chains of indirect ones are new at every
        // step, so the depth needs its own limit. The error makes the whole copy null.
        if (depth > kMaxDepth) Raise(kErrorBadStructure);

        switch (LumObjGetType(obj)) {
        case kLumInteger: return LumNewInteger(target_, indirect, LumIntegerValue(obj));
        case kLumFixed: return LumNewFixed(target_, indirect, LumFixedValue(obj));
        case kLumBoolean: return LumNewBoolean(target_, indirect, LumBooleanValue(obj));
        case kLumName: return LumNewName(target_, indirect, LumNameValue(obj));
        case kLumString: return CopyString(obj);
        case kLumArray: return CopyArray(obj, depth);
        case kLumDict: return CopyDict(obj, depth);
        case kLumStream: return CopyStream(obj, depth);
        default: return {};
        }
    }

private:
    // Containers must be recorded while still empty, before their contents are copied. A reference
    // back to the container then finds the new object, where it would otherwise recurse up to the
    // depth limit.
    LumObj Remember(LumObj source, LumObj copy) {
        if (LumObjIsIndirect(source)) copies_[source] = copy;
        return copy;
    }

    LumObj CopyString(LumObj string) {
        const std::string bytes = StringBytes(string);
        return Remember(string,
                        LumNewString(target_, LumObjIsIndirect(string), bytes.data(), int32_t(bytes.size())));
    }

    LumObj CopyArray(LumObj array, int depth) {
        const LumObj copy =
            Remember(array, LumNewArray(target_, LumObjIsIndirect(array), LumArrayLength(array)));
        for (LumObj element : Elements(array)) Append(copy, Copy(element, depth + 1));
        return copy;
    }

    LumObj CopyDict(LumObj dict, int depth) {
        const LumObj copy = Remember(dict, LumNewDict(target_, LumObjIsIndirect(dict), 4));
        for (const auto& [key, value] : EntriesOf(dict)) LumDictPut(copy, key, Copy(value, depth + 1));
        return copy;
    }

    // The entries of the dictionary are copied last, because they may refer back to the new stream.
    LumObj CopyStream(LumObj stream, int depth) {
        // The data is not decoded, because the Filter entry is copied along with the others and
        // must still fit it.
        const RTStmPtr data(LumStreamOpenStm(stream, kDataDeciphered));
        const LumObj copy = Remember(stream, LumNewStream(target_, true, data.get(), -1, false, {}, {}, -1));
        for (const auto& [key, value] : EntriesOf(LumStreamDict(stream))) {
            if (key != names::Length) LumDictPut(copy, key, Copy(value, depth + 1));
        }
        return copy;
    }

    LumDoc* const target_;
    bool (*const share_)(LumObj);
    ObjectMap<LumObj> copies_;
};

// Recognizes objects that link to a tree. Copying through Parent or Kids would duplicate relatives
// of the object as well.
bool IsFieldStructure(LumObj obj) {
    return IsDict(obj) && (Has(obj, names::Parent) || Has(obj, names::Kids) ||
                           NameOf(Entry(obj, names::Subtype)) == names::Widget);
}

bool Always(LumObj) { return true; }

} // namespace

LumObj FormsCopyObjectFiltered(LumDoc* target, bool (*share)(LumObj), LumObj obj) {
    LumObj copy;
    // `copy` is assigned only when the whole graph is done, so a failure never returns a partial
    // copy.
    RTTryRead([&] { copy = Copier(target, share).Copy(obj, 0); });
    return copy;
}

LumObj FormsCopyObject(LumDoc* target, bool keep, LumObj obj) {
    return FormsCopyObjectFiltered(target, keep ? Always : nullptr, obj);
}

void FormsDictFillMissing(LumObj source, LumObj destination, bool keep) {
    LumDoc* doc = LumObjGetDoc(destination);
    for (const auto& [key, value] : EntriesOf(source)) {
        // Existing entries win, even if their values differ. An entry whose copy fails stays
        // missing.
        if (Has(destination, key)) continue;
        PutOrRemove(destination, key, FormsCopyObjectFiltered(doc, keep ? Always : IsFieldStructure, value));
    }
}

void FormsDictUnshare(LumObj dict) {
    for (const auto& [key, value] : EntriesOf(dict)) {
        // Parent has to go on pointing to the real parent. Direct values already belong to this
        // dictionary alone.
        if (key == names::Parent || !LumObjIsIndirect(value)) continue;
        // Each entry is copied separately, so two keys with the same object get two copies. If a
        // copy fails, the old value remains.
        const LumObj copy = FormsCopyObjectFiltered(LumObjGetDoc(dict), IsFieldStructure, value);
        if (!LumObjIsNull(copy)) LumDictPut(dict, key, copy);
    }
}

} // namespace forms
