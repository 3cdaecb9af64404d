// A set of byte ranges of a file.
#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <vector>

namespace browser {

struct Span {
    int64_t begin, end;
};

class SpanSet {
public:
    void Add(Span span) {
        auto next = ends_.upper_bound(span.end);
        while (next != ends_.begin() && std::prev(next)->second >= span.begin) {
            const auto touched = std::prev(next);
            span = {std::min(span.begin, touched->first), std::max(span.end, touched->second)};
            ends_.erase(touched);
        }
        ends_[span.begin] = span.end;
    }

    // Returns the first position at or after `place` that is not in the set.
    int64_t EndFrom(int64_t place) const {
        const auto next = ends_.upper_bound(place);
        return next == ends_.begin() ? place : std::max(place, std::prev(next)->second);
    }

    // Returns the beginning of the range in the set that contains the byte before `place`, or `place` if that
    // byte is not in the set.
    int64_t BeginBefore(int64_t place) const {
        const auto next = ends_.lower_bound(place);
        return next == ends_.begin() || std::prev(next)->second < place ? place : std::prev(next)->first;
    }

    std::vector<Span> GapsIn(Span span) const {
        std::vector<Span> gaps;
        while ((span.begin = EndFrom(span.begin)) < span.end) {
            const auto next = ends_.upper_bound(span.begin);
            gaps.push_back({span.begin, next == ends_.end() ? span.end : std::min(span.end, next->first)});
            span.begin = gaps.back().end;
        }
        return gaps;
    }

private:
    // Maps the beginning of each range to its end. Ranges that touch are merged.
    std::map<int64_t, int64_t> ends_;
};

} // namespace browser
