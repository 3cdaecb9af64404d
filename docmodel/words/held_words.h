// The words of a page, acquired for as long as a scope lasts.
#pragma once

#include "content/words/word_finder.h"
#include "docmodel/docmodel_api.h"

#include <span>

// PDWordFinderSetCancelProc sets a procedure that is called regularly while the finder looks for words. If
// the procedure returns true, the search ends with kErrorWordsCanceled. `cancel` may be null.
inline constexpr RTErrorCode kErrorWordsCanceled = 0x30000002;
VELX_API void PDWordFinderSetCancelProc(PDWordFinder* finder, RTBool (*cancel)(RTWord), RTWord clientData);

// Returns the offset after the last character of the word, counted as by PDWordGetFullCharOffset.
int32_t PDWordEndOffset(const PDWord* word);

// Acquires the words of a page, and releases them when this object is destroyed. Until then, the words stay
// valid even if a callback closes the document.
class PDHeldWords {
public:
    PDHeldWords(PDDoc* doc, PDWordFinder* finder, int32_t page) : finder_(finder), page_(page) {
        PDDocAcquire(doc);
        doc_.reset(doc);
        PDWord* first;
        PDWordFinderAcquireWordList(finder, page, &first, &sorted_, &inContent_, &count_);
    }
    PDHeldWords(PDDoc* doc, int32_t page) : PDHeldWords(doc, PDDocGetWordFinder(doc, 0), page) {}
    // Raises kErrorWordsCanceled if `cancel` returns true.
    PDHeldWords(PDDoc* doc, int32_t page, RTBool (*cancel)(RTWord), RTWord clientData)
        : PDHeldWords(doc, Cancelable(doc, cancel, clientData).finder, page) {}
    ~PDHeldWords() {
        RTTryInCleanUp([this] { PDWordFinderReleaseWordList(finder_, page_); });
    }
    PDHeldWords(const PDHeldWords&) = delete;
    PDHeldWords& operator=(const PDHeldWords&) = delete;

    PDWordFinder* Finder() const { return finder_; }
    int32_t Count() const { return count_; }

    // InContent returns the words in the order in which the content draws them. Sorted returns them
    // ordered by position, line by line or block by block. The result is empty if the finder does not provide
    // that order.
    std::span<PDWord* const> InContent() const { return {inContent_, inContent_ ? size_t(count_) : 0}; }
    std::span<PDWord* const> Sorted() const { return {sorted_, sorted_ ? size_t(count_) : 0}; }

private:
    struct Cancelable {
        Cancelable(PDDoc* doc, RTBool (*cancel)(RTWord), RTWord clientData)
            : finder(PDDocGetWordFinder(doc, 0)) {
            PDWordFinderSetCancelProc(finder, cancel, clientData);
        }
        ~Cancelable() { PDWordFinderSetCancelProc(finder, nullptr, 0); }
        PDWordFinder* const finder;
    };

    PDDocPtr doc_;
    PDWordFinder* finder_;
    int32_t page_, count_ = 0;
    PDWord** sorted_ = nullptr;
    PDWord** inContent_ = nullptr;
};
