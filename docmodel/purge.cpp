#include "docmodel/purge.h"

#include "docmodel/records.h"
#include "docmodel/startup.h"
#include "fonts/pdfont.h"

namespace {

// Calls `work` for one open document after the other, until `amount` bytes have been freed. If `amount` is 0,
// ends as soon as anything has been freed. If `amount` is negative, goes through all documents. Errors in a
// document are ignored. Returns whether anything was freed.
template <class Work> bool ForDocuments(int32_t amount, Work work) {
    bool freed = false;
    int64_t total = 0;
    for (PDDoc* doc : PDGetGlobals()->documents) {
        const int64_t before = RTMemAvail();
        RTIgnoreErrors([&] { freed |= work(doc); });
        total += std::max<int64_t>(RTMemAvail() - before, 0);
        if (amount >= 0 && total >= amount && freed) break;
    }
    return freed;
}

RTBool PurgeContents(int32_t amount, RTWord) {
    return ForDocuments(amount, [](PDDoc* doc) {
        bool freed = PDDocTrimThumbs(doc, 0);
        for (auto& page : doc->pages) {
            freed |= PDPageDropContent(page.get());
            if (page->uses == 0) *page = {};
        }
        return freed;
    });
}

RTBool PurgeGlyphs(int32_t amount, RTWord) {
    return ForDocuments(amount, [](PDDoc* doc) {
        bool freed = false;
        for (int32_t i = 0; doc->fonts && i < PDDocFontsCount(doc->fonts); i++)
            freed |= PDFontProcContextClear(PDDocFontsGet(doc->fonts, i));
        return freed;
    });
}

} // namespace

void PDStartPurging() {
    MemRegisterClientCallback(PurgeContents, 0, 150);
    MemRegisterClientCallback(PurgeGlyphs, 0, 140);
}

void PDStopPurging() {
    MemUnregisterClientCallback(PurgeContents, 0);
    MemUnregisterClientCallback(PurgeGlyphs, 0);
}

int32_t PDFreeMemory(int32_t bytes) {
    const uint32_t before = RTMemAvail();
    for (int round = 0; round < 11 && MemInvokeClientCallbacks(bytes); round++) {
        if (int64_t(RTMemAvail()) >= bytes) break;
    }
    return int32_t(RTMemAvail() > before ? RTMemAvail() - before : 0);
}
