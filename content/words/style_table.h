// The text styles that a word finder has found. Each style is stored only once.
#pragma once

#include "content/draw_state.h"
#include "content/words/word_finder.h"

#include <compare>
#include <map>
#include <vector>

struct PDTextStyle {
    Fixed size = 0;
    int32_t font = -1; // an index into the document's fonts
    int32_t space = 0;
    Fixed color[4] = {};

    friend auto operator<=>(const PDTextStyle&, const PDTextStyle&) = default;
};

class PDStyleTable {
public:
    int32_t Add(const PDTextStyle& style) {
        if (last_ >= 0 && styles_[size_t(last_)] == style) return last_;
        const auto [place, isNew] = numbers_.try_emplace(style, int32_t(styles_.size()));
        if (isNew) styles_.push_back(style);
        return last_ = place->second;
    }
    const PDTextStyle* Get(int32_t number) const {
        return number >= 0 && size_t(number) < styles_.size() ? &styles_[size_t(number)] : nullptr;
    }

private:
    std::vector<PDTextStyle> styles_;
    std::map<PDTextStyle, int32_t> numbers_;
    int32_t last_ = -1;
};
