// The commands that turn the URLs in the text of pages into links, and that remove web links.
#include "docmodel/pdmodel.h"
#include "objects/progress.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/windows.h"
#include "plugins/web/urlplug/commands.h"
#include "plugins/web/urlplug/dialogs.h"
#include "plugins/web/urlplug/texts.h"
#include "plugins/web/urlplug/wait_cursor.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"

#include <algorithm>

namespace urlplug {
namespace {

struct Scan {
    PDPage* page;
    const RTProgress& progress;
    int32_t progressValue;
    int32_t& count; // number of links added or removed so far
    bool isCanceled = false;
};

void ScanPages(bool generate, void (*work)(Scan& scan), TextId report) {
    constexpr int32_t kWholeDuration = 32000;
    PDDoc* pdDoc = UIDocGetPDDoc(UIAppGetActiveDoc());
    const std::optional<PageRange> range = NetJumpPageRangeDialog(PDDocGetNumPages(pdDoc), generate);
    if (!range) return;
    int32_t count = 0;
    RTIgnoreErrors([&] {
        const int32_t pages = range->last - range->first + 1, step = std::max(kWholeDuration / pages, 1);
        RTWord monitorData = 0;
        const RTProgressMonitor* monitor = UIAppGetDocProgressMonitor(&monitorData);
        const RTProgress progress(monitor, monitorData, pages * step);
        const WaitCursor cursor;
        for (int32_t done = 0; done < pages; progress.Set(++done * step)) {
            const PDPagePtr page(PDDocAcquirePage(pdDoc, range->first + done));
            Scan scan = {page.get(), progress, done * step, count};
            work(scan);
            if (scan.isCanceled) break;
        }
    });
    PlugSupMessageBox(MB_OK, MB_INFORMATION, report, {count});
}

// --- Removing ------------------------------------------------------------------------

bool IsWebLink(PDAnnot annot) {
    if (!PDAnnotIsValid(annot) || PDAnnotGetSubtype(annot) != atom::Link) return false;
    const PDAction action = PDLinkAnnotGetAction(annot);
    return PDActionIsValid(action) && PDActionGetSubtype(action) == RTAtomFromString("URI");
}

void RemoveFromPage(Scan& scan) {
    for (int32_t index = PDPageGetNumAnnots(scan.page); index-- > 0;) {
        if (!IsWebLink(PDPageGetAnnot(scan.page, index))) continue;
        PDPageRemoveAnnot(scan.page, index);
        scan.count++;
    }
}

// --- Generating ----------------------------------------------------------------------

void NetJumpMakeLink(PDPage* page, const std::string& url, const FixedRect& rect) {
    const PDAnnot link = PDPageAddNewAnnot(page, kAfterLastAnnot, atom::Link, &rect);
    const PDAction action = PDActionNew(PDPageGetDoc(page), RTAtomFromString("URI"));
    NetJumpSetActionURI(PDActionGetLumObj(action), {url});
    PDLinkAnnotSetAction(link, action);
    const PDLinkBorder invisible = {};
    PDLinkAnnotSetBorder(link, &invisible);
}

// Finds the URLs in the text of a page. The word finder splits a URL behind each punctuation mark: "http:",
// "/", "/", "host.", "org/", "page". The pieces are joined up to the next space.
class URLCollector {
public:
    explicit URLCollector(Scan& scan) : scan_(scan) { cancel_ = UIAppGetCancelProc(&cancelData_); }

    // If the next word of the page belongs to a URL, adds the word to this URL. At the end of the URL, also
    // creates the link for it. Returns false if the user has canceled the command.
    bool Take(PDWord* word) {
        scan_.isCanceled = cancel_ && cancel_(cancelData_);
        if (scan_.isCanceled) return false;
        scan_.progress.Set(++scan_.progressValue);
        char text[257];
        PDWordGetString(word, text, sizeof text);
        if (!url_.empty() || NetJumpHasScheme(text)) Append(word, text);
        const uint16_t attributes = PDWordGetAttr(word);
        if (!(attributes & kWordEndsWithPunctuation) || (attributes & kWordBeforeSpace)) Close();
        return true;
    }

    void Close() {
        url_.resize(url_.find_last_not_of(".,;") + 1); // punctuation of the sentence
        const bool isURL = url_.find("://") == url_.find(':') && !url_.ends_with("://") && !url_.empty();
        if (isURL && RTTry([&] { NetJumpMakeLink(scan_.page, url_, rect_); }) == 0) scan_.count++;
        url_.clear();
        rect_ = emptyFixedRect;
    }

private:
    void Append(PDWord* word, std::string_view text) {
        url_ += text;
        FixedQuad quad;
        for (int32_t n = 0; PDWordGetNthQuad(word, n, &quad); n++) {
            FixedRect box;
            FixedQuadToEnclosingRect(&quad, &box);
            FixedRectUnion(&rect_, &rect_, &box);
        }
    }

    Scan& scan_;
    UICancelProc cancel_;
    RTWord cancelData_ = 0;
    std::string url_; // empty outside a URL
    FixedRect rect_ = emptyFixedRect;
};

void GenerateOnPage(Scan& scan) {
    PDDoc* pdDoc = PDPageGetDoc(scan.page);
    PDWordFinder* finder = PDDocGetWordFinder(pdDoc, 0);
    PDWordFinder* own =
        finder ? nullptr : PDDocCreateWordFinder(pdDoc, nullptr, nullptr, nullptr, 0, kFinderSorts, 0);
    const AtExit destroy([=] {
        if (own) PDWordFinderDestroy(own);
    });
    URLCollector collector(scan);
    const auto take = [](PDWordFinder*, PDWord* word, int32_t, RTWord data) -> RTBool {
        return AddressOf<URLCollector>(data)->Take(word);
    };
    PDWordFinderEnumWords(own ? own : finder, PDPageGetNumber(scan.page), PlugSupCallback(+take),
                          WordOf(&collector));
    if (!scan.isCanceled) collector.Close();
}

} // namespace

void NetJumpGenerateLinks() { ScanPages(true, GenerateOnPage, kTextLinksAdded); }
void NetJumpRemoveLinks() { ScanPages(false, RemoveFromPage, kTextLinksRemoved); }

} // namespace urlplug
