// pagerun info: prints information about a document, its pages and its problems. The option --all adds the
// outline, links and articles (navigation.cpp).
#include "docmodel/drawing/page_contents.h"
#include "docmodel/errors.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/security/security.h"
#include "docmodel/startup.h"
#include "tools/pagerun/navigation.h"
#include "tools/pagerun/opened.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

namespace {

void Line(const char* name, const std::string& text) { printf("%-13s%s\n", name, text.c_str()); }

std::string Box(const FixedRect& box) {
    return std::to_string(FixedRound(box.left)) + " " + std::to_string(FixedRound(box.bottom)) + " " +
           std::to_string(FixedRound(box.right)) + " " + std::to_string(FixedRound(box.top));
}

std::string Permissions(PDDoc* doc) {
    static constexpr struct {
        int32_t bit;
        const char* name;
    } names[] = {{kMayOpen, "open"},     {kMaySecure, "secure"}, {kMayPrint, "print"},
                 {kMayChange, "change"}, {kMayCopy, "copy"},     {kMayAnnotate, "annotate"}};
    std::string text;
    for (const auto& each : names) {
        if (PDDocGetPermissions(doc) & each.bit) text += (text.empty() ? "" : " ") + std::string(each.name);
    }
    return text;
}

// Puts what is shown of a page into one string. ShowPages compares these strings to find pages
// that are alike, so whatever is added here also splits the runs of pages.
std::string DescribePage(PDDoc* doc, int32_t index) {
    const PDPagePtr page(PDDocAcquirePage(doc, index));
    Fixed width, height;
    FixedRect media, crop;
    PDPageGetSize(page.get(), &width, &height);
    PDPageGetMediaBox(page.get(), &media);
    PDPageGetCropBox(page.get(), &crop);
    std::string text = std::to_string(FixedRound(width)) + " x " + std::to_string(FixedRound(height)) +
                       ", media " + Box(media) + ", crop " + Box(crop) + ", rotated " +
                       std::to_string(PDPageGetRotate(page.get()));
    // Mentioned only if the origin is not (0, 0). The conversion to an integer drops a fraction.
    if (const DoublePoint origin = PDPageOrigin(PDPageGetLumObj(page.get())); origin != DoublePoint())
        text += ", coordinates count from " + std::to_string(int64_t(origin.h)) + " " +
                std::to_string(int64_t(origin.v));
    if (PDPageGetFlags(page.get()) & kPageDrawError) text += ", cannot be drawn";
    return text;
}

// Prints the size and the boxes of all pages. Consecutive pages that are alike share a line.
void ShowPages(PDDoc* doc) {
    // `first` is the index where the current run starts, and `last` its description. If pages 0
    // and 1 of three are alike, next = 2 prints "Page 1-2", and next = 3 prints "Page 3". The
    // description is empty past the last page, which differs from that of a real page and so
    // closes the last run.
    const int32_t count = PDDocGetNumPages(doc);
    std::string last = DescribePage(doc, 0);
    for (int32_t first = 0, next = 1; first < count; next++) {
        const std::string text = next < count ? DescribePage(doc, next) : "";
        if (text == last) continue;
        const std::string range =
            std::to_string(first + 1) + (next > first + 1 ? "-" + std::to_string(next) : "");
        Line(("Page " + range).c_str(), last);
        first = next;
        last = text;
    }
}

// Returns the problems of a document. Runs the contents of all pages, so that the core records their
// problems.
std::vector<std::string> FindProblems(const Opened& opened) {
    PDDoc* doc = opened.doc;
    std::vector<std::string> problems;
    for (int32_t i = 0; i < PDDocGetNumPages(doc); i++) {
        const PDPagePtr page(PDDocAcquirePage(doc, i));
        // Without a procedure to call, the contents run just for the errors that they cause. RTTry
        // confines an error to its page, so that the later pages run too.
        const RTErrorCode error = RTTry([&] { PDPageRunWithProc(page.get(), nullptr, 0); });
        if (error)
            problems.push_back("page " + std::to_string(i + 1) + " ends early: " + DescribeError(error));
    }
    // Must follow the loop, because running the pages can add to the problems that the core has
    // recorded.
    std::ranges::copy(opened.Problems(), std::back_inserter(problems));
    return problems;
}

// Sums up the condition of the file in words. A rebuilt document is reported as repaired even if
// damaged objects are recorded as well, since that flag is tested first.
const char* StateOf(PDDoc* doc) {
    if (PDDocGetFlags(doc) & kDocRebuilt) return "damaged, was repaired";
    for (int32_t i = 0; i < PDDocGetNumErrors(doc); i++) {
        RTErrorCode code;
        PDDocGetNthError(doc, i, &code, nullptr, 0);
        if (code == kErrorDamagedObject) return "damaged";
    }
    return "sound";
}

} // namespace

int ShowInfo(const Arguments& given) {
    // Works on a copy, because the option must be gone before the words are counted and before
    // Opened takes word 0 as the file. Thus --all may also stand before FILE.
    Arguments arguments = given;
    const bool all = std::erase(arguments.words, "--all") > 0;
    if (arguments.words.size() != 1) return kCalledWrongly;
    const Opened opened(arguments);
    PDDoc* doc = opened.doc;
    int16_t major, minor;
    PDDocGetVersion(doc, &major, &minor);
    Line("Version", std::to_string(major) + "." + std::to_string(minor));
    // Collected before the state of the file is printed, because StateOf looks for damaged objects
    // among the errors that running the pages records. The problems themselves are printed last.
    const std::vector<std::string> problems = FindProblems(opened);
    const bool isLinearized = PDDocGetFlags(doc) & kDocLinearized;
    Line("File", std::string(isLinearized ? "linearized, " : "") + StateOf(doc));
    const RTAtom handler = PDDocGetNewCryptHandler(doc);
    Line("Encrypted", handler == kNoAtom ? "no" : RTAtomGetString(handler));
    Line("Permissions", Permissions(doc));
    Line("Pages", std::to_string(PDDocGetNumPages(doc)));
    ShowPages(doc);
    if (all) ShowNavigation(doc);
    for (const std::string& problem : problems) Line("Problem", problem);
    return kDone;
}
