// Guards whose effect lasts until the end of a scope, even if an error ends the scope.
#pragma once

#include <utility>

namespace viewer {

// Gives a variable a new value until the end of the scope.
template <class T> class ScopedValue {
public:
    ScopedValue(T& variable, std::type_identity_t<T> value)
        : variable_(variable), old_(std::exchange(variable, value)) {}
    ~ScopedValue() { variable_ = old_; }
    ScopedValue(const ScopedValue&) = delete;
    ScopedValue& operator=(const ScopedValue&) = delete;

private:
    T& variable_;
    T old_;
};

class ScopedCount {
public:
    explicit ScopedCount(int& counter) : counter_(counter) { counter_++; }
    ~ScopedCount() { counter_--; }
    ScopedCount(const ScopedCount&) = delete;
    ScopedCount& operator=(const ScopedCount&) = delete;

private:
    int& counter_;
};

// The base of records that a client may destroy from inside one of their own callbacks. Code that calls a
// client and uses the record afterwards takes a Hold on it. The record is then destroyed as usual, but its
// memory is freed only with the last Hold:
//
//     Hold hold(view);
//     procedure(view);
//     if (view->destroyed) return;
struct Holdable {
    int holds = 0;
    bool destroyed = false;
};

template <class Record> class Hold {
public:
    explicit Hold(Record* record) : record_(record) { record_->holds++; }
    ~Hold() {
        if (--record_->holds == 0 && record_->destroyed) Free();
    }
    Hold(const Hold&) = delete;
    Hold& operator=(const Hold&) = delete;

private:
    // If this function were inlined, the compiler would wrongly warn of a use after free where holds are
    // nested.
    [[gnu::noinline]] void Free() { delete record_; }

    Record* record_;
};

} // namespace viewer
