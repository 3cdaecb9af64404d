// A stack of objects, for traversing a document of unlimited nesting depth: push the objects
// still to be visited instead of recursing.
//
//     LumObjStack todo;
//     todo.Push(root);
//     for (StepLimit steps(doc); !todo.IsEmpty() && steps.Next();) Visit(todo.Pop(), todo);
// Internal to objects.
#pragma once

#include "objects/object.h"
#include "support/memory.h"

#include <vector>

class LumObjStack {
public:
    void Push(LumObj obj) { objects_.push_back(obj); }

    // Pop, PopN, Top, Peek and CopyTop raise kSyntaxStackEmpty if there are too few objects.
    LumObj Pop();
    void PopN(int32_t count);
    LumObj Top() const { return Peek(0); }
    LumObj Peek(int32_t depth) const; // a depth of 0 is the top

    // Copies the top `count` objects to `objects`, the deepest first, and leaves them on the stack.
    void CopyTop(LumObj* objects, int32_t count) const;

    int32_t Count() const { return int32_t(objects_.size()); }
    bool IsEmpty() const { return objects_.empty(); }

private:
    void Need(int32_t count) const;

    std::vector<LumObj, RTAllocator<LumObj>> objects_;
};
