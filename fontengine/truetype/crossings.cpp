#include "fontengine/truetype/crossings.h"

void TTSCrossings::Sort() {
    for (size_t i = 1; i < places_.size(); i++) places_[i] += places_[i - 1];
    sorted_.resize(added_.size());
    // places_ has the position in sorted_ at which each list starts. Adding pixels increments this position
    // until it is the end of the list.
    for (const Added& one : added_) sorted_[places_[one.list]++] = one.pixel;
    uint32_t start = 0;
    for (uint32_t end : places_) {
        if (end - start > 1) std::sort(sorted_.begin() + start, sorted_.begin() + end);
        start = end;
    }
}
