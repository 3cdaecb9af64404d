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

// The base class of records that a client may destroy while the viewer calls one of the client's procedures.
// Code that calls such a procedure and uses the record afterwards creates a Hold on the record. If the record
// is destroyed meanwhile, its memory is freed only when the last Hold ends:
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
    // This function must not be inlined. Otherwise, the compiler would wrongly warn of a use after free if
    // there are several Hold objects for one record.
    [[gnu::noinline]] void Free() { delete record_; }

    Record* record_;
};

} // namespace viewer
