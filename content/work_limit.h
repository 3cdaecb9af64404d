// How much work a run may take.
//
// A file of a few kilobytes can ask for any amount: its data may be compressed several times over, and its
// forms may draw two forms each, which draw two forms each, and so on. So work is counted in bytes, as if
// the content were fully expanded, and limited in proportion to the size of the file.
#pragma once

#include <cstdint>

struct RTFile;

class PDWorkLimit {
public:
    // What forms, glyph procedures and images cost, expressed as an equivalent number of content bytes.
    static constexpr int64_t kNestedRun = 64, kInlineImage = 256;
    static constexpr int64_t OfImageRows(int64_t rows, int32_t width) { return rows * (width / 32 + 1); }

    void Begin(RTFile* file); // null when the content has no file

    // Raises kErrorListFull when the limit is exceeded, and at every later call.
    void Spend(int64_t work) {
        if ((spent_ += work) > most_) AskForMore();
    }
    int64_t Spent() const { return spent_; }

private:
    static constexpr int64_t kForAnyFile = 64 << 20, kForEachByte = 256;

    void AskForMore();

    RTFile* file_ = nullptr;
    int64_t spent_ = 0, most_ = kForAnyFile;
};
