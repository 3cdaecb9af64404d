#include "objects/storage/collect.h"

#include "objects/containers.h"
#include "objects/storage/document_record.h"

using namespace objects;

void LumDocCollect(LumDoc* doc, const std::function<void()>& step) {
    std::vector<bool> reached(size_t(doc->tables[1].count));
    LumObjStack todo;
    auto reach = [&](LumObj obj) {
        // A reference to a destroyed object is skipped, because another object may have its number now.
        if (!HasEntry(obj) || !LiveEntry(obj)) return;
        if (LumObjIsIndirect(obj)) {
            size_t number = NumberOf(obj.word);
            if (number >= reached.size()) reached.resize(number + 1);
            if (reached[number]) return;
            reached[number] = true;
        }
        todo.Push(obj);
    };
    for (LumObj obj : {doc->root, doc->info, doc->encrypt}) reach(obj);
    for (int64_t count = 0; !todo.IsEmpty(); count++) {
        if (count % 2 == 0) step();
        const LumObj obj = todo.Pop();
        LumForEach(obj, [&](LumObj first, LumObj second) {
            reach(first);
            reach(second);
        });
        // If a part of the object could not be read, it is unknown to which objects this part refers. So
        // raise an error. Otherwise these objects could be destroyed although they are in use.
        const LumObjEntry* entry = LiveEntry(obj);
        if (entry && entry->Has(kIncomplete) && !entry->Has(kAbsent)) Raise(kErrorDamaged);
    }
    for (int32_t number = 1; number < int32_t(reached.size()); number++) {
        if (reached[size_t(number)]) continue;
        LumObj obj = LumDocGetObject(doc, number);
        if (!HasEntry(obj)) continue;
        LumObjDestroyDeep(obj);
        step();
    }
}
