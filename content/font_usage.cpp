/*
 * Keeps one row of 256 flags for each font number that has been marked, in a list that is searched
 * linearly.
 */
#include "content/font_usage.h"

#include <algorithm>

void PDFontUsage::Mark(int font, const uint8_t* codes, int count) {
    auto entry =
        std::find_if(entries_.begin(), entries_.end(), [&](const Entry& each) { return each.font == font; });
    // The empty braces set all flags to false.
    if (entry == entries_.end()) entry = entries_.insert(entry, {font, {}});
    for (int i = 0; i < count; i++) entry->codes[codes[i]] = true;
}

const PDFontUsage::Codes* PDFontUsage::Find(int font) const {
    for (const Entry& entry : entries_)
        if (entry.font == font) return &entry.codes;
    return nullptr;
}
