/*
 * Keeps the innermost guard of each thread: constructors save the previous pointer and destructors
 * restore it, so guards must end in reverse order.
 */
#include "viewer/base/cause.h"

#include <algorithm>
#include <utility>

namespace viewer {

static thread_local ByUser* current = nullptr;

ByUser::ByUser() : outer_(std::exchange(current, this)) {}
ByUser::~ByUser() { current = outer_; }
ByUser* ByUser::Current() { return current; }

bool ByUser::Spend(const std::string& effect) {
    if (std::ranges::count(spent_, effect)) return false;
    spent_.push_back(effect);
    return true;
}

// Null hides an outer ByUser until this guard ends.
ByDocument::ByDocument() : outer_(std::exchange(current, nullptr)) {}
ByDocument::~ByDocument() { current = outer_; }

} // namespace viewer
