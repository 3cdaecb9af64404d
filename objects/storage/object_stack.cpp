/*
 * Keeps the objects in a vector whose end is the top, and lets Need raise an error before more
 * objects are taken than there are.
 */
#include "objects/storage/object_stack.h"

#include <algorithm>

void LumObjStack::Need(int32_t count) const {
    if (count < 0 || count > Count()) Raise(kSyntaxStackEmpty);
}

LumObj LumObjStack::Pop() {
    // On an empty stack, this raises the error before pop_back is reached.
    LumObj top = Top();
    objects_.pop_back();
    return top;
}

void LumObjStack::PopN(int32_t count) {
    Need(count);
    objects_.resize(objects_.size() - size_t(count));
}

LumObj LumObjStack::Peek(int32_t depth) const {
    Need(depth + 1);
    return objects_[objects_.size() - size_t(depth) - 1];
}

void LumObjStack::CopyTop(LumObj* objects, int32_t count) const {
    Need(count);
    std::copy(objects_.end() - count, objects_.end(), objects);
}
