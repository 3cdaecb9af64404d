/*
 * Checks which fonts are listed for ranges of pages and for the fonts that a document has loaded,
 * in which order, and when a listing ends. Each test writes a small document as text, opens it and
 * enumerates with Take, which appends the name of each font to `found`. The expected result is
 * therefore one string of joined names. All tests share `found`, so each clears it before it
 * enumerates.
 */
#include "docmodel/errors.h"
#include "docmodel/test_model.h"
#include "fonts/pdfont.h"
#include "objects/progress.h"

namespace {

using Fonts = ModelTest;

std::string found;

// Appends the name before comparing it with `last`, so the font that ends the listing is still in
// `found`. `last` must point to a C string whenever this is called.
RTBool Take(PDFont* font, void*, RTWord last) {
    char name[20];
    PDFontGetName(font, name, sizeof name);
    found += name;
    return name != std::string(reinterpret_cast<const char*>(last));
}

TEST_F(Fonts, AreFoundWhereverPagesNameThem) {
    const auto font = [](const char* name, const char* subtype = "Type1") {
        return "<< /Subtype /" + std::string(subtype) + " /BaseFont /" + name + " >>";
    };
    // Page 0 is object 3, which inherits the font A from object 2 and has D in the appearance of
    // an annotation. Page 1 is object 4, whose form 9 names itself, so a search that followed
    // every link would not end. C is a Type 3 font and must not turn up.
    const PDDocPtr doc(Open(FileText(
        {{1, "<< /Pages 2 0 R >>"},
         {2, "<< /Kids [3 0 R 4 0 R] /Count 2 /Resources << /Font << /F 5 0 R >> >> >>"},
         {3, "<< /Parent 2 0 R /Annots [<< /AP << /N 8 0 R >> >>] >>"},
         {4, "<< /Parent 2 0 R /Resources << /Font << /F 5 0 R /G 6 0 R /H 7 0 R >> /XObject << /X 9 0 R >> "
             ">> >>"},
         {5, font("A")},
         {6, font("B", "TrueType")},
         {7, font("C", "Type3")},
         {8, "<< /Length 0 /Resources << /Font << /F " + font("D") + " >> >> >>\nstream\n\nendstream"},
         {9, "<< /Subtype /Form /Length 0 /Resources << /XObject << /X 9 0 R >> /Font << /F " + font("E") +
                 " >> >> >>\nstream\n\nendstream"}})));

    // For all pages, A is listed on page 0 and not again on page 1, which gives ADBE. The last
    // case stops at D on page 0, so progress shows 0 but not 1, and the final dot still comes.
    // Ranges of one page report no progress.
    const struct {
        int32_t first, last;
        const char *stopAt, *fonts, *progress;
    } cases[] = {
        {0, 0, "", "AD", ""},
        {kAllPages, 0, "", "ADBE", "/2 0 1 ."},
        {1, kLastPage, "", "ABE", ""},
        {0, 1, "D", "AD", "/2 0 ."},
    };
    // Static, because a lambda without captures can use it, and only such lambdas convert to the
    // function pointers of the monitor.
    static std::string progress;
    RTProgressMonitor monitor;
    monitor.setDuration = [](int32_t count, RTWord) { progress += "/" + std::to_string(count) + " "; };
    monitor.setCurrValue = [](int32_t value, RTWord) { progress += std::to_string(value) + " "; };
    monitor.endOperation = [](RTWord) { progress += "."; };
    for (const auto& each : cases) {
        found.clear(), progress.clear();
        PDDocEnumFonts(doc.get(), each.first, each.last, Take, reinterpret_cast<RTWord>(each.stopAt),
                       &monitor, 0);
        EXPECT_EQ(found, each.fonts);
        EXPECT_EQ(progress, each.progress);
    }
    // Take could not handle 0 as its client data, but the error is raised before any font is
    // passed.
    EXPECT_RAISES(kErrorBadParameter, PDDocEnumFonts(doc.get(), 1, 0, Take, 0, nullptr, 0));

    found.clear();
    // The cases above loaded these fonts, A and D first. C is missing because Type 3 fonts are
    // skipped before a PDFont is made for them.
    PDDocEnumLoadedFonts(doc.get(), Take, reinterpret_cast<RTWord>(""));
    EXPECT_EQ(found, "ADBE");
}

TEST_F(Fonts, CanBeListedWhileTheDocumentIsClosed) {
    static PDDoc* doc;
    doc = Open(PagesText({"/Resources << /Font << /F << /BaseFont /A >> /G << /BaseFont /B >> >> >>"}));
    found.clear();
    PDDocEnumFonts(doc, kAllPages, 0, Take, reinterpret_cast<RTWord>(""), nullptr, 0);
    // The first call closes the document and sets `doc` to null, so the second does not close it
    // again. Take still reads the names afterwards, because the enumeration holds a reference of
    // its own.
    const auto close = [](PDFont* font, void*, RTWord) -> RTBool {
        PDDocClose(std::exchange(doc, nullptr));
        return Take(font, nullptr, reinterpret_cast<RTWord>(""));
    };
    PDDocEnumLoadedFonts(doc, close, 0);
    // The first AB comes from the pages, which loads both fonts, and the second from the loaded
    // fonts.
    EXPECT_EQ(found, "ABAB");
}

// All missing objects have the same entry in a resource tree. If an image or a whole page is missing before
// the font, the font must be listed all the same.
TEST_F(Fonts, IncludeTheSubstituteOfAMissingOne) {
    const std::string resources = "/Resources << /Font << /MissingFont 99 0 R >> >>";
    for (const std::string& text :
         {PagesText({"/Resources << /XObject << /MissingImage 98 0 R >> >>", resources}),
          FileText({{1, "<< /Pages 2 0 R >>"},
                    {2, "<< /Kids [98 0 R 3 0 R] /Count 2 >>"},
                    {3, "<< /Parent 2 0 R " + resources + " >>"}})}) {
        const PDDocPtr doc(Open(text));
        found.clear();
        PDDocEnumFonts(doc.get(), kAllPages, 0, Take, reinterpret_cast<RTWord>(""), nullptr, 0);
        // Object 99 does not exist, so the font is null and gets Helvetica in its place.
        EXPECT_EQ(found, "Helvetica");
    }
}

// This must end long before the time-out.
TEST_F(Fonts, OfManyPagesThatShareManyResourcesAreReadOnce) {
    // Reading the shared dictionary again for each page would mean 20,000 times 15,000, or 300
    // million, lookups.
    constexpr int kPages = 20000, kItems = 15000;
    std::string items, kids;
    // Objects 2 and 3 are filled in at the end, when the numbers of the pages and items are known.
    // An object's index is one less than its number.
    Objects objects = {{1, "<< /Pages 2 0 R >>"}, {2, ""}, {3, ""}};
    for (int i = 0; i < kPages; i++) {
        objects.push_back({int(objects.size()) + 1, "<< /Parent 2 0 R >>"});
        kids += std::to_string(objects.size()) + " 0 R ";
    }
    for (int i = 0; i < kItems; i++) {
        objects.push_back({int(objects.size()) + 1, "<< >>"});
        items += "/X" + std::to_string(i) + " " + std::to_string(objects.size()) + " 0 R ";
    }
    objects[2].second = "<< /XObject << " + items + " >> /Font << /F << /BaseFont /A >> >> >>";
    objects[1].second = "<< /Resources 3 0 R /Count " + std::to_string(kPages) + " /Kids [" + kids + "] >>";
    const PDDocPtr doc(Open(FileText(objects)));
    found.clear();
    PDDocEnumFonts(doc.get(), kAllPages, 0, Take, reinterpret_cast<RTWord>(""), nullptr, 0);
    EXPECT_EQ(found, "A");
}

} // namespace
