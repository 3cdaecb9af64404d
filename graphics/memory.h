// An allocator that gets the memory of standard containers from a port's DRWMemObj.
// Internal to graphics.
#pragma once

#include "graphics/drawlib.h"

#include <memory>
#include <new>
#include <vector>

namespace graphics {

template <class T> struct Allocator {
    using value_type = T;
    using propagate_on_container_move_assignment = std::true_type;
    using propagate_on_container_swap = std::true_type;

    const DRWMemObj* memory; // must outlive the container

    explicit Allocator(const DRWMemObj* from) : memory(from) {}
    template <class U> Allocator(const Allocator<U>& other) : memory(other.memory) {}

    T* allocate(size_t count) {
        if (count > size_t(INT32_MAX) / sizeof(T)) throw std::bad_alloc();
        void* block = memory->allocate(int32_t(count * sizeof(T)), memory->word);
        if (!block) throw std::bad_alloc();
        return static_cast<T*>(block);
    }
    void deallocate(T* block, size_t) { memory->free(block, memory->word); }
    template <class U> bool operator==(const Allocator<U>& other) const { return memory == other.memory; }
};

template <class T> using Vector = std::vector<T, Allocator<T>>;

} // namespace graphics
