/*
 * Prints small PDF files that are built as text, and checks the jobs both as PostScript text and
 * as the page images that Printed makes from them. The procedures of the test client and the
 * listener for notifications write into one log, so a single short string shows which pages came
 * out, in which order, and where ranges, errors and the end of the job fell. Most documents come
 * from one helper whose pages differ only in the length of a bar, which makes mixed up pages
 * visible. The other tests build files of their own for nested forms, ink names and procedure
 * sets.
 */
#include "docmodel/drawing/page_contents.h"
#include "print/job/usage.h"
#include "print/test_printer.h"
#include "support/notifications.h"

namespace {

class Jobs : public PrinterTest {
protected:
    // Returns a document whose pages have bars of different lengths: 10 points on page 1, 20 on page 2. All
    // share one color space and one font.
    PDDocPtr Document(int pages, const std::string& entries = "", const std::string& info = "<< >>") {
        // Objects 1 to 5 are fixed, so that the page tree can name the color space as 3 and the
        // font as 4. Object 2 stays empty until the list of kids is known.
        Objects objects = {{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                           {2, ""},
                           {3, "[/Indexed /DeviceRGB 0 <0000FF>]"},
                           {4, "<< /Type /Font /Subtype /Type1 /BaseFont /ZapfDingbats >>"},
                           {5, info}};
        std::string kids;
        for (int page = 1; page <= pages; page++) {
            // Each page takes two numbers, its own and the next one for its content: page 1 is
            // object 6 with content 7, page 2 is object 8 with content 9.
            const int number = int(objects.size()) + 1;
            kids += std::to_string(number) + " 0 R ";
            objects.push_back({number, "<< /Type /Page /Parent 2 0 R /Contents " +
                                           std::to_string(number + 1) + " 0 R " + entries + " >>"});
            // The operator cs selects index 0, the only color of the space, which is blue. A bar
            // therefore has no red, and tests can look for 0 in the first component inside a bar
            // and for 255 on the paper beside it.
            objects.push_back({number + 1, TestStream("", "/C cs 0 0 " + std::to_string(10 * page) +
                                                              " 20 re f BT /F 30 Tf 9 50 Td (n) Tj ET")});
        }
        // Index 1 holds object 2. The pages inherit the media box and the resources from it, which
        // is what makes the color space and the font common to all of them.
        objects[1].second =
            "<< /Type /Pages /Kids [" + kids + "] /Count " + std::to_string(pages) +
            " /MediaBox [0 0 100 100] /Resources << /ColorSpace << /C 3 0 R >> /Font << /F 4 0 R >> >> >>";
        return PDDocPtr(Open(FileText(objects, "%PDF-1.2\n", "/Root 1 0 R /Info 5 0 R")));
    }

    // Logs the index of each finished page, with a period after the one announced as the last of
    // the job and a space after the others. Indices count from 0, so all pages of a document with
    // two pages give "0 1.end".
    static void LogPages(TestClient& client) {
        client.pageEnd = [](RTStm*, int32_t page, RTBool isLast, PDPrintClient* self) {
            TestClient::Of(self).log += std::to_string(page) + (isLast ? "." : " ");
        };
        client.jobEnd = [](RTStm*, PDPrintClient* self) { TestClient::Of(self).log += "end"; };
    }

    // Writes "(" into the log before a range is printed, and ")" after it, or "!)" if there was an error.
    struct Listener {
        explicit Listener(std::string* log) : data(reinterpret_cast<RTWord>(log)) {
            // The address of the log travels as the data of each notification, so the log must
            // outlive the listener. The tests declare the client first, which destroys the
            // listener before the log.
            for (const auto& [selector, procedure] : procedures)
                UIExtensionMgrRegisterNotification(selector, nullptr, procedure, data);
        }
        ~Listener() {
            // Takes the selectors, procedures and data from the same members as the registration.
            // A listener left behind would write into the log of a client that is gone when the
            // next job is printed.
            for (const auto& [selector, procedure] : procedures)
                UIExtensionMgrUnregisterNotification(selector, nullptr, procedure, data);
        }
        static void Add(RTWord log, const char* text) { *reinterpret_cast<std::string*>(log) += text; }

        const RTWord data;
        const std::pair<int32_t, void*> procedures[2] = {
            {kPDDocWillPrintPages,
             UIListener<kPDDocWillPrintPages>(
                 [](PDDoc*, int32_t, int32_t, int32_t, int16_t, RTWord log) { Add(log, "("); })},
            {kPDDocDidPrintPages,
             UIListener<kPDDocDidPrintPages>([](PDDoc*, int32_t, int32_t, RTErrorCode error, RTWord log) {
                 Add(log, error ? "!)" : ")");
             })}};
    };
};

TEST_F(Jobs, HaveThePagesOfTheirRanges) {
    const PDDocPtr doc = Document(10);
    // Odd and even refer to page numbers from 1, but the ranges and the log hold indices from 0:
    // the even pages of 0 to 9 are 1 3 5 7 9. Limits are cut to the document, so 99 becomes 9 and
    // -1 becomes 0, and the empty range 5 to 4 causes no notifications. EPS keeps only the first
    // page, 3. In the last case, 4 to 4 becomes 5 to 3 and 12 to 20 becomes 10 to 9, so nothing is
    // left to print.
    const struct {
        std::vector<PDPrintPageRange> ranges;
        bool eps;
        const char* pages;
    } cases[] = {
        {{{0, 9, kPrintEvenPages}}, false, "(1 3 5 7 9.)end"},
        {{{1, 9, kPrintOddPages}}, false, "(2 4 6 8.)end"},
        {{{8, 99}, {5, 4}, {-1, 1}}, false, "(8 9 )(0 1.)end"},
        {{{3, 7}, {0, 0}}, true, "(3.)end"},
        {{{4, 4, kPrintEvenPages}, {12, 20}}, false, ""},
    };
    // The copy is needed because the client gets pointers to ranges that can change: an EPS job
    // writes its single page back into the range it was given.
    for (auto [ranges, eps, pages] : cases) {
        TestClient client(doc.get(),
                          {.ranges = ranges.data(), .rangeCount = int32_t(ranges.size()), .eps = eps});
        const Listener listener(&client.log);
        LogPages(client);
        const std::string job = client.Print();
        EXPECT_EQ(client.log, pages);
        EXPECT_EQ(job.empty(), !*pages);
        if (job.empty()) continue;
        // An EPS job has no page comments, so the count is 0 there and the header must say 0, too.
        EXPECT_HAS(job, "%%Pages: " + std::to_string(Count(job, "\n%%Page: ")) + "\r\n");
        EXPECT_EQ(job.starts_with("%!PS-Adobe-3.0 EPSF-3.0\r\n"), eps);
        EXPECT_EQ(job.find("pgsave") == job.npos, eps);
        // An EPS job leaves showpage to the program that embeds it, so one is added here to get
        // the page out. Counting digits counts pages, because the indices in the log are below 10.
        EXPECT_EQ(Printed(job + (eps ? "showpage" : "")).Pages(),
                  std::ranges::count_if(client.log, ::isdigit));
    }
}

TEST_F(Jobs, CanBeCutIntoPagesWhereverTheirResourcesAre) {
    const PDDocPtr doc = Document(3);
    const Paper all = Printed(TestClient(doc.get()).Print());
    ASSERT_EQ(all.Pages(), 3);
    for (const PDPrintParams& params : {PDPrintParams{.languageLevel = 1, .fontPasses = true},
                                        {.type1Fonts = kFontsInPages, .resources = kResourcesInPages},
                                        {.resources = 3, .setPageSize = true}}) {
        TestClient client(doc.get(), params);
        // The font list is cleared before each page, since the count below expects the font
        // program again on every page if fonts belong to the pages.
        client.pageStarting = [](int32_t, PDPrintClient*) { WFClearDownloadedFontList(); };
        const std::string job = client.Print();
        EXPECT_EQ(Count(job, "eexec"), params.type1Fonts == kFontsInPages ? 3 : 1);
        // All three pages use the one color space. Shared resources are defined once in the setup,
        // resources in pages once per page, and the value 3 selects both places, which gives 1 + 3
        // = 4.
        EXPECT_EQ(Count(job, "/ColorSpace defineRes"), params.resources == kResourcesShared ? 1
                                                       : params.resources == 3              ? 4
                                                                                            : 3);
        const size_t second = job.find("%%Page: 2"), third = job.find("%%Page: 3");
        // Joins everything before page 1 to page 2 alone, without page 1 and the trailer. The
        // result matches the second page of the whole job only if page 2 takes nothing from page
        // 1.
        const Paper alone =
            Printed(job.substr(0, job.find("%%Page: 1")) + job.substr(second, third - second));
        EXPECT_TRUE(alone.bytes == all.bytes.substr(Paper::kPageBytes, Paper::kPageBytes));
    }
}

// Two forms refer to each other. The resource tree omits the link from the second form back to the first one.
TEST_F(Jobs, ReferToNothingThatAPageDoesNotDefine) {
    // Page 1 shows form 6, which paints the square. Page 2 shows form 7, which paints nothing
    // itself but calls form 6. If page 2 relied on the resource tree alone, form 6 would be
    // undefined there and the square would be missing.
    const auto page = [](const char* form) {
        return std::string("<< /Type /Page /Parent 2 0 R /MediaBox [0 0 100 100] /Contents 5 0 R /Resources "
                           "<< /XObject << /X ") +
               form + " >> >> >>";
    };
    const auto form = [](const char* other, const char* content) {
        return TestStream(std::string("/Subtype /Form /BBox [0 0 99 99] /Resources << /XObject << /X ") +
                              other + " >> >>",
                          content);
    };
    const PDDocPtr doc(Open(FileText({{1, "<< /Type /Catalog /Pages 2 0 R >>"},
                                      {2, "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 >>"},
                                      {3, page("6 0 R")},
                                      {4, page("7 0 R")},
                                      {5, TestStream("", "/X Do")},
                                      {6, form("7 0 R", "0 0 50 50 re f")},
                                      {7, form("6 0 R", "/X Do")}})));
    Paper paper = Printed(TestClient(doc.get(), {.resources = kResourcesInPages}).Print());
    // Removing the bytes of the first page makes At read the second one.
    paper.bytes.erase(0, Paper::kPageBytes);
    EXPECT_EQ(paper.At(25, 25)[0], 0);
}

TEST_F(Jobs, ScaleAllTheirPages) {
    const PDDocPtr doc = Document(2);
    const std::string job = TestClient(doc.get(), {.scale = 50}).Print();
    EXPECT_HAS(job, "\n%%BoundingBox: 0 0 50 50\r\n");
    Paper paper = Printed(job);
    paper.bytes.erase(0, Paper::kPageBytes);
    // The bar of page 2 is 20 by 20 points and shrinks to 10 by 10, so x = 8 lies inside and x =
    // 12 outside. Page 2 is the one to check, because showpage resets the matrix after page 1.
    EXPECT_EQ(paper.At(8, 8)[0], 0);
    EXPECT_EQ(paper.At(12, 8)[0], 255);
}

TEST_F(Jobs, ThatAreCanceledStillHaveATrailer) {
    const PDDocPtr doc = Document(4);
    PDPrintPageRange ranges[] = {{0, 1}, {2, 3}};
    TestClient client(doc.get(), {.ranges = ranges, .rangeCount = 2});
    const Listener listener(&client.log);
    LogPages(client);
    // The log is "(" before page 0 and "(0 " after it, so the job stops before page 1. The second
    // range is still announced and closed, but prints no page, and the missing "end" shows that
    // jobEnd is not called.
    client.cancel = [](PDPrintClient* self) -> RTBool { return TestClient::Of(self).log.size() > 1; };
    EXPECT_TRUE(client.Print().ends_with("%%EndPage\r\n%%Trailer\r\n%%EOF\r\n"));
    EXPECT_EQ(client.log, "(0 )()");
}

TEST_F(Jobs, EndWithTheErrorOfAWriteWhereverItFails) {
    const PDDocPtr doc = Document(9);
    const size_t length = TestClient(doc.get()).Print().size();
    // Covers a failure at the first write, in the middle, and at the very last byte, which may
    // only be noticed when the job flushes its stream at the end.
    for (const size_t room : {size_t(0), size_t(3000), length / 2, length - 2500, length - 1}) {
        TestClient client(doc.get());
        client.clientData = RTWord(room);
        client.write = [](const void*, int32_t count, PDPrintClient* self) {
            // The remaining room stays negative once it is used up, so later writes fail as well.
            return (self->clientData -= count) >= 0 ? count : 0;
        };
        EXPECT_RAISES(kErrorStreamWrite, client.Print()) << room;
    }
    TestClient client(doc.get());
    // A missing procedure is refused before the first byte is written, hence the empty text.
    client.procSet = nullptr;
    EXPECT_RAISES(kErrorBadParameter, client.Print());
    EXPECT_EQ(client.text, "");
}

TEST_F(Jobs, LeaveToTheClientWhatItAsksFor) {
    const PDDocPtr doc = Document(1);
    TestClient own(doc.get(), {.procSets = kProcSetsNeeded});
    own.supplyFont = [](PDFont*, PDPrintClient*) -> RTBool { return false; };
    // The setup goes to the log instead of the text, so in the text the first page directly
    // follows the defaults.
    own.setupWrite = [](const void* bytes, int32_t length, PDPrintClient* self) {
        TestClient::Of(self).log.append(static_cast<const char*>(bytes), size_t(length));
        return length;
    };
    own.pageReplacement = [](RTStm* stm, int32_t, PDPage*, PDPrintClient*) { PSPrintf(stm, "mine\n"); };
    own.Print();
    EXPECT_HAS(own.text, "%%DocumentNeededResources:\r\n%%+ font ZapfDingbats\r\n%%+ procset (Tarvo Vellixa "
                         "- PDF operators) 1.2 0\r\n");
    EXPECT_HAS(own.text, "%%EndDefaults\r\n%%Page: 1 1");
    EXPECT_HAS(own.text, "%%EndPageSetup\r\nmine\r\n");
    EXPECT_TRUE(own.log.starts_with("%%BeginProlog") && own.log.ends_with("%%EndSetup\r\n"));
    EXPECT_HAS(own.log, "%%IncludeResource: font ZapfDingbats");
    EXPECT_LACKS(own.log, "%%BeginFile");

    // Without PostScript, the client needs no write procedure, but still hears of each page.
    // Separations set the language level to 1 in the parameters of the client itself.
    TestClient none(doc.get(), {.emitPostScript = false, .separations = true});
    LogPages(none);
    none.write = nullptr;
    none.Print();
    EXPECT_EQ(none.log, "0.end");
    EXPECT_EQ(none.own.languageLevel, 1);
}

TEST_F(Jobs, KeepTheTextsOfADocumentInsideTheirComments) {
    // A line break copied into a comment would end it, and the PostScript interpreter would then
    // run the word quit. The page counts below show that this does not happen.
    const std::string info = "<< /Title (a\\)\\nquit) /Author (" + std::string(79, '\xE9') + ") >>";
    const PDDocPtr doc = Document(1, "/PlateColor (CYAN\\rquit) /Rotate 90 /CropBox [0 0 80 100]", info);
    const std::string job = TestClient(doc.get()).Print();
    EXPECT_HAS(job, "\n%%Page: 1 1\r\n%%PlateColor: CYANquit\r\n");
    // The crop box is 80 wide and 100 high, and the rotation by 90 degrees swaps the two.
    EXPECT_HAS(job, "\n%%BoundingBox: 0 0 100 80\r\n");
    EXPECT_EQ(Printed(job).Pages(), 1);

    const std::string inks = Job(
        {"/A cs /B CS",
         "/ColorSpace << /A [/Separation /Gold#0Aquit /DeviceCMYK 5 0 R] /B [/Separation /Cyan /DeviceCMYK 5 "
         "0 R] >>",
         {TestStream(
             "/FunctionType 0 /Domain [0 1] /Range [0 1 0 1 0 1 0 1] /Size [2] /BitsPerSample 8 /Filter /AHx",
             "00000000 0033FF00>")}});
    // The line break in the ink name must appear as an escape. Cyan is a process color, so the
    // list of custom colors goes from the gold ink straight to the next comment.
    EXPECT_HAS(inks, "%%DocumentCustomColors:\r\n%%+ (Gold\\nquit)\r\n%%CMYKCustomColor: 0 0.2 1 0 "
                     "(Gold\\nquit)\r\n%%Doc");
    EXPECT_EQ(Printed(inks).Pages(), 1);
}

// A form without resources is read once for each caller. In this way, a small file can repeat a huge form.
TEST_F(Jobs, CountTheWorkOfFormsThatAreReadAgain) {
    // Object 5 is the big form, and objects 6 to 105 are its callers, each shown once by the page.
    constexpr int kCallers = 100, kBytes = 20'000;
    TestPage page = {
        "", "/XObject <<", {TestStream("/Subtype /Form /BBox [0 0 9 9]", std::string(kBytes, ' '))}};
    for (int number = 6; number < 6 + kCallers; number++) {
        const std::string name = "/C" + std::to_string(number);
        page.content += name + " Do ";
        page.resources += name + " " + std::to_string(number) + " 0 R ";
        page.objects.push_back(
            TestStream("/Subtype /Form /BBox [0 0 9 9] /Resources << /XObject << /X 5 0 R >> >>", "/X Do"));
    }
    page.resources += ">>";
    const PDDocPtr doc(Open(TextOf(page)));
    const PDPagePtr first(PDDocAcquirePage(doc.get(), 0));
    const PDContentPtr content(PDPageAcquireContent(first.get()));
    // The machine is fetched first, because its work limit is where the reading done by AddPage is
    // counted.
    const PDContentMachine* machine = PDContentBeginReplay(content.get());
    print::Usage().AddPage(first.get(), content.get(), false);
    EXPECT_GT(machine->tools->work.Spent(),
              kCallers * PDWorkLimit::OfRepetition(PDWorkLimit::OfContent(kBytes)));
}

TEST_F(Jobs, HaveOnlyTheProcedureSetsThatTheyNeed) {
    const auto setsOf = [&](const TestPage& page, int level) {
        const std::string job = Job(page, AtLevel(level));
        EXPECT_EQ(Printed(job).Pages(), 1);
        std::string names;
        // Collects the names after "%%BeginFile: ", which has 13 characters, up to the first
        // period or line end, in the order in which the job contains them.
        for (size_t at = 0; (at = job.find("%%BeginFile: ", at)) != job.npos; at++)
            names += job.substr(at + 13, job.find_first_of(".\n", at) - at - 13) + " ";
        return names;
    };
    EXPECT_EQ(setsOf({"", "/ProcSet [/PDF]"}, 2), "l2check pdfvars pdfutil pdf ");
    // The name TEXT is not the standard name Text. The job is then expected to have the sets for
    // text and images alike.
    EXPECT_EQ(setsOf({"", "/ProcSet [/PDF /TEXT]"}, 2),
              "l2check pdfvars pdfutil pdf pdftext pdfimage pdfimg2 ");
    // Level 1 has no level check but the compatibility set, and color images bring the set for
    // gray images along.
    EXPECT_EQ(setsOf({"", "/ProcSet [/ImageC]"}, 1),
              "pdfvars pdfutil l2compat pdf pdfimage pdfimg1b pdfimg1c pdfimg2 ");
    // The content shows text and an image although the page only declares PDF. The three last sets
    // are therefore added within the page.
    EXPECT_EQ(setsOf({"BT /None 9 Tf (a) Tj ET BI /W 1 /H 1 /BPC 8 /CS /G ID x EI", "/ProcSet [/PDF]"}, 2),
              "l2check pdfvars pdfutil pdf pdftext pdfimage pdfimg2 ");
}

} // namespace
