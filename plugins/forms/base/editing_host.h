// Functions that add, change and remove annotations. Only hosts that can edit documents have them in the
// function table "PDModel". Otherwise they raise kErrorObsoleteEntry.
#pragma once

#include "support/files/file.h"
#include "support/fixed.h"

struct PDDoc;
struct PDPage;

namespace forms {

enum EditingEntry : int32_t {
    kEntryCreateAnnot = 14,
    kEntrySetAnnotRect = 18,
    kEntryAddNewAnnot = 153,
    kEntryInsertAnnot = 154,
    kEntryRemoveAnnot = 155,
    kEntryNewFileSpec = 252,
};
void* EditingProcedure(EditingEntry entry);

template <class Result, class... Arguments> Result CallEntry(EditingEntry entry, Arguments... arguments) {
    return reinterpret_cast<Result (*)(Arguments...)>(EditingProcedure(entry))(arguments...);
}

inline constexpr int32_t kBehindLastAnnot = -2; // a value for the parameter `behind`

// Creates an annotation that is not on the page yet.
inline LumObj CreateAnnot(PDPage* page, RTAtom subtype, const FixedRect& rect) {
    return CallEntry<LumObj>(kEntryCreateAnnot, page, subtype, &rect);
}
inline void SetAnnotRect(LumObj annot, const FixedRect& rect) {
    CallEntry<void>(kEntrySetAnnotRect, annot, &rect);
}
inline LumObj AddNewAnnot(PDPage* page, int32_t behind, RTAtom subtype, const FixedRect& rect) {
    return CallEntry<LumObj>(kEntryAddNewAnnot, page, behind, subtype, &rect);
}
inline void InsertAnnot(PDPage* page, int32_t behind, LumObj annot) {
    CallEntry<void>(kEntryInsertAnnot, page, behind, annot);
}
inline void RemoveAnnotFromPage(PDPage* page, int32_t index) {
    CallEntry<void>(kEntryRemoveAnnot, page, index);
}
inline LumObj PDFileSpecNewFromPath(PDDoc* doc, const RTFileSys* fileSys, RTPathName path,
                                    RTPathName relativeTo) {
    return CallEntry<LumObj>(kEntryNewFileSpec, doc, fileSys, path, relativeTo);
}

} // namespace forms
